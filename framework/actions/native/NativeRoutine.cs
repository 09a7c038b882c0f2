using System.Runtime.CompilerServices;
using Engine.Maths;
using Engine.Memory;
using Framework.Base;
using Framework.World;

namespace Framework.Actions;

/// <summary>A running routine, which combines the results of its tracks.</summary>
public unsafe struct NativeRoutine
{
    public const int MAX_TRACK = 64;
    public const int TRACK_END = MAX_TRACK * sizeof(uint);

    private TrackTable _tracks;

    /// <summary>The number that identifies the routine in the log. Launchers may set it.</summary>
    public int Id;
    public ActionParallelPolicy Policy;
    public int TrackNum;

    /// <summary>The master, if this is its solo routine.</summary>
    public EntityAbbr Solo;

    /// <summary>The routine's own handle.</summary>
    public int InstanceId;
    public NativeRoutineContext State;

    public readonly bool HasCode(NativeActionCode bits) => State.Code.Has(bits);

    public readonly VersionedIndex GetTrack(int index) => _tracks[index];

    public void OnEnter() => State.Code = NativeActionCode.Running;

    public void OnExit() => State.Code |= NativeActionCode.Exited;

    public void Interrupt() => State.Code = NativeActionCode.Failed | NativeActionCode.Exited;

    public void TobeDisposed() => State.Code |= NativeActionCode.Disposed;

    /// <summary>Creates the tracks for this launch: one for the master or launcher, or one for each target.</summary>
    public void InitializeTracks(in NativeRoutineData data, UnmanagedPool<NativeTrackRuntime> tracks, LaunchIntent intent)
    {
        State.Code = NativeActionCode.NotStart;
        if (data.SoloPriority > 0)
            Solo = State.Master;
        for (var i = 0; i < data.Count; i++)
        {
            var track = data[i];
            if (!track.CanExecute(intent))
                continue;
            var (first, count) = track.Belongs.Type switch
            {
                NativeTrackBelongType.Target => (2, State.TargetCount),
                NativeTrackBelongType.Launcher => (1, 1),
                _ => (0, 1),
            };
            for (var target = first; target < first + count; target++)
            {
                AddTrack(track, target, tracks);
                if (TrackNum < MAX_TRACK)
                    continue;
                Log.Error($"track count is out of max support {MAX_TRACK}");
                return;
            }
        }
    }

    /// <summary>The number of the routine's frames that are due in this frame of the world.</summary>
    public readonly int CalculateTicks(int frame) =>
        frame < State.StartFrame ? 0 : Mathematics.ToInt(State.PlaySpeed * (frame - State.StartFrame + 1)) - State.Time;

    /// <summary>
    /// Runs the frames that are due. While a track makes the routine wait, they pile up and the track is tried once in each frame of the
    /// world. After the wait all of them are run at once. An ended routine is closed, and its owner must release it.
    /// </summary>
    public void Update(UnmanagedPool<NativeTrackRuntime> tracks, NativeActionEx* context)
    {
        for (var due = CalculateTicks(context->Time.Frame); due > 0 && !HasCode(NativeActionCode.Exited); due--)
        {
            Tick(tracks, context);
            if (HasCode(NativeActionCode.WaitingGlobally))
                break;
        }
        if (HasCode(NativeActionCode.Exited))
            Close(tracks, context);
    }

    /// <summary>Ends the running actions, and lets the master start another solo routine.</summary>
    public void Close(UnmanagedPool<NativeTrackRuntime> tracks, NativeActionEx* context)
    {
        TickExited(tracks, context);
        if (context->Nodes.TryGet(Solo, out var master, EntityRequireLevel.NotDispose))
            context->Accessor.GetSolo(master)->ResetByExecuting(InstanceId);
        TobeDisposed();
    }

    /// <summary>Runs one frame of the routine.</summary>
    public void Tick(UnmanagedPool<NativeTrackRuntime> tracks, NativeActionEx* context)
    {
        if (State.Code == NativeActionCode.NotStart)
            OnEnter();
        var wasWaiting = HasCode(NativeActionCode.WaitingGlobally);
        var isWaiting = false;
        var isDone = true;
        var count = HasCode(NativeActionCode.Running) && HasOwners(context->Nodes) ? TrackNum : 0;
        for (var i = 0; i < count && !HasCode(NativeActionCode.Exited); i++)
        {
            var code = TickTrack(i, tracks, context, wasWaiting);
            if (code == NativeActionCode.No)
                throw new Exception($"Track {i} has no code.");
            if (code.Has(NativeActionCode.Failed))
            {
                if (Policy == ActionParallelPolicy.FailIfOneFailed)
                    State.Code = NativeActionCode.Failed | NativeActionCode.Exited;
            }
            else if (code.Has(NativeActionCode.Succeed))
            {
                if (Policy == ActionParallelPolicy.SuccessIfOneSucceed)
                    State.Code = NativeActionCode.Succeed | NativeActionCode.Exited;
            }
            else if (!code.Has(NativeActionCode.Exited))
            {
                isDone = false;
                isWaiting |= code.Has(NativeActionCode.WaitingGlobally);
            }
        }
        if (HasCode(NativeActionCode.Exited))
            return;
        if (isDone)
        {
            State.Code = NativeActionCode.Exited
                | (Policy == ActionParallelPolicy.FailIfOneFailed ? NativeActionCode.Succeed : NativeActionCode.Failed);
            return;
        }
        State.Code = isWaiting ? NativeActionCode.Running | NativeActionCode.WaitingGlobally : NativeActionCode.Running;
        if (!isWaiting)
            State.Time++;
    }

    public readonly void TickExited(UnmanagedPool<NativeTrackRuntime> tracks, NativeActionEx* context)
    {
        for (var i = 0; i < TrackNum; i++)
        {
            try { tracks[_tracks[i]]->TickExited(context); }
            catch (Exception exception) { Report(i, exception, context); }
        }
    }

    /// <summary>Releases the memory of the tracks.</summary>
    public void ReleaseTracks(UnmanagedPool<NativeTrackRuntime> tracks)
    {
        for (; TrackNum > 0; TrackNum--)
            tracks.RemoveAt(_tracks[TrackNum - 1]);
    }

    private void AddTrack(NativeTrackStatic data, int target, UnmanagedPool<NativeTrackRuntime> tracks)
    {
        var index = tracks.Add();
        _tracks[TrackNum++] = index;
        tracks[index]->Static = data;
        tracks[index]->Initialize((NativeRoutineContext*)Unsafe.AsPointer(ref State), target);
    }

    private readonly bool HasOwners(in EntityNodeStorage nodes) =>
        nodes.TryGet(State.Master, out _, EntityRequireLevel.NotDispose)
        && nodes.TryGet(State.Launcher, out _, EntityRequireLevel.NotDispose);

    /// <summary>
    /// Runs a track. While the routine waits, only the tracks that cause it are run. If an action throws, its track fails.
    /// </summary>
    private readonly NativeActionCode TickTrack(
        int index, UnmanagedPool<NativeTrackRuntime> tracks, NativeActionEx* context, bool onlyWaiting)
    {
        var track = tracks[_tracks[index]];
        var code = track->GetTrackCode();
        if (!context->Nodes.TryGet(track->Target, out _, track->Static.Require))
            track->Interrupt();
        else if (code.Has(NativeActionCode.Failed | NativeActionCode.Exited) || onlyWaiting && code != NativeActionCode.WaitingGlobally)
            return code;
        else
        {
            try
            {
                if (onlyWaiting)
                    track->TickWaiting(context);
                else
                    track->Tick(context);
            }
            catch (Exception exception)
            {
                track->Interrupt();
                Report(index, exception, context);
            }
        }
        return track->GetTrackCode();
    }

    private readonly void Report(int track, Exception exception, NativeActionEx* context)
    {
        var action = NativeActionHelper.GetName(*context->Called);
        var text = $"Routine {Id} of {State.Launcher}, track {track}: {action} has failed.";
        Log.Exception(new InvalidOperationException(text, exception));
    }

    [InlineArray(MAX_TRACK)]
    private struct TrackTable
    {
        private VersionedIndex _00;
    }
}
