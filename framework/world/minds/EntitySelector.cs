namespace Framework.World;

/// <summary>The entity that an action refers to: the one that its track runs on, the one that acts, or the skill itself.</summary>
public enum TrackTargetType { None, My, Master, Launcher }

public enum EntityRelation { Self, Parent, Group }

/// <summary>The entity that an action refers to, or that one's parent or group, in one byte.</summary>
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

/// <summary>Where a new entity gets its camp from.</summary>
public enum SpawnEntityCamp { Parent, ParentInverse, Group, GroupInverse, Target, TargetInverse, FixedA, FixedB, FixedNeutral }

/// <summary>The authored form of an <see cref="EntitySelector"/>.</summary>
public class TrackTargetSelectorSetting
{
    public TrackTargetType Type = TrackTargetType.My;
    public EntityRelation Relation;

    public static implicit operator EntitySelector(TrackTargetSelectorSetting setting) => new(setting.Type, setting.Relation);
}
