/*
 * Turns model sources into compressed bytes, and those into templates. Two instances share the
 * code and differ in extension and parser; only the text one looks for clips. Pack parses the
 * source and bakes crowd data where clips are named, Prepare reads the packed bytes back, and
 * Create builds the template whose meshes Destroy later releases. GetRecipe names what the packed
 * result depends on besides the source.
 */
using System.Security.Cryptography;
using Engine.Content;
using Engine.Motion;
using Engine.Objects;

namespace Engine.Drawing.Models;

/// <summary>Models, written as text or by an artist's program. They become templates, painted with the shared palette.</summary>
internal sealed class ModelKind(string extension, Func<string, byte[], ModelData> parse) : AssetKind
{
    public static readonly ModelKind Text = new(".model", ParseText);
    public static readonly ModelKind Gltf = new(".glb", (file, source) => GltfModel.Parse(NameOf(file), source, Palette.Shared));

    public override string Extension => extension;
    public override Type AssetType => typeof(GameObject);
    /// <summary>
    /// This also keeps FindClips from parsing a binary file as text.
    /// </summary>
    public override bool HasHeader => this == Text;
    public override bool CanShare => true;

    /// <summary>
    /// The clips come from another asset, so their content is hashed: a changed clip changes the
    /// recipe even where the model's source stays the same.
    /// </summary>
    public override string GetRecipe(byte[] source, string file, IAssetResolver assets)
    {
        using var clips = new MemoryStream();
        using var writer = new BinaryWriter(clips);
        foreach (var clip in FindClips(source, file, assets)?.Clips ?? [])
            CrowdData.WriteClip(writer, clip);
        return $"{ModelData.Format} {Palette.Shared.Recipe} {Convert.ToHexString(SHA256.HashData(clips.ToArray()))}";
    }

    public override byte[] Pack(byte[] source, string file, IAssetResolver assets)
    {
        try
        {
            var model = parse(file, source);
            if (FindClips(source, file, assets) is { } clips)
            {
                // Only text models get here, since FindClips gives null for others, so the source
                // can be parsed as text again for the plain detail.
                var root = AuthoredValue.Parse(source, file);
                var plain = TextModel.Parse(model.Name, root, Palette.Shared, ModelDetail.Plain);
                // From the finest to the plainest; the second takes the simpler parts as its main
                // ones.
                ModelData[] details = [model, model with { Parts = model.Simpler }, plain];
                var scale = root["scale"]?.AsNumber<float>() ?? 1;
                model = model with { Crowd = CrowdBaker.Bake(details, clips.Clips, scale) };
            }
            return Packed.Compress(model.Write);
        }
        catch (FormatException error)
        {
            throw new ContentException($"{file}: {error.Message}", error);
        }
    }

    public override object Prepare(byte[] packed, string file)
    {
        using var reader = Packed.Decompress(packed);
        return ModelData.Read(reader);
    }

    public override EngineObject Create(object prepared, IAssetResolver assets) =>
        ((ModelData)prepared).MakeTemplate(Palette.Shared.Material);

    /// <summary>
    /// Copies share these meshes, so none may be drawn afterwards. The meshes are found through the
    /// renderers, inactive ones too, before the template itself goes.
    /// </summary>
    public override void Destroy(EngineObject asset)
    {
        var renderers = new List<Renderer>();
        ((GameObject)asset).GetComponentsInChildren(renderers, includeInactive: true);
        Lifetime.Destroy(((GameObject)asset).GetComponent<MovingModel>()?.Baked);
        foreach (var renderer in renderers)
            Lifetime.Destroy((renderer as MeshRenderer)?.Mesh ?? (renderer as SkinnedMeshRenderer)?.Mesh);
        base.Destroy(asset);
    }

    private static string NameOf(string file) => Path.GetFileNameWithoutExtension(file);

    private static ModelData ParseText(string file, byte[] source)
    {
        var root = AuthoredValue.Parse(source, file);
        // Both details come from one root, and MakeTemplate pairs their parts by index, so they
        // must list the same parts in the same order.
        var simpler = TextModel.Parse(NameOf(file), root, Palette.Shared, ModelDetail.Hard);
        return TextModel.Parse(NameOf(file), root, Palette.Shared) with { Simpler = simpler.Parts };
    }

    /// <summary>Text models name their clips. Artists' files have no place for that.</summary>
    private ClipSet? FindClips(byte[] source, string file, IAssetResolver assets) =>
        HasHeader && AuthoredValue.Parse(source, file)["clips"] is { } clips ? (ClipSet?)assets.Find(clips, typeof(ClipSet)) : null;
}
