/*
 * Goes through a fight's entities chunk by chunk to launch or list those of given kinds, count
 * enemies and send old drops to their owners. The arrays that a job takes from one chunk run in
 * parallel, so the same index means the same entity in each. Results leave through component
 * arrays, a buffer or a pointer, whose memory must stay valid until the job has completed.
 */
using Engine.Entities;
using Engine.Memory;
using Framework.World;

namespace Game.Modes;

/// <summary>Requests the launch of all listed creators' waves.</summary>
public struct StartCombatJob : IBatchJob
{
    public UnmanagedBuffer<int> Ids;
    public ComponentHandle<EntityId> Kinds;
    public ComponentHandle<LauncherInput> Inputs;
    public int Frame;

    public readonly void Execute(ChunkView batch, int index)
    {
        var entities = batch.Get(default(EntityHandle));
        var kinds = batch.Get(Kinds);
        var inputs = batch.Get(Inputs);
        for (var i = 0; i < kinds.Length; i++)
        {
            if (Ids.AsSpan().Contains(kinds[i].Value))
                inputs[i].Launch(entities[i], Frame, default, default(EntityAbbr));
        }
    }
}

/// <summary>
/// Collects the entities whose kind is in Ids, by the same test with which StartCombatJob picks
/// what it launches.
/// </summary>
public struct GetWaveEntityJob : IBatchJob
{
    public UnmanagedBuffer<int> Ids;
    public ComponentHandle<EntityId> Kinds;
    public UnmanagedBuffer<Entity> Found;

    public readonly void Execute(ChunkView batch, int index)
    {
        var entities = batch.Get(default(EntityHandle));
        var kinds = batch.Get(Kinds);
        for (var i = 0; i < kinds.Length; i++)
        {
            if (Ids.AsSpan().Contains(kinds[i].Value))
                Found.Add(entities[i]);
        }
    }
}

/// <summary>Counts the enemies that have a body.</summary>
public unsafe struct CombatOverJob : IBatchJob
{
    /// <summary>
    /// The job adds to what is already here, so it must be 0 beforehand to yield a plain count.
    /// </summary>
    public int* Count;
    public ComponentHandle<EntityClassify> Classifies;

    public readonly void Execute(ChunkView batch, int index)
    {
        var enemies = 0;
        foreach (var classify in batch.Get(Classifies))
        {
            if (classify.Camp == EntityCamp.CampB)
                enemies++;
        }
        // Chunks may run on several threads at once; summing locally first leaves one atomic
        // addition per chunk.
        Interlocked.Add(ref *Count, enemies);
    }
}

/// <summary>Makes drops fly to their owners after some time.</summary>
public unsafe struct DropTargetSetJob : IBatchJob
{
    public ComponentHandle<EntityTarget> Targets;
    public ComponentHandle<EntityClassify> Classifies;
    public ComponentHandle<EntityLived> Lives;
    public EntityNodeStorage Nodes;
    /// <summary>
    /// The last frame of birth, inclusive, that counts as old enough: with 700, a drop born at 700
    /// flies and one born at 701 stays.
    /// </summary>
    public int LatestBirth;

    public readonly void Execute(ChunkView batch, int index)
    {
        var entities = batch.Get(default(EntityHandle));
        var targets = batch.Get(Targets);
        var classifies = batch.Get(Classifies);
        var lives = batch.Get(Lives);
        for (var i = 0; i < entities.Length; i++)
        {
            if (CommonFilterUtil.DropFilter.Have(classifies[i]) && lives[i].Birth <= LatestBirth)
                targets[i] = new(Nodes[entities[i]]->Group);
        }
    }
}
