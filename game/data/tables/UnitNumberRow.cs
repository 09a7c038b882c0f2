using Framework.World;

namespace Game.Data;

/// <summary>The columns that the tables with the numbers of cards and of monsters have in common.</summary>
public abstract class UnitNumberRow : GenDataTableEntityBase
{
    public float Defence;
    public float Regeneration;
    public float Range;
    public float AttackTime;
    public float AttackType;
    public float Attackmode;
    public float Armor;
    public float SpellResistance;
    public float Speed;
    public float RebornTime;

    /// <summary>The numbers that don't depend on a unit's stars.</summary>
    public EntityNumberElements SharedNumbers => new()
    {
        Defence = Defence,
        Regeneration = Regeneration,
        Range = Range,
        AttackTime = AttackTime,
        AttackType = AttackType,
        Attackmode = Attackmode,
        Armor = Armor,
        SpellResistance = SpellResistance,
        Speed = Speed,
        RebornTime = RebornTime,
    };
}

public partial class MonsterNumberEntityGen : UnitNumberRow
{
    public EntityNumberElements Numbers => SharedNumbers with { MAX_HP = MAX_HP, MAX_MP = MAX_MP, Attack = Attack };
}
