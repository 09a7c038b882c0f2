using Framework.Actions;
using Framework.Ai;
using Framework.Tests.Actions;

namespace Framework.Tests.Behaviors;

/// <summary>Notes each call and gives an answer, which only depends on its number and the frame where none is authored.</summary>
public struct AnswerAction : INativeAction
{
    public int Id;
    public NativeActionNodeReturn Answer;
    public bool Throws;

    public static NativeActionNodeReturn Guess(int id, int frame, NativeActionUpdateIntent intent) =>
        (NativeActionNodeReturn)((uint)((id * 31 + frame) * 7 + (int)intent) * 2654435761u >> 30);

    public readonly NativeActionNodeReturn Execute(in NativeActionCall call)
    {
        lock (ActionNotes.All)
            ActionNotes.All.Add($"{call.Time.Frame}:{Id}{(call.Intent == NativeActionUpdateIntent.Update ? "" : call.Intent)}");
        if (Throws)
            throw new InvalidOperationException("out of its mind");
        return Answer != 0 ? Answer : Guess(Id, call.Time.Frame, call.Intent);
    }
}

public class AnswerTask : NativeBehaviorNode<AnswerAction>
{
    public int Id;
    public NativeActionNodeReturn Answer;
    public bool Throws;

    /// <summary>Whether it is also told that it begins and ends.</summary>
    public bool IsTold;

    public override NativeActionUpdateRequire UpdateRequires =>
        IsTold ? NativeActionUpdateRequire.Update | NativeActionUpdateRequire.Enter : NativeActionUpdateRequire.Update;

    protected override void InitializeNativeData(ref AnswerAction data, in NativeActionCreateEssential essential) =>
        data = new() { Id = Id, Answer = Answer, Throws = Throws };
}
