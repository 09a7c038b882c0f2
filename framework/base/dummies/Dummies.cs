using Engine.Maths;
using Engine.Objects;

namespace Framework.Base;

/// <summary>The named points of a model, on its root.</summary>
public abstract class DummiesBase : Behaviour, IDummies
{
    public abstract IDummy? this[DummyId id] { get; }
}

/// <summary>Points that are objects of the model, and move with it.</summary>
public class Dummies : DummiesBase
{
    [NonSerialized]
    private readonly TransformDummy?[] _dummies = new TransformDummy?[(int)DummyId.MAX];

    public Transform? ROOT;
    public Transform? TOP;
    public Transform? CHEST;
    public Transform? HEAD;
    public Transform? HAND_L;
    public Transform? HAND_R;
    public Transform? FOOT_L;
    public Transform? FOOT_R;
    public Transform? WEAPON;
    public Transform? WEAPON_2;
    public Transform? SHOOT;
    public Transform? SHOOT_2;
    public RotationAxis[] RotationAxises = [];

    /// <summary>The point of this id, always as the same object.</summary>
    public override IDummy this[DummyId id] => _dummies[(int)id] ??= new(id, GetTransform(id));

    /// <summary>Sets a point while a model is authored. Ids that stand for no point are ignored.</summary>
    public void SetDummy(DummyId id, Transform? transform)
    {
        switch (id)
        {
            case DummyId.ROOT: ROOT = transform; break;
            case DummyId.TOP: TOP = transform; break;
            case DummyId.CHEST: CHEST = transform; break;
            case DummyId.HEAD: HEAD = transform; break;
            case DummyId.HAND_L: HAND_L = transform; break;
            case DummyId.HAND_R: HAND_R = transform; break;
            case DummyId.FOOT_L: FOOT_L = transform; break;
            case DummyId.FOOT_R: FOOT_R = transform; break;
            case DummyId.WEAPON: WEAPON = transform; break;
            case DummyId.WEAPON_2: WEAPON_2 = transform; break;
            case DummyId.SHOOT: SHOOT = transform; break;
            case DummyId.SHOOT_2: SHOOT_2 = transform; break;
            default: return;
        }
        _dummies[(int)id] = null;
    }

    /// <summary>The axes about which a joint of this name turns with its owner's facing; none where it doesn't.</summary>
    public static AxisMask GetAxis(string name)
    {
        if (name is "ROTATION" or "ROTATE")
            return AxisMask.X | AxisMask.Y | AxisMask.Z;
        if (!name.Contains("ROTATE", StringComparison.Ordinal) && !name.Contains("ROTATION", StringComparison.Ordinal))
            return 0;
        return (name.Contains('X') ? AxisMask.X : 0) | (name.Contains('Y') ? AxisMask.Y : 0) | (name.Contains('Z') ? AxisMask.Z : 0);
    }

    public Transform? GetTransform(DummyId id)
    {
        switch (id)
        {
            case DummyId.ROOT: return ROOT;
            case DummyId.TOP: return TOP;
            case DummyId.CHEST: return CHEST;
            case DummyId.HEAD: return HEAD;
            case DummyId.HAND_L: return HAND_L;
            case DummyId.HAND_R: return HAND_R;
            case DummyId.FOOT_L: return FOOT_L;
            case DummyId.FOOT_R: return FOOT_R;
            case DummyId.WEAPON: return WEAPON;
            case DummyId.WEAPON_2: return WEAPON_2;
            case DummyId.SHOOT: return SHOOT;
            case DummyId.SHOOT_2: return SHOOT_2;
            default:
                Log.Error("Shouldn't Get Dummy {0}", id);
                return Transform;
        }
    }
}

/// <summary>A point that is where its transform is.</summary>
public class TransformDummy(DummyId id, Transform? transform) : IDummy
{
    public DummyId DummyId { get; } = id;

    /// <summary>The point's transform; missing if the model has no such point.</summary>
    public Transform? Transform { get; } = transform;

    public float3 Position => Transform!.Position;
    public Quaternion Rotation => Transform!.Rotation;
    public float3 Scale => Transform!.LossyScale;
    public bool Visible => Transform!.GameObject.IsActiveInHierarchy;
}

/// <summary>A point of its own, which is always visible.</summary>
public class StaticDummy(DummyId id, float3 position, Quaternion rotation, float3 scale) : IDummy
{
    public DummyId DummyId { get; set; } = id;
    public float3 Position { get; set; } = position;
    public Quaternion Rotation { get; set; } = rotation;
    public float3 Scale { get; set; } = scale;
    public bool Visible => true;

    public void Reset(float3 position, Quaternion rotation, float3 scale) => (Position, Rotation, Scale) = (position, rotation, scale);
}
