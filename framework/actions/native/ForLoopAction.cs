using Engine.Content;
using Framework.Assets;
using Framework.Base;
using Framework.World;

namespace Framework.Actions;

/// <summary>Calls its actions several times over at one moment, until one fails.</summary>
public unsafe struct ForLoopAction : INativeAction
{
    public ContainerActionReturnType ReturnType;
    public Variable<int> Count;

    /// <summary>The number of the actions.</summary>
    public int Nodes;

    /// <summary>The slots of the loop itself.</summary>
    public int BodySize;

    public readonly NativeActionNodeReturn Execute(in NativeActionCall call)
    {
        var result = NativeActionNodeReturn.Succeed;
        for (var left = call.Get(Count); left > 0 && result == NativeActionNodeReturn.Succeed && !call.Track->Exited; left--)
            result = NativeContainer.InvokeAll(call, call.Action + BodySize, Nodes);
        return call.Track->Exited ? NativeActionNodeReturn.Succeed : NativeContainer.OfResult(ReturnType, result);
    }
}

public class ForLoopActionWrapper : ForLoopWrapper
{
    public NativeActionList Bodies = [];

    public override bool Enabled => m_Enabled && Bodies.Count > 0;

    protected override IEnumerable<IAction> Actions => Bodies;

    public override void CollectAssets(List<AssetReference> assets) => Bodies.CollectAssets(assets);
}

/// <summary>The same with actions that others use too.</summary>
public class ForLoopActionRefWrapper : ForLoopWrapper
{
    public SkillActionGroupAssetReference? Asset;

    public override bool Enabled => m_Enabled && Asset.NotNull();

    protected override IEnumerable<IAction> Actions => SkillActionGroupData.Read(Asset);

    public override void CollectAssets(List<AssetReference> assets) => AssetCollectorHelper.Collect(assets, [Asset]);
}

public abstract unsafe class ForLoopWrapper : NativeInstantWrapper, IAssetCollector
{
    public ContainerActionReturnType ReturnType;
    public VariableInfo<int> Count = 0;

    protected abstract IEnumerable<IAction> Actions { get; }

    public abstract void CollectAssets(List<AssetReference> assets);

    public override void CreateNative(NativeAction* action, NativeActionCreateEssential essential)
    {
        const int own = 2;
        essential.CheckRoom(action, own);
        var (slots, count) = NativeActionHelper.CreateAll(Actions, action + own, essential);
        *action->Body<ForLoopAction>() = new() { ReturnType = ReturnType, Count = Count, Nodes = count, BodySize = own };
        NativeActionEntry<ForLoopAction>.WriteHeader(action, own + slots, this, 0, essential.Tick);
    }
}
