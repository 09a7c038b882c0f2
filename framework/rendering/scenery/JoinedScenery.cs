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
            joined.Mesh = Join(group, Transform.WorldToLocal);
            _made.Add(joined.Mesh);
        }
        foreach (var thing in things)
            thing.GameObject.AddComponent<GroundShade>();
    }

    protected override void OnDestroyed() => _made.ForEach(Lifetime.DestroyNow);

    private static Mesh Join(IEnumerable<MeshRenderer> renderers, float4x4 fromWorld)
    {
        List<float3> positions = [], normals = [];
        List<float4> colours = [];
        List<float2> uv = [], uv2 = [];
        List<int> indices = [];
        foreach (var renderer in renderers)
        {
            var (mesh, place, first) = (renderer.Mesh!, fromWorld * renderer.Transform.LocalToWorld, positions.Count);
            float3 x = place.Direction(float3.UnitX), y = place.Direction(float3.UnitY), z = place.Direction(float3.UnitZ);
            float3 nx = Mathematics.Cross(y, z), ny = Mathematics.Cross(z, x), nz = Mathematics.Cross(x, y);
            var glow = renderer.GameObject.GetComponentInParent<DimmedLights>()?.Glow ?? 1;
            var isMirrored = Mathematics.Dot(x, nx) < 0;
            for (var i = 0; i < mesh.VertexCount; i++)
            {
                positions.Add(place.Point(mesh.Positions[i]));
                var normal = mesh.Normals.IsEmpty ? -float3.UnitZ : mesh.Normals[i];
                normals.Add(Mathematics.Normalise((nx * normal.X + ny * normal.Y + nz * normal.Z) * (isMirrored ? -1 : 1)));
                colours.Add(mesh.Colours.IsEmpty ? Colour.White : mesh.Colours[i]);
                uv.Add(mesh.Uv.IsEmpty ? default : mesh.Uv[i]);
                uv2.Add(mesh.Uv2.IsEmpty ? default : mesh.Uv2[i] * glow);
            }
            var count = mesh.GetSubMesh(0).IndexCount;
            for (var i = 0; i < count; i++)
            {
                // A mirrored triangle has to be read the other way round.
                var at = isMirrored ? i + (i % 3 == 1 ? 1 : i % 3 == 2 ? -1 : 0) : i;
                indices.Add(first + (mesh.Indices.IsEmpty ? at : mesh.Indices[at]));
            }
            renderer.Enabled = false;
        }
        var joined = new Mesh
        {
            Name = "Joined",
            Positions = positions.ToArray(),
            Normals = normals.ToArray(),
            Colours = colours.ToArray(),
            Uv = uv.ToArray(),
            Uv2 = uv2.ToArray(),
        };
        joined.SetIndices(indices.ToArray());
        return joined;
    }
}

/// <summary>How much of its light something gives that stands in a <see cref="JoinedScenery"/>.</summary>
public sealed class DimmedLights : Component
{
    public float Glow = 1;
}
