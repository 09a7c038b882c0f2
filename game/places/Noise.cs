/*
 * Gives repeatable noise without stored state: Corner hashes a whole-numbered grid point to a
 * fixed value, At blends the four corners of a cell, and Clouds adds three such layers of rising
 * frequency.
 */
using Engine.Maths;

namespace Game.Places;

/// <summary>Smooth noise over the ground, between 0 and 1.</summary>
public static class Noise
{
    public static float At(float x, float z)
    {
        int ix = (int)MathF.Floor(x), iz = (int)MathF.Floor(z);
        float fx = x - ix, fz = z - iz;
        fx = fx * fx * (3 - 2 * fx);
        fz = fz * fz * (3 - 2 * fz);
        return Mathematics.Lerp(
            Mathematics.Lerp(Corner(ix, iz), Corner(ix + 1, iz), fx),
            Mathematics.Lerp(Corner(ix, iz + 1), Corner(ix + 1, iz + 1), fx),
            fz);
    }

    /// <summary>
    /// The weights add up to 1, which keeps the sum between 0 and 1.
    /// </summary>
    public static float Clouds(float x, float z) =>
        At(x, z) * 0.55f + At(x * 2.1f + 7, z * 2.1f) * 0.3f + At(x * 4.3f, z * 4.3f + 3) * 0.15f;

    private static float Corner(int x, int z)
    {
        var hash = (uint)(x * 374761393 + z * 668265263);
        hash = (hash ^ hash >> 13) * 1274126177;
        return ((hash ^ hash >> 16) & 0xFFFF) / 65535f;
    }
}
