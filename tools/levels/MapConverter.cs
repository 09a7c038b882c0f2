using System.Globalization;
using Engine.Content;
using Engine.Maths;
using Framework.World;

namespace Tools;

/// <summary>Makes the records of a map out of its own file and of the tiles of its place.</summary>
public abstract class MapConverter(ContentFolder content, string file, byte[] bytes)
{
    /// <summary>The width of a tile in units.</summary>
    protected const float TileSize = 2;

    private const float CellSize = TileSize / GroundPaver.CellsOfTile;

    protected AuthoredValue Root { get; } = AuthoredValue.Parse(bytes, file).AsRecord();

    protected ContentFolder Content => content;

    /// <summary>The rows of the place's tiles, the farthest first. Each character is a tile.</summary>
    protected string[] Rows { get; private set; } = [];

    /// <summary>The first part of the addresses of all assets that are made of the file.</summary>
    protected abstract string Kind { get; }

    public abstract IEnumerable<AssetSource> Convert();

    protected static string Text(FormattableString text) => text.ToString(CultureInfo.InvariantCulture);

    protected static string Join(IEnumerable<string> records) => string.Join(",\n", records);

    protected string Address(string part) => $"{Kind}/{Path.GetFileNameWithoutExtension(file)}/{part}";

    protected AssetSource Make(string part, string type, string record) => MakePlain(part, type, $"\"data\": {record}");

    /// <summary>Makes an asset whose fields stand beside its type, and not in a record called data.</summary>
    protected AssetSource MakePlain(string part, string type, string fields) =>
        AssetSource.OfRecord($"{file}/{part}", Address(part), type, fields);

    protected void FindTiles(string place)
    {
        var name = Root["Place"] ?? throw Root.Error("it names no Place");
        var source = content.Find(place) ?? throw name.Error(content.Miss(place, typeof(SceneRoots), "place"));
        foreach (var part in AuthoredValue.Parse(source.Bytes, source.File)["ground"]?.AsList() ?? [])
        {
            if (part["Tiles"]?.AsList() is not [_, ..] rows)
                continue;
            Rows = [.. rows.Select(row => row.AsText())];
            if (rows.Find(row => row.Text.Length != Rows[0].Length) is { } odd)
                throw odd.Error($"this row has {odd.Text.Length} tiles, and the first one {Rows[0].Length}");
            return;
        }
        throw name.Error($"{place} has no tiles");
    }

    /// <summary>The record of the entity that owns the map of tiles.</summary>
    /// <param name="more">Components that only this map's ground has.</param>
    protected string WriteGround(string more = "")
    {
        var tiles = Rows.Reverse().Select(row => string.Join(", ", row.Select(sign => $"\"{FindLayer(sign)}\"")));
        return $$"""
            {
              "Name": "{{Address("ground")}}",
              "components": [
                { "$type": "EntityStaticWrapper", "Classifies": [ { "$type": "EntityTypeSegment", "Value": "Map" } ] },
                { "$type": "ActorEntityWrapper" },
                { "$type": "TiledMapWrapper", "data": { "Count": [{{Rows[0].Length}}, {{Rows.Length}}],
                  "CellSize": [{{TileSize}}, {{TileSize}}], "Items": [ {{Join(tiles)}} ] } }{{more}}
              ]
            }
            """;
    }

    /// <summary>Makes the ground on which units find their ways.</summary>
    /// <param name="starts">Tiles from which all of it can be reached. Water may part it.</param>
    /// <param name="findHeight">Finds the height of a tile; null where nobody walks.</param>
    protected AssetSource MakeWalk(IEnumerable<int2> starts, Func<int2, float?> findHeight) =>
        MakePlain("walk", "NavMeshData", $"\"Polygons\": [ {Join(GroundPaver.Pave(starts, findHeight).Select(WritePiece))} ]");

    protected bool Contains(int2 tile) => tile.y >= 0 && tile.y < Rows.Length && tile.x >= 0 && tile.x < Rows[0].Length;

    protected TileLayer FindLayer(int2 tile) => Contains(tile) ? FindLayer(SignAt(tile)) : TileLayer.Empty;

    /// <summary>Whether a tile is a street or a bridge, as high as the land around it. Other ways lie deeper.</summary>
    protected bool IsStreet(int2 tile) => Contains(tile) && SignAt(tile) == ':';

    /// <summary>Writes the position of a tile's middle, or of a point beside it. The middle of the whole map is at the origin.</summary>
    protected string WritePlace(int2 tile, float height, float2 offset = default)
    {
        var x = (tile.x - (Rows[0].Length - 1) * 0.5f) * TileSize + offset.X;
        var z = (tile.y - (Rows.Length - 1) * 0.5f) * TileSize + offset.Y;
        return Text($"[{x}, {height}, {z}]");
    }

    private string WritePiece(GroundPiece piece)
    {
        int2[] corners = [piece.Min, new(piece.Min.x, piece.End.y), piece.End, new(piece.End.x, piece.Min.y)];
        return $$"""{ "Points": [ {{Join(corners.Select(WriteCorner))}} ] }""";

        string WriteCorner(int2 cell) => Text(
            $"[{cell.x * CellSize - Rows[0].Length * TileSize / 2}, {piece.Height}, {cell.y * CellSize - Rows.Length * TileSize / 2}]");
    }

    private char SignAt(int2 tile) => Rows[Rows.Length - 1 - tile.y][tile.x];

    private TileLayer FindLayer(char sign) => sign switch
    {
        '.' or 'R' => TileLayer.Field,
        '=' or ':' or 'A' or 'B' or 'C' => TileLayer.Path,
        'K' => TileLayer.Territory,
        ',' => TileLayer.Empty,
        '#' or 'c' => TileLayer.Obstacle,
        '^' => TileLayer.Mountain,
        '~' => TileLayer.River,
        _ => throw Root["Place"]!.Error($"{Root["Place"]!.Text} has a tile {sign}, which stands for nothing"),
    };
}
