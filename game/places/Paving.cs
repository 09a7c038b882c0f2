namespace Game.Places;

/// <summary>
/// The stones of which the tiles of paving are made. Most are whole tiles. Where it is worn, some are smaller or broken, and a little
/// lighter or darker. Drains run from front to back.
/// </summary>
public static class Paving
{
    public static readonly float2[] Whole = Rectangle(0, 0, 1, 1);

    /// <summary>The distance between drains, and how many tiles from the left the first one lies.</summary>
    private const int DrainDistance = 6, FirstDrain = 3;

    private const float DrainWidth = 0.1f, DrainTone = 0.68f;

    /// <summary>The noise above which paving is worn.</summary>
    private const float Worn = 0.48f;

    private const float Darkest = 0.9f, Lightest = 1.07f;

    private static readonly float2[] Drain = Rectangle(0, 0, DrainWidth, 1), BesideDrain = Rectangle(DrainWidth, 0, 1, 1);
    private static readonly float2[][] Halves = [Rectangle(0, 0, 1, 0.5f), Rectangle(0, 0.5f, 1, 1)];
    private static readonly float2[][] Quarters =
        [Rectangle(0, 0, 0.5f, 0.5f), Rectangle(0, 0.5f, 0.5f, 1), Rectangle(0.5f, 0, 1, 0.5f), Rectangle(0.5f, 0.5f, 1, 1)];
    private static readonly float2[][] Broken =
    [
        [new(0, 0), new(0, 0.7f), new(0.45f, 0.4f), new(0.6f, 0)],
        [new(0, 0.7f), new(0, 1), new(0.75f, 1), new(0.45f, 0.4f)],
        [new(0.6f, 0), new(0.45f, 0.4f), new(0.75f, 1), new(1, 1), new(1, 0)],
    ];

    /// <summary>The stones of a tile, with their corners in parts of its size and their brightness.</summary>
    public static IEnumerable<(float2[] Stone, float Tone)> StonesAt(int x, int y)
    {
        if (x % DrainDistance == FirstDrain)
            return [(Drain, DrainTone), (BesideDrain, 1)];
        if (Noise.Clouds(x * 0.31f + 11, y * 0.31f + 5) < Worn)
            return [(Whole, 1)];
        var stones = Noise.At(x * 7.3f + 1, y * 9.1f + 2) switch
        {
            < 0.4f => Halves,
            < 0.6f => Quarters,
            < 0.8f => Broken,
            _ => [Whole],
        };
        return stones.Select((stone, i) =>
            (stone, Darkest + (Lightest - Darkest) * Noise.At(x * 5.3f + i * 7.7f, y * 3.9f + i * 2.3f)));
    }

    private static float2[] Rectangle(float left, float near, float right, float far) =>
        [new(left, near), new(left, far), new(right, far), new(right, near)];
}
