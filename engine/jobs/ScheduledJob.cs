using System.Diagnostics;
using System.Numerics;
using System.Runtime.CompilerServices;
using Engine.Memory;

namespace Engine.Jobs;

/// <summary>
/// A job's place in the graph. It is used again after the job has ended. Its fields belong to the job system's lock. All that is the same
/// for every type of job stands here, and the rest in functions: virtual methods of generic classes would be compiled amid the game.
/// </summary>
internal unsafe class ScheduledJob(delegate*<ScheduledJob, int, void> work, delegate*<ScheduledJob, void> recycle)
{
    /// <summary>The least work in nanoseconds for which a thread is woken. For less it would come too late.</summary>
    private const long WorthWaking = 30_000;

    public readonly List<ScheduledJob> Dependants = [];
    public int Id;
    /// <summary>The job's version, which changes when it has ended. Handles with an older one are complete.</summary>
    public int Version;
    public int UnfinishedDependencies;
    public int Threads;
    public ScheduledJob? Next;
    public FailureLog? Failures;

    private int _length;
    private int* _deferredLength;
    private int _run;
    private bool _isInOrder;
    private int _batches;
    private int _taken;

    /// <summary>How long a batch took the last time. At first a job is taken for a long one.</summary>
    private double _batchNanoseconds = WorthWaking;

    public JobHandle Handle => new(Id, Version);

    public bool IsTaken => Volatile.Read(ref _taken) >= _batches;

    /// <summary>Whether what nobody has taken yet is worth waking a thread for.</summary>
    public bool NeedsHelp => (_batches - Volatile.Read(ref _taken)) * _batchNanoseconds >= WorthWaking;

    /// <summary>Readies the job when all that it waited for has ended. False when there is nothing to do.</summary>
    public bool Begin()
    {
        if (_deferredLength != null)
            _length = *_deferredLength;
        _batches = _length <= 0 ? 0 : (_length - 1) / _run + 1;
        _taken = 0;
        return _batches > 0;
    }

    /// <summary>Takes a batch that nobody has taken. It may be called without the lock.</summary>
    public bool TryTake(out int batch)
    {
        // Who begins with the first batch of a job in order gets them all.
        var count = _isInOrder ? _batches : 1;
        batch = Interlocked.Add(ref _taken, count) - count;
        return batch < _batches;
    }

    /// <summary>Does the batch, and then those that no other thread takes.</summary>
    public void Work(int batch) => work(this, batch);

    public void Recycle() => recycle(this);

    protected void Set(int length, int* deferredLength, int run, bool isInOrder)
    {
        _length = length;
        _deferredLength = deferredLength;
        _run = run;
        _isInOrder = isInOrder;
    }

    /// <param name="batch">The first one.</param>
    /// <param name="job">This thread's own copy of the value.</param>
    /// <param name="execute">Runs its indexes from one on, up to another.</param>
    protected void Work(int batch, ref byte job, delegate*<ref byte, int, int, void> execute)
    {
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
            try { execute(ref job, first, first + Math.Min(_run, _length - first)); }
            catch (Exception exception) { JobSystem.Log(Failures, exception); }
            memory.End(begin);

            if (isAlone || !BitOperations.IsPow2(++done))
                continue;
            _batchNanoseconds = Stopwatch.GetElapsedTime(start).TotalNanoseconds / done;
            if (!hasCalled && done * _batchNanoseconds >= WorthWaking && NeedsHelp)
            {
                hasCalled = true;
                JobSystem.StartScheduled();
            }
        }
        while (_isInOrder ? ++batch < _batches : TryTake(out batch));
    }
}

/// <summary>A batch is a run of consecutive indexes. Every thread that takes part works on its own copy of the value.</summary>
internal sealed unsafe class ScheduledJob<T>() : ScheduledJob(&WorkOn, &GiveBack) where T : struct, IJobFor
{
    private static ScheduledJob<T>? _free;

    private T _job;

    public static ScheduledJob<T> Rent(in T job, int length, int* deferredLength, int run, bool isInOrder)
    {
        var rented = _free;
        if (rented == null)
            JobSystem.Enlist(rented = new());
        else
            _free = (ScheduledJob<T>?)rented.Next;
        rented.Next = null;
        rented._job = job;
        rented.Set(length, deferredLength, run, isInOrder);
        return rented;
    }

    private static void WorkOn(ScheduledJob scheduled, int batch)
    {
        var job = ((ScheduledJob<T>)scheduled)._job;
        ((ScheduledJob<T>)scheduled).Work(batch, ref Unsafe.As<T, byte>(ref job), &Execute);
    }

    private static void GiveBack(ScheduledJob scheduled)
    {
        var job = (ScheduledJob<T>)scheduled;
        if (RuntimeHelpers.IsReferenceOrContainsReferences<T>())
            job._job = default;
        job.Next = _free;
        _free = job;
    }

    private static void Execute(ref byte copy, int first, int end)
    {
        ref var job = ref Unsafe.As<byte, T>(ref copy);
        for (var i = first; i < end; i++)
            job.Execute(i);
    }
}
