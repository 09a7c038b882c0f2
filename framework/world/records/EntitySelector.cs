namespace Framework.World;

/// <summary>Whom an action means: the one that its track runs on, the one that acts, or the skill itself.</summary>
public enum TrackTargetType { None, My, Master, Launcher }

public enum EntityRelation { Self, Parent, Group }

/// <summary>An entity as an action names it: one of its own, or that one's parent or group. One byte.</summary>
public readonly record struct EntitySelector
{
    private const int RelationUnit = 64;

    private readonly byte _value;

    public EntitySelector(TrackTargetType type, EntityRelation relation) => _value = (byte)((int)type + (int)relation * RelationUnit);

    private EntitySelector(byte value) => _value = value;

    public TrackTargetType Type => (TrackTargetType)(_value % RelationUnit);

    public EntityRelation Relation => (EntityRelation)(_value / RelationUnit);

    public bool IsNone => Type == TrackTargetType.None;

    public static implicit operator EntitySelector(byte value) => new(value);

    public static implicit operator byte(EntitySelector selector) => selector._value;

    public override string ToString() => $"{Type}'{Relation}";
}

/// <summary>From whom a new entity has its camp.</summary>
public enum SpawnEntityCamp { Parent, ParentInverse, Group, GroupInverse, Target, TargetInverse, FixedA, FixedB, FixedNeutral }

/// <summary>An entity as an author names it.</summary>
public class TrackTargetSelectorSetting
{
    public TrackTargetType Type = TrackTargetType.My;
    public EntityRelation Relation;

    public static implicit operator EntitySelector(TrackTargetSelectorSetting setting) => new(setting.Type, setting.Relation);
}
