using System.Runtime.InteropServices;
using Engine.Maths;
using Engine.Objects;

namespace Engine.Drawing.Models;

/// <summary>A part that moves by itself, with its triangles. Its parent stands before it in the model; -1 is the model itself.</summary>
public sealed record ModelPart(string Name, int Parent, float3 Position, Quaternion Rotation, float3 Scale)
{
    public List<float3> Positions { get; init; } = [];
    public List<float3> Normals { get; init; } = [];
    /// <summary>The texture coordinates in the palette.</summary>
    public List<float2> Uv { get; init; } = [];
    /// <summary>How much of its own colour a surface gives off.</summary>
    public List<float> Glow { get; init; } = [];
    /// <summary>How open to the sky each vertex is.</summary>
    public List<float> Occlusion { get; init; } = [];
    /// <summary>Three for each triangle, clockwise from the front.</summary>
    public List<int> Indices { get; init; } = [];

    /// <summary>The parts that are the bones of this one; none for a stiff part.</summary>
    public List<int> Bones { get; init; } = [];
    /// <summary>From the part's own space to each bone's, at rest.</summary>
    public List<float4x4> ToBones { get; init; } = [];
    /// <summary>The bone weights of each vertex.</summary>
    public List<BoneWeights> Weights { get; init; } = [];
}

/// <summary>A model as files hold it: what importers make, the packer stores and the game turns into objects.</summary>
public sealed record ModelData(string Name, IReadOnlyList<ModelPart> Parts)
{
    /// <summary>To be raised when models are made or written otherwise, so that they are packed anew.</summary>
    public const int Format = 14;

    /// <summary>The model's parts in fewer triangles, for quick pictures; none where nobody made them.</summary>
    public IReadOnlyList<ModelPart> Simpler { get; init; } = [];

    /// <summary>What crowds need of it; null for a model without clips.</summary>
    internal CrowdData? Crowd { get; init; }

    /// <summary>Bytes of a part without a name and triangles: its place, and the sizes of its lists.</summary>
    private const int SmallestPart = 1 + 11 * sizeof(int) + 9 * sizeof(int);

    public static ModelData Read(BinaryReader reader)
    {
        if (reader.ReadInt32() != Format)
            throw new InvalidDataException("The model was packed by another version.");
        var name = reader.ReadString();
        var parts = ReadParts(reader);
        return new(name, parts)
        {
            Simpler = ReadParts(reader),
            Crowd = reader.ReadBoolean() ? CrowdData.Read(reader, parts.Length) : null,
        };
    }

    private static ModelPart[] ReadParts(BinaryReader reader)
    {
        var parts = new ModelPart[Packed.ReadCount(reader, SmallestPart)];
        for (var i = 0; i < parts.Length; i++)
        {
            var place = new float[10];
            var part = reader.ReadString();
            var parent = reader.ReadInt32();
            reader.BaseStream.ReadExactly(MemoryMarshal.AsBytes(place.AsSpan()));
            parts[i] = new(part, parent, new(place.AsSpan(0, 3)), new(place[3], place[4], place[5], place[6]), new(place.AsSpan(7, 3)))
            {
                Positions = Packed.Read<float3>(reader, Packed.PlaceStep),
                Normals = Packed.Read<float3>(reader, Packed.NormalStep),
                Uv = Packed.Read<float2>(reader, Packed.ColourStep),
                Glow = Packed.Read<float>(reader, Packed.PlaceStep),
                Occlusion = Packed.Read<float>(reader, Packed.ColourStep),
                Indices = Packed.ReadIndices(reader),
                Bones = Packed.Read<int>(reader),
                ToBones = Packed.Read<float4x4>(reader),
                Weights = Packed.Read<BoneWeights>(reader),
            };
        }
        return parts;
    }

    public void Write(BinaryWriter writer)
    {
        writer.Write(Format);
        writer.Write(Name);
        WriteParts(writer, Parts);
        WriteParts(writer, Simpler);
        writer.Write(Crowd != null);
        Crowd?.Write(writer, Parts.Count);
    }

    private static void WriteParts(BinaryWriter writer, IReadOnlyList<ModelPart> parts)
    {
        writer.Write(parts.Count);
        foreach (var part in parts)
        {
            writer.Write(part.Name);
            writer.Write(part.Parent);
            var (p, r, s) = (part.Position, part.Rotation, part.Scale);
            foreach (var number in (ReadOnlySpan<float>)[p.X, p.Y, p.Z, r.X, r.Y, r.Z, r.W, s.X, s.Y, s.Z])
                writer.Write(number);
            Packed.Write<float3>(writer, CollectionsMarshal.AsSpan(part.Positions), Packed.PlaceStep);
            Packed.Write<float3>(writer, CollectionsMarshal.AsSpan(part.Normals), Packed.NormalStep);
            Packed.Write<float2>(writer, CollectionsMarshal.AsSpan(part.Uv), Packed.ColourStep);
            Packed.Write<float>(writer, CollectionsMarshal.AsSpan(part.Glow), Packed.PlaceStep);
            Packed.Write<float>(writer, CollectionsMarshal.AsSpan(part.Occlusion), Packed.ColourStep);
            Packed.WriteIndices(writer, CollectionsMarshal.AsSpan(part.Indices));
            Packed.Write<int>(writer, CollectionsMarshal.AsSpan(part.Bones));
            Packed.Write<float4x4>(writer, CollectionsMarshal.AsSpan(part.ToBones));
            Packed.Write<BoneWeights>(writer, CollectionsMarshal.AsSpan(part.Weights));
        }
    }

    /// <summary>Makes a template with a child for each part, all with one material. Its copies share the meshes.</summary>
    public GameObject MakeTemplate(Material material)
    {
        var root = GameObject.CreateTemplate(Name);
        var made = new GameObject[Parts.Count];
        for (var i = 0; i < made.Length; i++)
        {
            var part = Parts[i];
            made[i] = new(part.Name, part.Parent < 0 ? root : made[part.Parent]);
            made[i].Transform.LocalPosition = part.Position;
            made[i].Transform.LocalRotation = part.Rotation;
            made[i].Transform.LocalScale = part.Scale;
        }
        for (var i = 0; i < made.Length; i++)
        {
            var part = Parts[i];
            if (part.Positions.Count == 0)
                continue;
            var mesh = MakeMesh(part);
            if (i < Simpler.Count)
                mesh.Simpler = MakeMesh(Simpler[i]);
            AddRenderer(made[i], part, mesh, made).SharedMaterial = material;
        }
        if (Crowd != null)
        {
            var moving = root.AddComponent<MovingModel>();
            (moving.Baked, moving.Parts) = (new(this), [.. made.Select(part => part.Transform)]);
        }
        return root;
    }

    private static Renderer AddRenderer(GameObject thing, ModelPart part, Mesh mesh, GameObject[] parts)
    {
        if (part.Bones.Count == 0)
        {
            var stiff = thing.AddComponent<MeshRenderer>();
            stiff.Mesh = mesh;
            return stiff;
        }
        mesh.Skin = new([.. part.Weights], [.. part.ToBones]);
        var skinned = thing.AddComponent<SkinnedMeshRenderer>();
        (skinned.Mesh, skinned.Bones) = (mesh, [.. part.Bones.Select(bone => parts[bone].Transform)]);
        return skinned;
    }

    private Mesh MakeMesh(ModelPart part)
    {
        var mesh = new Mesh
        {
            Name = $"{Name}/{part.Name}",
            Positions = CollectionsMarshal.AsSpan(part.Positions),
            Normals = CollectionsMarshal.AsSpan(part.Normals),
            Uv = CollectionsMarshal.AsSpan(part.Uv),
            Uv2 = part.Glow.Select(glow => new float2(glow, 0)).ToArray(),
            Colours = part.Occlusion.Select(open => new float4(1, 1, 1, open)).ToArray(),
        };
        mesh.SetIndices(CollectionsMarshal.AsSpan(part.Indices));
        return mesh;
    }
}
