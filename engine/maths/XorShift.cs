namespace Engine.Maths;

/// <summary>
/// The random generator of the simulation: a value that is copied with what it belongs to and gives the same draws everywhere.
/// A draw returns the state and then steps.
/// </summary>
public struct XorShift
{
    /// <summary>Never 0: the generator would stay there.</summary>
    public uint State;

    /// <summary>Steps the seed once, so that neighbouring seeds don't begin alike.</summary>
    public XorShift(uint seed) => State = Step(seed);

    public static uint Step(uint state)
    {
        state ^= state << 13;
        state ^= state >> 17;
        return state ^ (state << 5);
    }

    public uint Next()
    {
        var drawn = State;
        State = Step(drawn);
        return drawn;
    }

    /// <summary>Draws a number from 0 up to, but not including, the limit; 0 for a limit of 0.</summary>
    public uint Next(uint limit) => (uint)(((ulong)Next() * limit) >> 32);

    public int Next(int minimum, int limit) => (int)(minimum + Next((uint)(limit - minimum)));

    /// <summary>Draws a number from 0 up to, but not including, 1.</summary>
    public float NextFloat() => BitConverter.UInt32BitsToSingle(0x3F800000 | (Next() >> 9)) - 1;
}
