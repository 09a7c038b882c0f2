/*
 * Checks that JobSystem runs jobs once, in the order of their dependencies, and without garbage,
 * both with and without workers. The jobs at the end of the class write through raw pointers into
 * one native block, _numbers, and the tests read from its cells what ran and how often. A test
 * must therefore wait for its jobs before it reads or clears the cells. WorkerCount is shared by
 * the whole program, so each test that needs workers sets it and Dispose puts it back to 0.
 */
using Engine.Jobs;
using Engine.Machine;
using Engine.Maths;
using Engine.Memory;
using Tests.Shared;

namespace Engine.Tests.Jobs;

public sealed unsafe class JobSystemTests : IDisposable
{
    /// <summary>
    /// Native memory, because jobs hold plain pointers into it that the garbage collector must not
    /// move. It begins zeroed, which the counting jobs rely on.
    /// </summary>
    private readonly int* _numbers = NativeMemory.AllocateZeroed<int>(10_000, AllocatorKind.Persistent);

    public void Dispose()
    {
        // Comes before the memory is freed, so that no worker is left to write into it.
        JobSystem.WorkerCount = 0;
        NativeMemory.Free(_numbers, AllocatorKind.Persistent);
    }

    [Fact]
    public void Without_workers_a_job_has_ended_when_its_scheduling_returns()
    {
        var first = JobSystem.Schedule(new Append(_numbers, 1));
        JobSystem.ScheduleFor(new AppendIndex(_numbers, 10), 3, first);
        JobSystem.Schedule(new Append(_numbers, 2));

        Assert.True(first.IsCompleted);
        // Cell 0 holds the number of appended values, 5. They stand in the order of scheduling: 1,
        // then 10 + 0 to 10 + 2, then 2.
        Assert.Equal([5, 1, 10, 11, 12, 2], new Span<int>(_numbers, 6));
    }

    [Theory, InlineData(0), InlineData(1), InlineData(8)]
    public void Every_job_runs_once_and_after_all_that_it_depends_on(int workers)
    {
        JobSystem.WorkerCount = workers;
        const int Jobs = 2000;
        var handles = new JobHandle[Jobs];
        var random = new XorShift(7);
        for (var round = 0; round < 20; round++)
        {
            NativeMemory.Clear(_numbers, Jobs * sizeof(int));
            for (var i = 0; i < Jobs; i++)
            {
                // Both dependencies are drawn from the jobs before this one. Job 0 has none to
                // draw from, but as a multiple of five it doesn't use them.
                var a = random.Next(0, i);
                var b = random.Next(0, i);
                // Every fifth job stands alone, so that there is always something to do at once.
                handles[i] = i % 5 == 0
                    ? JobSystem.Schedule(new CountAfter(_numbers, i, i, i))
                    : JobSystem.Schedule(new CountAfter(_numbers, i, a, b), JobHandle.Combine(handles[a], handles[b]));
            }
            JobHandle.Combine(handles).Complete();

            Assert.All(handles, handle => Assert.True(handle.IsCompleted));
            // A job that ran too early leaves 0 and one that ran twice leaves 2, so a 1 in each
            // cell proves both count and order.
            Assert.Equal(Enumerable.Repeat(1, Jobs), new Span<int>(_numbers, Jobs).ToArray());
        }
    }

    [Theory, InlineData(0), InlineData(8)]
    public void Runs_cover_every_index_once_also_when_an_earlier_job_finds_out_how_many_there_are(int workers)
    {
        JobSystem.WorkerCount = workers;
        // The last cell, well beyond the longest length of 4097, so that counting never touches
        // it.
        var count = _numbers + 9_999;
        // The cases are no index at all, less than one run, exactly one run, 64 full runs with one
        // index left over, and a run length that would overflow if anything were added to it.
        foreach (var (length, run) in new[] { (0, 4), (1, 4), (4, 4), (4097, 64), (4097, int.MaxValue) })
        {
            NativeMemory.Clear(_numbers, 10_000 * sizeof(int));
            var known = JobSystem.ScheduleParallelFor(new CountIndex(_numbers), length, run);
            var found = JobSystem.Schedule(new Set(count, length), known);
            // The length is passed as a pointer and must be read only after the job before has
            // stored it. Read at scheduling it would still be 0, and the cells would end at 1
            // instead of 2.
            JobSystem.ScheduleParallelFor(new CountIndex(_numbers), count, run, found).Complete();

            // The extra cell behind the last index must stay 0, which shows that no run goes too
            // far.
            Assert.Equal(Enumerable.Repeat(2, length).Append(0), new Span<int>(_numbers, length + 1).ToArray());
        }
    }

    [Theory, InlineData(0), InlineData(8)]
    public void A_failing_run_is_logged_and_costs_neither_the_other_runs_nor_the_jobs_after_it(int workers)
    {
        JobSystem.WorkerCount = workers;
        var logged = new List<string>();
        void Listen(LogLevel level, string text)
        {
            // With workers the log may be written from another thread than the one that waits.
            lock (logged)
                logged.Add($"{level} {text}");
        }
        ConsoleLog.Written += Listen;
        try
        {
            var failing = JobSystem.ScheduleParallelFor(new CountIndex(_numbers) { FailsAt = 13 }, 40, 10);
            JobSystem.Schedule(new Set(_numbers + 100, 1), failing).Complete();
        }
        finally { ConsoleLog.Written -= Listen; }

        Assert.StartsWith("Exception System.InvalidOperationException: index 13", Assert.Single(logged));
        // With runs of 10, index 13 ends the run from 10 to 19: 10, 11 and 12 are counted, 13 to
        // 19 are not, and the other three runs are complete.
        Assert.Equal(Enumerable.Range(0, 40).Select(i => i is < 13 or >= 20 ? 1 : 0), new Span<int>(_numbers, 40).ToArray());
        Assert.Equal(1, _numbers[100]);
    }

    [Fact]
    public void Scheduled_jobs_start_when_told_or_asked_for_and_none_is_lost_when_all_cores_schedule_and_wait_at_once()
    {
        JobSystem.WorkerCount = 8;
        JobSystem.Schedule(new Set(_numbers + 1, 1), JobSystem.Schedule(new Set(_numbers, 1)));
        JobSystem.StartScheduled();
        // Watches the memory and not the handle, because asking a handle also starts jobs, as the
        // next step checks.
        Assert.True(SpinWait.SpinUntil(() => Volatile.Read(ref _numbers[1]) == 1, Waiting.Patience));
        var asked = JobSystem.Schedule(new Set(_numbers, 2));
        Assert.True(SpinWait.SpinUntil(() => asked.IsCompleted, Waiting.Patience));

        Parallel.For(0, 8, _ =>
        {
            var last = default(JobHandle);
            for (var i = 0; i < 5_000; i++)
            {
                // Every seventh job begins a new chain, so waiting for the last handle doesn't
                // cover the chains before it.
                last = JobSystem.ScheduleParallelFor(new CountIndex(_numbers + 100), 5, 2, i % 7 == 0 ? default : last);
                if (i % 3 == 0)
                    last.Complete();
            }
            last.Complete();
        });
        // Waits for the chains that nobody holds a handle of any more.
        JobSystem.CompleteAll();

        // Eight loops of 5,000 jobs count each of the five cells 40,000 times.
        Assert.Equal(Enumerable.Repeat(40_000, 5), new Span<int>(_numbers + 100, 5).ToArray());
    }

    /// <summary>Waking others for them would make a small world slower with workers than without.</summary>
    [Fact]
    public void Small_jobs_that_are_waited_for_stay_on_the_thread_that_waits()
    {
        JobSystem.WorkerCount = 8;
        for (var i = 0; i < 1_000; i++)
            JobSystem.ScheduleParallelFor(new CountElsewhere(_numbers, Environment.CurrentManagedThreadId), 100, 1).Complete();
        // Now and then the system takes the processor away, and that looks like a long job.
        Assert.InRange(*_numbers, 0, 25_000);
    }

    [Theory, InlineData(0), InlineData(8)]
    public void A_job_that_waits_for_jobs_fails_instead_of_waiting_for_itself(int workers)
    {
        JobSystem.WorkerCount = workers;
        // The job catches the exception itself and notes it in the first cell. If CompleteAll
        // waited instead, this line would never return.
        JobSystem.Schedule(new WaitForAll(_numbers)).Complete();
        Assert.Equal(1, *_numbers);
    }

    [Theory, InlineData(0), InlineData(8)]
    public void Scheduling_allocates_nothing_once_it_is_warm(int workers)
    {
        JobSystem.WorkerCount = workers;
        // The first call may allocate what the job system keeps for reuse; only the second is
        // measured.
        ScheduleFrame();
        Garbage.AssertNone(ScheduleFrame);
    }

    private void ScheduleFrame()
    {
        for (var i = 0; i < 500; i++)
        {
            var one = JobSystem.Schedule(new Set(_numbers, 1));
            var two = JobSystem.ScheduleParallelFor(new CountIndex(_numbers + 10), 8, 1, one);
            JobHandle.Combine(one, two, JobSystem.Schedule(new Append(_numbers + 20, 3), one)).Complete();
            // Append writes behind its counter, so without this the index would grow with each
            // round and leave the block in the end. It is allowed here because all three jobs have
            // completed.
            _numbers[20] = 0;
        }
    }

    /// <summary>The first number counts the others.</summary>
    private readonly struct Append(int* numbers, int value) : IJob
    {
        /// <summary>
        /// Raises the count first and uses it as the index, so the first value lands in cell 1.
        /// This is not atomic: two appends to the same place must not run at once.
        /// </summary>
        public void Execute() => numbers[++*numbers] = value;
    }

    private readonly struct AppendIndex(int* numbers, int offset) : IJobFor
    {
        public void Execute(int index) => new Append(numbers, offset + index).Execute();
    }

    private readonly struct Set(int* place, int value) : IJob
    {
        public void Execute() => *place = value;
    }

    /// <summary>Counts itself only if both others have been counted.</summary>
    private readonly struct CountAfter(int* counts, int index, int first, int second) : IJob
    {
        public void Execute()
        {
            // A job without dependencies passes its own index as first and always counts.
            if (first == index || (Volatile.Read(ref counts[first]) == 1 && Volatile.Read(ref counts[second]) == 1))
                Interlocked.Increment(ref counts[index]);
        }
    }

    private struct CountIndex(int* counts) : IJobFor
    {
        /// <summary>
        /// No index is -1, so a job fails only when told to. The initializer runs with the
        /// constructor; a default value of this struct would have 0 here and fail at the first
        /// index.
        /// </summary>
        public int FailsAt = -1;

        public readonly void Execute(int index)
        {
            if (index == FailsAt)
                throw new InvalidOperationException($"index {index}");
            Interlocked.Increment(ref counts[index]);
        }
    }

    private readonly struct CountElsewhere(int* count, int thread) : IJobFor
    {
        public void Execute(int index)
        {
            if (Environment.CurrentManagedThreadId != thread)
                Interlocked.Increment(ref *count);
        }
    }

    private readonly struct WaitForAll(int* hasFailed) : IJob
    {
        public void Execute()
        {
            try { JobSystem.CompleteAll(); }
            catch (InvalidOperationException) { *hasFailed = 1; }
        }
    }
}
