using Engine.Objects;
using Framework.Base;

namespace Framework.Assets;

/// <summary>A request that a front end can stop without knowing what it is for.</summary>
public interface IResAsync : IAsync, IAsyncCancelable
{
    IAssetAgent Res { get; }
}

/// <summary>A request for an asset.</summary>
public class ResAsync<T>(IAssetAgent res) : AsyncAwaitable<AwaiterResultable<T>>, IAsyncResultable<T>, IResAsync where T : EngineObject
{
    public virtual IAssetAgent Res { get; } = res;

    /// <summary>The asset; null if the address holds nothing of this type.</summary>
    public virtual T? GetResult() => Res.Object as T;

    public virtual void CancelAsync()
    {
        if (IsCompleted)
            return;
        Res.Stop(this);
        Exception = new AsyncCanelException();
        Completed();
    }
}
