namespace Framework.Actions;

/// <summary>Calls its actions one after another in one frame, until one fails.</summary>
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

    protected override NativeActionList Own => Bodies;
}

/// <summary>Calls a shared list of actions in one frame.</summary>
public class SkillGroupActionRefWrapper : GroupWrapper
{
    public SkillActionGroupAssetReference? Asset;

    protected override SkillActionGroupAssetReference? Shared => Asset;
}

public abstract class GroupWrapper : NativeBodiesWrapper<GroupAction>
{
    protected override GroupAction GetBody(int slots, int nodes) => new() { ReturnType = ReturnType, Nodes = nodes };
}
