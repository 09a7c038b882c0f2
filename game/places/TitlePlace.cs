/*
 * Builds the scene behind the title out of code, then keeps the camera's view fitted to the
 * window. Build fills Paint meshes and LightSheets through the painting methods and hands them
 * over with Put once they are complete. X and Z place the island and Eye the viewer in the
 * painter's own coordinates, where the view runs towards negative z and the lake lies at y = 0;
 * Paint.ToWorld converts them for the world. HillAt gives the height of the hill to its mesh, its
 * grass and the models on it alike. OnFrame turns the camera and rebuilds nothing.
 */
using Engine.Drawing;
using Engine.Maths;
using Framework.Presentation;

namespace Game.Places;

/// <summary>The title: the city on its island, seen from a hill across the lake.</summary>
public sealed class TitlePlace : Place
{
    /// <summary>The middle of the island.</summary>
    private const float X = 16, Z = -46;

    private static readonly float4 Stone = Colour.FromHex("#8E8577"), Rim = Colour.FromHex("#B5A890"), Paving = Colour.FromHex("#5C6A72");
    /// <summary>
    /// Window colours more than the windows: the quay lamps, their reflections and the lamplight on
    /// the hill use it too.
    /// </summary>
    private static readonly float4 Window = Colour.FromHex("#FFC46B"), Energy = Colour.FromHex("#4FC3E8"), Ridge = Colour.FromHex("#4A5F66");
    private static readonly float4 Moss = Colour.FromHex("#34555C"), DarkGrass = Colour.FromHex("#3F6460"), DryGrass = Colour.FromHex("#6E7F5E");

    /// <summary>
    /// Lamp is where light falls on ground and grass. The lamp's model has its own numbers in
    /// PutForeground, 0.6 further left, so the two must be moved together.
    /// </summary>
    private static readonly float3 Eye = new(0, 17, 66), Lamp = new(-6.7f, 0, 50.4f);

    private static readonly Daylight Light = new()
    {
        Sun = Paint.ToWorld(Direction(82, 13)),
        SunColour = Colour.FromHex("#FFA468") * 2.5f,
        SkyColour = Colour.FromHex("#6E94BC") * 0.62f,
        GroundColour = Colour.FromHex("#3F4A66") * 0.6f,
        HazeColour = Colour.FromHex("#58788A"),
        HazeSunColour = Colour.FromHex("#E0A070"),
        HazeStart = 112,
        HazeRange = 190,
    };

    /// <summary>Half the width and depth of each terrace, its height and that of the one below, and its corners.</summary>
    private static readonly (float Width, float Depth, float Low, float High, int Corners, float Turn)[] Terraces =
        [(60, 33, -1, 1.6f, 34, 0), (42, 24, 1.6f, 4.6f, 26, 0.3f), (26, 15, 4.6f, 8.6f, 18, 0.5f), (11, 8, 8.6f, 12, 8, 0.5f)];

    protected override void Build()
    {
        var eye = Eye;
        Shine(Light, new(10, 10, -8), 40, 200, 2)._Bias = 0.08f;
        // The fixed seed gives the hill the same grass each time.
        var random = new Random(4);
        var (walls, piers, ridges, hill, grass, light, pools) = (new Paint(), new Paint(), new Paint(), new Paint(), new Paint(), new LightSheets(eye), new LightSheets(eye));
        PaintRidges(ridges);
        foreach (var (width, depth, low, high, corners, turn) in Terraces)
            PaintTerrace(walls, piers, light, width, depth, low, high, corners, turn, eye);
        PaintStreet(walls);
        Put("TitleScenery");
        // Three plumes, placed from the middle of the island. By its last puff, i = 11, a plume
        // has drifted 21.2 to the left and risen 11; the size has grown from 1.1 to 5.7 and the
        // strength fallen from 0.16 to 0.013.
        foreach (var (x, z, top) in (ReadOnlySpan<(float, float, float)>)[(27, 6, 24), (31, 5, 21.6f), (36, 6, 23.2f)])
        {
            // Smoke widens and pales as the wind takes it.
            for (var i = 0; i < 12; i++)
                light.Flash(new(X + x - i * i * 0.13f - i * 0.5f, top + i, Z + z), 1.1f + i * 0.42f, Colour.FromHex("#C79A84") * (0.16f * (1 - i / 12f)));
        }
        PaintHill(hill, pools);
        PlantHill(grass, pools, random, eye);
        PutForeground();

        var stone = new Material(Shader.Find("Lit")!) { Name = "Ground" };
        Put("Ridges", ridges, stone);
        Put("Walls", walls, stone, "StaticCaster", ShadowCasting.On);
        // The sun grazes the quay: shadows would be smears on it, but for the rim's, which is painted.
        Put("Piers", piers, stone).ReceivesShadows = false;
        Put("Hill", hill, stone, "StaticCaster", ShadowCasting.On);
        Put("Grass", grass, stone);
        Put(light, glows: true);
        Put(pools, glows: false);
        PutSkyAndLake(eye);
    }

    /// <summary>The keep, on the right of the picture, would stand beyond the edge of a narrow window: the view turns towards it.</summary>
    protected override void OnFrame()
    {
        const float wide = 1.3f, narrow = 0.6f, height = 15.5f;
        // The camera is turned only while it stands exactly at Eye; one that has been moved
        // elsewhere is left alone.
        if (CameraManager.Instance is not { } view || view.Position != Paint.ToWorld(Eye))
            return;
        // 0 if the window is at least 1.3 times as wide as high, 1 at 0.6 or narrower, and in
        // proportion between: 0.95 gives 0.5.
        var turn = Math.Clamp((wide - view.Aspect) / (wide - narrow), 0, 1);
        // The line from Eye to the middle of the island crosses z = 0 at x = 16 * 66 / 112, about
        // 9.4. So turn 1 looks towards the keep and turn 0 straight ahead.
        var ahead = new float3(X * turn * Eye.Z / (Eye.Z - Z), height, 0) - Eye;
        view.Rotation = Mathematics.LookRotation(Mathematics.Normalise(Paint.ToWorld(ahead)), float3.UnitY);
    }

    private void PutSkyAndLake(float3 eye)
    {
        var lake = new Paint();
        lake.Quad(new(-400, 0, -400), new(-400, 0, 80), new(400, 0, 80), new(400, 0, -400), default);
        var water = new Material(Shader.Find("Lake")!) { Name = "Lake" };
        // The shore is the middle of the island, with z negated, and the 60 and 33 of the lowest
        // terrace. If that terrace changes its size, these must follow.
        water.SetVector(ShaderProperty.Id("_Shore"), new(X, -Z, 60, 33));
        Put("Lake", lake, water);

        // Wherever it stands it fills the picture; only it must not be left out as unseen.
        Put("Sky", Mesh.Quad, new(Shader.Find("Sky")!)).Transform.Position = Paint.ToWorld(eye) + float3.UnitZ * 10;
    }

    private static void PaintRidges(Paint ridges)
    {
        foreach (var (distance, height, seed) in (ReadOnlySpan<(float, float, int)>)[(420, 44, 1), (300, 30, 9), (210, 14, 20)])
        {
            for (var i = 0; i < 80; i++)
            {
                for (var row = 0; row < 2; row++)
                    ridges.Quad(At(i, row), At(i + 1, row), At(i + 1, row + 1), At(i, row + 1), Ridge);
            }

            // A point depends on i and row alone, so neighbouring quads meet without gaps. Row 0
            // is the foot, at -2 under the lake and 40 nearer than the crest.
            float3 At(int i, int row)
            {
                var (x, crest) = ((i - 40) * 14f, height * (0.25f + Noise.Clouds(i * 0.21f + seed, seed)));
                return row switch
                {
                    0 => new(x, -2, 40 - distance),
                    1 => new(x, crest * 0.5f * (0.7f + 0.6f * Noise.At(i * 1.7f, seed)), 18 - distance),
                    _ => new(x, crest, -distance),
                };
            }
        }
    }

    private static void PaintTerrace(Paint walls, Paint piers, LightSheets light, float width, float depth, float low, float high, int corners, float turn, float3 eye)
    {
        // Only the quay starts below the lake, at -1. Its sides go into the mesh that receives no
        // shadows, which is why the dark strip under its rim is painted.
        var isQuay = low < 0;
        var sides = isQuay ? piers : walls;
        for (var i = 0; i < corners; i++)
        {
            sides.Quad(At(i, 0.8f, low), At(i + 1, 0.8f, low), At(i + 1, 0, high - 0.5f), At(i, 0, high - 0.5f), Stone);
            sides.Quad(At(i, 0.3f, high - 0.5f), At(i + 1, 0.3f, high - 0.5f), At(i + 1, 0.3f, high + 0.3f), At(i, 0.3f, high + 0.3f), Rim);
            if (isQuay)
                sides.Quad(At(i, 0.1f, high - 0.65f), At(i + 1, 0.1f, high - 0.65f), At(i + 1, 0.1f, high - 0.5f), At(i, 0.1f, high - 0.5f), Stone * 0.25f);
            walls.Quad(At(i, 0.3f, high + 0.3f), At(i + 1, 0.3f, high + 0.3f), At(i + 1, -0.4f, high + 0.3f), At(i, -0.4f, high + 0.3f), Rim);
            walls.Triangle(new(X, high, Z), At(i, 0, high), At(i + 1, 0, high), Paving);
            var (foot, edge) = (At(i, 0.2f, low), At(i, -0.3f, high));
            // A pier at every corner.
            piers.Box((foot.X + edge.X) / 2, (foot.Z + edge.Z) / 2, 1.1f, 1.3f, low, high - low + 0.7f, Stone * 1.1f);
            // Lamps, and the windows below, are put only on the half of the island that faces the
            // viewer.
            if (isQuay && foot.Z >= Z)
                PutQuayLamp(walls, light, foot, edge, high, eye);
            // Up to four windows a side, at one to four fifths of its length. The noise leaves out
            // some, the same ones each time.
            for (var k = 1; k < 5 && !isQuay && foot.Z > Z; k++)
            {
                if (Noise.At(i * 7.3f + k * 3.1f, width) < 0.45f)
                    continue;
                var window = Mathematics.Lerp(At(i, 0.5f, (low + high) / 2), At(i + 1, 0.5f, (low + high) / 2), k / 5f);
                walls.Box(window.X, window.Z, 0.34f, 0.34f, window.Y, 0.5f, Window, 0.8f);
            }
        }

        // An uneven outline.
        float3 At(int i, float outwards, float y)
        {
            // The remainder makes the corner after the last one the first again, which closes the
            // outline. The turn is a fraction of a side: with 8 corners a side spans 45 degrees,
            // so 0.5 turns the keep by 22.5 and a side, not a corner, faces the viewer.
            var angle = (i % corners + turn) * MathF.Tau / corners;
            var size = 1 + 0.16f * (Noise.At(i % corners * 0.9f, width) - 0.5f);
            return new(X + MathF.Sin(angle) * (width * size + outwards), y, Z + MathF.Cos(angle) * (depth * size + outwards));
        }
    }

    private static void PutQuayLamp(Paint walls, LightSheets light, float3 foot, float3 edge, float high, float3 eye)
    {
        walls.Box(edge.X, edge.Z, 0.3f, 0.3f, high + 1.2f, 0.3f, Window, 1.6f);
        walls.Box(edge.X, edge.Z, 0.1f, 0.1f, high + 0.6f, 0.6f, Stone * 0.4f);
        var towards = Mathematics.Normalise(eye - foot) * new float3(1, 0, 1);
        // The reflection lies just above the lake, which would hide it at a lower height.
        foot.Y = 0.05f;
        light.Beam(foot + towards * 1.5f, foot + towards * 12, 0.9f, Window * 0.35f, default);
    }

    /// <summary>One street climbs from the quay to the keep, with a line of energy on either side.</summary>
    private static void PaintStreet(Paint walls)
    {
        // These repeat the depths and heights of Terraces, except that the first flight starts at
        // the water, 0, and not at -1. Both tables must change together.
        foreach (var (depth, low, high) in (ReadOnlySpan<(float, float, float)>)[(33, 0, 1.6f), (24, 1.6f, 4.6f), (15, 4.6f, 8.6f), (8, 8.6f, 12)])
        {
            var (length, top) = ((high - low) * 1.5f, Z + depth * 0.985f);
            // Rounding down makes a step at least about 0.34 high: the first flight, 1.6 high,
            // gets 4 steps of 0.4.
            var steps = (int)((high - low) / 0.34f);
            for (var i = 0; i < steps; i++)
            {
                var (z, rise) = (top + length * (1 - (i + 0.5f) / steps), (high - low) * (i + 1) / steps);
                // A step is a solid block from 0.5 below the foot of the flight up to its tread,
                // and 0.02 longer than its share, so no gap shows between steps.
                walls.Box(X, z, 4.2f, length / steps + 0.02f, low - 0.5f, rise + 0.5f, Rim * (i % 2 == 0 ? 1 : 0.9f));
                walls.Box(X - 2.4f, z, 0.6f, length / steps + 0.02f, low - 0.5f, rise + 0.8f, Stone * 1.1f);
                walls.Box(X + 2.4f, z, 0.6f, length / steps + 0.02f, low - 0.5f, rise + 0.8f, Stone * 1.1f);
            }
            foreach (var side in (ReadOnlySpan<int>)[-1, 1])
            {
                var (x0, x1) = (X + side * 2.4f - 0.16f, X + side * 2.4f + 0.16f);
                // At the front edge of a step the line is 0.44 minus the step's height above the
                // side wall, so 0.04 in the first flight. Steps higher than 0.44 would swallow it.
                walls.Quad(new(x0, low + 0.74f, top + length), new(x1, low + 0.74f, top + length), new(x1, high + 0.74f, top), new(x0, high + 0.74f, top), Energy, 0.9f);
                walls.Box(X + side * 2.2f, top - 3.5f, 0.16f, 7, high + 0.02f, 0.08f, Energy, 0.8f);
            }
        }
    }

    private static float HillAt(float x, float z)
    {
        // Without the noise the climb begins at z = 14 and ends at 52. Halfway, at 33, rise is 0.5
        // both before and after smoothing, and the ground is at 5.6 before the bumps are added.
        var rise = Math.Clamp((z - 14 - 5 * Noise.Clouds(x * 0.03f, 2)) / 38, 0, 1);
        rise = rise * rise * (3 - 2 * rise);
        // The bumps are multiplied by rise too, so the shore stays at -2, under the lake.
        return -2 + rise * 15.2f + (MathF.Max(0, -x - 14) * 0.1f + Noise.Clouds(x * 0.11f + 4, z * 0.11f) * 1.5f) * rise;
    }

    private static void PaintHill(Paint hill, LightSheets pools)
    {
        const float step = 1.1f;
        for (var x = -46f; x < 46; x += step)
        {
            for (var z = 12f; z < 65; z += step)
            {
                var colour = Moss * (0.85f + 0.3f * Noise.Clouds(x * 0.3f, z * 0.3f));
                float3 a = At(x, z), b = At(x, z + step), c = At(x + step, z + step), d = At(x + step, z);
                hill.Triangle(a, b, c, colour);
                hill.Triangle(a, c, d, colour);
                // Near the lamp the pool gets the very triangles of the ground, so that its light
                // follows the slope.
                if (new float2(x - Lamp.X, z - Lamp.Z).Length() > 5)
                    continue;
                pools.Pool(Lamp, 3, colour * Window * 1.2f, a, b, c);
                pools.Pool(Lamp, 3, colour * Window * 1.2f, a, c, d);
            }
        }

        // A corner is shifted by noise of its grid position alone, so the cells around it share it
        // and the ground has no cracks.
        static float3 At(float x, float z)
        {
            var (dx, dz) = ((Noise.At(x * 1.7f, z * 2.3f) - 0.5f) * 0.6f, (Noise.At(x * 2.9f + 9, z * 1.3f) - 0.5f) * 0.6f);
            return new(x + dx, HillAt(x + dx, z + dz) + 0.22f * Noise.At(x * 1.3f, z * 1.9f), z + dz);
        }
    }

    private static void PlantHill(Paint grass, LightSheets pools, Random random, float3 eye)
    {
        for (var i = 0; i < 9000; i++)
        {
            // A place is kept only where growth is at least 0.42, so growth never shortens a blade
            // below. Of those, about 6 in 100 stay within 2 of x = 0.5, 41 in 100 at a distance of
            // 5, and all from 8 on. One more draw from random would change all the grass after it.
            float x = -13 + random.NextSingle() * 26, z = 43 + random.NextSingle() * 15, growth = Noise.Clouds(x * 0.3f + 8, z * 0.3f);
            // The lower middle of the picture stays empty, and so does the place where the workers stand.
            if (growth < 0.42f + 0.2f * random.NextSingle() || random.NextSingle() > 0.06f + MathF.Pow(Math.Clamp((MathF.Abs(x - 0.5f) - 2) / 6, 0, 1), 1.5f))
                continue;
            // An ellipse around (-5.1, 51.4), reaching 1.35 in x and 2.25 in z. It must follow the
            // workers if they move.
            if (new float2(x + 5.1f, (z - 51.4f) * 0.6f).Length() < 1.35f)
                continue;
            var foot = new float3(x, HillAt(x, z) + 0.05f, z);
            var colour = float4.Lerp(DarkGrass, DryGrass, random.NextSingle() * 0.7f) * 0.9f;
            for (var blade = 0; blade < 3; blade++)
            {
                var turn = random.NextSingle() * MathF.Tau;
                var height = 0.1f + 0.2f * random.NextSingle() + (growth - 0.42f) * 0.5f;
                var tip = foot + new float3(MathF.Sin(turn * 3) * 0.1f, height, MathF.Cos(turn * 5) * 0.1f);
                var side = new float3(MathF.Cos(turn), 0, MathF.Sin(turn)) * 0.03f;
                grass.Blade(foot, side, tip, colour, eye);
                pools.Pool(Lamp, 3, colour * Window * 1.2f, foot - side, foot + side, tip, 0);
            }
        }
    }

    private void PutForeground()
    {
        Stand("worker", -5.7f, 50.6f, 150, 1, 0.12f, ("arm_right", new(-105, 0, 0)), ("head", new(0, -14, 0)));
        Stand("worker", -4.45f, 51, 215, 0.88f, 0.12f, ("head", new(0, 30, 0)));
        Stand("lamp", -7.3f, 50.4f, 0, 1.36f);
        Stand("rock", 7.6f, 51, 20, 0.5f);
        Stand("poplar", 15.2f, 40, 0, 1.9f);
        Stand("poplar", 17, 38, 50, 2.3f);

        // The height comes from HillAt, so models follow the hill if its shape changes. They are
        // sunk by 0.1 unless a lift is given, as for the workers.
        void Stand(string model, float x, float z, float turn, float scale, float lift = -0.1f, params ReadOnlySpan<(string, float3)> pose) =>
            Put(model, x, z, turn, scale, HillAt(x, z) + lift, pose: pose);
    }
}
