using Engine.Content;
using Framework.Assets;
using Framework.Base;
using Framework.World;

namespace Framework.Actions;

/// <summary>Calls its actions one after another at one moment, until one fails.</summary>
public unsafe struct GroupAction : INativeAction
{
    public ContainerActionReturnType ReturnType;

    /// <summary>The number of the actions.</summary>
    public int Nodes;

    public readonly NativeActionNodeReturn Execute(in NativeActionCall call)
    {
        var result = NativeContainer.InvokeAll(call, call.Action + 1, Nodes);
        return call.Track->Exited ? NativeActionNodeReturn.Succeed : NativeContainer.OfResult(ReturnType, result);
    }
}

public class SkillGroupActionWrapper : GroupWrapper
{
    public NativeActionList Bodies = [];

    public override bool Enabled => m_Enabled && Bodies.Count > 0;

    protected override IEnumerable<IAction> Actions => Bodies;

    public override void CollectAssets(List<AssetReference> assets) => Bodies.CollectAssets(assets);
}

/// <summary>The same with actions that others use too.</summary>
public class SkillGroupActionRefWrapper : GroupWrapper
{
    public SkillActionGroupAssetReference? Asset;

    public override bool Enabled => m_Enabled && Asset.NotNull();

    protected override IEnumerable<IAction> Actions => SkillActionGroupData.Read(Asset);

    public override void CollectAssets(List<AssetReference> assets) => AssetCollectorHelper.Collect(assets, [Asset]);
}

public abstract unsafe class GroupWrapper : NativeInstantWrapper, IAssetCollector
{
    public ContainerActionReturnType ReturnType;

    protected abstract IEnumerable<IAction> Actions { get; }

    public abstract void CollectAssets(List<AssetReference> assets);

    public override void CreateNative(NativeAction* action, NativeActionCreateEssential essential)
    {
        essential.CheckRoom(action, 1);
        var (slots, count) = NativeActionHelper.CreateAll(Actions, action + 1, essential);
        *action->Body<GroupAction>() = new() { ReturnType = ReturnType, Nodes = count };
        NativeActionEntry<GroupAction>.WriteHeader(action, 1 + slots, this, 0, essential.Tick);
    }
}

/// <summary>Actions that several groups and loops share.</summary>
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
