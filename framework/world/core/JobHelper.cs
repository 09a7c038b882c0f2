using Engine.Entities;
using Engine.Jobs;

namespace Framework.World;

/// <summary>
/// Schedules the jobs of systems. Each job begins after all that the world's systems have scheduled before it. A system completes a job
/// only if it needs the result in the same update; the group completes the rest at its end.
/// </summary>
public static unsafe class JobHelper
{
    /// <param name="state">The state of the system that schedules the job.</param>
    /// <param name="job">The job, which works on one chunk at a time.</param>
    /// <param name="query">The query for the entities that the job works on.</param>
    /// <param name="parallel">If false, one worker visits the chunks in order, with one copy of the job.</param>
    public static JobHandle Dispatch<T>(this ref SystemState state, in T job, EntityQuery query, bool parallel = true)
        where T : struct, IBatchJob => state.Dependency = query.ScheduleBatches(job, state.Dependency, parallel);

    public static JobHandle Dispatch<T>(this ref SystemState state, in T job) where T : struct, IJob =>
        state.Dependency = JobSystem.Schedule(job, state.Dependency);

    /// <summary>Schedules a job over indexes, which one worker runs in ascending order.</summary>
    public static JobHandle Dispatch<T>(this ref SystemState state, in T job, int length) where T : struct, IJobFor =>
        state.Dependency = JobSystem.ScheduleFor(job, length, state.Dependency);

    /// <summary>Schedules a job over indexes, which the workers share in runs of the given length.</summary>
    public static JobHandle Dispatch<T>(this ref SystemState state, in T job, int length, int run) where T : struct, IJobFor =>
        state.Dependency = JobSystem.ScheduleParallelFor(job, length, run, state.Dependency);

    /// <summary>Schedules a job over indexes whose number an earlier job finds out.</summary>
    public static JobHandle Dispatch<T>(this ref SystemState state, in T job, int* length, int run) where T : struct, IJobFor =>
        state.Dependency = JobSystem.ScheduleParallelFor(job, length, run, state.Dependency);
}
