using Engine.Entities;

namespace Framework.World;

/// <summary>Component handles for the position, rotation and scale of entities.</summary>
public struct PlacementHandles(in SystemState state)
{
    public ComponentHandle<Translation> Translation = state.GetComponentHandle<Translation>(isReadOnly: true);
    public ComponentHandle<Rotation> Rotation = state.GetComponentHandle<Rotation>(isReadOnly: true);
    public ComponentHandle<Scale> Scale = state.GetComponentHandle<Scale>(isReadOnly: true);
}

/// <summary>
/// The positions, rotations and scales of a chunk's entities. Without these components an entity stands at the origin, neither rotated nor
/// scaled.
/// </summary>
public readonly ref struct Placements(ChunkView batch, in PlacementHandles handles)
{
    private readonly Span<Translation> _translations = batch.Get(handles.Translation);
    private readonly Span<Rotation> _rotations = batch.Get(handles.Rotation);
    private readonly Span<Scale> _scales = batch.Get(handles.Scale);

    public float3 GetPosition(int row) => _translations.IsEmpty ? default : _translations[row].Value;

    public Quaternion GetRotation(int row) => _rotations.IsEmpty ? Quaternion.Identity : _rotations[row].Value;

    public float GetScale(int row) => _scales.IsEmpty ? 1 : _scales[row].Value;

    public CollisionBody Place(int row, in PhysicsShape shape, float weight = 0, PhysicsBodyFeatures features = 0) =>
        CollisionBody.Create(shape, GetPosition(row), GetRotation(row), GetScale(row), weight, features);
}
