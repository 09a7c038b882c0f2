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

/// <summary>What an entity is, in one word: type, kind of that type, race, career and camp, each by one bit of its run.</summary>
public struct EntityClassify : IEntityComponent
{
    public Classify Value;

    /// <summary>The camp alone. Everything else comes from the entity's template.</summary>
    public EntityClassify(EntityCamp camp) => Value = 1u << ((int)camp + EntityCampSegment.Bit);

    /// <summary>A word that names no camp, or all, gives a number that is none.</summary>
    public readonly EntityCamp Camp => ToCamp(Value.Value);

    /// <summary>The other side's camp; neutral stays neutral.</summary>
    public readonly EntityCamp CampInverse => ToCamp(EntityClassifyFilter.SwapCamps(Value.Value));

    public static implicit operator EntityClassify(Classify value) => new() { Value = value };

    public static implicit operator EntityClassify(uint value) => new() { Value = value };

    public static implicit operator Classify(EntityClassify classify) => classify.Value;

    private static EntityCamp ToCamp(uint word) => (EntityCamp)(word >> (EntityCampSegment.Bit + 1));
}

/// <summary>
/// Accepted entities, as a word with a run for each classification. In one that is relative to a viewer, camp A stands for the viewer's
/// own camp and camp B for the other; neutral is always neutral.
/// </summary>
public record struct EntityClassifyFilter(ClassifyFilter Value)
{
    public const uint CampBits = 0xF0000000;

    /// <summary>Accepts only a word without a bit.</summary>
    public static EntityClassifyFilter None => ClassifyFilter.None;

    public static EntityClassifyFilter Any => ClassifyFilter.Any;

    public readonly bool Have(EntityClassify classify) => Value.Have(classify);

    /// <summary>As a viewer of this camp sees it.</summary>
    public readonly bool Have(EntityCamp my, EntityClassify classify) => Abs(my).Have(classify);

    /// <summary>The filter for everybody that a viewer of this camp means.</summary>
    public readonly EntityClassifyFilter Abs(EntityCamp camp) => camp == EntityCamp.CampB ? SwapCamps(Value) : this;

    /// <summary>Whether a viewer of the one camp accepts the other.</summary>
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
