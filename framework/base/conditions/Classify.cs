using System.Runtime.CompilerServices;

namespace Framework.Base;

/// <summary>
/// The classifications of a thing in one number: each owns a run of bits and marks its value by the one bit that it sets there. Runs that
/// were not named are all ones.
/// </summary>
public record struct Classify(uint Value)
{
    public static implicit operator Classify(uint value) => new(value);
}

/// <summary>The accepted classifications, in the same runs of bits. Runs that were not named accept everything.</summary>
public record struct ClassifyFilter(uint Value)
{
    public static readonly ClassifyFilter None = 0u;
    public static readonly ClassifyFilter Any = uint.MaxValue;

    public readonly bool Have(Classify classify) => (classify.Value & ~Value) == 0;

    public static implicit operator ClassifyFilter(uint value) => new(value);
    public static implicit operator ClassifyFilter(int value) => new((uint)value);
    public static implicit operator uint(ClassifyFilter filter) => filter.Value;
    public static explicit operator int(ClassifyFilter filter) => (int)filter.Value;
}

public enum ClassifyFilterCombinationMode
{
    Include,
    Exclude,
}

/// <summary>Accepts what is inside any of its filters, or what is inside none of them; without a filter, everything.</summary>
public struct ClassifyFilterCombination
{
    private const int Room = 7;

    private readonly short _count;
    private readonly short _mode;
    private Filters _filters;

    public ClassifyFilterCombination(ClassifyFilterCombinationMode mode, params ReadOnlySpan<ClassifyFilter> filters)
    {
        ArgumentOutOfRangeException.ThrowIfGreaterThan(filters.Length, Room, nameof(filters));
        _count = (short)filters.Length;
        _mode = (short)mode;
        filters.CopyTo(_filters);
    }

    public readonly int Count => _count;

    public readonly ClassifyFilterCombinationMode Mode => (ClassifyFilterCombinationMode)_mode;

    public readonly bool Pass(Classify classify)
    {
        if (_count == 0)
            return true;
        for (var i = 0; i < _count; i++)
        {
            if (_filters[i].Have(classify))
                return _mode == 0;
        }
        return _mode != 0;
    }

    [InlineArray(Room)]
    private struct Filters
    {
        private ClassifyFilter _00;
    }
}
