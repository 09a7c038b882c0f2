using Engine.Drawing;
using Engine.Maths;
using Engine.Objects;

namespace Framework.Rendering;

/// <summary>Darkens the ground round what stands on it, where less of the sky reaches it. All of them are one draw.</summary>
public sealed class GroundShade : Behaviour
{
    /// <summary>Above the slabs of roads, so that these are shaded too.</summary>
    private const float Height = 0.09f;

    /// <summary>What rises higher above the ground than this doesn't count for the area that is taken.</summary>
    private const float Foot = 0.6f;

    internal static readonly Mesh Area = MakeArea();
    private static Material? _material;

    internal static Material Material => _material ??= new(Shader.Find("GroundShade")!);

    /// <summary>
    /// The middle of the ground that a thing takes, in its own space, and how wide, high and deep it is; null where it stands on none. The
    /// ground may lie above its foot.
    /// </summary>
    public static (float3 Middle, float3 Size)? Measure(GameObject thing, float ground = 0)
    {
        float3 min = new(float.MaxValue), max = new(float.MinValue);
        var top = 0f;
        var renderers = new List<MeshRenderer>();
        thing.GetComponentsInChildren(renderers);
        foreach (var renderer in renderers)
        {
            var place = thing.Transform.WorldToLocal * renderer.Transform.LocalToWorld;
            foreach (var corner in renderer.Mesh is { } mesh ? mesh.Positions : [])
            {
                var point = place.Point(corner);
                top = MathF.Max(top, point.Y - ground);
                if (point.Y < ground + Foot)
                {
                    min = float3.Min(min, point);
                    max = float3.Max(max, point);
                }
            }
        }
        if (min.X > max.X)
            return null;
        return (new((min.X + max.X) / 2, ground + Height / thing.Transform.LossyScale.Y, (min.Z + max.Z) / 2),
            new(max.X - min.X, top, max.Z - min.Z));
    }

    protected override void OnCreated()
    {
        if (Measure(GameObject) is not var (middle, size))
            return;
        var shade = new GameObject("Shade", GameObject).AddComponent<MeshRenderer>();
        shade.Mesh = Area;
        shade.SharedMaterial = Material;
        shade.ShadowCasting = ShadowCasting.Off;
        shade.Transform.LocalPosition = middle;
        shade.Transform.LocalScale = size;
    }

    private static Mesh MakeArea()
    {
        var area = new Mesh
        {
            Name = "Area",
            Positions = [new(-0.5f, 0, -0.5f), new(-0.5f, 0, 0.5f), new(0.5f, 0, 0.5f), new(0.5f, 0, -0.5f)],
        };
        area.SetIndices([0, 1, 2, 2, 3, 0]);
        return area;
    }
}

/// <summary>Shades the ground round many things that never move, each at its place and as large as it is.</summary>
public sealed class GroundShades : Behaviour
{
    public float4x4[] Places { get; set; } = [];

    protected override void OnLateFrame() =>
        DrawRequests.DrawInstanced(
            GroundShade.Area, 0, GroundShade.Material, Places, shadowCasting: ShadowCasting.Off, camera: Camera.Main);
}
