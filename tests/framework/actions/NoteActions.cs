using Framework.Actions;

namespace Framework.Tests.Actions;

/// <summary>What the actions of a test have written, call by call.</summary>
public static class ActionNotes
{
    public static List<string> All { get; } = [];

    public static string Read()
    {
        var text = string.Join(' ', All);
        All.Clear();
        return text;
    }
}

/// <summary>Notes each call, and fails before a frame of the world.</summary>
public struct NoteAction : INativeAction
{
    public int Id;
    public int Until;

    public readonly NativeActionNodeReturn Execute(in NativeActionCall call)
    {
        ActionNotes.All.Add($"{call.Time.Frame}:{Id}");
        return call.Time.Frame < Until ? NativeActionNodeReturn.Failed : NativeActionNodeReturn.Succeed;
    }
}

public class Note : SkillNativeConditionWrapper<NoteAction>
{
    public int Id;
    public int Until;

    protected override void SetNativeData(ref NoteAction data, in NativeActionCreateEssential essential)
    {
        data.Id = Id;
        data.Until = Until;
    }
}

/// <summary>Notes each call with what it has kept since it began, and ends by itself at a frame of the world.</summary>
public struct LastingNoteAction : INativeAction
{
    public int Id;
    public int Until;
    public NativeActionNodeReturn Result;

    public readonly NativeActionNodeReturn Execute(in NativeActionCall call)
    {
        if (call.Intent == NativeActionUpdateIntent.Enter)
            call.KeepData(new float3(Id));
        ActionNotes.All.Add($"{call.Time.Frame}:{Id}{call.Intent}{call.ReadData<float3>().Z}");
        return call.Intent == NativeActionUpdateIntent.Update
            ? call.Time.Frame < Until ? NativeActionNodeReturn.Running : Result
            : NativeActionNodeReturn.Succeed;
    }
}

public class LastingNote : NativeIntervalWrapper<LastingNoteAction>
{
    public int Id;
    public int Until = int.MaxValue;
    public NativeActionNodeReturn Result = NativeActionNodeReturn.Succeed;

    protected override void SetNativeData(ref LastingNoteAction data, in NativeActionCreateEssential essential)
    {
        data.Id = Id;
        data.Until = Until;
        data.Result = Result;
    }
}
