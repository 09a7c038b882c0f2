using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;
using Engine.Entities;

namespace Framework.World;

/// <summary>The current numbers of a fighter, such as attack and speed.</summary>
public record struct EntityNumber(EntityNumberElements Value) : IEntityComponent;

/// <summary>The numbers of a fighter without the changes by accessories.</summary>
/// <param name="Value">The numbers.</param>
/// <param name="Dynamic">Whether the numbers come from the tables, by config and level.</param>
public record struct EntityNumberOrigin(EntityNumberElements Value, bool Dynamic) : IEntityComponent
{
    public readonly float this[int index] => Value[index];

    public readonly float this[EntityNumberTypes type] => Value[type];
}

/// <summary>
/// What accessories have added to a fighter's numbers. The sums are kept apart and in double precision, so that removed accessories leave
/// no rounding errors, and a restored fighter can start without them.
/// </summary>
public unsafe struct EntityNumberGains : IEntityComponent
{
    private const int Count = (int)EntityNumberTypes.MAX_NONE;

    private fixed double _gains[Count];
    private fixed float _own[Count];

    /// <summary>Adds to a number. A negative amount removes what was added before.</summary>
    public void Add(ref EntityNumber fighter, EntityNumberTypes type, float amount)
    {
        var numbers = fighter.Value;
        var i = (int)type;
        // A damaged save may hold any number.
        if ((uint)i >= Count)
            throw new ArgumentOutOfRangeException(nameof(type), type, "Accessories can't change this number.");
        _own[i] = Without(numbers, i);
        _gains[i] += amount;
        numbers[i] = (float)(_own[i] + _gains[i]);
        fighter.Value = numbers;
    }

    /// <summary>Removes all that accessories have added.</summary>
    public void Clear(ref EntityNumber fighter)
    {
        var numbers = fighter.Value;
        for (var i = 0; i < Count; i++)
            numbers[i] = Without(numbers, i);
        fighter.Value = numbers;
        this = default;
    }

    /// <summary>The number may have been changed directly since.</summary>
    private readonly float Without(in EntityNumberElements numbers, int i) =>
        numbers[i] == (float)(_own[i] + _gains[i]) ? _own[i] : (float)(numbers[i] - _gains[i]);
}

/// <summary>The resources of a fighter, in the order of <see cref="EntityResourceType"/>. Saves hold the struct byte by byte.</summary>
[StructLayout(LayoutKind.Sequential)]
public struct EntityResources : IEntityComponent
{
    /// <summary>The health. A new fighter with a value below 0 gets the maximum. The same holds for <see cref="Mp"/>.</summary>
    public int Hp;
    public int Mp;
    public int Fury;
    public int Energy;
    public int Coin;
    public int Diamond;

    public int this[EntityResourceType type]
    {
        readonly get => At(ref Unsafe.AsRef(in this), type);
        set => At(ref this, type) = value;
    }

    /// <summary>A reference to the amount, for atomic changes.</summary>
    public static ref int At(ref EntityResources resources, EntityResourceType type)
    {
        if ((uint)type >= (uint)EntityResourceType.MAX_NONE)
            throw new IndexOutOfRangeException();
        return ref Unsafe.Add(ref resources.Hp, (int)type);
    }
}

/// <summary>A number that an accessory adds to one of its parent's numbers.</summary>
public struct AccessoryNumberModifer : IEntityBufferElement
{
    public EntityNumberTypes Property;
    public Variable<float> Data;

    /// <summary>The amount that was added, which is subtracted at the end.</summary>
    public float AppliedValue;
}
