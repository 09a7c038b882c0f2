/*
 * Ends a node with a result fixed at authoring time: the wrapper casts the author's choice to the
 * native result, and the action returns it unchanged.
 */
namespace Framework.Actions;

/// <summary>Returns the authored result.</summary>
public struct ReturnAction : INativeAction
{
    public NativeActionNodeReturn Value;

    public readonly NativeActionNodeReturn Execute(in NativeActionCall call) => Value;
}

/// <summary>The results that authors can choose.</summary>
public enum ENativeActionNodeReturn
{
    /// <summary>
    /// The numbers are taken from NativeActionNodeReturn because SetNativeData casts between the
    /// two enums; a member with a number of its own would be returned as another result.
    /// </summary>
    Failed = NativeActionNodeReturn.Failed,
    Succeed = NativeActionNodeReturn.Succeed,
    Running = NativeActionNodeReturn.Running,
}

public class ReturnActionWrapper : NativeInstantWrapper<ReturnAction>
{
    public ENativeActionNodeReturn Return = ENativeActionNodeReturn.Succeed;

    protected override void SetNativeData(ref ReturnAction data, in NativeActionCreateEssential essential) =>
        data.Value = (NativeActionNodeReturn)Return;
}
