using Engine.Entities;
using Framework.World;

namespace Framework.Combat;

/// <summary>Reaches what says where an entity stands.</summary>
public struct PlacementHandles(in SystemState state)
{
    public ComponentHandle<Translation> Translation = state.GetComponentHandle<Translation>(isReadOnly: true);
    public ComponentHandle<Rotation> Rotation = state.GetComponentHandle<Rotation>(isReadOnly: true);
    public ComponentHandle<Scale> Scale = state.GetComponentHandle<Scale>(isReadOnly: true);
}

/// <summary>Where the entities of a chunk stand. Those without a rotation or a scale are neither turned nor scaled.</summary>
public readonly ref struct Placements(ChunkView batch, in PlacementHandles handles)
{
    private readonly Span<Translation> _translations = batch.Get(handles.Translation);
    private readonly Span<Rotation> _rotations = batch.Get(handles.Rotation);
    private readonly Span<Scale> _scales = batch.Get(handles.Scale);

    public CollisionBody Place(int row, in PhysicsShape shape, float weight = 0, PhysicsBodyFeatures features = 0) => CollisionBody.Create(
        shape,
        _translations[row].Value,
        _rotations.IsEmpty ? Quaternion.Identity : _rotations[row].Value,
        _scales.IsEmpty ? 1 : _scales[row].Value,
        weight,
        features);
}
