namespace Engine.Maths;

/// <summary>The generator that everybody on the main thread draws from. Who seeds it seeds it for all.</summary>
public static class SharedRandom
{
    private static XorShift _generator = Create(Environment.TickCount);

    public static void SetSeed(int seed) => _generator = Create(seed);

    /// <summary>Draws a number from 0 up to, but not including, the limit; 0 for a limit of 0.</summary>
    public static int Next(int limit) => _generator.Next(0, limit);

    /// <summary>The first draws of neighbouring seeds would be alike without the hash, which is 0 for one seed.</summary>
    private static XorShift Create(int seed) => new(DeterministicRandom.WangHash((uint)seed) | 1);
}
