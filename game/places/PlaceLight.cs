using System.Numerics;
using Engine.Content;
using Engine.Drawing;
using Engine.Maths;
using Engine.Objects;
using Framework.Rendering;

namespace Game.Places;

/// <summary>The sun, the sky and the haze of a place, and the area with shadows.</summary>
[Authored]
public sealed class PlaceLight
{
    public float3 TowardsSun = new(-0.444f, 0.545f, -0.711f);
    public float4 Sun = Colour.FromHex("#FFC48E");
    public float SunStrength = 1.95f;

    /// <summary>The light from the sky, and below that the light from the ground.</summary>
    public float4 Sky = Colour.FromHex("#739ECC");
    public float SkyStrength = 0.74f;
    public float4 Below = Colour.FromHex("#4C4A58");

    public float4 Haze = Colour.FromHex("#5E8298");
    public float4 HazeSun = Colour.FromHex("#B59A88");

    /// <summary>
    /// The distance at which the haze of the first view begins, and the further distance at which a third of an object's own colour is
    /// left.
    /// </summary>
    public float HazeStart = 80, HazeRange = 110;

    /// <summary>The area with shadows. Without it, they are cast on all ground that can be visible.</summary>
    public ShadowArea? Shadows;

    /// <summary>The factor for light from below.</summary>
    private const float BelowStrength = 0.6f;

    /// <summary>The greatest height of objects whose shadowed sides are visible.</summary>
    private const float Highest = 6;

    public void Shine(GameObject into, PlaceView view)
    {
        var sun = new GameObject("Sun", into);
        sun.AddComponent<SceneLight>().Light = new()
        {
            Sun = TowardsSun,
            SunColour = Sun * SunStrength,
            SkyColour = Sky * SkyStrength,
            GroundColour = Below * BelowStrength,
            HazeColour = Haze,
            HazeSunColour = HazeSun,
            HazeStart = HazeStart,
            HazeRange = HazeRange,
            ViewDistance = view.Distance,
        };
        var area = Shadows ?? ShadowArea.Over(
            [.. view.Corners().SelectMany(corner => new[] { corner, corner + float3.UnitY * Highest })], TowardsSun);
        var camera = sun.AddComponent<Camera>();
        camera.IsOrthographic = true;
        camera.OrthographicSize = area.Size.Y / 2;
        camera.NearPlane = 0;
        camera.FarPlane = area.Depth;
        var towards = Mathematics.Normalise(TowardsSun);
        sun.Transform.Position = area.Middle + towards * (area.Depth / 2);
        sun.Transform.Rotation = Mathematics.LookRotation(-towards, area.Up);
        var baker = sun.AddComponent<ShadowMapBaker>();
        baker.Color = Colour.Black;
        baker._Bias = area.Bias;
        baker.StaticSoft = 0;
        var height = (int)MathF.Ceiling(area.MapWidth * area.Size.Y / area.Size.X);
        // Drivers without a graphics card make each program anew for powers of two. Such machines halve the map.
        if (BitOperations.IsPow2(height / 2))
            height += 2;
        baker.TextureSize = new(area.MapWidth, height);
        baker.StaticLayerMask = Layers.Mask("StaticCaster");
        baker.DynamicLayerMask = Layers.Mask("DynamicCaster");
        baker.StaticEdgeFade = baker.DynamicEdgeFade = new(0, 0.02f);
    }
}

/// <summary>The box in which shadows are cast, aligned to the sun.</summary>
[Authored]
public sealed class ShadowArea
{
    public float3 Middle, Up = float3.UnitY;

    /// <summary>The width and the height.</summary>
    public float2 Size = new(60);
    public float Depth = 80;

    /// <summary>The distance between an object and the start of its shadow.</summary>
    public float Bias = 0.03f;

    /// <summary>The width of the shadow map in pixels.</summary>
    public int MapWidth = 4096;

    /// <summary>The smallest area that contains these points.</summary>
    public static ShadowArea Over(float3[] points, float3 sun)
    {
        const int tries = 90;
        var best = new ShadowArea { Size = new(float.MaxValue, 1) };
        for (var i = 0; i < tries; i++)
        {
            var angle = i * MathF.PI / tries;
            var turn = Mathematics.Multiply(
                Mathematics.LookRotation(-Mathematics.Normalise(sun), float3.UnitY),
                Mathematics.AxisAngle(float3.UnitZ, angle));
            float3 min = new(float.MaxValue), max = new(float.MinValue);
            foreach (var point in points)
            {
                var seen = Mathematics.Rotate(Mathematics.Inverse(turn), point);
                min = float3.Min(min, seen);
                max = float3.Max(max, seen);
            }
            var size = max - min;
            // The map is wider than it is high.
            if (size.X < size.Y || size.X * size.Y >= best.Size.X * best.Size.Y)
                continue;
            // Objects between the sun and the points must cast shadows too, so the box is deeper.
            best = new()
            {
                Middle = Mathematics.Rotate(turn, (min + max) / 2),
                Up = Mathematics.Rotate(turn, float3.UnitY),
                Size = new(size.X, size.Y),
                Depth = size.Z + 40,
            };
        }
        return best;
    }
}
