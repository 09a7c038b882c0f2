using Engine.Memory;
using Framework.World;

namespace Framework.Actions;

/// <summary>Starts routines, and holds the memory of all that run in a world.</summary>
/// <param name="capacity">The number of routines that can run at once. There is room for four times as many tracks.</param>
public unsafe struct NativeRoutineDispatcher(int capacity) : IDisposable
{
    private const int TracksEach = 4;

    public UnmanagedPool<NativeRoutine> Routines = new(capacity, safety: true);
    public UnmanagedPool<NativeTrackRuntime> Tracks = new(capacity * TracksEach, safety: true);

    /// <summary>Starts a routine. Several jobs may do so at once.</summary>
    /// <param name="frame">The world's frame.</param>
    /// <param name="data">The compiled routine.</param>
    /// <param name="master">The entity that acts.</param>
    /// <param name="solo">The master's component for solo routines.</param>
    /// <param name="targets">The targets, of which the first eight are kept.</param>
    /// <param name="count">The number of targets.</param>
    /// <param name="launcher">The entity of the skill.</param>
    /// <param name="vector">The point, direction or tiles that were aimed at.</param>
    /// <param name="intent">Whether the routine is run or only tested, which decides about its tracks.</param>
    /// <returns>Null if the master is busy with something as important, or there is no track to run.</returns>
    public readonly VersionedIndex Dispatch(int frame, in NativeRoutineData data, EntityNode* master, SoloTaskComponent* solo,
        EntityNode** targets, int count, EntityNode* launcher, float4 vector, LaunchIntent intent)
    {
        if (master == null)
            throw new Exception("Master Can't be null");
        if (data.SoloPriority > 0 && solo->Priority >= data.SoloPriority)
            return VersionedIndex.Null;

        var index = Routines.Add();
        var routine = Routines[index];
        routine->InstanceId = (int)index.GetRaw;
        if (data.SoloPriority > 0 && !TryTake(solo, new() { SoloInstance = routine->InstanceId, Priority = data.SoloPriority }))
        {
            Release(index);
            return VersionedIndex.Null;
        }
        try
        {
            routine->Policy = data.Policy;
            routine->State.StartFrame = frame;
            routine->State.PlaySpeed = 1;
            routine->State.Input.Set(BlackboardInputConstant.Vector, vector);
            routine->State.SetTargets(master, launcher, targets, count);
            routine->InitializeTracks(data, Tracks, intent);
            if (routine->TrackNum > 0)
                return index;
        }
        catch
        {
            GiveUp(index, solo);
            throw;
        }
        GiveUp(index, solo);
        return VersionedIndex.Null;
    }

    /// <summary>Releases the memory of a routine and its tracks.</summary>
    public readonly void Release(VersionedIndex index)
    {
        Routines[index]->ReleaseTracks(Tracks);
        Routines.RemoveAt(index);
    }

    private readonly void GiveUp(VersionedIndex index, SoloTaskComponent* solo)
    {
        if (solo != null)
            solo->ResetByExecuting((int)index.GetRaw);
        Release(index);
    }

    /// <summary>
    /// Reserves the master for a solo routine. Two may be launched at the same moment; the one with the higher priority wins.
    /// </summary>
    private static bool TryTake(SoloTaskComponent* solo, SoloTaskComponent taken)
    {
        while (true)
        {
            var seen = Volatile.Read(ref *(long*)solo);
            if (((SoloTaskComponent*)&seen)->Priority >= taken.Priority)
                return false;
            if (Interlocked.CompareExchange(ref *(long*)solo, *(long*)&taken, seen) == seen)
                return true;
        }
    }

    public void Dispose()
    {
        Routines.Dispose();
        Tracks.Dispose();
    }
}
