using System.Runtime.InteropServices;
using Engine.Machine;
using Engine.Maths;
using Engine.Motion;
using Engine.Objects;

namespace Engine.Drawing.Models;

/// <summary>The frames of a baked model that show one clip.</summary>
public sealed record BakedClip(AnimationClip Animation, int First, int Count)
{
    public string Name => Animation.Name;
    public float SecondsPerFrame => Animation.Seconds / Count;

    /// <summary>Between which frames a moment lies, and how near to the second one. Time runs from 0 to 1.</summary>
    public (int From, int To, float Part) Find(float time)
    {
        var moment = time * (Animation.Loops ? Count : Count - 1);
        var from = Math.Clamp((int)moment, 0, Count - 1);
        return (First + from, First + (from + 1 < Count ? from + 1 : Animation.Loops ? 0 : from), Math.Clamp(moment - from, 0, 1));
    }
}

/// <summary>A part of a baked model. The pivot is where it hangs on its parent, in the space of the model at rest.</summary>
public readonly record struct BakedPart(string Name, int Parent, float4x4 Place)
{
    public float3 Pivot => Place.Translation;
}

/// <summary>
/// A model for crowds: all its parts in one mesh, and a texture with a row for each frame of its clips. A hundred of them in a hundred
/// poses are one draw. Frame 0 shows the model at rest. What lies between two frames or clips gets a row of its own for one picture.
/// </summary>
public sealed class BakedModel : EngineObject
{
    internal const int RowsPerPart = 3;

    private readonly Lazy<Mesh> _mesh;
    private readonly List<float4> _motions;
    private int _mixedIn;
    private int _mixed;

    internal BakedModel(ModelData model)
    {
        var crowd = model.Crowd!;
        Name = model.Name;
        Clips = crowd.Clips;
        _motions = crowd.Motions;
        var parts = new BakedPart[model.Parts.Count];
        for (var i = 0; i < parts.Length; i++)
        {
            var part = model.Parts[i];
            var place = float4x4.Transformation(part.Position, part.Rotation, part.Scale);
            parts[i] = new(part.Name, part.Parent, part.Parent < 0 ? place : parts[part.Parent].Place * place);
        }
        Parts = parts;
        // Much of what has clips is never seen in a crowd.
        var surfaces = crowd.Surfaces;
        _mesh = new(() => MakeMesh(surfaces));
    }

    public Mesh Mesh => _mesh.Value;

    public IReadOnlyList<BakedPart> Parts { get; }

    public IReadOnlyList<BakedClip> Clips { get; }

    public int FrameCount => _motions.Count / Width;

    private int Width => Parts.Count * RowsPerPart;

    /// <summary>The upper rows of the matrices that carry the parts away from where they rest.</summary>
    public ReadOnlySpan<float4> GetPose(int frame) => CollectionsMarshal.AsSpan(_motions).Slice(frame * Width, Width);

    /// <summary>The number under which this frame's draws find the pose. It isn't known any longer in the next one.</summary>
    public int Add(ReadOnlySpan<float4> pose)
    {
        if (_mixedIn != GameTime.Frame)
        {
            _mixedIn = GameTime.Frame;
            _mixed = 0;
        }
        var row = FrameCount + _mixed++;
        if (row == Mesh.Motions!.Height)
            GrowMotions();
        Mesh.Motions.SetPixels(0, row, Width, 1, MemoryMarshal.AsBytes(pose));
        return row;
    }

    protected internal override void OnDestroyed()
    {
        if (!_mesh.IsValueCreated)
            return;
        Lifetime.Destroy(Mesh.Motions);
        Lifetime.Destroy(Mesh);
    }

    private Mesh MakeMesh(CrowdSurface[] surfaces)
    {
        Mesh? mesh = null;
        for (var detail = ModelDetail.Plain; detail >= ModelDetail.Full; detail--)
        {
            var simpler = mesh;
            mesh = surfaces[(int)detail].MakeMesh(Name);
            mesh.Simpler = simpler;
        }
        const int fewMixed = 16;
        SetMotions(mesh!, FrameCount + fewMixed, MemoryMarshal.AsBytes(CollectionsMarshal.AsSpan(_motions)));
        return mesh!;
    }

    private void GrowMotions()
    {
        var old = Mesh.Motions!;
        SetMotions(Mesh, old.Height + (old.Height - FrameCount), old.Pixels);
        Lifetime.Destroy(old);
    }

    private void SetMotions(Mesh mesh, int height, ReadOnlySpan<byte> rows)
    {
        // Never a power of two: drivers without a graphics card make each program anew for those.
        height |= 1;
        var motions = new Texture2D(Width, height, TextureFormat.RgbaFloat) { Name = $"{Name}/motions", Filter = TextureFilter.Point };
        motions.SetPixels(0, 0, Width, rows.Length / (Width * Texture.BytesPerPixel(TextureFormat.RgbaFloat)), rows);
        for (var one = mesh; one != null; one = one.Simpler)
            one.Motions = motions;
    }
}

/// <summary>Knows the parts of a model that has clips, and what crowds need of it. It stands on the model's root.</summary>
public sealed class MovingModel : Component
{
    /// <summary>The model for crowds, with its clips. Its copies share it.</summary>
    public BakedModel? Baked { get; set; }

    /// <summary>The objects of its parts, in the same order as there.</summary>
    public Transform[] Parts { get; set; } = [];
}
