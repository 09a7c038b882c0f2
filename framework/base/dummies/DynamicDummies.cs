using Engine.Content;
using Engine.Maths;
using Engine.Objects;

namespace Framework.Base;

/// <summary>A point that keeps its place in a model which has no objects of its own.</summary>
[Authored]
public class DynamicDummy : IDummy
{
    private const float Nothing = 0.0001f;

    public float3 m_offset;
    public Quaternion m_rotated = Quaternion.Identity;
    public float3 m_localScale = float3.One;

    public DynamicDummy() { }

    public DynamicDummy(DummyId id, float3 offset, float3 scale, Quaternion rotation)
    {
        DummyId = id;
        m_offset = offset;
        m_localScale = scale;
        m_rotated = rotation;
        Position = offset;
        Scale = scale;
        Rotation = rotation;
    }

    public DummyId DummyId { get; set; }

    /// <summary>The version of the last movement that the point has followed.</summary>
    public int Version { get; private set; }

    public float3 Position { get; private set; }
    public Quaternion Rotation { get; private set; } = Quaternion.Identity;
    public float3 Scale { get; private set; } = float3.One;
    public bool Visible { get; private set; }

    /// <summary>Whether the point lies at the model's root, whatever its rotation.</summary>
    public bool IsIdentity => IsNothing(m_offset) && IsNothing(m_localScale - float3.One);

    /// <summary>Moves it with its model. The model's scale becomes its own, and doesn't move it away from the root.</summary>
    public void Update(float3 position, Quaternion rotation, float3 scale, int version, bool visible)
    {
        Version = version;
        Scale = scale;
        Visible = visible;
        Rotation = Mathematics.Multiply(rotation, m_rotated);
        Position = position + Mathematics.Rotate(rotation, m_offset);
    }

    /// <summary>Moves a point on a part that an animation has moved away from its rest pose.</summary>
    public void Update(float3 position, Quaternion rotation, float3 scale, int version, bool visible, in float4x4 moved)
    {
        Version = version;
        Scale = scale;
        Visible = visible;
        var (right, up, forward) = (moved.Direction(float3.UnitX), moved.Direction(float3.UnitY), moved.Direction(float3.UnitZ));
        var turn = Mathematics.FromAxes(Mathematics.Normalise(right), Mathematics.Normalise(up), Mathematics.Normalise(forward));
        Rotation = Mathematics.Multiply(rotation, Mathematics.Multiply(turn, m_rotated));
        Position = position + Mathematics.Rotate(rotation, moved.Point(m_offset));
    }

    private static bool IsNothing(float3 difference) =>
        MathF.Abs(difference.X) < Nothing && MathF.Abs(difference.Y) < Nothing && MathF.Abs(difference.Z) < Nothing;
}

/// <summary>The points of a model that is drawn in many instances, as they were baked.</summary>
public class DynamicDummies : DummiesBase
{
    public DynamicDummy?[] _dummies = new DynamicDummy?[(int)DummyId.MAX];

    public override IDummy? this[DummyId id] => _dummies[(int)id];

    /// <summary>Bakes the points of a model that stands at the origin, neither rotated nor scaled.</summary>
    public void InitializeWithDummies(Dummies live) => _dummies = Bake(live);

    internal static DynamicDummy?[] Bake(Dummies live)
    {
        var baked = new DynamicDummy?[(int)DummyId.MAX];
        for (var id = DummyId.ROOT; id < DummyId.MAX; id++)
        {
            if (live.GetTransform(id) is { } point && !Lifetime.IsMissing(point))
                baked[(int)id] = new(id, point.Position, point.LossyScale, point.Rotation);
        }
        return baked;
    }
}

/// <summary>The points of one instance.</summary>
public class DynamicDummiesInstance : IDummies
{
    private readonly DynamicDummy?[] _dummies;

    public DynamicDummiesInstance(Dummies live) => _dummies = DynamicDummies.Bake(live);

    /// <summary>Takes the baked points. Those at the model's root need no object of their own.</summary>
    public DynamicDummiesInstance(DynamicDummies baked) => _dummies = Array.ConvertAll(baked._dummies, dummy =>
        dummy is { IsIdentity: false } ? new DynamicDummy(dummy.DummyId, dummy.m_offset, dummy.m_localScale, dummy.m_rotated) : null);

    public int Version { get; set; }

    public IDummy? this[DummyId id] => _dummies[(int)id];

    public void UpdateAll(float3 position, Quaternion rotation, float3 scale, int version, bool visible)
    {
        foreach (var dummy in _dummies)
            dummy?.Update(position, rotation, scale, version, visible);
    }
}
