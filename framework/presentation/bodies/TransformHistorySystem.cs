/*
 * Copies the current transform of each entity that has both a Translation and a TransformHistory
 * into that history. The system builds its query and job once, then dispatches the job at each
 * update. For each chunk, the job combines position, scale, rotation and facing through Places and
 * writes the result row by row.
 */
using Engine.Entities;
using Framework.Combat;
using Framework.Map;
using Framework.World;

namespace Framework.Presentation;

/// <summary>
/// The copy must be taken before these systems run. If one of them changed a transform first, the
/// history would already hold the new value, leaving no old one to move from.
/// </summary>
[RunsBefore(
    typeof(CommonFormationSystemWrapper), typeof(SkillSystemWrapper), typeof(PhysicsMovementSystemWrapper), typeof(RotationSystemWrapper),
    typeof(PhysicsReflectionSystemWrapper), typeof(CollisionAvoidingSystemWrapper), typeof(MapMovementSystemWrapper))]
public class TransformHistorySystemWrapper : UnmanagedCombatSystemWrapper<UnmanagedTransformHistorySystem>;

/// <summary>Stores the transforms of entities with bodies before each tick, so that the bodies move smoothly to the new ones.</summary>
public struct UnmanagedTransformHistorySystem : IUnmanagedSystem
{
    private EntityQuery _bodies;
    private TransformHistoryJob _job;

    public void OnCreate(ref SystemState state)
    {
        // Facing isn't required here, so entities without it are also stored; Places supplies a
        // value for them.
        _bodies = state.Begin().All<Translation, TransformHistory>().Finish(state);
        _job = new(state);
    }

    public void OnUpdate(ref SystemState state) => state.Dispatch(_job, _bodies);
}

public readonly struct TransformHistoryJob(in SystemState state) : IBatchJob
{
    private readonly PlaceHandles _places = new(state);
    private readonly ComponentHandle<TransformHistory> _histories = state.GetComponentHandle<TransformHistory>();

    public void Execute(ChunkView batch, int index)
    {
        var places = new Places(batch, _places);
        var histories = batch.Get(_histories);
        // Row i means the same entity in both views of the chunk.
        for (var i = 0; i < histories.Length; i++)
            histories[i].Value = places[i];
    }
}

/// <summary>Component handles for the transforms of entities.</summary>
internal readonly struct PlaceHandles(in SystemState state)
{
    public readonly PlacementHandles Placements = new(state);
    public readonly ComponentHandle<Facing> Facings = state.GetComponentHandle<Facing>(isReadOnly: true);
}

/// <summary>The transforms of a chunk's entities. An entity without a facing looks where its rotation points.</summary>
internal readonly ref struct Places(ChunkView batch, in PlaceHandles handles)
{
    private readonly Placements _placements = new(batch, handles.Placements);
    /// <summary>
    /// Empty if the chunk has no Facing component. All entities of a chunk have the same component
    /// types, so one check of the span holds for each row.
    /// </summary>
    private readonly Span<Facing> _facings = batch.Get(handles.Facings);

    public ActorTransform this[int row]
    {
        get
        {
            // Read first because it may also serve as the facing.
            var rotation = _placements.GetRotation(row);
            return new()
            {
                Position = _placements.GetPosition(row),
                Scale = _placements.GetScale(row),
                Rotation = rotation,
                Facing = _facings.IsEmpty ? rotation : _facings[row].Value,
            };
        }
    }
}
