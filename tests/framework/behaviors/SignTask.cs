using Framework.Actions;
using Framework.Ai;
using Framework.Tests.Actions;

namespace Framework.Tests.Behaviors;

/// <summary>Notes the entity whose mind it is in, after a moment in which another thread can get ahead.</summary>
public struct SignAction : INativeAction
{
    public readonly unsafe NativeActionNodeReturn Execute(in NativeActionCall call)
    {
        Thread.SpinWait(1000);
        lock (ActionNotes.All)
            ActionNotes.All.Add($"{call.Track->Root->Master.Index}");
        return NativeActionNodeReturn.Succeed;
    }
}

public class SignTask : NativeBehaviorNode<SignAction>
{
    protected override void InitializeNativeData(ref SignAction data, in NativeActionCreateEssential essential) { }
}
