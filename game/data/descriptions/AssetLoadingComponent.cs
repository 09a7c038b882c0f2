/*
 * Subclasses request assets through Load, which records those that arrive, so that unloading can
 * hand the recorded ones back to ResManager.
 */
using Engine.Content;
using Engine.Objects;
using Framework.Assets;
using Framework.Base;

namespace Game.Data;

/// <summary>A component that loads assets together with its node, and releases them with it.</summary>
public abstract class AssetLoadingComponent<TWrapper> : ConfigurableComponent<TWrapper>
{
    private readonly List<EngineObject> _loaded = [];

    public override void OnAsyncUnload(IAsyncGroup group)
    {
        base.OnAsyncUnload(group);
        _loaded.ForEach(asset => ResManager.Instance.RecycleRes(asset));
        // Otherwise a second unload would recycle the same assets again.
        _loaded.Clear();
    }

    protected void Load<T>(AssetReference<T> asset, IAsyncGroup group, Action<T>? onLoaded = null) where T : EngineObject =>
        ResManager.Instance.GetResAsync(asset).Then(request =>
        {
            // Without a result, nothing is recorded and onLoaded isn't called.
            if (request.GetResult() is not { } loaded)
                return;
            // Recorded before the callback, so that it is still recycled if onLoaded throws.
            _loaded.Add(loaded);
            onLoaded?.Invoke(loaded);
        }).Join(group);
}
