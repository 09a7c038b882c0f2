using Engine.Content;
using Engine.Drawing;
using Engine.Drawing.Models;
using Engine.Maths;

namespace Game.Places;

/// <summary>
/// Paints the ground of a tiled map: paving and wild land, the sunken way, streets, water with quays, lines of energy, and the light of
/// lamps. Each tile is 2 x 2, and the centre of the map is the origin.
/// </summary>
public sealed class TileGround : GroundPart
{
    /// <summary>The size of the land around the map in tiles.</summary>
    private const int Beyond = 60;

    /// <summary>The depths of the way and the water, and the ranges of the light from lamps and from glowing water.</summary>
    private const float WayDepth = -0.35f, WaterDepth = -0.8f, LampReach = 3.2f, BankReach = 2.6f;

    /// <summary>The walls of the way end just above the ground.</summary>
    private const float WallHeight = 0.053f - WayDepth;

    /// <summary>The brightness of the edges of paving, where dirt collects.</summary>
    private const float EdgeTone = 0.86f;

    private static readonly (int X, int Y)[] Sides = [(1, 0), (-1, 0), (0, 1), (0, -1)];
    private static readonly float4 Channel = Colour.FromHex("#4A5A64");

    /// <summary>
    /// The map, with the far side first. "." is open ground, "=" and the letters A to C are the enemies' way, "K" is the base, "R" a ruin,
    /// "c" goods, ":" a street, and "~" water; "," "#" and "^" are wild land.
    /// </summary>
    public string[] Tiles = [];

    /// <summary>The two colours between which paving varies, and those of wild land.</summary>
    public float4 Field, Worn, Wild, Dry;

    /// <summary>The colours of the stones on the way and on streets, of walls, and of kerbs.</summary>
    public float4 Slab, Wall, Kerb;

    /// <summary>The variation in the brightness of tiles.</summary>
    public float Variation = 0.05f;

    /// <summary>The number of attempts to place a tuft of grass.</summary>
    public int Tufts;

    /// <summary>The water as areas of tiles: x, y, width and depth. They may extend far beyond the map.</summary>
    public int4[] Water = [];
    public float4 WaterColour, Foam;

    /// <summary>How strongly the water glows in its own colour. Glowing water also lights its banks.</summary>
    public float WaterGlow;

    /// <summary>The lines of energy, from x and z to x and z.</summary>
    public float4[] Lines = [];

    /// <summary>The positions of lamps that light the ground: x and z.</summary>
    public float2[] Lamps = [];
    public float Lamplight = 1;

    private int Width => Tiles[0].Length;
    private int Depth => Tiles.Length;

    public override void Paint(Ground into)
    {
        if (Tiles.Length == 0 || Array.Exists(Tiles, row => row.Length != Width))
            throw new ContentException("The tiles of a ground need rows of one length.");
        for (var x = -Beyond; x < Width + Beyond; x++)
        {
            for (var y = -Beyond; y < Depth + Beyond; y++)
            {
                if (!into.IsSeen(At(x, y), 3))
                    continue;
                if (IsWay(x, y))
                    PaintWay(into, x, y);
                else if (IsWater(x, y))
                    PaintQuays(into, x, y);
                else
                    PaintLand(into, x, y);
            }
        }
        into.Raised.Tufts(Tufts, 46, place => Grows(into, place), Dry * 1.1f, Dry * 1.45f, into.Eye);
        PaintLines(into);
        if (Water.Length > 0)
        {
            into.Surfaces.Add(new("Water", [("_Color", WaterColour), ("_FoamColor", Foam with { W = 0.35f }), ("_Glow", new(WaterGlow))],
                WaterDepth,
                [.. Water.Select(area => (Corner(area.x, area.y), Corner(area.x + area.z, area.y + area.w)))]));
        }
        into.Lamps.AddRange(Lamps.Select(lamp => new GroundLamp(new(lamp.X, 0, lamp.Y), LampReach, Lamplight)));
    }

    private void PaintWay(Ground into, int x, int y)
    {
        var place = At(x, y) with { Y = WayDepth - 0.05f };
        into.Flat.Slab(place, 0.05f, Slab * (0.9f + 0.18f * Noise.At(x * 2.7f, y * 5.1f)), open: 0.8f);
        foreach (var (dx, dy) in Sides)
        {
            if (IsWay(x + dx, y + dy))
                continue;
            var side = new float3(dx, 0, dy);
            into.Raised.Box(place + side, new(dx != 0 ? 0.24f : 2.2f, WallHeight, dy != 0 ? 0.24f : 2.2f), Wall * 1.25f, thin: side);
        }
    }

    /// <summary>Paints the walls around the water, and the stones on their edges.</summary>
    private void PaintQuays(Ground into, int x, int y)
    {
        var place = At(x, y);
        foreach (var (dx, dy) in Sides)
        {
            if (IsWater(x + dx, y + dy))
                continue;
            var side = new float3(dx, 0, dy);
            into.Raised.Box(place + side * 1.05f + new float3(0, WaterDepth - 0.2f, 0),
                new(dx != 0 ? 0.1f : 2, 1, dy != 0 ? 0.1f : 2), Wall * 1.1f);
            PaintKerb(into.Raised, place + side * 1.17f, new(dx != 0 ? 0.34f : 2, 0.16f, dy != 0 ? 0.34f : 2), Kerb);
            if (WaterGlow > 0)
                into.Lamps.Add(new(place + side, BankReach, WaterGlow * 0.7f));
        }
    }

    private void PaintLand(Ground into, int x, int y)
    {
        var place = At(x, y);
        var isField = IsField(x, y);
        ReadOnlySpan<float4> colours = [ColourAt(x, y, -1, -1), ColourAt(x, y, -1, 1), ColourAt(x, y, 1, -1), ColourAt(x, y, 1, 1)];
        if (isField)
        {
            foreach (var (stone, tone) in Paving.StonesAt(x, y))
                into.Flat.Stone(place, stone, colours, tone, GroundPicture.Paved);
        }
        else
            into.Flat.Stone(place, Paving.Whole, colours, 1, GroundPicture.Wild);
        if (this[x, y] == ':')
        {
            into.Flat.Slab(place, 0.08f, StreetColour(x, y));
            foreach (var dx in (ReadOnlySpan<int>)[-1, 1])
            {
                // Bridges have parapets.
                if (IsWater(x + dx, y))
                    into.Raised.Box(place + new float3(dx * 0.9f, 0, 0), new(0.26f, 0.45f, 2), Kerb);
            }
        }
        foreach (var (dx, dy) in Sides)
        {
            if (!isField || IsField(x + dx, y + dy) || IsWater(x + dx, y + dy))
                continue;
            var side = new float3(dx, 0, dy);
            // Streets are nearly as high as kerbs.
            PaintKerb(into.Raised, place + side, new(dx != 0 ? 0.2f : 2, 0.12f, dy != 0 ? 0.2f : 2), Kerb * 0.8f,
                thin: this[x, y] == ':' ? -side : default);
        }
    }

    /// <summary>
    /// Paints a kerb, which touches the next: gaps that are thinner than a pixel would look dotted. Its brightness tells it apart. Where
    /// kerbs cross, the lighter one is a little higher, so that it doesn't matter which is drawn first.
    /// </summary>
    private static void PaintKerb(Paint into, float3 place, float3 size, float4 colour, float3 thin = default)
    {
        var tone = 0.92f + 0.16f * Noise.At(place.X * 2.1f, place.Z * 3.1f);
        into.Box(place, size + new float3(0, 0.02f * (tone - 1), 0), colour * tone, thin: thin);
    }

    private void PaintLines(Ground into)
    {
        // The lines must lie above the stones of streets. They have no sides, whose shades would make them look dotted.
        var rise = Array.Exists(Tiles, row => row.Contains(':')) ? 0.08f : 0.03f;
        var energy = Palette.Shared["energy"];
        foreach (var line in Lines)
        {
            var from = new float2(line.X, line.Y);
            var to = new float2(line.Z, line.W);
            var middle = (from + to) / 2;
            var size = float2.Abs(to - from);
            Add(0.32f, rise + 0.02f, Channel, 0);
            // The softer sides keep the line continuous if it is narrower than a pixel.
            Add(0.16f, rise + 0.03f, energy * 0.5f, 0.2f);
            Add(0.08f, rise + 0.045f, energy, 0.75f);

            void Add(float width, float height, float4 colour, float glow)
            {
                var half = (size + new float2(width)) / 2;
                into.Flat.Face([At(-1, -1), At(-1, 1), At(1, 1), At(1, -1)], float3.UnitY, colour, glow);

                float3 At(int x, int y) => new(middle.X + x * half.X, height, middle.Y + y * half.Y);
            }
        }
    }

    private bool Grows(Ground into, float3 place)
    {
        var (x, y) = TileAt(place);
        return !IsField(x, y) && !IsWater(x, y) && into.IsSeen(place, 0);
    }

    /// <summary>The character of a tile. Beyond the map only streets continue; everything else is wild land.</summary>
    private char this[int x, int y]
    {
        get
        {
            int inX = Math.Clamp(x, 0, Width - 1), inY = Math.Clamp(y, 0, Depth - 1);
            var tile = Tiles[Depth - 1 - inY][inX];
            return (inX, inY) == (x, y) || tile == ':' ? tile : ',';
        }
    }

    private bool IsWay(int x, int y) => this[x, y] is '=' or 'A' or 'B' or 'C';

    private bool IsField(int x, int y) => IsWay(x, y) || this[x, y] is '.' or 'K' or 'R' or 'c' or ':';

    private bool IsWater(int x, int y) =>
        Array.Exists(Water, area => x >= area.x && y >= area.y && x < area.x + area.z && y < area.y + area.w);

    /// <summary>The colour at a corner of a tile.</summary>
    private float4 ColourAt(int x, int y, int cornerX, int cornerY)
    {
        var place = At(x, y) + new float3(cornerX, 0, cornerY);
        var clouds = Math.Clamp((Noise.Clouds(place.X * 0.12f + 3, place.Z * -0.12f) - 0.4f) * 4, 0, 1);
        var tone = 1 - Variation + 2 * Variation * Noise.At(x * 3.3f + 40, y * 4.7f);
        if (!IsField(x, y))
            return float4.Lerp(Wild, Dry, clouds) * tone;
        var isInside = IsField(x + cornerX, y) && IsField(x, y + cornerY) && IsField(x + cornerX, y + cornerY);
        return float4.Lerp(Field, Worn, clouds) * (isInside ? tone : tone * EdgeTone);
    }

    private float4 StreetColour(int x, int y) => Slab * (0.95f + 0.1f * Noise.At(x * 3.7f, y * 5.1f));

    /// <summary>The centre of a tile.</summary>
    private float3 At(int x, int y) => new(x * 2 + 1 - Width, 0, y * 2 + 1 - Depth);

    private float2 Corner(int x, int y) => new(x * 2 - Width, y * 2 - Depth);

    private (int X, int Y) TileAt(float3 place) => ((int)MathF.Floor((place.X + Width) / 2), (int)MathF.Floor((place.Z + Depth) / 2));
}
