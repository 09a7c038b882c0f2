using Engine.Drawing;
using Engine.Maths;
using Engine.Objects;

namespace Framework.Rendering;

/// <summary>
/// Scenery that never moves: what stands below its object is joined into one mesh for each material when it is created, lies on the
/// object's layer, and shades the ground. Only the whole can be moved.
/// </summary>
public sealed class JoinedScenery : Behaviour
{
    [NonSerialized]
    private readonly List<Mesh> _made = [];

    protected override void OnCreated()
    {
        var renderers = new List<MeshRenderer>();
        GameObject.GetComponentsInChildren(renderers);
        var joinable = renderers.Where(one => one is { Enabled: true, Mesh.SubMeshCount: 1, SharedMaterial: not null });
        var things = Enumerable.Range(0, Transform.ChildCount).Select(Transform.GetChild).ToArray();
        foreach (var group in joinable.GroupBy(one => (one.SharedMaterial, one.ShadowCasting, one.ReceivesShadows)).ToArray())
        {
            var joined = new GameObject("Joined", GameObject) { Layer = GameObject.Layer }.AddComponent<MeshRenderer>();
            (joined.SharedMaterial, joined.ShadowCasting, joined.ReceivesShadows) = (group.Key.SharedMaterial, group.Key.ShadowCasting, group.Key.ReceivesShadows);
            joined.Mesh = Join(group.ToArray(), Transform.WorldToLocal);
            _made.Add(joined.Mesh);
        }
        foreach (var thing in things)
            thing.GameObject.AddComponent<GroundShade>();
    }

    protected override void OnDestroyed() => _made.ForEach(Lifetime.DestroyNow);

    private static Mesh Join(MeshRenderer[] renderers, float4x4 fromWorld)
    {
        var count = renderers.Sum(one => one.Mesh!.VertexCount);
        var (positions, normals, colours, uv, uv2) = (new float3[count], new float3[count], new float4[count], new float2[count], new float2[count]);
        var indices = new int[renderers.Sum(one => one.Mesh!.GetSubMesh(0).IndexCount)];
        var (first, firstIndex) = (0, 0);
        foreach (var renderer in renderers)
        {
            var (mesh, place) = (renderer.Mesh!, fromWorld * renderer.Transform.LocalToWorld);
            var isMirrored = PlaceVertices(mesh, place, positions.AsSpan(first), normals.AsSpan(first));
            if (mesh.Colours.IsEmpty)
                colours.AsSpan(first, mesh.VertexCount).Fill(Colour.White);
            else
                mesh.Colours.CopyTo(colours.AsSpan(first));
            mesh.Uv.CopyTo(uv.AsSpan(first));
            var glow = renderer.GameObject.GetComponentInParent<DimmedLights>()?.Glow ?? 1;
            var light = mesh.Uv2;
            for (var i = 0; i < light.Length; i++)
                uv2[first + i] = light[i] * glow;
            var order = mesh.Indices;
            var own = indices.AsSpan(firstIndex, mesh.GetSubMesh(0).IndexCount);
            for (var i = 0; i < own.Length; i++)
            {
                // A mirrored triangle has to be read the other way round.
                var at = isMirrored ? i + (i % 3 == 1 ? 1 : i % 3 == 2 ? -1 : 0) : i;
                own[i] = first + (order.IsEmpty ? at : order[at]);
            }
            first += mesh.VertexCount;
            firstIndex += own.Length;
            renderer.Enabled = false;
        }
        var joined = new Mesh { Name = "Joined", Positions = positions, Normals = normals, Colours = colours, Uv = uv, Uv2 = uv2 };
        joined.SetIndices(indices);
        return joined;
    }

    /// <summary>True where the place turns left into right.</summary>
    private static bool PlaceVertices(Mesh mesh, in float4x4 place, Span<float3> positions, Span<float3> normals)
    {
        float3 x = place.Direction(float3.UnitX), y = place.Direction(float3.UnitY), z = place.Direction(float3.UnitZ);
        float3 nx = Mathematics.Cross(y, z), ny = Mathematics.Cross(z, x), nz = Mathematics.Cross(x, y);
        var isMirrored = Mathematics.Dot(x, nx) < 0;
        if (isMirrored)
            (nx, ny, nz) = (-nx, -ny, -nz);
        var from = mesh.Positions;
        var facing = mesh.Normals;
        for (var i = 0; i < from.Length; i++)
        {
            positions[i] = place.Point(from[i]);
            var normal = facing.IsEmpty ? -float3.UnitZ : facing[i];
            normals[i] = Mathematics.Normalise(nx * normal.X + ny * normal.Y + nz * normal.Z);
        }
        return isMirrored;
    }
}

/// <summary>How much of its light something gives that stands in a <see cref="JoinedScenery"/>.</summary>
public sealed class DimmedLights : Component
{
    public float Glow = 1;
}
