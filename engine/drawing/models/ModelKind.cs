using System.Text;
using Engine.Content;
using Engine.Objects;

namespace Engine.Drawing.Models;

/// <summary>Models, written as text or by an artist's program. They become templates, painted with the shared palette.</summary>
internal sealed class ModelKind(string extension, Func<string, byte[], Palette, ModelData> parse) : AssetKind
{
    public static readonly ModelKind Text = new(".model", (name, file, palette) => TextModel.Parse(name, Encoding.UTF8.GetString(file), palette));
    public static readonly ModelKind Gltf = new(".glb", GltfModel.Parse);

    public override string Extension => extension;
    public override Type AssetType => typeof(GameObject);
    public override bool HasHeader => this == Text;

    public override string Recipe => $"{ModelData.Format} {Palette.Shared.Recipe}";

    public override byte[] Pack(byte[] source, string file, IAssetResolver assets)
    {
        try
        {
            using var memory = new MemoryStream();
            using (var writer = new BinaryWriter(memory))
                parse(Path.GetFileNameWithoutExtension(file), source, Palette.Shared).Write(writer);
            return memory.ToArray();
        }
        catch (FormatException error)
        {
            throw new ContentException($"{file}: {error.Message}", error);
        }
    }

    public override object Prepare(byte[] packed, string file)
    {
        using var reader = new BinaryReader(new MemoryStream(packed));
        return ModelData.Read(reader);
    }

    public override EngineObject Create(object prepared, IAssetResolver assets) => ((ModelData)prepared).MakeTemplate(Palette.Shared.Material);

    public override void Destroy(EngineObject asset)
    {
        var renderers = new List<Renderer>();
        ((GameObject)asset).GetComponentsInChildren(renderers, includeInactive: true);
        foreach (var renderer in renderers)
            Lifetime.Destroy((renderer as MeshRenderer)?.Mesh ?? (renderer as SkinnedMeshRenderer)?.Mesh);
        base.Destroy(asset);
    }
}
