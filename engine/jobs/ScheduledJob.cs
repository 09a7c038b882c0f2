using System.Diagnostics;
using System.Numerics;
using System.Runtime.CompilerServices;
using Engine.Memory;

namespace Engine.Jobs;

/// <summary>A job's place in the graph. It is used again after the job has ended. Its fields belong to the job system's lock.</summary>
internal abstract class ScheduledJob
{
    public readonly List<ScheduledJob> Dependants = [];
    public int Id;
    /// <summary>The job's version, which changes when it has ended. Handles with an older one are complete.</summary>
    public int Version;
    public int UnfinishedDependencies;
    public int Threads;
    public ScheduledJob? Next;
    public FailureLog? Failures;

    public JobHandle Handle => new(Id, Version);

    /// <summary>Readies the job when all that it waited for has ended. False when there is nothing to do.</summary>
    public abstract bool Begin();

    /// <summary>Takes a batch that nobody has taken. It may be called without the lock.</summary>
    public abstract bool TryTake(out int batch);

    public abstract bool IsTaken { get; }

    /// <summary>Whether what nobody has taken yet is worth waking a thread for.</summary>
    public abstract bool NeedsHelp { get; }

    /// <summary>Does the batch, and then those that no other thread takes.</summary>
    public abstract void Work(int batch);

    public abstract void Recycle();
}

/// <summary>A batch is a run of consecutive indexes. Every thread that takes part works on its own copy of the value.</summary>
internal sealed unsafe class ScheduledJob<T> : ScheduledJob where T : struct, IJobFor
{
    /// <summary>The least work in nanoseconds for which a thread is woken. For less it would come too late.</summary>
    private const long WorthWaking = 30_000;

    private static readonly double NanosecondsPerTick = 1e9 / Stopwatch.Frequency;

    private static ScheduledJob<T>? _free;

    /// <summary>How long a batch took the last time. At first a job is taken for a long one.</summary>
    private static double _batchNanoseconds = WorthWaking;

    private T _job;
    private int _length;
    private int* _deferredLength;
    private int _run;
    private bool _isInOrder;
    private int _batches;
    private int _taken;

    public static ScheduledJob<T> Rent(in T job, int length, int* deferredLength, int run, bool isInOrder)
    {
        var rented = _free;
        if (rented == null)
            JobSystem.Enlist(rented = new());
        else
            _free = (ScheduledJob<T>?)rented.Next;
        rented.Next = null;
        rented._job = job;
        rented._length = length;
        rented._deferredLength = deferredLength;
        rented._run = run;
        rented._isInOrder = isInOrder;
        return rented;
    }

    public override bool Begin()
    {
        if (_deferredLength != null)
            _length = *_deferredLength;
        _batches = _length <= 0 ? 0 : (_length - 1) / _run + 1;
        _taken = 0;
        return _batches > 0;
    }

    public override bool TryTake(out int batch)
    {
        // Who begins with the first batch of a job in order gets them all.
        var count = _isInOrder ? _batches : 1;
        batch = Interlocked.Add(ref _taken, count) - count;
        return batch < _batches;
    }

    public override bool IsTaken => Volatile.Read(ref _taken) >= _batches;

    public override bool NeedsHelp => (_batches - Volatile.Read(ref _taken)) * _batchNanoseconds >= WorthWaking;

    public override void Work(int batch)
    {
        var job = _job;
        var memory = BatchMemory.OfThisThread;
        // Looking at the clock costs as much as a small batch, and is for finding out whether others should help.
        var isAlone = JobSystem.WorkerCount == 0;
        var start = isAlone ? 0 : Stopwatch.GetTimestamp();
        var done = 0;
        var hasCalled = false;
        do
        {
            var first = batch * _run;
            JobSystem.BatchBegins?.Invoke();
            var begin = memory.Begin();
            try { Work(ref job, first, first + Math.Min(_run, _length - first)); }
            catch (Exception exception) { JobSystem.Log(Failures, exception); }
            memory.End(begin);

            if (isAlone || !BitOperations.IsPow2(++done))
                continue;
            _batchNanoseconds = (Stopwatch.GetTimestamp() - start) * NanosecondsPerTick / done;
            if (!hasCalled && done * _batchNanoseconds >= WorthWaking && NeedsHelp)
            {
                hasCalled = true;
                JobSystem.StartScheduled();
            }
        }
        while (_isInOrder ? ++batch < _batches : TryTake(out batch));
    }

    public override void Recycle()
    {
        if (RuntimeHelpers.IsReferenceOrContainsReferences<T>())
            _job = default;
        Next = _free;
        _free = this;
    }

    /// <summary>Stays a method of its own: loops within a try block keep checks in every step that they lose elsewhere.</summary>
    [MethodImpl(MethodImplOptions.NoInlining)]
    private static void Work(ref T job, int first, int end)
    {
        for (var i = first; i < end; i++)
            job.Execute(i);
    }
}
