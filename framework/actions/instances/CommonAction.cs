using Engine.Content;
using Engine.Objects;
using Framework.Base;

namespace Framework.Actions;

/// <summary>A list of actions that is stored as one record. Each action of the root is a track.</summary>
public class CommonAction : SerializedIdentityData, IAssetCollector, INestedAssetCollector, IInitializable
{
    public ActionParallel Action = null!;

    public virtual void CollectAssets(List<AssetReference> assets) => AssetCollectorHelper.CollectActionAssets(Action, assets);

    public virtual void CollectNestedAsset(List<ScriptableAsset> assets) => AssetCollectorHelper.CollectActionNestedAssets(Action, assets);

    public virtual void Initialize() => Initialize(Action);

    private static void Initialize(IAction action)
    {
        (action as IInitializable)?.Initialize();
        foreach (var child in (action as IActionContainer)?.Actions ?? [])
            Initialize(child);
    }
}

public class CommonAction<TExtra> : CommonAction where TExtra : class
{
    /// <summary>Additional data for the code that uses the action, such as a description.</summary>
    public TExtra? Extra;

    public override void CollectAssets(List<AssetReference> assets)
    {
        base.CollectAssets(assets);
        (Extra as IAssetCollector)?.CollectAssets(assets);
    }
}

/// <summary>Marks an asset that is edited in an editor of its own.</summary>
public interface IEditableAsset;

public abstract class CommonActionAsset : ConfigAsset, IEditableAsset;

public abstract class CommonActionAsset<T> : CommonActionAsset where T : CommonAction
{
    public T data = null!;

    public override IIdentityData Data => data;
}
