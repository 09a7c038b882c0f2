/*
 * Stores a selector as one block of consecutive slots and runs a single branch of it. CreateNative
 * writes the selector's own slots first, then for each usable branch its conditions directly
 * followed by its actions, and notes the position in a track. At run time Choose tests the
 * branches in that order and keeps the winner in a record, which Execute reads back in later calls
 * to continue, or to exit what is still running. The layout in CreateNative and the pointer sums
 * in Execute and Holds must therefore change together.
 */
using System.Runtime.CompilerServices;
using Framework.World;

namespace Framework.Actions;

/// <summary>A branch of a selector: its first slot, the number of slots for its conditions, and that for its actions.</summary>
public readonly record struct NativeSelectorTrack(ushort Index, byte ConditionNodes, byte FunctionNodes)
{
    /// <summary>
    /// BitCast demands equal sizes: two bytes for Index and one for each count make the four of a
    /// uint. Another field or a wider one would make both conversions throw.
    /// </summary>
    public static implicit operator uint(NativeSelectorTrack track) => Unsafe.BitCast<NativeSelectorTrack, uint>(track);

    public static implicit operator NativeSelectorTrack(uint value) => Unsafe.BitCast<uint, NativeSelectorTrack>(value);
}

/// <summary>Runs one branch: the first whose conditions are all met when the selector starts.</summary>
public unsafe struct SelectorAction : INativeAction
{
    public const int MAX_TRACK = 8;

    public ContainerActionReturnType ReturnType;
    public int TrackCount;

    /// <summary>The number of slots that the selector itself takes.</summary>
    public int BodySize;
    private Tracks _tracks;

    public void AddTrack(int index, int conditions, int functions)
    {
        if (TrackCount >= MAX_TRACK)
            throw new InvalidOperationException($"A selector can't have more than {MAX_TRACK} branches.");
        _tracks[TrackCount++] = new((ushort)index, (byte)conditions, (byte)functions);
    }

    public readonly NativeActionNodeReturn Execute(in NativeActionCall call)
    {
        if (call.Intent == NativeActionUpdateIntent.Enter)
            return Choose(call);
        var record = call.ReadData<RecordData>();
        // An empty record means that the selector was reached too late for an Enter call, or that its first branch has no conditions and
        // was chosen. That one is then simply chosen again.
        if (record == default && call.Intent == NativeActionUpdateIntent.Update)
        {
            if (Choose(call) == NativeActionNodeReturn.Failed)
                return NativeActionNodeReturn.Failed;
            // Choose saves its choice through the call and not in the local copy, so it has to be
            // read again before the branch is used.
            record = call.ReadData<RecordData>();
        }
        var branch = _tracks[record.CurrentTrackIndex];
        // Index counts from the end of the selector's own slots. With BodySize 2 and Index 3, the
        // branch starts five slots after the selector.
        var first = call.Action + BodySize + branch.Index;
        var frame = call.Track->TimeStack.Fetch() - call.Action->Begin;
        if (call.Intent == NativeActionUpdateIntent.Exit)
        {
            if (record.Running != 0)
                NativeContainer.Exit(call, first + record.CurrentActionIndex, frame);
            return NativeActionNodeReturn.Succeed;
        }
        // The length includes the conditions because CurrentActionIndex counts from the first of
        // them. Both ref values change here, so the record is saved afterwards.
        var result = NativeContainer.Run(call, first, branch.ConditionNodes + branch.FunctionNodes, frame,
            ref record.CurrentActionIndex, ref record.Running);
        call.KeepData(record);
        if (call.Track->Exited)
            return NativeActionNodeReturn.Succeed;
        return result switch
        {
            NativeActionNodeReturn.Failed => NativeContainer.OfFailure(ReturnType),
            NativeActionNodeReturn.Inactive => NativeActionNodeReturn.Running,
            _ => result,
        };
    }

    private readonly NativeActionNodeReturn Choose(in NativeActionCall call)
    {
        for (var i = 0; i < TrackCount; i++)
        {
            if (!Holds(call, _tracks[i]))
                continue;
            // Starting at ConditionNodes skips the conditions: with two slots of them, the first
            // action to run is in slot 2 of the branch.
            call.KeepData(new RecordData { CurrentTrackIndex = (ushort)i, CurrentActionIndex = _tracks[i].ConditionNodes });
            return NativeActionNodeReturn.Succeed;
        }
        return NativeActionNodeReturn.Failed;
    }

    private readonly bool Holds(in NativeActionCall call, NativeSelectorTrack branch)
    {
        var first = call.Action + BodySize + branch.Index;
        // A condition can take several slots, so the step is its NodeMemory: if the first of three
        // slots belongs to a condition of size 2, slots 0 and 2 are visited. Any result but Failed
        // counts as met, and a branch without conditions holds.
        for (var slot = 0; slot < branch.ConditionNodes; slot += first[slot].Header.NodeMemory)
        {
            if (call.Invoke(first + slot, NativeActionUpdateIntent.Update) == NativeActionNodeReturn.Failed)
                return false;
        }
        return true;
    }

    /// <summary>The progress of the selector.</summary>
    public record struct RecordData
    {
        public ushort CurrentTrackIndex;
        public ushort CurrentActionIndex;
        public ushort Running;
    }

    /// <summary>
    /// The runtime repeats the one field MAX_TRACK times inside the struct, which keeps the tracks
    /// in the action's own memory instead of in an array on the heap.
    /// </summary>
    [InlineArray(MAX_TRACK)]
    private struct Tracks
    {
        private NativeSelectorTrack _00;
    }
}

/// <summary>The authored selector. Its branches are sequences, in which disabled actions are run too.</summary>
public unsafe class NativeSelectorContainer : ActionSelectorContainer, INativeActionWrapper
{
    public void CreateNative(NativeAction* action, NativeActionCreateEssential essential)
    {
        const int own = 2;
        essential.CheckRoom(action, own);
        var body = new SelectorAction { ReturnType = m_Return, BodySize = own };
        var slots = 0;
        foreach (var child in Actions ?? [])
        {
            // Skipped children use up neither a track nor slots, so a track's number can differ
            // from the child's position in Actions.
            if (child is not ActionSequence { Enabled: true, Actions: { Count: > 0 } actions } branch)
                continue;
            var conditions = Create(actions.Take(branch.ConditionNodes), action + own + slots, essential);
            var functions = Create(actions.Skip(branch.ConditionNodes), action + own + slots + conditions, essential);
            body.AddTrack(slots, conditions, functions);
            // Branches of 1 + 2 and 2 + 1 slots get the indexes 0 and 3, and the header then
            // reports 2 + 6 = 8 slots.
            slots += conditions + functions;
        }
        *action->Body<SelectorAction>() = body;
        NativeActionEntry<SelectorAction>.WriteHeader(action, own + slots, this, m_Duration, essential.Tick);
        action->Header.Options = NativeActionOptions.PersistentAction;
    }

    private static int Create(IEnumerable<IAction> actions, NativeAction* first, in NativeActionCreateEssential essential) =>
        NativeActionHelper.CreateAll(actions, first, essential, alsoDisabled: true).Slots;
}
