using Framework.World;

namespace Framework.Actions;

/// <summary>Calls its actions several times in one frame, until one fails.</summary>
public unsafe struct ForLoopAction : INativeAction
{
    public ContainerActionReturnType ReturnType;
    public Variable<int> Count;

    /// <summary>The number of the actions.</summary>
    public int Nodes;

    /// <summary>The number of slots that the loop itself takes.</summary>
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

    protected override NativeActionList Own => Bodies;
}

/// <summary>Repeats a shared list of actions in one frame.</summary>
public class ForLoopActionRefWrapper : ForLoopWrapper
{
    public SkillActionGroupAssetReference? Asset;

    protected override SkillActionGroupAssetReference? Shared => Asset;
}

public abstract class ForLoopWrapper : NativeBodiesWrapper<ForLoopAction>
{
    public VariableInfo<int> Count = 0;

    protected override ForLoopAction GetBody(int slots, int nodes) =>
        new() { ReturnType = ReturnType, Count = Count, Nodes = nodes, BodySize = slots };
}
