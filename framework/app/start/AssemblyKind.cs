using Engine.Content;
using Engine.Objects;

namespace Framework.App;

/// <summary>A file that names an assembly. Packed, it holds the assembly's image, as it was built with the tools.</summary>
public sealed class AssemblyKind : AssetKind
{
    public const string FileExtension = ".assembly";

    public override string Extension => FileExtension;
    public override Type AssetType => typeof(TextAsset);
    public override bool HasHeader => true;

    public override byte[] Pack(byte[] source, string file, IAssetResolver assets)
    {
        var name = AuthoredValue.Parse(source, file)["assembly"] ?? throw new ContentException($"{file}: the field assembly is missing");
        var path = Path.Combine(AppContext.BaseDirectory, Path.GetFileName(name.AsText()));
        return File.Exists(path) ? File.ReadAllBytes(path) : throw name.Error($"there is no assembly {path}");
    }

    public override EngineObject Create(object prepared, IAssetResolver assets) => new TextAsset((byte[])prepared);
}
