using System.Runtime.CompilerServices;
using Engine.Jobs;
using Engine.Memory;

namespace Engine.Entities;

/// <summary>Work on the entities of a query, a batch at a time. A batch is a whole chunk.</summary>
public interface IBatchJob
{
    void Execute(ChunkView batch, int index);
}

/// <summary>Work on the chunks of a query that also needs to know how many of the query's entities come before the chunk.</summary>
public interface IChunkJob
{
    void Execute(ChunkView chunk, int index, int firstEntity);
}

public readonly unsafe partial record struct EntityQuery
{
    /// <inheritdoc cref="ScheduleChunks"/>
    public JobHandle ScheduleBatches<T>(T job, JobHandle after = default, bool parallel = true) where T : struct, IBatchJob =>
        ScheduleChunks(new Batches<T>(job), after, parallel);

    /// <summary>
    /// Spreads the chunks over the workers, or lets one worker visit them in order with one copy of the job. An exception ends the work
    /// on its chunk.
    /// </summary>
    public JobHandle ScheduleChunks<T>(T job, JobHandle after = default, bool parallel = true) where T : struct, IChunkJob
    {
        var chunks = new Chunks<T>(Archetypes, job);
        return parallel
            ? JobSystem.ScheduleParallelFor(chunks, CountChunks(), 1, after)
            : JobSystem.ScheduleInOrder(chunks, CountChunks(), after);
    }

    /// <inheritdoc cref="RunChunks"/>
    public void RunBatches<T>(T job) where T : struct, IBatchJob => RunChunks(new Batches<T>(job));

    /// <summary>Waits for all jobs and then works here, in order. What the job throws comes through.</summary>
    public void RunChunks<T>(T job) where T : struct, IChunkJob
    {
        JobSystem.CompleteAll();
        var manager = EntityWorld.At(World).EntityManager;
        var memory = BatchMemory.OfThisThread;
        var chunks = new ChunkWalk(Archetypes);
        for (var i = 0; chunks.MoveTo(i); i++)
        {
            manager.RunningJobs++;
            var begin = memory.Begin();
            try { Run(ref job, chunks, i); }
            finally
            {
                memory.End(begin);
                manager.RunningJobs--;
            }
        }
    }

    /// <summary>
    /// Stays a method of its own. The job's loops would else be compiled into the loop over the chunks and its try block, where they
    /// keep checks in every step and aren't aligned.
    /// </summary>
    [MethodImpl(MethodImplOptions.NoInlining)]
    private static void Run<T>(ref T job, in ChunkWalk chunks, int index) where T : struct, IChunkJob =>
        job.Execute(chunks.Current, index, chunks.FirstEntity);

    private int CountChunks()
    {
        var count = 0;
        foreach (Archetype* archetype in Archetypes.AsArray())
            count += archetype->ChunkCount;
        return count;
    }

    private struct Batches<T>(T job) : IChunkJob where T : struct, IBatchJob
    {
        private T _job = job;

        public void Execute(ChunkView chunk, int index, int firstEntity) => _job.Execute(chunk, index);
    }

    private struct Chunks<T>(UnmanagedList<nint> archetypes, T job) : IJobFor where T : struct, IChunkJob
    {
        private ChunkWalk _chunks = new(archetypes);
        private T _job = job;

        public void Execute(int index)
        {
            _chunks.MoveTo(index);
            Run(ref _job, _chunks, index);
        }
    }
}

/// <summary>Goes forward over the chunks of a query's archetypes.</summary>
internal unsafe struct ChunkWalk(UnmanagedList<nint> archetypes)
{
    private int _archetype;
    private int _chunksBefore;
    private int _entitiesBefore;

    public ChunkView Current { readonly get; private set; }

    public int FirstEntity { readonly get; private set; }

    /// <summary>Goes to a chunk by its place in the query, at or after the current one. False behind the last.</summary>
    public bool MoveTo(int index)
    {
        for (; _archetype < archetypes.Count; _archetype++)
        {
            var archetype = (Archetype*)archetypes.Array[_archetype];
            var place = index - _chunksBefore;
            if (place < archetype->ChunkCount)
            {
                Current = new(archetype->Chunks[place]);
                FirstEntity = _entitiesBefore + place * archetype->ChunkCapacity;
                return true;
            }
            _chunksBefore += archetype->ChunkCount;
            _entitiesBefore += archetype->EntityCount;
        }
        return false;
    }
}
