using Engine.Drawing;
using Engine.Objects;

namespace Framework.Rendering;

/// <summary>Darkens the ground round what stands on it, where less of the sky reaches it. All of them are one draw.</summary>
public sealed class GroundShade : Behaviour
{
    /// <summary>Above the slabs of roads, so that these are shaded too.</summary>
    private const float Height = 0.09f;

    /// <summary>What rises higher above the ground than this doesn't count for the area that is taken.</summary>
    private const float Foot = 0.6f;

    private static readonly Mesh Area = MakeArea();
    private static Material? _material;

    protected override void OnCreated()
    {
        float3 min = new(float.MaxValue), max = new(float.MinValue);
        var top = 0f;
        var renderers = new List<MeshRenderer>();
        GameObject.GetComponentsInChildren(renderers);
        foreach (var renderer in renderers)
        {
            var place = Transform.WorldToLocal * renderer.Transform.LocalToWorld;
            foreach (var corner in renderer.Mesh is { } mesh ? mesh.Positions : [])
            {
                var point = place.Point(corner);
                top = MathF.Max(top, point.Y);
                if (point.Y < Foot)
                    (min, max) = (float3.Min(min, point), float3.Max(max, point));
            }
        }
        if (min.X > max.X)
            return;
        var shade = new GameObject("Shade", GameObject).AddComponent<MeshRenderer>();
        (shade.Mesh, shade.SharedMaterial, shade.ShadowCasting) = (Area, _material ??= new(Shader.Find("GroundShade")!), ShadowCasting.Off);
        shade.Transform.LocalPosition = new((min.X + max.X) / 2, Height / Transform.LossyScale.Y, (min.Z + max.Z) / 2);
        shade.Transform.LocalScale = new(max.X - min.X, top, max.Z - min.Z);
    }

    private static Mesh MakeArea()
    {
        var area = new Mesh { Name = "Area", Positions = [new(-0.5f, 0, -0.5f), new(-0.5f, 0, 0.5f), new(0.5f, 0, 0.5f), new(0.5f, 0, -0.5f)] };
        area.SetIndices([0, 1, 2, 2, 3, 0]);
        return area;
    }
}
