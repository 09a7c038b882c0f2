using Engine.Maths;

namespace Tools;

/// <summary>A rectangular piece of level ground, from one corner to the opposite one, in cells. It lies as high as its tiles.</summary>
public readonly record struct GroundPiece(int2 Min, int2 End, float Height);

/// <summary>
/// Lays the ground on which units find their ways out of the tiles of a map: rectangles that end where a unit would touch what it can't
/// walk on.
/// </summary>
public static class GroundPaver
{
    /// <summary>A cell is as wide as a unit's radius: what borders on a tile that can't be walked on is too near to it.</summary>
    public const int CellsOfTile = 4;

    /// <summary>
    /// The longest side of a piece in cells. Corrections of smaller pieces are cheaper, ways over larger ones are shorter.
    /// </summary>
    private const int LongestSide = 16;

    private static readonly int2[] Sides = [new(1, 0), new(0, 1), new(-1, 0), new(0, -1)];

    /// <summary>Covers all ground that can be reached from some tiles with pieces.</summary>
    /// <param name="starts">The tiles.</param>
    /// <param name="findHeight">Finds the height of a tile; null where nobody walks, and outside the map.</param>
    public static List<GroundPiece> Pave(IEnumerable<int2> starts, Func<int2, float?> findHeight)
    {
        var cells = Flood(starts.Select(tile => tile * CellsOfTile + new int2(1, 1)), findHeight);
        var pieces = new List<GroundPiece>();
        foreach (var corner in cells.Keys.OrderBy(cell => cell.y).ThenBy(cell => cell.x).ToArray())
        {
            if (!cells.TryGetValue(corner, out var height))
                continue;
            var end = corner + new int2(1, 1);
            while (end.x - corner.x < LongestSide && IsLevel(new(end.x, corner.y), 1))
                end.x++;
            while (end.y - corner.y < LongestSide && IsLevel(new(corner.x, end.y), end.x - corner.x))
                end.y++;
            for (var y = corner.y; y < end.y; y++)
            {
                for (var x = corner.x; x < end.x; x++)
                    cells.Remove(new(x, y));
            }
            pieces.Add(new(corner, end, height));

            // Whether a row of cells, from this one to the right, is all as high as the corner.
            bool IsLevel(int2 from, int count) =>
                Enumerable.Range(from.x, count).All(x => cells.TryGetValue(new(x, from.y), out var other) && other == height);
        }
        return pieces;
    }

    private static Dictionary<int2, float> Flood(IEnumerable<int2> starts, Func<int2, float?> findHeight)
    {
        var found = new Dictionary<int2, float>();
        var open = new Queue<int2>(starts);
        while (open.TryDequeue(out var cell))
        {
            if (found.ContainsKey(cell) || !HasRoom(cell))
                continue;
            found.Add(cell, findHeight(TileOf(cell))!.Value);
            foreach (var side in Sides)
                open.Enqueue(cell + side);
        }
        return found;

        bool HasRoom(int2 cell)
        {
            for (var i = 0; i < 9; i++)
            {
                if (findHeight(TileOf(cell + new int2(i % 3 - 1, i / 3 - 1))) == null)
                    return false;
            }
            return true;
        }
    }

    /// <summary>The tile of a cell. Cells begin at -1, where a plain division would round up.</summary>
    private static int2 TileOf(int2 cell) => new((cell.x + CellsOfTile) / CellsOfTile - 1, (cell.y + CellsOfTile) / CellsOfTile - 1);
}
