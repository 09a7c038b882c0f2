using Engine.Drawing;
using Engine.Maths;
using Engine.Objects;
using Framework.Rendering;

namespace Gallery.Tests.Places;

/// <summary>Sets up a scene as its plan has it: x to the right, z towards the camera, turns in degrees, models looking towards the camera.</summary>
public static class Plan
{
    public static Camera Look(float3 from, float3 at, float fieldOfView)
    {
        var camera = new GameObject("Camera").AddComponent<Camera>();
        camera.FieldOfView = fieldOfView;
        camera.Transform.Position = Paint.ToWorld(from);
        camera.Transform.Rotation = Mathematics.LookRotation(Mathematics.Normalise(Paint.ToWorld(at - from)), float3.UnitY);
        return camera;
    }

    /// <summary>Where a camera stands that looks down on a place.</summary>
    public static float3 Above(float3 place, float pitch, float turn, float distance) => place + Direction(turn, pitch) * distance;

    /// <summary>Degrees from the camera's side towards the right, and upwards.</summary>
    public static float3 Direction(float turn, float up)
    {
        float a = turn * Mathematics.DegreesToRadians, e = up * Mathematics.DegreesToRadians;
        return new(MathF.Sin(a) * MathF.Cos(e), MathF.Sin(e), MathF.Cos(a) * MathF.Cos(e));
    }

    /// <summary>Lets the sun shine, and cast the shadows of an area of this half height, so many times as wide.</summary>
    public static ShadowMapBaker Shine(Daylight light, float3 middle, float halfSize, float depth = 80, int wide = 1)
    {
        var sun = new GameObject("Sun");
        sun.SetActive(false);
        sun.AddComponent<SceneLight>().Light = light;
        var camera = sun.AddComponent<Camera>();
        (camera.IsOrthographic, camera.OrthographicSize, camera.NearPlane, camera.FarPlane) = (true, halfSize, 0, depth);
        var towards = Mathematics.Normalise(light.Sun);
        sun.Transform.Position = Paint.ToWorld(middle) + towards * (depth / 2);
        sun.Transform.Rotation = Mathematics.LookRotation(-towards, float3.UnitY);
        var baker = sun.AddComponent<ShadowMapBaker>();
        (baker.Color, baker.TextureSize, baker._Bias, baker.StaticSoft) = (Colour.Black, new(2048 * wide, 2048), 0.03f, 0);
        (baker.StaticLayerMask, baker.DynamicLayerMask) = (Layers.Mask("StaticCaster"), Layers.Mask("DynamicCaster"));
        sun.SetActive(true);
        return baker;
    }

    /// <summary>Something that stands for itself: a building, or what moves. Parts can be turned.</summary>
    public static GameObject Put(
        string model, float x, float z, float turn = 0, float scale = 1, float y = 0, bool moves = false, float tilt = 0, params ReadOnlySpan<(string Part, float3 Turn)> pose)
    {
        var thing = Shelf.Put(model);
        thing.Transform.Position = Paint.ToWorld(new(x, y, z));
        thing.Transform.Rotation = Mathematics.FromEuler(new(-tilt, 180 - turn, 0));
        thing.Transform.LocalScale = new(scale);
        var parts = new List<Transform>();
        thing.GetComponentsInChildren(parts);
        foreach (var part in parts)
            part.GameObject.Layer = Layers.Find(moves ? "DynamicCaster" : "StaticCaster");
        foreach (var (name, turned) in pose)
        {
            var part = parts.Find(one => one.GameObject.Name == name) ?? throw new ArgumentException($"{model} has no part {name}.");
            var q = Mathematics.FromEuler(turned);
            part.LocalRotation = Mathematics.Multiply(part.LocalRotation, new(q.X, -q.Y, -q.Z, q.W));
        }
        return thing;
    }
}
