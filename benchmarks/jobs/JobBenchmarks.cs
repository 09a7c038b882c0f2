/*
 * Measures the bare overhead of scheduling a job and waiting for it, without workers and with
 * seven. The worker count is shared by the process, so it is set before measuring and returned to
 * 0 afterwards.
 */
using BenchmarkDotNet.Attributes;
using Engine.Jobs;

namespace Benchmarks.Jobs;

/// <summary>What it costs to hand work to the workers and wait for it.</summary>
[MemoryDiagnoser]
public class JobBenchmarks
{
    [Params(0, 7)]
    public int Workers { get; set; }

    [GlobalSetup]
    public void StartWorkers() => JobSystem.WorkerCount = Workers;

    [GlobalCleanup]
    public void StopWorkers() => JobSystem.WorkerCount = 0;

    [Benchmark, Bound("schedule and complete an empty job", Nanoseconds = 1_000)]
    public void EmptyJob() => JobSystem.Schedule(new Nothing()).Complete();

    [Benchmark, Bound("the same with twenty runs", Nanoseconds = 2_000)]
    public void TwentyRuns() => JobSystem.ScheduleParallelFor(new Nothing(), 20, 1).Complete();

    /// <summary>
    /// Does no work, so the measured time is that of the job system.
    /// </summary>
    private readonly struct Nothing : IJob, IJobFor
    {
        public void Execute() { }

        public void Execute(int index) { }
    }
}
