/*
 * Applies an operation or comparison that an enum value picks at run time. The float Calculate
 * does the arithmetic itself and passes the bit operations to the int one, while the float2 and
 * float3 versions widen to float4 and share its switch. NumberComparerFloat stores a relation with
 * its right-hand value and asks Compare.
 */
using System.Numerics;

namespace Engine.Maths;

public enum NumberCalculationType
{
    Times,
    Divide,
    Plus,
    Minus,
    /// <summary>
    /// The sign follows the left side: -7 and 3 give -1. With 0 on the right an int stays as it is,
    /// while a float becomes not-a-number.
    /// </summary>
    Mod,
    Set,
    BitAnd,
    BitOr,
    BitXor,
    BitInverse,
    BitMoveL,
    BitMoveR,
}

public enum VectorCalculationType
{
    Times,
    Divide,
    Plus,
    Minus,
}

/// <summary>Any of the marked relations will do.</summary>
[Flags]
public enum NumberCompareType
{
    Equal = 1,
    Greater = 2,
    Less = 4,
}

/// <summary>The arithmetic that content may ask for. It never throws for a number, whatever is divided by what.</summary>
public static class NumberHelper
{
    /// <summary>
    /// Without a flag the answer is false. Not-a-number fails every relation, even Greater and Less
    /// together.
    /// </summary>
    public static bool Compare<T>(T a, NumberCompareType compare, T b) where T : IComparisonOperators<T, T, bool> =>
        ((compare & NumberCompareType.Equal) != 0 && a == b)
        || ((compare & NumberCompareType.Greater) != 0 && a > b)
        || ((compare & NumberCompareType.Less) != 0 && a < b);

    /// <summary>
    /// Mod sets 0 and -1 apart because % throws for a divisor of 0, and for the lowest int with -1.
    /// Shifts use only the low five bits of b, so 1 moved left by 33 is 2. BitInverse ignores b.
    /// </summary>
    public static int Calculate(int a, NumberCalculationType calc, int b) => calc switch
    {
        NumberCalculationType.Times => a * b,
        NumberCalculationType.Divide => Divide(a, b),
        NumberCalculationType.Plus => a + b,
        NumberCalculationType.Minus => a - b,
        NumberCalculationType.Mod => b switch { 0 => a, -1 => 0, _ => a % b },
        NumberCalculationType.Set => b,
        NumberCalculationType.BitAnd => a & b,
        NumberCalculationType.BitOr => a | b,
        NumberCalculationType.BitXor => a ^ b,
        NumberCalculationType.BitInverse => ~a,
        NumberCalculationType.BitMoveL => a << b,
        NumberCalculationType.BitMoveR => a >> b,
        _ => throw new NotImplementedException(),
    };

    /// <summary>The bit operations cut off the fractions first.</summary>
    public static float Calculate(float a, NumberCalculationType calc, float b) => calc switch
    {
        NumberCalculationType.Times => a * b,
        NumberCalculationType.Divide => a / b,
        NumberCalculationType.Plus => a + b,
        NumberCalculationType.Minus => a - b,
        NumberCalculationType.Mod => a % b,
        NumberCalculationType.Set => b,
        _ => Calculate(Mathematics.ToInt(a), calc, Mathematics.ToInt(b)),
    };

    /// <summary>
    /// The spare lanes hold 0 and 1, so a division there is 0 / 1 and not 0 / 0; AsVector2 then
    /// drops them.
    /// </summary>
    public static float2 Calculate(float2 a, VectorCalculationType calc, float2 b) =>
        Calculate(new float4(a, 0, 0), calc, new float4(b, 1, 1)).AsVector2();

    public static float3 Calculate(float3 a, VectorCalculationType calc, float3 b) =>
        Calculate(new float4(a, 0), calc, new float4(b, 1)).AsVector3();

    /// <summary>
    /// Dividing by a component of 0 gives infinity or not-a-number here, unlike the int division.
    /// </summary>
    public static float4 Calculate(float4 a, VectorCalculationType calc, float4 b) => calc switch
    {
        VectorCalculationType.Times => a * b,
        VectorCalculationType.Divide => a / b,
        VectorCalculationType.Plus => a + b,
        VectorCalculationType.Minus => a - b,
        _ => throw new NotImplementedException(),
    };

    /// <summary>Nothing divided by 0 is 0, and the lowest number divided by -1 stays the lowest.</summary>
    internal static int Divide(int a, int b) => b switch { 0 => 0, -1 => -a, _ => a / b };
}

/// <summary>An authored condition for a number, which stands on the left of the comparison.</summary>
public struct NumberComparerFloat
{
    public NumberCompareType Type;
    public float Value;

    public readonly bool CompareBy(float value) => NumberHelper.Compare(value, Type, Value);
}
