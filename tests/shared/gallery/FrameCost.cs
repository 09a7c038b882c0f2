using Tests.Shared;

namespace Gallery.Tests;

/// <summary>
/// What frames cost, counted in fixed pictures that are drawn in turns with them. The same frame differs by a tenth at most, whether the
/// machine is quiet or has eight programs for each processor.
/// </summary>
internal static class FrameCost
{
    private const int Warming = 5, Rounds = 11, Frames = 3, MostTries = 12;

    /// <summary>Where the cost is above the bound, quieter moments are waited for.</summary>
    public static double Measure(Action frame, double bound)
    {
        for (var i = 0; i < Warming; i++)
            FixedPicture.Draw();
        var least = double.MaxValue;
        for (var i = 0; i < MostTries && least > bound; i++)
            least = Math.Min(least, Compare(frame));
        return least;
    }

    private static double Compare(Action frame)
    {
        var costs = new double[Rounds];
        for (var i = 0; i < Rounds; i++)
            costs[i] = WorkOf(frame) / WorkOf(FixedPicture.Draw);
        Array.Sort(costs);
        return costs[Rounds / 2];
    }

    /// <summary>The work of the main thread, and that of the others shared by all processors.</summary>
    private static double WorkOf(Action frame) => Work.Of(frame, Frames, out var byOthers) + byOthers / Environment.ProcessorCount;
}
