using Engine.Content;
using Engine.Maths;
using Engine.Objects;
using Game.Places;

namespace Tools;

/// <summary>
/// What stands around a level leaves its ground to enemies and cards, and each way begins at a gate that the player sees. A copied
/// landscape still has the things and gates of the other one.
/// </summary>
public sealed class Landscapes : IContentCheck
{
    private const string Gate = "enemy_gate";

    /// <summary>How much of its tiles a thing covers: large ones leave the corners free.</summary>
    private const float Covered = 0.7f;

    /// <summary>How far from the beginning of its way a gate may stand, in units.</summary>
    private const float GateShift = 1;

    private static readonly float2 Screen = new(1920, 1080);

    /// <summary>The size of the console with the cards, which hides the lower left corner of the screen.</summary>
    private static readonly float2 Console = new(840, 270);

    private readonly Dictionary<string, float2> _sizes = [];

    private readonly record struct Tile(int2 Place, char Sign, float3 Middle);

    public IEnumerable<string> FindProblems(ContentFolder content) =>
        from place in content.Assets
        where place.Kind is PlaceKind
        let records = place.Records.Select(one => one.Record).ToList()
        let ground = records.OfType<TileGround>().FirstOrDefault()
        where ground != null
        let tiles = FindTiles(ground.Tiles).ToList()
        let root = AuthoredValue.Parse(place.Bytes, place.File)
        from problem in FindObstacles(content, place, root["scenery"], tiles)
            .Concat(FindGates(root, tiles, records.OfType<PlaceView>().FirstOrDefault()))
        select problem.Message;

    private static IEnumerable<Tile> FindTiles(string[] rows) =>
        from y in Enumerable.Range(0, rows.Length)
        from x in Enumerable.Range(0, rows[0].Length)
        select new Tile(new(x, y), rows[rows.Length - 1 - y][x], new(2 * x - rows[0].Length + 1, 0, 2 * y - rows.Length + 1));

    private IEnumerable<ContentException> FindObstacles(
        ContentFolder content, AssetSource place, AuthoredValue? shown, List<Tile> tiles)
    {
        if (content.Find(shown?.Text ?? "") is not { Asset: GameObject scenery } source)
            yield break;
        // Otherwise its author would be told to change the things of the place that he has copied.
        if (content.Assets.Find(other => other.File == Path.ChangeExtension(place.File, ".template")) is { IsNamed: false } own)
        {
            yield return shown!.Error($"nothing needs {own}; is it {own.Address}?");
            yield break;
        }
        var used = tiles.FindAll(tile => FindUse(tile.Sign) != null);
        var things = AuthoredValue.Parse(source.Bytes, source.File)["children"]?.Items ?? [];
        for (var i = 0; i < things.Count; i++)
        {
            var name = things[i]["template"]?.Text ?? "";
            var (size, fromWorld) = (FindSize(content, name), scenery.Transform.GetChild(i).WorldToLocal);
            var covered = used.Find(tile =>
                fromWorld.Point(tile.Middle) is var at && MathF.Abs(at.X) < size.X && MathF.Abs(at.Z) < size.Y);
            if (covered.Sign != default)
            {
                yield return things[i].Error($"{name} {FindUse(covered.Sign)}, "
                    + $"at [{covered.Place.x}, {covered.Place.y}] of {place}");
            }
        }
    }

    private static string? FindUse(char sign) => sign switch
    {
        '.' or 'R' => "where cards are placed",
        'K' => "where the bastion stands",
        ':' => "on a street",
        '=' or 'A' or 'B' or 'C' => "on the enemies' way",
        _ => null,
    };

    /// <summary>How far things with this template reach from their middle, in units.</summary>
    private float2 FindSize(ContentFolder content, string template)
    {
        if (_sizes.TryGetValue(template, out var known))
            return known;
        var tiles = content.Find(template) is { Kind.HasHeader: true } model ? AuthoredValue.Parse(model.Bytes, model.File)["tiles"] : null;
        return _sizes[template] = Covered * (tiles == null ? float2.One : new(tiles.AsNumbers(2)));
    }

    private static IEnumerable<ContentException> FindGates(AuthoredValue root, List<Tile> tiles, PlaceView? view)
    {
        var gates = root["objects"]?.Items.FindAll(thing => thing["template"]?.Text == Gate) ?? [];
        foreach (var start in tiles.Where(tile => WayTiles.Gates.Contains(tile.Sign)))
        {
            var name = $"the gate at [{start.Place.x}, {start.Place.y}]";
            if (gates.RemoveAll(gate => IsNear(gate, start.Middle)) == 0)
            {
                yield return (root["objects"] ?? root).Error(
                    $"{name} is missing: its {Gate} has the position [{start.Middle.X}, -0.35, {start.Middle.Z}]");
            }
            if (view != null && FindHiding(view.Project(start.Middle)) is { } hiding)
                yield return root["view"]!.Error($"{name} lies {hiding}");
        }
        foreach (var gate in gates)
            yield return gate.Error("no way begins at this gate");
    }

    private static bool IsNear(AuthoredValue gate, float3 place) => gate["position"]?.AsNumbers(3) is [var x, _, var z]
        && MathF.Abs(x - place.X) < GateShift && MathF.Abs(z - place.Z) < GateShift;

    /// <summary>Where a point of the designed window lies if nobody sees it at the beginning of a fight.</summary>
    private static string? FindHiding(float2 pixel) =>
        pixel.X < 0 || pixel.Y < 0 || pixel.X > Screen.X || pixel.Y > Screen.Y ? "beyond the edge of the screen"
        : pixel.X < Console.X && pixel.Y > Screen.Y - Console.Y ? "behind the console with the cards"
        : null;
}
