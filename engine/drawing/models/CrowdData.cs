using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;
using Engine.Maths;
using Engine.Motion;

namespace Engine.Drawing.Models;

/// <summary>
/// What crowds need of a model that moves, as it is packed: the triangles of all parts as one mesh, which bears the numbers of the parts,
/// and the clips written down frame by frame.
/// </summary>
internal sealed class CrowdData
{
    /// <summary>Of a packed key: time, three coordinates, curve.</summary>
    private const int KeyBytes = 5 * sizeof(float);

    /// <summary>Stands for the curve of a key that has none of its own.</summary>
    private const int NoEase = -1;

    /// <summary>The surfaces, one for each level of detail.</summary>
    public CrowdSurface[] Surfaces { get; init; } = [.. Enum.GetValues<ModelDetail>().Select(_ => new CrowdSurface())];

    /// <summary>For each frame the upper three rows of the matrix that moves each part. Frame 0 is the model at rest.</summary>
    public List<float4> Motions { get; } = [];

    public List<BakedClip> Clips { get; } = [];

    public void Write(BinaryWriter writer)
    {
        foreach (var surface in Surfaces)
            surface.Write(writer);
        Packed.Write(writer, Motions);
        writer.Write(Clips.Count);
        foreach (var clip in Clips)
        {
            WriteClip(writer, clip.Animation);
            writer.Write(clip.First);
            writer.Write(clip.Count);
        }
    }

    public static CrowdData Read(BinaryReader reader)
    {
        var crowd = new CrowdData { Surfaces = [.. Enum.GetValues<ModelDetail>().Select(_ => CrowdSurface.Read(reader))] };
        Packed.Read(reader, crowd.Motions);
        var count = Packed.ReadCount(reader, sizeof(int));
        for (var i = 0; i < count; i++)
            crowd.Clips.Add(new(ReadClip(reader), reader.ReadInt32(), reader.ReadInt32()));
        return crowd;
    }

    internal static void WriteClip(BinaryWriter writer, AnimationClip clip)
    {
        writer.Write(clip.Name);
        writer.Write(clip.Seconds);
        writer.Write(clip.Loops);
        writer.Write(clip.Hit);
        writer.Write(clip.Stride);
        Packed.Write(writer, [.. clip.Steps]);
        writer.Write(clip.Tracks.Length);
        foreach (var track in clip.Tracks)
        {
            writer.Write(track.Part);
            writer.Write((int)track.Value);
            writer.Write(track.Keys.Length);
            foreach (var key in track.Keys)
                WriteKey(writer, key);
        }
    }

    /// <summary>Value by value: the bytes between a record's fields are chance, and equal clips must give equal bytes.</summary>
    private static void WriteKey(BinaryWriter writer, AnimationKey key)
    {
        writer.Write(key.Time);
        writer.Write(key.Value.X);
        writer.Write(key.Value.Y);
        writer.Write(key.Value.Z);
        writer.Write((int?)key.Ease ?? NoEase);
    }

    private static AnimationKey ReadKey(BinaryReader reader)
    {
        var time = reader.ReadSingle();
        var value = new float3(reader.ReadSingle(), reader.ReadSingle(), reader.ReadSingle());
        var ease = reader.ReadInt32();
        return new(time, value, ease == NoEase ? null : (EaseAlgorithm)ease);
    }

    private static AnimationClip ReadClip(BinaryReader reader)
    {
        var clip = new AnimationClip
        {
            Name = reader.ReadString(),
            Seconds = reader.ReadSingle(),
            Loops = reader.ReadBoolean(),
            Hit = reader.ReadSingle(),
            Stride = reader.ReadSingle(),
        };
        var steps = new List<float>();
        Packed.Read(reader, steps);
        clip.Steps = [.. steps];
        clip.Tracks = new AnimationTrack[Packed.ReadCount(reader, sizeof(int))];
        for (var i = 0; i < clip.Tracks.Length; i++)
        {
            var track = clip.Tracks[i] = new() { Part = reader.ReadString(), Value = (AnimatedValue)reader.ReadInt32() };
            track.Keys = new AnimationKey[Packed.ReadCount(reader, KeyBytes)];
            for (var key = 0; key < track.Keys.Length; key++)
                track.Keys[key] = ReadKey(reader);
        }
        return clip;
    }
}

/// <summary>The triangles of all parts of a model, which stand as they rest.</summary>
internal sealed class CrowdSurface
{
    public List<float3> Positions { get; } = [];
    public List<float3> Normals { get; } = [];
    public List<float2> Uv { get; } = [];
    public List<float> Occlusion { get; } = [];
    /// <summary>How much a corner gives off, and the number of its part.</summary>
    public List<float2> GlowAndPart { get; } = [];
    public List<int> Indices { get; } = [];

    public void Write(BinaryWriter writer)
    {
        Packed.Write(writer, Positions);
        Packed.Write(writer, Normals);
        Packed.Write(writer, Uv);
        Packed.Write(writer, Occlusion);
        Packed.Write(writer, GlowAndPart);
        Packed.Write(writer, Indices);
    }

    public static CrowdSurface Read(BinaryReader reader)
    {
        var surface = new CrowdSurface();
        Packed.Read(reader, surface.Positions);
        Packed.Read(reader, surface.Normals);
        Packed.Read(reader, surface.Uv);
        Packed.Read(reader, surface.Occlusion);
        Packed.Read(reader, surface.GlowAndPart);
        Packed.Read(reader, surface.Indices);
        return surface;
    }

    public Mesh MakeMesh(string name)
    {
        var mesh = new Mesh
        {
            Name = name,
            Positions = CollectionsMarshal.AsSpan(Positions),
            Normals = CollectionsMarshal.AsSpan(Normals),
            Uv = CollectionsMarshal.AsSpan(Uv),
            Uv2 = CollectionsMarshal.AsSpan(GlowAndPart),
            Colours = Occlusion.Select(open => new float4(1, 1, 1, open)).ToArray(),
        };
        mesh.SetIndices(CollectionsMarshal.AsSpan(Indices));
        return mesh;
    }
}

/// <summary>Lists of plain values in packed files.</summary>
internal static class Packed
{
    public static void Write<T>(BinaryWriter writer, List<T> values) where T : unmanaged
    {
        writer.Write(values.Count);
        writer.Write(MemoryMarshal.AsBytes(CollectionsMarshal.AsSpan(values)));
    }

    public static void Read<T>(BinaryReader reader, List<T> values) where T : unmanaged
    {
        CollectionsMarshal.SetCount(values, ReadCount(reader, Unsafe.SizeOf<T>()));
        reader.BaseStream.ReadExactly(MemoryMarshal.AsBytes(CollectionsMarshal.AsSpan(values)));
    }

    /// <summary>No file is believed to hold more than its own size.</summary>
    public static int ReadCount(BinaryReader reader, int size)
    {
        var count = reader.ReadInt32();
        var left = reader.BaseStream.Length - reader.BaseStream.Position;
        return count >= 0 && count <= left / size
            ? count
            : throw new InvalidDataException($"The model is damaged: {left} bytes can't hold {count} values.");
    }
}
