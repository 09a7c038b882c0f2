using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;
using Engine.Entities;

namespace Framework.World;

/// <summary>The numbers of a fighter as they are now.</summary>
public record struct EntityNumber(EntityNumberElements Value) : IEntityComponent;

/// <summary>The numbers of a fighter without what others add to them.</summary>
/// <param name="Value">The numbers.</param>
/// <param name="Dynamic">Whether they come from the tables, by kind and level.</param>
public record struct EntityNumberOrigin(EntityNumberElements Value, bool Dynamic) : IEntityComponent
{
    public readonly float this[int index] => Value[index];

    public readonly float this[EntityNumberTypes type] => Value[type];
}

/// <summary>
/// What accessories have added to the numbers of a fighter. It is kept apart and exactly, so that nothing is left of those that have gone,
/// and a restored fighter can begin without them.
/// </summary>
public unsafe struct EntityNumberGains : IEntityComponent
{
    private const int Count = (int)EntityNumberTypes.MAX_NONE;

    private fixed double _gains[Count];
    private fixed float _own[Count];

    /// <summary>Adds to a number, or takes away again what was added.</summary>
    public void Add(ref EntityNumber fighter, EntityNumberTypes type, float amount)
    {
        var numbers = fighter.Value;
        var i = (int)type;
        // A save may name any number.
        if ((uint)i >= Count)
            throw new ArgumentOutOfRangeException(nameof(type), type, "Accessories can't change this number.");
        _own[i] = Without(numbers, i);
        _gains[i] += amount;
        numbers[i] = (float)(_own[i] + _gains[i]);
        fighter.Value = numbers;
    }

    /// <summary>Takes everything away.</summary>
    public void Clear(ref EntityNumber fighter)
    {
        var numbers = fighter.Value;
        for (var i = 0; i < Count; i++)
            numbers[i] = Without(numbers, i);
        fighter.Value = numbers;
        this = default;
    }

    /// <summary>Others may have changed the number since.</summary>
    private readonly float Without(in EntityNumberElements numbers, int i) =>
        numbers[i] == (float)(_own[i] + _gains[i]) ? _own[i] : (float)(numbers[i] - _gains[i]);
}

/// <summary>What a fighter has, in the order of <see cref="EntityResourceType"/>. It is stored as it is.</summary>
[StructLayout(LayoutKind.Sequential)]
public struct EntityResources : IEntityComponent
{
    /// <summary>Below 0 a new fighter gets all that it can have. The same holds for the next one.</summary>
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

    /// <summary>The amount itself, for those who change it while others do, too.</summary>
    public static ref int At(ref EntityResources resources, EntityResourceType type)
    {
        if ((uint)type >= (uint)EntityResourceType.MAX_NONE)
            throw new IndexOutOfRangeException();
        return ref Unsafe.Add(ref resources.Hp, (int)type);
    }
}

/// <summary>One of the numbers that an accessory adds to those of its parent.</summary>
public struct AccessoryNumberModifer : IEntityBufferElement
{
    public EntityNumberTypes Property;
    public Variable<float> Data;

    /// <summary>What it has added, to be taken away again.</summary>
    public float AppliedValue;
}
