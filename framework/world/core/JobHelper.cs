using Engine.Entities;
using Engine.Jobs;

namespace Framework.World;

/// <summary>
/// Hands the jobs of systems to the workers: each begins after all that the world's systems have scheduled before it. A system waits for
/// a job only where it needs the result in the same update: the group does that for all at its end.
/// </summary>
public static unsafe class JobHelper
{
    /// <param name="state">That of the system.</param>
    /// <param name="job">It works on a chunk at a time.</param>
    /// <param name="query">Whose entities it works on.</param>
    /// <param name="parallel">False lets one worker visit the chunks in order, with one copy of the job.</param>
    public static JobHandle Dispatch<T>(this ref SystemState state, in T job, EntityQuery query, bool parallel = true)
        where T : struct, IBatchJob => state.Dependency = query.ScheduleBatches(job, state.Dependency, parallel);

    /// <summary>The same for a job that needs to know how many entities of the query come before the chunk.</summary>
    public static JobHandle DispatchChunks<T>(this ref SystemState state, in T job, EntityQuery query, bool parallel = true)
        where T : struct, IChunkJob => state.Dependency = query.ScheduleChunks(job, state.Dependency, parallel);

    public static JobHandle Dispatch<T>(this ref SystemState state, in T job) where T : struct, IJob =>
        state.Dependency = JobSystem.Schedule(job, state.Dependency);

    /// <summary>One worker runs the indexes in ascending order.</summary>
    public static JobHandle Dispatch<T>(this ref SystemState state, in T job, int length) where T : struct, IJobFor =>
        state.Dependency = JobSystem.ScheduleFor(job, length, state.Dependency);

    /// <summary>The workers share the indexes in runs of so many.</summary>
    public static JobHandle Dispatch<T>(this ref SystemState state, in T job, int length, int run) where T : struct, IJobFor =>
        state.Dependency = JobSystem.ScheduleParallelFor(job, length, run, state.Dependency);

    /// <summary>The same for a number of indexes that a job before this one finds out.</summary>
    public static JobHandle Dispatch<T>(this ref SystemState state, in T job, int* length, int run) where T : struct, IJobFor =>
        state.Dependency = JobSystem.ScheduleParallelFor(job, length, run, state.Dependency);
}
