/*
 * Builds a still moment of a fight out of models, painted ground and sheets of light. Build fixes
 * the eye first, because grass, light and camera all need it, then sets the sun, scenery, ground
 * and fighters. Path is the set of sunken tiles, shared by the ground, the walls and the grass.
 * Tile turns tile numbers into plan coordinates, where a tile is two units wide. PutTower hands
 * back muzzle positions, from which PutFighters draws the shots, so aim and light agree.
 */
using Engine.Drawing;
using Engine.Maths;
using Engine.Objects;
using Framework.Rendering;
using Game.Places;

namespace Gallery.Tests.Places;

/// <summary>A fight: towers and heroes stop what comes along the sunken path.</summary>
public sealed class CombatPlace : Place
{
    /// <summary>
    /// In tiles to each side of the origin: -30 to 29, which is -60 to 60 in plan units.
    /// </summary>
    private const int Reach = 30;

    /// <summary>How high the path's stones lie.</summary>
    private const float Low = -0.35f;

    private static readonly float4 Earth = Colour.FromHex("#527372"), Dust = Colour.FromHex("#5F767C"), Stone = Colour.FromHex("#B4B3AE"), Wall = Colour.FromHex("#6E7276");
    private static readonly float4 Cyan = Colour.FromHex("#4FC3E8"), Amber = Colour.FromHex("#F2A93B"), Violet = Colour.FromHex("#9C78D2"), Ember = Colour.FromHex("#F0743A");

    /// <summary>The tiles at which the path turns.</summary>
    private static readonly (int I, int J)[] Bends = [(-9, -2), (-5, -2), (-5, 3), (0, 3), (0, -4), (6, -4), (6, 0)];

    /// <summary>
    /// Must stay below Bends, since static fields are set in the order they are written and Walk
    /// reads Bends. The set drops the corners that Walk gives twice, leaving 32 tiles.
    /// </summary>
    private static readonly HashSet<(int, int)> Path = [.. Walk()];

    protected override void Build()
    {
        var target = new float3(1.6f, 0.3f, 0.6f);
        var eye = Above(target, 50, 30, 72);
        Shine(new() { HazeStart = 74 }, new(1, 0, 0), 30);
        Put("CombatScenery");
        Put("bastion", 13, 5, 180).AddComponent<GroundShade>();
        Put("enemy_gate", -17.4f, -3, 90, y: Low);
        PaintGround(eye);
        PutFighters(new(eye));
        Look(eye, target, 19);
    }

    protected override GameObject Find(string model) => Shelf.Find(model);

    private void Look(float3 from, float3 at, float fieldOfView)
    {
        var camera = new GameObject("Camera", GameObject).AddComponent<Camera>();
        camera.FieldOfView = fieldOfView;
        camera.Transform.Position = Paint.ToWorld(from);
        camera.Transform.Rotation = Mathematics.LookRotation(Mathematics.Normalise(Paint.ToWorld(at - from)), float3.UnitY);
    }

    private void PutFighters(LightSheets light)
    {
        // These places are named because foes stand on them and shots must end there; moving one
        // moves the foe, the aim and the light together. Fractions of a tile are allowed.
        float3 boss = Tile(-2.1f, 3, Low), front = Tile(4.9f, -4, Low), middle = Tile(0, -1.2f, Low), behindFront = Tile(3.7f, -4.25f, Low);
        foreach (var (place, turn) in (ReadOnlySpan<(float3, float)>)[(front, 90), (behindFront, 84), (Tile(2.7f, -3.75f, Low), 95),
            (Tile(0.25f, -2.9f, Low), 176), (middle, 184), (Tile(-0.1f, 1.2f, Low), 180)])
            PutFoe("enemy_runner", place, turn);
        PutFoe("boss_maw", boss, 90);
        PutFoe("enemy_brute", Tile(-5, 2.5f, Low), 30);
        PutFoe("enemy_brute", Tile(-5, 0.3f, Low), 0);
        PutFoe("enemy_brute", Tile(-6.2f, -2, Low), 90);
        PutFoe("enemy_wasp", Tile(-2.6f, -3.4f, 0.5f), 100);
        PutFoe("enemy_wasp", Tile(-5.2f, -5, 0.5f), 80);
        PutFoe("enemy_wasp", Tile(4.6f, 0.4f, 0.5f), 60);

        // Each tower aims at the same place its shot is drawn to below. The pulse tower has no
        // head to turn and its muzzle goes unused; the two violet rings show its work.
        var bolt = PutTower("tower_bolt", 2, -2, middle, "head", 1.85f, 1.5f, 8);
        var arc = PutTower("tower_arc", 4, -2, front, "fork", 2.2f, 0);
        var mortar = PutTower("tower_mortar", 2, 1, boss, "head", 2.2f, 0.8f);
        var lens = PutTower("tower_lens", -2, 0, boss, "head", 3, 0.1f, 14);
        PutTower("tower_pulse", -3, 5, boss, null, 0, 0);
        // Both heroes stand on path tiles, (6, -4) and (6, -2), hence the height Low; their rings
        // float 0.04 above the stones.
        Put("hero_lancer", 12.5f, -7.2f, -70, y: Low, moves: true, pose: [("arm_right", new(-30, 0, 0)), ("lance", new(40, 0, 0))]);
        Put("hero_mason", 13.1f, -2.6f, -14, y: Low, moves: true);

        light.Ring(new(13, 0.03f, 5), 3.7f, 0.5f, Cyan * 0.35f);
        light.Ring(new(12.5f, Low + 0.04f, -7.2f), 0.95f, 0.25f, Cyan * 0.9f);
        light.Ring(new(13.1f, Low + 0.04f, -2.6f), 1.05f, 0.25f, Amber * 0.9f);
        light.Ring(Tile(-3, 5, 0.05f), 2.2f, 0.6f, Violet * 0.7f);
        light.Ring(Tile(-3, 5, 0.05f), 3.6f, 0.6f, Violet * 0.45f);
        ShootBolts(light, bolt, middle);
        // The arc hits the first runner 0.7 above its feet, and the second bolt starts from that
        // same point, so the lightning seems to leap on to the runner behind.
        var struck = front + new float3(0, 0.7f, 0);
        light.Bolt(arc, struck, 0.28f, Cyan * 1.1f, 5);
        light.Bolt(struck, behindFront with { Y = 0.2f }, 0.2f, Cyan * 0.8f, 9);
        light.Flash(struck - new float3(0, 0.1f, 0), 0.8f, Cyan * 1.2f, 6, 0.4f);
        var burnt = boss + new float3(0.3f, 2.3f, -0.6f);
        // Two beams lie on one line: a wide amber glow and a narrow, paler core.
        light.Beam(lens, burnt, 0.5f, Amber * 0.8f, Amber * 1.1f);
        light.Beam(lens, burnt, 0.14f, new(1.4f, 1.1f, 0.7f, 1), new(1.6f, 1.2f, 0.8f, 1));
        light.Flash(burnt, 0.9f, Amber * 1.5f, 8, 0.2f);
        Lob(light, mortar, boss + new float3(1.5f, 1, 0.5f));
        // Comes last, when all rings, bolts, beams and flashes have been gathered in the one
        // object.
        Put(light, glows: true);
    }

    private void ShootBolts(LightSheets light, float3 from, float3 foe)
    {
        var ahead = Mathematics.Normalise(foe - from);
        foreach (var (side, way) in (ReadOnlySpan<(float, float)>)[(-0.55f, 0.75f), (0.55f, 0.35f)])
        {
            // The muzzle lies higher than the foe, so ahead is not level and the cross product is
            // shorter than one; without normalising, the bolts would fly closer together than side
            // says.
            var beside = Mathematics.Normalise(Mathematics.Cross(ahead, float3.UnitY)) * side;
            // The side offset shrinks to 0.3 of itself at the foe, so the two bolts draw together.
            // At way 0.75 the offset of 0.55 has become 0.55 * 0.475 = 0.26.
            var at = Mathematics.Lerp(from + beside, foe + new float3(0, 0.7f, 0) + beside * 0.3f, way);
            light.Beam(from + beside, at, 0.3f, default, Cyan * 1.3f);
            Put("projectile", at.X, at.Z, TurnOf(ahead), 0.8f, at.Y, moves: true, tilt: 20);
            light.Flash(from + beside, 0.4f, Cyan);
        }
        light.Flash(foe + new float3(0, 0.7f, 0), 0.8f, Cyan * 1.2f, 7);
    }

    /// <summary>The way of a mortar's shell, which has flown most of it.</summary>
    private void Lob(LightSheets light, float3 from, float3 to)
    {
        const int steps = 10, all = 14;
        // Each piece starts with the brightness the last one ended on, so the trail grows without
        // seams from 0 at the muzzle to 0.9 at the shell.
        for (var i = 0; i < steps; i++)
            light.Beam(At(i), At(i + 1), 0.3f, Ember * (i * 0.09f), Ember * ((i + 1) * 0.09f));
        var shell = At(steps);
        var rock = Put("rock", shell.X, shell.Z, 40, 0.3f, shell.Y - 0.15f, moves: true);
        var parts = new List<MeshRenderer>();
        rock.GetComponentsInChildren(parts);
        // The parts get new materials instead of a new colour on the old one, which other rocks
        // may share.
        foreach (var part in parts)
            part.SharedMaterial = new(Shader.Find("Lit")!) { Name = "Shell", Colour = Ember };
        light.Flash(shell, 0.7f, Ember * 1.2f);

        float3 At(int step)
        {
            var t = step / (float)all;
            // A straight line with a parabola on top, which is 0 at both ends and 2.25 at the
            // middle. The shell, at step 10 of 14, is raised by about 1.84.
            return Mathematics.Lerp(from, to, t) + new float3(0, 9 * t * (1 - t), 0);
        }
    }

    /// <summary>Builds a tower that aims, and gives the place of its muzzle.</summary>
    private float3 PutTower(string name, float i, float j, float3 aim, string? head, float up, float ahead, float pitch = 0)
    {
        const float size = 1.08f;
        var place = Tile(i, j);
        // Height is left out, so the tower turns on the level only; tilting is left to pitch. The
        // aim must not lie straight above or below the tower, or there is no direction to
        // normalise.
        var towards = Mathematics.Normalise(new float3(aim.X - place.X, 0, aim.Z - place.Z));
        var tower = head is null
            ? Put(name, place.X, place.Z)
            : Put(name, place.X, place.Z, pose: [(head, new(pitch, TurnOf(towards), 0))]);
        tower.AddComponent<GroundShade>();
        // For the bolt tower at (5, 0, -3) this gives about (3.5, 2, -2.4). Pitch plays no part in
        // it, so whoever changes a tower's pitch must fit up and ahead to it by hand.
        return place + towards * (ahead * size) + new float3(0, up * size, 0);
    }

    private void PutFoe(string name, float3 place, float turn) => Put(name, place.X, place.Z, turn, y: place.Y, moves: true);

    private void PaintGround(float3 eye)
    {
        var (ground, walls, grass) = (new Paint(), new Paint(), new Paint());
        for (var i = -Reach; i < Reach; i++)
        {
            for (var j = -Reach; j < Reach; j++)
            {
                if (Path.Contains((i, j)))
                    PaintPath(ground, walls, i, j);
                else
                    PaintEarth(ground, i, j);
            }
        }
        // Floor is needed for the negative side: x = -0.5 belongs to tile -1, but a bare cast to
        // int would give 0 and let grass grow on the wrong tiles.
        grass.Tufts(9000, 40, (x, z) => !Path.Contains(((int)MathF.Floor(x / 2), (int)MathF.Floor(z / 2))), Colour.FromHex("#5F7F7A"), Colour.FromHex("#7F9884"), 5, eye);
        var stone = new Material(Shader.Find("Lit")!) { Name = "Ground" };
        Put("Ground", ground, stone);
        Put("Walls", walls, stone, "StaticCaster", ShadowCasting.On);
        Put("Grass", grass, stone, "StaticCaster", ShadowCasting.On);
    }

    private static void PaintPath(Paint ground, Paint walls, int i, int j)
    {
        var (x, z) = (i * 2f + 1, j * 2f + 1);
        const float floor = Low - 0.05f;
        ground.Quad(new(x - 1, floor, z - 1), new(x - 1, floor, z + 1), new(x + 1, floor, z + 1), new(x + 1, floor, z - 1), Wall * 0.6f);
        // The slab is 0.04 narrower than the tile, so the darker bed shows as a joint, and its
        // 0.05 of thickness brings the top up to Low.
        ground.Slab(x, z, 1.96f, 0.05f, Stone * (0.93f + 0.14f * Noise.At(i * 2.7f, j * 5.1f)), floor);
        foreach (var (di, dj) in (ReadOnlySpan<(int, int)>)[(1, 0), (-1, 0), (0, 1), (0, -1)])
        {
            // Walls stand only where the path ends. A neighbour along x gets a wall thin in x and
            // long in z, and the other way round; 2.2 instead of 2 closes the corners.
            if (!Path.Contains((i + di, j + dj)))
                walls.Box(x + di, z + dj, di == 0 ? 2.2f : 0.24f, dj == 0 ? 2.2f : 0.24f, floor, 0.5f, Wall * 1.25f);
        }
    }

    /// <summary>Earth that turns to dust here and there, so softly that a tile needs several colours.</summary>
    private static void PaintEarth(Paint ground, int i, int j)
    {
        const float line = 0.03f, step = 0.97f;
        var tone = 0.95f + 0.1f * Noise.At(i * 3.3f + 40, j * 4.7f);
        var (x, z) = (i * 2f, j * 2f);
        // A darker sheet just under the earth, seen only through the gaps at the tile's edges; at
        // the same height it would flicker against the quads above.
        ground.Quad(new(x, -0.003f, z), new(x, -0.003f, z + 2), new(x + 2, -0.003f, z + 2), new(x + 2, -0.003f, z), ColourAt(x + 1, z + 1) * 0.84f);
        // Runs twice, from 0.03 and from 1.00, as 1.97 is past the limit. Four quads thus cover
        // 0.03 to 1.97 and leave a thin line on each side.
        for (var a = x + line; a < x + 1.9f; a += step)
        {
            for (var b = z + line; b < z + 1.9f; b += step)
                ground.Quad(new(a, 0, b), new(a, 0, b + step), new(a + step, 0, b + step), new(a + step, 0, b), ColourAt(a + step / 2, b + step / 2));
        }

        // Clouds of 0.4 or less are pure earth, 0.65 or more pure dust. The clouds run on across
        // tiles, while tone is fixed for each tile and sets it off from its neighbours.
        float4 ColourAt(float u, float v) => float4.Lerp(Earth, Dust, Math.Clamp((Noise.Clouds(u * 0.12f + 3, v * 0.12f) - 0.4f) * 4, 0, 1)) * tone;
    }

    /// <summary>
    /// Goes from bend to bend one tile at a time, both ends included. Bends that differ in both i
    /// and j would be joined by diagonal steps, whose tiles touch only at their corners.
    /// </summary>
    private static IEnumerable<(int, int)> Walk()
    {
        for (var k = 0; k + 1 < Bends.Length; k++)
        {
            var (at, to) = (Bends[k], Bends[k + 1]);
            yield return at;
            while (at != to)
                yield return at = (at.I + Math.Sign(to.I - at.I), at.J + Math.Sign(to.J - at.J));
        }
    }

    /// <summary>
    /// Whole numbers give the middle of a tile: (0, 3) becomes x 1, z 7.
    /// </summary>
    private static float3 Tile(float i, float j, float y = 0) => new(i * 2 + 1, y, j * 2 + 1);

    /// <summary>
    /// Degrees from +z towards +x, as Put takes its turns: (0, 0, 1) gives 0 and (1, 0, 0) gives
    /// 90.
    /// </summary>
    private static float TurnOf(float3 direction) => MathF.Atan2(direction.X, direction.Z) / Mathematics.DegreesToRadians;
}
