namespace Framework.Base;

/// <summary>The named points of a model that effects, texts and sounds are mounted on.</summary>
public enum DummyId
{
    ROOT,
    TOP,
    CHEST,
    HEAD,
    HAND_L,
    HAND_R,
    FOOT_L,
    FOOT_R,
    WEAPON,
    WEAPON_2,
    SHOOT,
    SHOOT_2,
    /// <summary>The number of ids, not a point itself.</summary>
    MAX,
}

/// <summary>Tells where a point is now.</summary>
public interface IDummy
{
    DummyId DummyId { get; }
    float3 Position { get; }
    Quaternion Rotation { get; }
    float3 Scale { get; }
    bool Visible { get; }
}

public interface IDummies
{
    /// <summary>The point of this id; null if there is none.</summary>
    IDummy? this[DummyId id] { get; }
}
