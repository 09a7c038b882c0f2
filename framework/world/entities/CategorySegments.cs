using System.Runtime.CompilerServices;
using Framework.Base;

namespace Framework.World;

[Flags]
public enum EntityTypeFilter { Nothing = 0, Character = 1, Trigger = 2, Map = 4, Accessory = 8, Everything = -1 }

[Flags]
public enum CharacterTypeFilter
{
    Player = 1,
    Hero = 2,
    Building = 4,
    Elite = 8,
    Monster = 16,
    Boss = 32,
    Summoner = 64,
    Derivative = 128,
    Box = 256,
    Vehicle = 512,
    Base = 1024,
    Corpse = 2048,
    Everything = -1,
}

[Flags]
public enum TriggerTypeFilter { Bullet = 1, Portal = 2, Goods = 4 }

[Flags]
public enum MapEntityTypeFilter { Road = 1, Field = 2, Mountain = 4, River = 8, Obstacle = 16, Territory = 32, Path = 64 }

[Flags]
public enum AccessoryTypeFilter
{
    Common = 1,
    Money = 2,
    Equipment = 4,
    Medicine = 8,
    Card = 16,
    Building = 32,
    Task = 64,
    Discount = 128,
    Box = 256,
    Buff = 512,
    Skill = 1024,
}

[Flags]
public enum SkillTypeFilter
{
    Passive = 1,
    Talent = 2,
    MainAttack = 4,
    ViceAttack = 8,
    Fury = 16,
    Jump1 = 32,
    Rush = 64,
    Dodge = 128,
    Parry = 256,
    Cure = 512,
    Evolution = 1024,
    Interact = 2048,
}

[Flags]
public enum CharacterRaceFilter { Nothing = 0, Human = 1, Undead = 2, Beastorizer = 4, Everything = -1 }

[Flags]
public enum CharacterCareerFilter { Nothing = 0, Soldier = 1, Shooter = 2, Magician = 4, Everything = -1 }

/// <summary>Camps relative to the observer: A is its own, B the enemy's.</summary>
[Flags]
public enum EntityCampFilterRelative { Nothing = 0, CampA = 1, CampB = 2, Neutral = 4, Everything = -1 }

[Flags]
public enum EntityCampFilterAbsolute { Nothing = 0, CampA = 1, CampB = 2, Neutral = 4, Everything = -1 }

/// <summary>The value of one classification in an entity's category bits. Unknown values set no bit.</summary>
public abstract class ClassifySegment<T>(int start, int count) : IClassifySegment where T : unmanaged, Enum
{
    public T Value;

    public int BitStart => start;
    public int BitCount => count;
    public int BitIndex => Unsafe.BitCast<T, int>(Value);

    public static implicit operator T(ClassifySegment<T> segment) => segment.Value;
}

/// <summary>The values of a classification that a filter accepts.</summary>
public abstract class ClassifyFilterSegment<T>(int start, int count) : IClassifyFilterSegment where T : unmanaged, Enum
{
    public T Value;

    public int BitStart => start;
    public int BitCount => count;
    public uint BitValue => Unsafe.BitCast<T, uint>(Value);

    public static implicit operator T(ClassifyFilterSegment<T> segment) => segment.Value;
}

public class EntityTypeSegment() : ClassifySegment<EntityType>(0, 4);
public class EntityTypeFilterSegment() : ClassifyFilterSegment<EntityTypeFilter>(0, 4);

// The entity's type decides which of these it has.
public class CharacterTypeSegment() : ClassifySegment<CharacterType>(4, 12);
public class CharacterTypeFilterSegment() : ClassifyFilterSegment<CharacterTypeFilter>(4, 12);
public class TriggerTypeSegment() : ClassifySegment<TriggerType>(4, 12);
public class TriggerTypeFilterSegment() : ClassifyFilterSegment<TriggerTypeFilter>(4, 12);
public class MapEntityTypeSegment() : ClassifySegment<MapEntityType>(4, 12);
public class MapEntityTypeFilterSegment() : ClassifyFilterSegment<MapEntityTypeFilter>(4, 12);
public class AccessoryTypeSegment() : ClassifySegment<AccessoryType>(4, 12);
public class AccessoryTypeFilterSegment() : ClassifyFilterSegment<AccessoryTypeFilter>(4, 12);

// For characters these bits hold the race and the career, for skills the type of the skill.
public class CharacterRaceSegment() : ClassifySegment<CharacterRace>(16, 6);
public class CharacterRaceFilterSegment() : ClassifyFilterSegment<CharacterRaceFilter>(16, 6);
public class CharacterCareerSegment() : ClassifySegment<CharacterCareer>(22, 6);
public class CharacterCareerFilterSegment() : ClassifyFilterSegment<CharacterCareerFilter>(22, 6);
public class SkillTypeSegment() : ClassifySegment<SkillType>(16, 12);
public class SkillTypeFilterSegment() : ClassifyFilterSegment<SkillTypeFilter>(16, 12);

public class EntityCampSegment() : ClassifySegment<EntityCamp>(Bit, 4)
{
    public const int Bit = 28;
}

public class EntityCampFilterSegment() : ClassifyFilterSegment<EntityCampFilterRelative>(BitA, 4)
{
    public const int BitA = 28;
    public const int BitB = 29;
    public const uint CampB = 1u << BitB;
}

/// <summary>An entity's categories as authored. If several segments set the same bits, the last one counts.</summary>
public class EntityClassifyList : PolySerializedList<IClassifySegment>;

/// <summary>A filter for categories as authored. Classifications that it doesn't name accept everything.</summary>
public class EntityClassifyFilterList : PolySerializedList<IClassifyFilterSegment>;
