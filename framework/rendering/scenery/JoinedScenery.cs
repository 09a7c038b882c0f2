using Engine.Content;
using Engine.Drawing;
using Engine.Drawing.Models;
using Engine.Objects;

namespace Framework.Rendering;

/// <summary>
/// Scenery that never moves: what stands below its object is joined into one mesh for each material when it is created, lies on the
/// object's layer, and shades the ground. Only the whole can be moved.
/// </summary>
public sealed class JoinedScenery : Behaviour
{
    [NonSerialized]
    private Mesh[] _made = [];

    /// <summary>The tints of the things that stand here, by their names.</summary>
    public Dictionary<string, Tint> Tints = [];

    /// <summary>Shows below one object the parts of another, with one mesh for each material. The caller destroys the meshes.</summary>
    public static Mesh[] Join(GameObject from, GameObject into)
    {
        var made = new List<Mesh>();
        foreach (var group in FindParts(from).GroupBy(part => (part.SharedMaterial, part.ShadowCasting, part.ReceivesShadows)))
        {
            var joined = new GameObject("Joined", into) { Layer = into.Layer }.AddComponent<MeshRenderer>();
            (joined.SharedMaterial, joined.ShadowCasting, joined.ReceivesShadows) = group.Key;
            joined.Mesh = JoinedMesh.Make(from.Name, [.. group.Select(part => PieceOf(part, from))]);
            made.Add(joined.Mesh);
        }
        return [.. made];
    }

    /// <summary>A part as it is seen in the scenery that it belongs to.</summary>
    public static MeshPiece PieceOf(MeshRenderer part, GameObject scenery)
    {
        var thing = part.Transform;
        while (thing.Parent is { } parent && parent != scenery.Transform)
            thing = parent;
        return new(part.Mesh!, scenery.Transform.WorldToLocal * part.Transform.LocalToWorld,
            part.GameObject.GetComponentInParent<DimmedLights>()?.Glow ?? 1)
        {
            Tint = TintOf(thing.GameObject, scenery),
        };
    }

    /// <summary>The colour that is laid over a thing of the scenery.</summary>
    public static float4 TintOf(GameObject thing, GameObject scenery) =>
        scenery.GetComponent<JoinedScenery>()?.Tints.TryGetValue(thing.Name, out var tint) == true
            ? tint.Colour * tint.Light
            : Colour.White;

    /// <summary>What can be joined. All else goes on showing itself.</summary>
    public static List<MeshRenderer> FindParts(GameObject thing)
    {
        var parts = new List<MeshRenderer>();
        thing.GetComponentsInChildren(parts);
        parts.RemoveAll(part => part is not { Enabled: true, Mesh.SubMeshCount: 1, SharedMaterial: not null });
        return parts;
    }

    protected override void OnCreated()
    {
        var things = Enumerable.Range(0, Transform.ChildCount).Select(Transform.GetChild).ToArray();
        var parts = FindParts(GameObject);
        _made = Join(GameObject, GameObject);
        parts.ForEach(part => part.Enabled = false);
        foreach (var thing in things)
            thing.GameObject.AddComponent<GroundShade>();
    }

    protected override void OnDestroyed() => Array.ForEach(_made, Lifetime.DestroyNow);
}

/// <summary>How much of its light something gives that stands in a <see cref="JoinedScenery"/>.</summary>
public sealed class DimmedLights : Component
{
    public float Glow = 1;
}

/// <summary>A colour that is laid over those of a thing.</summary>
[Authored]
public sealed class Tint
{
    public float4 Colour = Engine.Drawing.Colour.White;
    public float Light = 1;
}
