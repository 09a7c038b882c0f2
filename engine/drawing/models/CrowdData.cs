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
    public List<float4> Motions { get; init; } = [];

    public List<BakedClip> Clips { get; } = [];

    public void Write(BinaryWriter writer, int parts)
    {
        foreach (var surface in Surfaces)
            surface.Write(writer);
        Packed.Write<float4>(writer, CollectionsMarshal.AsSpan(Motions), Packed.PlaceStep, parts * BakedModel.RowsPerPart);
        writer.Write(Clips.Count);
        foreach (var clip in Clips)
        {
            WriteClip(writer, clip.Animation);
            writer.Write(clip.First);
            writer.Write(clip.Count);
        }
    }

    public static CrowdData Read(BinaryReader reader, int parts)
    {
        var crowd = new CrowdData
        {
            Surfaces = [.. Enum.GetValues<ModelDetail>().Select(_ => CrowdSurface.Read(reader))],
            Motions = Packed.Read<float4>(reader, Packed.PlaceStep, parts * BakedModel.RowsPerPart),
        };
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
        Packed.Write<float>(writer, clip.Steps);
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
        clip.Steps = [.. Packed.Read<float>(reader)];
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
    public List<float3> Positions { get; init; } = [];
    public List<float3> Normals { get; init; } = [];
    public List<float2> Uv { get; init; } = [];
    public List<float> Occlusion { get; init; } = [];
    /// <summary>How much a corner gives off, and the number of its part.</summary>
    public List<float2> GlowAndPart { get; init; } = [];
    public List<int> Indices { get; init; } = [];

    public void Write(BinaryWriter writer)
    {
        Packed.Write<float3>(writer, CollectionsMarshal.AsSpan(Positions), Packed.PlaceStep);
        Packed.Write<float3>(writer, CollectionsMarshal.AsSpan(Normals), Packed.NormalStep);
        Packed.Write<float2>(writer, CollectionsMarshal.AsSpan(Uv), Packed.ColourStep);
        Packed.Write<float>(writer, CollectionsMarshal.AsSpan(Occlusion), Packed.ColourStep);
        Packed.Write<float2>(writer, CollectionsMarshal.AsSpan(GlowAndPart), Packed.PlaceStep);
        Packed.WriteIndices(writer, CollectionsMarshal.AsSpan(Indices));
    }

    public static CrowdSurface Read(BinaryReader reader) => new()
    {
        Positions = Packed.Read<float3>(reader, Packed.PlaceStep),
        Normals = Packed.Read<float3>(reader, Packed.NormalStep),
        Uv = Packed.Read<float2>(reader, Packed.ColourStep),
        Occlusion = Packed.Read<float>(reader, Packed.ColourStep),
        GlowAndPart = Packed.Read<float2>(reader, Packed.PlaceStep),
        Indices = Packed.ReadIndices(reader),
    };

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
