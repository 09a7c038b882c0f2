using Engine.Content;
using Framework.Assets;
using Framework.Base;
using Framework.World;

namespace Framework.Actions;

/// <summary>Calls other actions in one frame: either its own or a shared list.</summary>
public abstract unsafe class NativeBodiesWrapper<T> : NativeInstantWrapper, IAssetCollector where T : unmanaged, INativeAction
{
    public ContainerActionReturnType ReturnType;

    public override bool Enabled => m_Enabled && (Own?.Count > 0 || Shared.NotNull());

    protected virtual NativeActionList? Own => null;

    protected virtual SkillActionGroupAssetReference? Shared => null;

    public override void CreateNative(NativeAction* action, NativeActionCreateEssential essential)
    {
        var own = NativeAction.Need(sizeof(T), NativeAction.SIZE);
        essential.CheckRoom(action, own);
        var (slots, nodes) = NativeActionHelper.CreateAll(Own ?? SkillActionGroupData.Read(Shared), action + own, essential);
        *action->Body<T>() = GetBody(own, nodes);
        NativeActionEntry<T>.WriteHeader(action, own + slots, this, 0, essential.Tick);
    }

    public void CollectAssets(List<AssetReference> assets)
    {
        Own?.CollectAssets(assets);
        AssetCollectorHelper.Collect(assets, [Shared]);
    }

    /// <param name="slots">The number of slots for the body, which the actions follow.</param>
    /// <param name="nodes">The number of the actions.</param>
    protected abstract T GetBody(int slots, int nodes);
}

/// <summary>A list of actions that several groups and loops share.</summary>
public class SkillActionGroupData : IdentityData, IAssetCollector
{
    public NativeActionList Actions = [];

    public static NativeActionList Read(SkillActionGroupAssetReference? asset) =>
        ConfigsManager.Instance.Read<SkillActionGroupData>(asset.GetAssetIdentity())?.Actions
            ?? throw new InvalidOperationException($"The group of actions {asset?.Guid} isn't loaded.");

    public void CollectAssets(List<AssetReference> assets) => Actions.CollectAssets(assets);
}

public class SkillActionGroupAsset : ConfigAsset<SkillActionGroupData>;

public class SkillActionGroupAssetReference(string guid = "") : ConfigAssetReference<SkillActionGroupAsset>(guid);
