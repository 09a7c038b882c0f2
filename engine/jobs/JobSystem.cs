using System.Diagnostics.CodeAnalysis;
using Engine.Machine;

namespace Engine.Jobs;

/// <summary>
/// Runs jobs on worker threads. A scheduled job starts when somebody waits or asks for it or says <see cref="StartScheduled"/>: so
/// small jobs that are waited for at once wake no thread. With no workers a job has ended when its scheduling returns.
/// A job that throws is logged, and loses only the batch that threw; those that wait for it run all the same.
/// </summary>
public static unsafe class JobSystem
{
    /// <summary>How often a thread that waits for the last batches of others looks again before it sleeps: some 50 µs.</summary>
    private const int LooksBeforeSleep = 100;

    private static readonly object Gate = new();
    private static readonly SemaphoreSlim Sleepers = new(0);

    [ThreadStatic] private static ScheduledJob? _running;

    private static ScheduledJob[] _jobs = new ScheduledJob[64];
    private static int _jobCount = 1; // Number 0 is the empty handle.
    private static volatile int _unfinished;
    private static ScheduledJob? _first;
    private static ScheduledJob? _last;
    private static Thread[] _workers = [];
    private static bool _isStopping;
    private static int _sleeping;
    private static int _waiting;

    /// <summary>The log for exceptions of jobs that are scheduled from now on. Without one, each is logged in full.</summary>
    internal static FailureLog? Failures { get; set; }

    /// <summary>Called before each batch, on its thread. Tests wait there, so that the threads meet in any order.</summary>
    internal static Action? BatchBegins { get; set; }

    /// <summary>The number of worker threads. Setting it waits for all jobs.</summary>
    public static int WorkerCount
    {
        get => _workers.Length;
        set
        {
            ArgumentOutOfRangeException.ThrowIfNegative(value);
            CompleteAll();
            lock (Gate)
            {
                _isStopping = true;
                Wake(_sleeping);
            }
            foreach (var worker in _workers)
                worker.Join();
            _isStopping = false;
            _workers = new Thread[value];
            for (var i = 0; i < value; i++)
            {
                _workers[i] = new Thread(RunWorker) { IsBackground = true, Name = $"Job worker {i}" };
                _workers[i].Start();
            }
        }
    }

    public static JobHandle Schedule<T>(T job, JobHandle after = default) where T : struct, IJob =>
        Schedule(new Once<T>(job), 1, null, 1, isInOrder: false, after);

    /// <summary>One worker runs the indexes in ascending order. An exception ends them all.</summary>
    public static JobHandle ScheduleFor<T>(T job, int length, JobHandle after = default) where T : struct, IJobFor =>
        ScheduleParallelFor(job, length, Math.Max(length, 1), after);

    /// <summary>Cuts the indexes into runs and spreads these over the workers. An exception ends its run.</summary>
    public static JobHandle ScheduleParallelFor<T>(T job, int length, int run, JobHandle after = default) where T : struct, IJobFor
    {
        ArgumentOutOfRangeException.ThrowIfNegative(length);
        return Schedule(job, length, null, run, isInOrder: false, after);
    }

    /// <summary>Reads the number of indexes when the job starts, so that a job before it can find it out.</summary>
    public static JobHandle ScheduleParallelFor<T>(T job, int* length, int run, JobHandle after = default) where T : struct, IJobFor
    {
        ArgumentNullException.ThrowIfNull(length);
        return Schedule(job, 0, length, run, isInOrder: false, after);
    }

    /// <summary>One worker runs the indexes in ascending order, with one copy of the job. An exception ends its index.</summary>
    internal static JobHandle ScheduleInOrder<T>(T job, int length, JobHandle after) where T : struct, IJobFor =>
        Schedule(job, length, null, 1, isInOrder: true, after);

    /// <summary>Logs what a part of a batch has thrown, for a job that then goes on with the rest, as if it had ended the batch.</summary>
    /// <param name="exception">What was thrown.</param>
    /// <param name="part">A number of that part. What comes again and again is logged in full once for each.</param>
    public static void Report(Exception exception, int part) =>
        Log(_running != null ? _running.Failures : Failures, exception, part);

    /// <summary>Lets the workers begin with what has been scheduled.</summary>
    public static void StartScheduled()
    {
        lock (Gate)
        {
            if (_first != null && _sleeping != 0)
                Wake(1);
        }
    }

    public static void CompleteAll()
    {
        if (_unfinished != 0)
            WorkUntilComplete(null);
    }

    internal static void Log(FailureLog? failures, Exception exception, int part = 0)
    {
        if (failures == null)
            ConsoleLog.Exception(exception);
        else
            failures.Add(exception, part);
    }

    internal static bool IsCompletedOrStart(JobHandle handle)
    {
        if (IsCompleted(handle))
            return true;
        StartScheduled();
        return false;
    }

    private static bool IsCompleted(JobHandle handle) =>
        handle.Id == 0 || Volatile.Read(ref _jobs[handle.Id].Version) != handle.Version;

    internal static void Complete(JobHandle handle)
    {
        if (!IsCompleted(handle))
            WorkUntilComplete(handle);
    }

    internal static JobHandle Combine(ReadOnlySpan<JobHandle> handles)
    {
        var unfinished = 0;
        var last = default(JobHandle);
        foreach (var handle in handles)
        {
            if (IsCompleted(handle) || handle == last)
                continue;
            unfinished++;
            last = handle;
        }
        return unfinished < 2 ? last : Schedule(default(Nothing), 0, null, 1, isInOrder: false, handles);
    }

    /// <summary>Gives a new job its number, for ever.</summary>
    internal static void Enlist(ScheduledJob job)
    {
        if (_jobCount == _jobs.Length)
            Array.Resize(ref _jobs, _jobCount * 2);
        job.Id = _jobCount;
        _jobs[_jobCount++] = job;
    }

    private static JobHandle Schedule<T>(
        in T job, int length, int* deferredLength, int run, bool isInOrder, params ReadOnlySpan<JobHandle> after)
        where T : struct, IJobFor
    {
        ArgumentOutOfRangeException.ThrowIfNegativeOrZero(run);
        ThrowInsideJob();
        JobHandle handle;
        lock (Gate)
            handle = Enqueue(ScheduledJob<T>.Rent(job, length, deferredLength, run, isInOrder), after);
        if (_workers.Length == 0)
            Complete(handle);
        return handle;
    }

    private static JobHandle Enqueue(ScheduledJob scheduled, ReadOnlySpan<JobHandle> after)
    {
        scheduled.Failures = Failures;
        var handle = scheduled.Handle;
        _unfinished++;
        foreach (var dependency in after)
        {
            if (IsCompleted(dependency))
                continue;
            _jobs[dependency.Id].Dependants.Add(scheduled);
            scheduled.UnfinishedDependencies++;
        }
        if (scheduled.UnfinishedDependencies == 0)
            Ready(scheduled);
        return handle;
    }

    /// <summary>Queues a job that has nothing left to wait for, or ends it, and those that only waited for it, when it is empty.</summary>
    private static void Ready(ScheduledJob job)
    {
        for (ScheduledJob? next = job; next != null;)
        {
            var ready = next;
            next = ready.Next;
            ready.Next = null;
            if (ready.Begin())
            {
                if (_first == null)
                    _first = ready;
                else
                    _last!.Next = ready;
                _last = ready;
            }
            else
            {
                next = End(ready, next);
            }
        }
    }

    /// <summary>Ends a job and puts those that now have nothing left to wait for before the others.</summary>
    private static ScheduledJob? End(ScheduledJob job, ScheduledJob? others)
    {
        for (var i = job.Dependants.Count - 1; i >= 0; i--)
        {
            var dependant = job.Dependants[i];
            if (--dependant.UnfinishedDependencies != 0)
                continue;
            dependant.Next = others;
            others = dependant;
        }
        job.Dependants.Clear();
        Volatile.Write(ref job.Version, job.Version + 1);
        job.Recycle();
        _unfinished--;
        return others;
    }

    /// <summary>Takes the next batch. Only the first job of the queue is worked on, so a job is out of the queue when it ends.</summary>
    private static bool TryTake([NotNullWhen(true)] out ScheduledJob? job, out int batch)
    {
        while ((job = _first) != null)
        {
            var found = job.TryTake(out batch);
            if (job.IsTaken)
                _first = job.Next;
            if (!found)
                continue;
            job.Threads++;
            WakeForRest();
            return true;
        }
        batch = 0;
        return false;
    }

    private static void Work(ScheduledJob job, int batch)
    {
        _running = job;
        job.Work(batch);
        _running = null;
        lock (Gate)
        {
            if (_first == job)
                _first = job.Next;
            if (--job.Threads != 0)
                return;
            if (End(job, null) is { } ready)
                Ready(ready);
            if (_waiting != 0)
                Monitor.PulseAll(Gate);
        }
    }

    /// <summary>Works until the job, or with none every job, has ended.</summary>
    private static void WorkUntilComplete(JobHandle? awaited)
    {
        ThrowInsideJob();
        while (!IsComplete(awaited))
        {
            for (var looks = 0; looks < LooksBeforeSleep && Volatile.Read(ref _first) == null && !IsComplete(awaited); looks++)
                Thread.SpinWait(20);

            ScheduledJob? job;
            int batch;
            lock (Gate)
            {
                while (!TryTake(out job, out batch) && !IsComplete(awaited))
                {
                    _waiting++;
                    Monitor.Wait(Gate);
                    _waiting--;
                }
            }
            if (job != null)
                Work(job, batch);
        }
        if (Volatile.Read(ref _first) != null)
            StartScheduled();
    }

    private static bool IsComplete(JobHandle? awaited) => awaited is { } handle ? IsCompleted(handle) : _unfinished == 0;

    private static void RunWorker()
    {
        while (true)
        {
            ScheduledJob? job;
            int batch;
            lock (Gate)
            {
                if (_isStopping)
                    return;
                if (!TryTake(out job, out batch))
                    _sleeping++;
            }
            if (job == null)
                Sleepers.Wait();
            else
                Work(job, batch);
        }
    }

    /// <summary>Wakes one worker when there is enough work for it; that one will wake the next.</summary>
    private static void WakeForRest()
    {
        if (_sleeping != 0 && _first is { NeedsHelp: true })
            Wake(1);
    }

    private static void Wake(int workers)
    {
        if (workers == 0)
            return;
        _sleeping -= workers;
        Sleepers.Release(workers);
    }

    private static void ThrowInsideJob()
    {
        if (_running != null)
            throw new InvalidOperationException("A job can neither schedule jobs nor wait for them.");
    }

    private struct Once<T>(T job) : IJobFor where T : struct, IJob
    {
        private T _job = job;

        public void Execute(int index) => _job.Execute();
    }

    private struct Nothing : IJobFor
    {
        public readonly void Execute(int index) { }
    }
}
