using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;

namespace Framework.World;

/// <summary>The types of numbers that every fighter has.</summary>
public enum EntityNumberTypes
{
    MAX_HP,
    MAX_MP,
    Attack,
    Defence,
    Regeneration,
    Range,
    AttackTime,
    AttackType,
    Attackmode,
    Armor,
    SpellResistance,
    Speed,
    RebornTime,
    MAX_NONE,
}

/// <summary>The numbers of a fighter in the order of their types, and three unnamed ones. Saves hold the struct byte by byte.</summary>
[StructLayout(LayoutKind.Sequential)]
public struct EntityNumberElements
{
    public const int Capacity = 16;

    public float MAX_HP;
    public float MAX_MP;
    public float Attack;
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
    [NonSerialized] public float _13;
    [NonSerialized] public float _14;
    [NonSerialized] public float _15;

    public float this[int index]
    {
        readonly get => At(ref Unsafe.AsRef(in this), index);
        set => At(ref this, index) = value;
    }

    public float this[EntityNumberTypes type] { readonly get => this[(int)type]; set => this[(int)type] = value; }

    private static ref float At(ref EntityNumberElements numbers, int index)
    {
        if ((uint)index >= Capacity)
            throw new IndexOutOfRangeException();
        return ref Unsafe.Add(ref numbers.MAX_HP, index);
    }
}

public static class EntityNumberHelper
{
    public static void SetAll(ref this EntityNumberElements numbers, float value)
    {
        for (var i = 0; i < (int)EntityNumberTypes.MAX_NONE; i++)
            numbers[i] = value;
    }
}

/// <summary>The resources that a fighter has, and that hits add or subtract.</summary>
public enum EntityResourceType { Hp, Mp, Fury, Energy, Coin, Diamond, MAX_NONE }

/// <summary>The source of a number in a formula.</summary>
public enum FormulaNumberSourceType { Attacker, Defender, ConstantOne, ConstantZero }

/// <summary>A number in a formula: a fighter's number, multiplied by a factor, plus a constant.</summary>
public struct FormulaNumberAccessor
{
    public FormulaNumberSourceType Source;
    public EntityNumberTypes Number;
    public float Times;
    public float Plus;
}

/// <summary>What a gain is relative to.</summary>
public enum NumberGainType { Plus, TimesOrigin, TimesCurrent }

/// <summary>The gain of one of a fighter's numbers.</summary>
public struct EntityNumberGain
{
    public NumberGainType Type;
    public EntityNumberTypes Property;
    public float Value;
}
