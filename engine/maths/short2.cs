/*
 * Arithmetic on pairs of shorts, alone or mixed with int2 and int. Operators compute in int and
 * narrow only the result, through the constructor that takes ints. Division goes through the
 * private Divide to NumberHelper, which settles divisors of 0 and -1.
 */
namespace Engine.Maths;

/// <summary>A pair of small integers, as tiles are kept. Results are cut to 16 bits; what is divided by 0 is 0.</summary>
public record struct short2(short x, short y)
{
    /// <summary>
    /// Keeps the low 16 bits of each number: 32767 + 1 arrives as 32768 and becomes -32768.
    /// </summary>
    public short2(int x, int y) : this((short)x, (short)y) { }

    public static short2 operator +(short2 a, short2 b) => new(a.x + b.x, a.y + b.y);
    /// <summary>
    /// Without the mixed overloads the implicit conversion would choose the operator of int2 and
    /// return an int2. Convert the short2 first where the full range is needed.
    /// </summary>
    public static short2 operator +(short2 a, int2 b) => new(a.x + b.x, a.y + b.y);
    public static short2 operator +(int2 a, short2 b) => new(a.x + b.x, a.y + b.y);
    public static short2 operator +(short2 a, int b) => new(a.x + b, a.y + b);
    public static short2 operator +(int a, short2 b) => new(a + b.x, a + b.y);

    public static short2 operator -(short2 a, short2 b) => new(a.x - b.x, a.y - b.y);
    public static short2 operator -(short2 a, int2 b) => new(a.x - b.x, a.y - b.y);
    public static short2 operator -(int2 a, short2 b) => new(a.x - b.x, a.y - b.y);
    public static short2 operator -(short2 a, int b) => new(a.x - b, a.y - b);
    public static short2 operator -(int a, short2 b) => new(a - b.x, a - b.y);

    public static short2 operator *(short2 a, short2 b) => new(a.x * b.x, a.y * b.y);
    public static short2 operator *(short2 a, int2 b) => new(a.x * b.x, a.y * b.y);
    public static short2 operator *(int2 a, short2 b) => new(a.x * b.x, a.y * b.y);
    public static short2 operator *(short2 a, int b) => new(a.x * b, a.y * b);
    public static short2 operator *(int a, short2 b) => new(a * b.x, a * b.y);

    public static short2 operator /(short2 a, short2 b) => Divide(a.x, a.y, b.x, b.y);
    public static short2 operator /(short2 a, int2 b) => Divide(a.x, a.y, b.x, b.y);
    public static short2 operator /(int2 a, short2 b) => Divide(a.x, a.y, b.x, b.y);
    public static short2 operator /(short2 a, int b) => Divide(a.x, a.y, b, b);
    /// <summary>
    /// The one number is divided by both components: 12 / (5, 0) is (2, 0).
    /// </summary>
    public static short2 operator /(int a, short2 b) => Divide(a, a, b.x, b.y);

    public static implicit operator int2(short2 a) => new(a.x, a.y);
    public static implicit operator float2(short2 a) => new(a.x, a.y);
    /// <summary>
    /// Explicit because it can lose bits: 70000 becomes 4464.
    /// </summary>
    public static explicit operator short2(int2 a) => new(a.x, a.y);

    public readonly override string ToString() => $"short2({x},{y})";

    /// <summary>
    /// Takes ints so that a wide dividend is narrowed only after dividing: 70000 / 10 gives 7000.
    /// </summary>
    private static short2 Divide(int ax, int ay, int bx, int by) => new(NumberHelper.Divide(ax, bx), NumberHelper.Divide(ay, by));
}
