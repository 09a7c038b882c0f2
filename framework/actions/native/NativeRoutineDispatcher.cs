using Engine.Memory;
using Framework.World;

namespace Framework.Actions;

/// <summary>Starts routines and holds the memory of all that run in a world.</summary>
/// <param name="capacity">How many routines may run at once. They have four times as many tracks.</param>
public unsafe struct NativeRoutineDispatcher(int capacity) : IDisposable
{
    private const int TracksEach = 4;

    public UnmanagedPool<NativeRoutine> Routines = new(capacity, safety: true);
    public UnmanagedPool<NativeTrackRuntime> Tracks = new(capacity * TracksEach, safety: true);

    /// <summary>Any number of jobs may start routines at once.</summary>
    /// <param name="frame">The world's.</param>
    /// <param name="data">What is to run.</param>
    /// <param name="master">Who acts.</param>
    /// <param name="solo">That of the master, for routines of which it runs only one.</param>
    /// <param name="targets">The first eight are kept.</param>
    /// <param name="count">That of the targets.</param>
    /// <param name="launcher">The skill itself.</param>
    /// <param name="vector">The point, direction or tiles that were aimed at.</param>
    /// <param name="intent">Which tracks are made.</param>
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

    /// <summary>Gives the memory of a routine and its tracks back.</summary>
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

    /// <summary>Two skills of one master may be launched at once: only the more important one gets it.</summary>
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
