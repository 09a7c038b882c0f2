namespace Tools.Sounds;

/// <summary>Small deterministic generator, so that every build gives the same sound.</summary>
public sealed class Dice
{
    private ulong s;

    public Dice(int seed)
    {
        s = (ulong)(uint)seed * 0x9E3779B97F4A7C15UL + 0x1234567UL;
        for (var i = 0; i < 4; i++)
            Next();
    }

    public double Next()
    {
        s ^= s << 13;
        s ^= s >> 7;
        s ^= s << 17;
        return (s >> 11) * (1.0 / 9007199254740992.0);
    }

    public double Signed() => 2 * Next() - 1;

    public double Range(double a, double b) => a + (b - a) * Next();

    public double Gauss() => (Next() + Next() + Next() + Next() - 2) * 1.732; // sigma 1, never beyond 3.5

    public int Int(int n) => (int)(Next() * n);
}
