using System.Runtime.InteropServices;
using Engine.Motion;
using Engine.Objects;

namespace Engine.Drawing.Models;

/// <summary>The frames of a baked model that show one clip.</summary>
public readonly record struct BakedClip(string Name, int First, int Count, float SecondsPerFrame);

/// <summary>
/// A model for crowds: all its parts in one mesh, and how clips move them written down frame by frame. A hundred of them in a hundred
/// poses are one draw. Frame 0 shows the model at rest.
/// </summary>
public sealed class BakedModel : EngineObject
{
    private const int TexelsPerPart = 3;

    private BakedModel(string name, Mesh mesh, Material material, BakedClip[] clips) => (Name, Mesh, Material, Clips) = (name, mesh, material, clips);

    public Mesh Mesh { get; }

    /// <summary>That of the model's parts, with the keyword by which baked models are known.</summary>
    public Material Material { get; }

    public IReadOnlyList<BakedClip> Clips { get; }

    /// <summary>Plays the clips on the model, which rests afterwards.</summary>
    public static BakedModel Bake(GameObject model, ReadOnlySpan<AnimationClip> clips, int framesPerSecond = 20)
    {
        var parts = new List<MeshRenderer>();
        model.GetComponentsInChildren(parts, includeInactive: true);
        parts.RemoveAll(part => part.Mesh is null);
        if (parts.Count == 0)
            throw new ArgumentException($"{model} has nothing to be seen.", nameof(model));

        var fromWorld = model.Transform.LocalToWorld.Inverse();
        var rest = parts.ConvertAll(part => fromWorld * part.Transform.LocalToWorld);
        var fromRest = rest.ConvertAll(place => place.Inverse());
        var frames = new List<float4>();
        void AddFrame()
        {
            for (var i = 0; i < parts.Count; i++)
            {
                var moved = (fromWorld * parts[i].Transform.LocalToWorld * fromRest[i]).Transposed();
                frames.AddRange([moved.c0, moved.c1, moved.c2]);
            }
        }

        AddFrame();
        var puppet = new Puppet(model.Transform);
        var baked = new BakedClip[clips.Length];
        for (var i = 0; i < clips.Length; i++)
        {
            var clip = clips[i];
            puppet.Add(clip);
            var count = Math.Max(1, (int)MathF.Round(clip.Seconds * framesPerSecond));
            baked[i] = new(clip.Name, frames.Count / (parts.Count * TexelsPerPart), count, clip.Seconds / count);
            for (var frame = 0; frame < count; frame++)
            {
                puppet.Show(clip, frame * baked[i].SecondsPerFrame);
                AddFrame();
            }
        }
        puppet.Show(null, 0);

        var mesh = JoinedMesh.Make(model.Name, [.. parts.Select((part, i) => new MeshPiece(part.Mesh!, rest[i], Part: i))]);
        mesh.Motions = new(parts.Count * TexelsPerPart, frames.Count / (parts.Count * TexelsPerPart), TextureFormat.RgbaFloat) { Filter = TextureFilter.Point };
        mesh.Motions.SetPixels(MemoryMarshal.AsBytes(CollectionsMarshal.AsSpan(frames)));
        var material = new Material(parts[0].SharedMaterial!);
        material.SetKeyword("SKINNING_ANIMATION", true);
        return new(model.Name, mesh, material, baked);
    }

    protected internal override void OnDestroyed()
    {
        Lifetime.Destroy(Mesh.Motions);
        Lifetime.Destroy(Mesh);
        Lifetime.Destroy(Material);
    }
}
