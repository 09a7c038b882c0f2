namespace Engine.Drawing;

/// <summary>An entry of the list that interface cameras draw: a batch of a canvas, or a group of models.</summary>
public abstract class SortedDraw
{
    /// <summary>The order in the sorted list: higher ones cover lower ones.</summary>
    public int Order { get; set; }

    /// <summary>The order among things with the same <see cref="Order"/>.</summary>
    public int Sequence { get; set; }

    public int Layer { get; set; }

    /// <summary>Whether nothing can be seen behind it, wherever one looks.</summary>
    public virtual bool CoversPicture => false;

    public abstract void Record(CommandList commands);
}

/// <summary>The one sorted list that interface cameras draw.</summary>
public static class SortedDraws
{
    private static readonly List<SortedDraw> Draws = [];

    public static void Add(SortedDraw draw) => Draws.Add(draw);

    public static void Remove(SortedDraw draw) => Draws.Remove(draw);

    /// <summary>Sorts the list by order, then by sequence, then as things were added.</summary>
    internal static List<SortedDraw> Sort()
    {
        // Nearly sorted from frame to frame, and the order of equals has to stay.
        for (var i = 1; i < Draws.Count; i++)
        {
            var draw = Draws[i];
            var at = i;
            for (; at > 0 && IsAbove(Draws[at - 1], draw); at--)
                Draws[at] = Draws[at - 1];
            Draws[at] = draw;
        }
        return Draws;
    }

    private static bool IsAbove(SortedDraw a, SortedDraw b) => a.Order != b.Order ? a.Order > b.Order : a.Sequence > b.Sequence;
}
