/*
 * Builds a piece of city from the game's models on a generated ground, draws one frame and
 * compares it with a picture, once in the normal and once in the quick mode of the pipeline. Put
 * and PutPool place things in tiles, PutGround colours the same grid, and so a model's coordinates
 * can be checked against the roads there. Placement, turns and shades come from fixed formulas
 * without chance, so the picture can be repeated. The pipeline is static: what the constructor and
 * the test set there, Dispose takes back.
 */
using Engine.Drawing;
using Engine.Maths;
using Engine.Objects;

namespace Gallery.Tests.Drawing;

/// <summary>A quarter of the city with everything that makes its look: light, shadows, haze, glow, and light that is added on the ground.</summary>
public sealed class CityTests : IDisposable
{
    private const float TileSize = 2;
    private const int Reach = 30;

    private readonly Gallery _gallery = new();
    private readonly SunShadow _shadow;

    public CityTests()
    {
        _shadow = new(new(), new(3, 0, -2), 30);
        Pipeline.Add(_shadow);
    }

    [Theory]
    [InlineData("city", false)]
    [InlineData("city-quick", true)]
    public void The_city_at_dusk(string picture, bool isQuick)
    {
        Pipeline.IsQuick = isQuick;
        var camera = new GameObject("Camera").AddComponent<Camera>();
        camera.FieldOfView = 19;
        camera.Transform.Rotation = Mathematics.FromEuler(new(50, -30, 0));
        // The camera steps back 84 units along its own view from the point it looks at, which
        // keeps that point in the middle of the picture when the rotation changes.
        camera.Transform.Position = new float3(3.2f, 0.8f, -1.6f) - camera.Transform.Forward * 84;
        PutGround();

        Put("headquarters", 0.5f, -0.5f);
        Put("steel_works", 4.5f, 0);
        Put("stone_works", 5, -5);
        Put("energy_plant", 8, 0);
        Put("research_institute", -4, -4);
        Put("warehouse", -3, 0);
        Put("energy_plant", -6, 0);
        Put("printer_hall", 4, 3);
        Put("construction_site", 5, 6);
        Put("warehouse", 0, 6);
        for (var i = 0; i < 4; i++)
            Put("worker_house", -3.5f - i, 3.5f);
        foreach (var (x, z) in new[] { (-1f, 1.85f), (2.85f, 4f), (5.5f, 1.9f), (1.5f, 1.9f), (6.5f, -1f), (-4f, 4.5f) })
            Put("worker", x, z, x * 70);
        foreach (var (x, z) in new[] { (1.9f, 0.9f), (1.9f, 2.2f), (-2.2f, 2.2f), (6.8f, 2.2f), (1.9f, -3.2f), (1.9f, 5.1f), (-4.5f, 5.2f) })
        {
            // Lamp and pool get the same tile position, so the light lies around the foot of its
            // lamp.
            Put("lamp", x, z, 180);
            PutPool(x, z);
        }
        foreach (var (x, z) in new[] { (7f, -7f), (9f, -5.5f), (4.7f, -8.7f), (7.5f, -9.5f), (10.3f, -7.8f) })
            Put("cliff", x, z, x * 50, 1.3f);
        foreach (var (x, z) in new[] { (-10.5f, 2.5f), (-7.5f, -5.5f), (-1.5f, -6.5f), (10.5f, 2.5f), (10.5f, 6.2f) })
            Put("tree", x, z, x * 47, 1.4f);
        for (var i = 0; i < 8; i++)
            Put("poplar", -9.5f + i * 1.2f, 8.3f, i * 50, 1.2f);

        _gallery.Run();

        _gallery.ShouldLookLike(picture);
    }

    public void Dispose()
    {
        Pipeline.Remove(_shadow);
        Pipeline.IsQuick = false;
        _gallery.Dispose();
    }

    /// <summary>Places count tiles: x to the right, z towards the camera.</summary>
    private void Put(string name, float x, float z, float turn = 0, float scale = 1)
    {
        var thing = Shelf.Put(name);
        // Tile (4, 3) lands at world (8, 0, -6). The sign of z turns because tiles count towards
        // the camera.
        thing.Transform.Position = new(x * TileSize, 0, -z * TileSize);
        thing.Transform.Rotation = Mathematics.FromEuler(new(0, 180 - turn, 0));
        thing.Transform.LocalScale = new(scale);
    }

    private void PutGround()
    {
        var (positions, colours, indices) = (new List<float3>(), new List<float4>(), new List<int>());
        // Size is half an edge. Each quad has four vertices of its own, so colours don't run into
        // the neighbours, and its triangles go round clockwise seen from above, as those of the
        // pool do.
        void Quad(float x, float z, float size, float y, float4 colour)
        {
            var first = positions.Count;
            positions.AddRange([new(x - size, y, z - size), new(x - size, y, z + size), new(x + size, y, z + size), new(x + size, y, z - size)]);
            colours.AddRange([colour, colour, colour, colour]);
            indices.AddRange([first, first + 1, first + 2, first + 2, first + 3, first]);
        }
        float4 grass = Colour.FromHex("#4F7267"), paving = Colour.FromHex("#5E7482"), road = Colour.FromHex("#98A0A3");
        for (var i = -Reach; i < Reach; i++)
        {
            for (var j = -Reach; j < Reach; j++)
            {
                // && binds before ||, so rows 1 and -3 and column 2 are roads over the whole
                // ground, while column -2 is one only for j from -2 to 6, and row 4 only for i
                // from -7 to 1.
                var isRoad = j is 1 or -3 || i == 2 || i == -2 && j is > -3 and < 7 || j == 4 && i is > -8 and < 2;
                var colour = isRoad ? road : i is > -11 and < 10 && j is > -7 and < 7 ? paving : grass;
                // The sum is taken before the mask, which gives 0 to 15 for negative tiles too.
                // Tile (-1, 0) has -7 & 15 = 9 and a factor of 1.01; the range is 0.95 to 1.05.
                colour *= 0.95f + 0.1f * ((i * 7 + j * 13 & 15) / 15f);
                // This is the tile's centre: tile (0, 0) reaches from 0 to 2 in x and from -2 to 0
                // in z, so Put finds its middle at (0.5, 0.5).
                var (x, z) = (i * TileSize + 1, -(j * TileSize + 1));
                // A darker quad fills the tile and a slightly smaller one lies above it, which
                // leaves a dark joint 0.06 wide between neighbours. W is set back to 1 because the
                // factors scaled it as well.
                Quad(x, z, 1, 0, (colour * 0.82f) with { W = 1 });
                Quad(x, z, 0.97f, isRoad ? 0.03f : 0.005f, colour with { W = 1 });
            }
        }
        var ground = new Mesh
        {
            Positions = positions.ToArray(),
            Colours = colours.ToArray(),
            Normals = positions.ConvertAll(_ => new float3(0, 1, 0)).ToArray(),
        };
        ground.SetIndices(indices.ToArray());
        var renderer = new GameObject("Ground").AddComponent<MeshRenderer>();
        (renderer.Mesh, renderer.SharedMaterial) = (ground, new(Shader.Find("Lit")!));
    }

    /// <summary>Light of a lamp on the ground: a disc that fades to nothing.</summary>
    private void PutPool(float x, float z)
    {
        const int sides = 24;
        var pool = new Mesh
        {
            Positions = [default, .. Enumerable.Range(0, sides).Select(i => new float3(MathF.Sin(i * MathF.Tau / sides), 0, MathF.Cos(i * MathF.Tau / sides)))],
            Colours = [Colour.White, .. Enumerable.Repeat(Colour.Black, sides)],
        };
        // Vertex 0 is the centre and 1 to 24 are the rim. The remainder closes the circle: for i =
        // 23 the triangle is 0, 24, 1.
        pool.SetIndices([.. Enumerable.Range(0, sides).SelectMany(i => new[] { 0, i + 1, (i + 1) % sides + 1 })]);
        var light = new Material(Shader.Find("Unlit")!) { RenderQueue = 3000, Colour = Colour.FromHex("#FFC46B") * 0.25f };
        // A destination factor of One keeps the ground's colour and adds the disc's to it, so the
        // black rim adds nothing and no edge shows.
        light.SetInt(ShaderProperty.Id("_DstFactor"), (int)BlendFactor.One);
        light.SetInt(ShaderProperty.Id("_ZWrite"), 0);
        // The disc has a radius of 1, so the scale makes it 2.8 units, or 1.4 tiles. It lies at
        // 0.1, above the roads at 0.03.
        var renderer = new GameObject("Pool").AddComponent<MeshRenderer>();
        (renderer.Mesh, renderer.SharedMaterial, renderer.ShadowCasting) = (pool, light, ShadowCasting.Off);
        (renderer.Transform.Position, renderer.Transform.LocalScale) = (new(x * TileSize, 0.1f, -z * TileSize), new(2.8f));
    }
}
