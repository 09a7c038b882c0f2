using Engine.Entities;
using Engine.Maths;
using Framework.Base;

namespace Framework.World;

public enum EntityType { Character, Trigger, Map, Accessory }

public enum CharacterType { Unknown = -1, Player, Hero, Building, Elite, Monster, Boss, Summoner, Derivative, Box, Vehicle, Base, Corpse }

public enum TriggerType { Bullet, Portal, Goods }

public enum MapEntityType { Road, Field, Mountain, River, Obstacle, Territory, Path }

public enum AccessoryType { Common, Money, Equipment, Medicine, Card, Building, Task, Discount, Box, Buff, Skill }

public enum SkillType { Passive, Talent, MainAttack, ViceAttack, Fury, Jump1, Rush, Dodge, Parry, Cure, Evolution, Interact }

public enum CharacterRace { Unknown = -1, Human, Undead, Beastorizer, All }

public enum CharacterCareer { Unknown = -1, Soldier, Shooter, Magician }

public enum EntityCamp { CampA, CampB, Neutral }

/// <summary>
/// The classification of an entity as bits: its type, the kind of that type, race, career and camp. Each has its own range of bits, of
/// which one is set.
/// </summary>
public struct EntityClassify : IEntityComponent
{
    public Classify Value;

    /// <summary>Sets the camp alone. All other classifications come from the entity's template.</summary>
    public EntityClassify(EntityCamp camp) => Value = 1u << ((int)camp + EntityCampSegment.Bit);

    /// <summary>The camp. It is no defined value if no camp is set, or all are.</summary>
    public readonly EntityCamp Camp => ToCamp(Value.Value);

    /// <summary>The opposing camp; neutral stays neutral.</summary>
    public readonly EntityCamp CampInverse => ToCamp(EntityClassifyFilter.SwapCamps(Value.Value));

    public static implicit operator EntityClassify(Classify value) => new() { Value = value };

    public static implicit operator EntityClassify(uint value) => new() { Value = value };

    public static implicit operator Classify(EntityClassify classify) => classify.Value;

    private static EntityCamp ToCamp(uint word) => (EntityCamp)(word >> (EntityCampSegment.Bit + 1));
}

/// <summary>
/// The classifications that a filter accepts, as bits. In a filter that is relative to an observer, camp A stands for the observer's own
/// camp and camp B for the other one. Neutral is always neutral.
/// </summary>
public record struct EntityClassifyFilter(ClassifyFilter Value)
{
    public const uint CampBits = 0xF0000000;

    /// <summary>Accepts only entities without any classification.</summary>
    public static EntityClassifyFilter None => ClassifyFilter.None;

    public static EntityClassifyFilter Any => ClassifyFilter.Any;

    public readonly bool Have(EntityClassify classify) => Value.Have(classify);

    /// <summary>Whether the filter accepts an entity, as an observer in this camp sees it.</summary>
    public readonly bool Have(EntityCamp my, EntityClassify classify) => Abs(my).Have(classify);

    /// <summary>Turns the filter of an observer in this camp into an absolute one.</summary>
    public readonly EntityClassifyFilter Abs(EntityCamp camp) => camp == EntityCamp.CampB ? SwapCamps(Value) : this;

    /// <summary>Whether an observer in one camp accepts the other camp.</summary>
    public readonly bool HasCamp(EntityCamp my, EntityCamp target)
    {
        var camps = Value & CampBits;
        if (camps is 0 or CampBits)
            return camps != 0;
        return (Abs(my).Value & (1u << (EntityCampSegment.Bit + (int)target))) != 0;
    }

    public static implicit operator EntityClassifyFilter(ClassifyFilter value) => new(value);

    public static implicit operator EntityClassifyFilter(uint value) => new(value);

    public static implicit operator EntityClassifyFilter(int value) => new(value);

    internal static uint SwapCamps(uint word) => BitUtility.BitSwap(word, EntityCampFilterSegment.BitA, EntityCampFilterSegment.BitB);
}
