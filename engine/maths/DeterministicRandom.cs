namespace Engine.Maths;

/// <summary>Draws that follow from a frame and up to two ids alone, so that they come out the same wherever they are made.</summary>
public static class DeterministicRandom
{
    public static uint WangHash(uint n)
    {
        n = (n ^ 61) ^ (n >> 16);
        n *= 9;
        n ^= n >> 4;
        n *= 0x27D4EB2D;
        return n ^ (n >> 15);
    }

    /// <summary>A hash of a text that is the same in every run, unlike the runtime's own.</summary>
    public static int Hash(string text)
    {
        var hash = 2166136261;
        foreach (var character in text)
            hash = (hash ^ character) * 16777619;
        return (int)hash;
    }

    public static XorShift Create(int frame, int instanceId, int instanceId2) => Create(CreateSeed(frame, instanceId), instanceId2);

    /// <summary>What the draws of a frame and its first id have in common, for whoever makes many of them.</summary>
    public static uint CreateSeed(int frame, int instanceId) =>
        (WangHash((uint)frame) & 0xFFF00000) | (WangHash((uint)instanceId) & 0x000FFC00);

    public static XorShift Create(uint seed, int instanceId2) => new(seed | (WangHash((uint)instanceId2) & 0x000003FF));

    /// <summary>Draws a number from min up to, but not including, max.</summary>
    public static int RandomInt(int frame, int instanceId, int instanceId2, int min, int max) =>
        Create(frame, instanceId, instanceId2).Next(min, max);
}
