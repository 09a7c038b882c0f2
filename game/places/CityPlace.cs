/*
 * Builds a city on a plan of square tiles, each 2 units wide, so that tile (i, j) starts at x = 2i
 * and z = 2j. Build sets the camera and puts the models, then passes the eye to PaintGround, which
 * fills four paints and puts them as meshes, and to PutLamplight, which lays sheets of light over
 * the tiles near the lamps. The sets of road, water and plaza tiles decide heights, colours and
 * edges in both. Buildings, lamps, conduits and parapets have coordinates of their own and don't
 * follow a change to these sets.
 */
using Engine.Drawing;
using Framework.Rendering;

namespace Game.Places;

/// <summary>The city at dusk.</summary>
public sealed class CityPlace : Place
{
    private const int Reach = 40;

    private static readonly float4 Grass = Colour.FromHex("#4F7267"), Paving = Colour.FromHex("#5E7482"), Road = Colour.FromHex("#98A0A3");
    private static readonly float4 Kerb = Colour.FromHex("#A0A0A0"), Channel = Colour.FromHex("#4A5A64"), Energy = Colour.FromHex("#4FC3E8");
    private static readonly float4 Quay = Colour.FromHex("#86868A"), QuayEdge = Colour.FromHex("#A3A09C"), LampLight = Colour.FromHex("#FFC46B");

    /// <summary>
    /// Area(2, -40, 2, 40) is a street one tile wide, from x = 4 to 6. Its tiles in rows 9 to 11
    /// are also water: PaintTile paints the water low and then the slab above it, which makes the
    /// bridge.
    /// </summary>
    private static readonly HashSet<(int, int)> Roads = [.. Area(-40, 1, 40, 1), .. Area(-9, -3, 9, -3), .. Area(2, -40, 2, 40), .. Area(-2, -3, -2, 6),
        .. Area(6, -3, 6, 1), .. Area(-7, 4, 2, 4), .. Area(-9, -3, -9, 1)];
    private static readonly HashSet<(int, int)> Water = [.. Area(-40, 9, 40, 11)];
    private static readonly HashSet<(int, int)> Plaza = [.. Area(-10, -6, 9, 6), .. Area(3, -9, 7, -6)];

    private static readonly (string Model, float X, float Z)[] Buildings = [
        ("headquarters", 1, -1), ("steel_works", 9, 0), ("stone_works", 10, -10), ("energy_plant", 16, 0), ("research_institute", -8, -8),
        ("warehouse", -6, 0), ("energy_plant", -12, 0), ("printer_hall", 8, 6), ("construction_site", 10, 12), ("warehouse", 0, 12),
        ("worker_house", -7, 7), ("worker_house", -9, 7), ("worker_house", -11, 7), ("worker_house", -13, 7),
    ];

    /// <summary>
    /// Each of these points lies on a road tile, so that Build can stand all workers at 0.08, the
    /// height of the slabs: (13, -2) is in tile (6, -1).
    /// </summary>
    private static readonly (float X, float Z, float Turn)[] Workers =
        [(-1, 3.7f, 70), (5.7f, 8, 180), (11, 3.8f, 20), (3, 3.8f, 0), (13, -2, 90), (-8, 9, 40)];

    private static readonly (float X, float Z)[] Lamps =
        [(3.8f, 1.8f), (3.8f, 4.4f), (-4.3f, 4.3f), (13.6f, 4.4f), (-15, 4.3f), (3.8f, -6.3f), (-4.3f, -6.3f), (3.8f, 10.2f), (3.8f, 16.2f), (-9, 10.4f)];

    /// <summary>
    /// Each conduit runs along x or along z. PaintGround makes boxes from the two ends, so a
    /// slanted one would become a broad rectangle. From (5, 6) to (6.2, 6) the centre is (5.6, 6),
    /// and the channel measures 1.52 by 0.32.
    /// </summary>
    private static readonly (float X0, float Z0, float X1, float Z1)[] Conduits = [
        (-12, 3, 16, 3), (16, 1.8f, 16, 3), (-12, 1.8f, -12, 3), (1, 2.05f, 1, 3), (-6, 1.8f, -6, 3), (9, 1.8f, 9, 3),
        (5, -5, 5, 13), (-8, -5, 10, -5), (-8, -6, -8, -5), (10, -8, 10, -5), (5, 6, 6.2f, 6),
    ];

    protected override void Build()
    {
        var target = new float3(3.2f, 0.8f, 1.6f);
        var eye = Above(target, 50, 30, 84);
        Shine(new(), new(1, 0, 0), 32);
        foreach (var (model, x, z) in Buildings)
            Put(model, x, z).AddComponent<GroundShade>();
        foreach (var (x, z, turn) in Workers)
            Put("worker", x, z, turn, y: 0.08f, moves: true);
        Put("CityScenery");
        PaintGround(eye);
        PutLamplight(eye);
    }

    private void PaintGround(float3 eye)
    {
        var (ground, walls, water, grass) = (new Paint(), new Paint(), new Paint(), new Paint());
        for (var i = -Reach; i < Reach; i++)
        {
            for (var j = -Reach; j < Reach; j++)
                PaintTile(ground, walls, water, i, j);
        }
        foreach (var (x0, z0, x1, z1) in Conduits)
        {
            var (x, z, width, depth) = ((x0 + x1) / 2, (z0 + z1) / 2, MathF.Abs(x1 - x0), MathF.Abs(z1 - z0));
            // The channel, the glow and the core narrow from 0.32 to 0.16 to 0.08 and each lies a
            // little higher, so the wider ones stay visible at the sides.
            ground.Box(x, z, width + 0.32f, depth + 0.32f, 0.05f, 0.05f, Channel);
            // Softer at its sides, the line is whole even where it is narrower than a pixel.
            ground.Box(x, z, width + 0.16f, depth + 0.16f, 0.06f, 0.045f, Energy * 0.5f, 0.2f);
            ground.Box(x, z, width + 0.08f, depth + 0.08f, 0.07f, 0.045f, Energy, 0.75f);
        }
        // Rows 8 to 12 cover the water and one tile on each bank, and the two x values lie just
        // inside the road. They must be changed by hand if the street or the water moves.
        for (var j = 8; j <= 12; j++)
        {
            // The parapets of the bridge.
            foreach (var x in (ReadOnlySpan<float>)[4.05f, 5.95f])
            {
                walls.Box(x, j * 2 + 1, 0.26f, 2, 0, 0.45f, Kerb);
                walls.Box(x, j * 2, 0.4f, 0.4f, 0, 0.62f, Kerb * 1.1f);
            }
        }
        grass.Tufts(9000, 42, (x, z) => IsGrass(Tile(x), Tile(z)), Colour.FromHex("#5A7F70"), Colour.FromHex("#7F9C7A"), 3, eye);

        // What stands on the ground is drawn before it, so that nothing is drawn under buildings.
        var stone = new Material(Shader.Find("Lit")!) { Name = "Ground", RenderQueue = 2400 };
        Put("Ground", ground, stone);
        Put("Grass", grass, stone, "StaticCaster", ShadowCasting.On);
        Put("Walls", walls, stone, "StaticCaster", ShadowCasting.On);
        Put("Water", water, new(Shader.Find("Water")!));
    }

    private static void PaintTile(Paint ground, Paint walls, Paint water, int i, int j)
    {
        var (x, z) = (i * 2f, j * 2f);
        if (Water.Contains((i, j)))
        {
            water.Quad(new(x, -0.8f, z), new(x, -0.8f, z + 2), new(x + 2, -0.8f, z + 2), new(x + 2, -0.8f, z), default);
            if (!Water.Contains((i, j - 1)))
            {
                // Only the bank at the lower z gets a wall down to the water. Both banks get an
                // edging, which lies wholly on the land.
                walls.Quad(new(x, -0.8f, z), new(x + 2, -0.8f, z), new(x + 2, 0, z), new(x, 0, z), Quay);
                walls.Box(x + 1, z - 0.15f, 1.97f, 0.3f, 0, 0.16f, QuayEdge);
            }
            if (!Water.Contains((i, j + 1)))
                walls.Box(x + 1, z + 2.15f, 1.97f, 0.3f, 0, 0.16f, QuayEdge);
        }
        else
        {
            // Under a road the ground is darker. The slab above covers 1.985 of the tile's 2
            // units, so the dark shows as thin joints.
            ground.Quad(new(x, 0, z), new(x, 0, z + 2), new(x + 2, 0, z + 2), new(x + 2, 0, z), Roads.Contains((i, j)) ? RoadColour(i, j) * 0.6f : ColourOf(i, j));
            PaintLine(ground, i, j, 0, 1);
            PaintLine(ground, i, j, 1, 0);
        }
        if (Roads.Contains((i, j)))
            ground.Slab(x + 1, z + 1, 1.985f, 0.08f, RoadColour(i, j));
        if (!Plaza.Contains((i, j)) || Roads.Contains((i, j)))
            return;
        // A kerb wherever paving meets grass.
        foreach (var (di, dj) in (ReadOnlySpan<(int, int)>)[(1, 0), (-1, 0), (0, 1), (0, -1)])
        {
            // The kerb is centred on the border of the two tiles. A road isn't grass, so the kerb
            // stays open where a street leaves the plaza.
            if (IsGrass(i + di, j + dj))
                walls.Box(x + 1 + di, z + 1 + dj, di == 0 ? 1.98f : 0.22f, dj == 0 ? 1.98f : 0.22f, 0, 0.16f, Kerb);
        }
    }

    /// <summary>The line of the grid on the tile's left or far side, as far as it runs through tiles of one kind.</summary>
    private static void PaintLine(Paint ground, int i, int j, int di, int dj)
    {
        const float half = 0.03f, height = 0.003f;
        // Only the first tile of a run draws, and its quad covers the whole run. Along x in row 0,
        // tile -40 draws for 30 tiles of grass and tile -10 for 20 of paving. Roads don't end a
        // run, as their slabs lie above the line.
        if (IsAlike(i - di, j - dj))
            return;
        var length = 1;
        while (length < Reach * 2 && IsAlike(i + di * length, j + dj * length))
            length++;
        var (x0, z0) = (i * 2f - dj * half, j * 2f - di * half);
        var (x1, z1) = (x0 + (di == 1 ? length * 2 : half * 2), z0 + (dj == 1 ? length * 2 : half * 2));
        ground.Quad(new(x0, height, z0), new(x0, height, z1), new(x1, height, z1), new(x1, height, z0), (Plaza.Contains((i, j)) ? Paving : Grass) * 0.82f);

        bool IsAlike(int a, int b) => Math.Abs(a) <= Reach && Math.Abs(b) <= Reach && !Water.Contains((a, b)) && Plaza.Contains((a, b)) == Plaza.Contains((i, j));
    }

    private void PutLamplight(float3 eye)
    {
        const float reach = 2.8f;
        var pools = new LightSheets(eye);
        foreach (var (x, z) in Lamps)
        {
            foreach (var (i, j) in Area(Tile(x - reach), Tile(z - reach), Tile(x + reach), Tile(z + reach)))
            {
                // Height and colour must match what PaintTile gives a road: with a thicker slab,
                // the light would lie hidden inside it.
                var (height, colour) = Roads.Contains((i, j)) ? (0.08f, RoadColour(i, j)) : (0, ColourOf(i, j));
                float3 a = new(i * 2, height, j * 2), c = a + new float3(2, 0, 2);
                pools.Pool(new(x, 0, z), reach, colour * LampLight * 1.3f, a, a with { Z = c.Z }, c);
                pools.Pool(new(x, 0, z), reach, colour * LampLight * 1.3f, a, c, a with { X = c.X });
            }
        }
        Put(pools, glows: false);
    }

    private static IEnumerable<(int, int)> Area(int i0, int j0, int i1, int j1)
    {
        for (var i = i0; i <= i1; i++)
        {
            for (var j = j0; j <= j1; j++)
                yield return (i, j);
        }
    }

    /// <summary>
    /// Rounding down keeps negative places right: -0.5 gives tile -1, where the cast alone would
    /// give 0.
    /// </summary>
    private static int Tile(float place) => (int)MathF.Floor(place / 2);

    private static bool IsGrass(int i, int j) => !Plaza.Contains((i, j)) && !Roads.Contains((i, j)) && !Water.Contains((i, j));

    private static float4 ColourOf(int i, int j) => (Plaza.Contains((i, j)) ? Paving : Grass) * (0.95f + 0.1f * Noise.At(i * 3.3f + 40, j * 4.7f));

    private static float4 RoadColour(int i, int j) => Road * (0.95f + 0.1f * Noise.At(i * 3.7f, j * 5.1f));
}
