/*
 * Compares a tested set of enum flags with an authored one: Pass turns both into int through
 * GetValue, then judges the bits they share by the chosen type.
 */
using System.Runtime.CompilerServices;

namespace Framework.Base;

public enum FlagsConditionType
{
    AlwaysTrue,
    AlwaysFalse,
    HasAny,
    /// <summary>True if every tested flag is in the condition.</summary>
    HasAll,
    NotAny,
    NotAll,
}

/// <summary>An authored condition for flags.</summary>
public struct FlagsCondition<T> where T : unmanaged, Enum
{
    public FlagsConditionType Type;
    public T Value;

    public readonly bool Pass(T v)
    {
        var (tested, own) = (GetValue(v), GetValue(Value));
        // A tested value of 0 passes HasAll and NotAny but fails HasAny and NotAll. AlwaysFalse
        // and undefined types reach the last arm.
        return Type switch
        {
            FlagsConditionType.AlwaysTrue => true,
            FlagsConditionType.HasAny => (tested & own) != 0,
            FlagsConditionType.HasAll => (tested & own) == tested,
            FlagsConditionType.NotAny => (tested & own) == 0,
            FlagsConditionType.NotAll => (tested & own) != tested,
            _ => false,
        };
    }

    /// <summary>
    /// Reinterprets the bits by the enum's size; one- and two-byte values are zero-extended.
    /// </summary>
    private static int GetValue(T v) => Unsafe.SizeOf<T>() switch
    {
        1 => Unsafe.BitCast<T, byte>(v),
        2 => Unsafe.BitCast<T, ushort>(v),
        4 => Unsafe.BitCast<T, int>(v),
        _ => (int)Unsafe.BitCast<T, long>(v),
    };
}
