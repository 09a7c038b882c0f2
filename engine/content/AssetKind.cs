using System.Text;
using System.Text.Json;
using Engine.Canvas.Screens;
using Engine.Drawing;
using Engine.Drawing.Models;
using Engine.Motion;
using Engine.Objects;
using Engine.Sound;

namespace Engine.Content;

/// <summary>
/// One kind of content file, known by its extension. Authors' tools pack it; the running program prepares it beside the frames and
/// then makes the asset on the main thread. The tools make every asset too, without a window: what fails there is refused.
/// </summary>
public abstract class AssetKind
{
    private static readonly Dictionary<string, AssetKind> Kinds = new(StringComparer.Ordinal);

    static AssetKind()
    {
        Add(new RecordKind());
        Add(new TemplateKind());
        Add(new SceneKind());
        Add(new ScreenKind());
        Add(new StyleSheetKind());
        Add(new BoxKind());
        Add(new PathSpriteKind());
        Add(new TextKind(".txt"));
        Add(new TextKind(".bytes"));
        Add(new SoundKind(".ogg"));
        Add(new SoundKind(".wav"));
        Add(new PictureKind(".png"));
        Add(new PictureKind(".jpg"));
        Add(new SpriteKind(".webp"));
        Add(new MaterialKind());
        Add(new ShaderVariantsKind());
        Add(new ClipSetKind());
        Add(ModelKind.Text);
        Add(ModelKind.Gltf);
    }

    /// <summary>The file extension with its dot.</summary>
    public abstract string Extension { get; }

    /// <summary>The type of asset that these files become.</summary>
    public abstract Type AssetType { get; }

    /// <summary>Whether the file itself has the asset's GUID and address. Other files have them in a small one beside them.</summary>
    public virtual bool HasHeader => false;

    public static IEnumerable<string> Extensions => Kinds.Keys;

    public static AssetKind? Find(string extension) => Kinds.GetValueOrDefault(extension);

    public static void Add(AssetKind kind) => Kinds.Add(kind.Extension, kind);

    /// <summary>The fields of the file's header, as a record.</summary>
    public virtual AuthoredValue ReadHeader(byte[] source, string file) => AuthoredValue.Parse(source, file).AsRecord();

    /// <summary>Puts a further field first into the header of a file; the value is written as JSON.</summary>
    public virtual string AddToHeader(string text, string field, string value)
    {
        // Comments may have braces, too.
        var bytes = Encoding.UTF8.GetBytes(text);
        var reader = new Utf8JsonReader(bytes, AuthoredValue.Options);
        reader.Read();
        var start = Encoding.UTF8.GetCharCount(bytes, 0, (int)reader.TokenStartIndex + 1);
        reader.Read();
        return $"{text[..start]}\n  \"{field}\": {value}{(reader.TokenType == JsonTokenType.EndObject ? "" : ",")}{text[start..]}";
    }

    /// <summary>Converts an authored file to the bytes that are shipped.</summary>
    public virtual byte[] Pack(byte[] source, string file, IAssetResolver assets) => source;

    /// <summary>
    /// Everything besides the file that its packed form depends on. The packer caches the result under it; null for no cache.
    /// </summary>
    public virtual string? GetRecipe(byte[] source, string file, IAssetResolver assets) => null;

    /// <summary>Whether nobody writes into what was prepared, so that several assets can be made of it.</summary>
    public virtual bool CanShare => false;

    /// <summary>Decodes a packed file as far as no other object is needed. It runs on any thread.</summary>
    public virtual object Prepare(byte[] packed, string file) => packed;

    /// <summary>Makes the asset, on the main thread, once everything that it directly refers to is loaded.</summary>
    public abstract EngineObject Create(object prepared, IAssetResolver assets);

    /// <summary>Frees what <see cref="Create"/> has made.</summary>
    public virtual void Destroy(EngineObject asset) => Lifetime.Destroy(asset);
}

public sealed class TextKind(string extension) : AssetKind
{
    public override string Extension { get; } = extension;
    public override Type AssetType => typeof(TextAsset);

    public override EngineObject Create(object prepared, IAssetResolver assets) => new TextAsset((byte[])prepared);
}

/// <summary>Files with a header that are read as authored records.</summary>
public abstract class AuthoredAssetKind : AssetKind
{
    public override bool HasHeader => true;
    public override bool CanShare => true;

    public override object Prepare(byte[] packed, string file) => AuthoredValue.Parse(packed, file);
}

/// <summary>A scriptable asset, written as a record that names its type.</summary>
public sealed class RecordKind : AuthoredAssetKind
{
    public override string Extension => ".json";
    public override Type AssetType => typeof(ScriptableAsset);

    public override EngineObject Create(object prepared, IAssetResolver assets) =>
        new RecordReader(assets).ReadAsset((AuthoredValue)prepared);
}

/// <summary>A tree of game objects that is copied wherever it is needed.</summary>
public sealed class TemplateKind : AuthoredAssetKind
{
    public override string Extension => ".template";
    public override Type AssetType => typeof(GameObject);

    public override EngineObject Create(object prepared, IAssetResolver assets) =>
        new ObjectReader(assets).ReadTemplate((AuthoredValue)prepared);
}

/// <summary>Game objects that are put into the world as they are.</summary>
public sealed class SceneKind : AuthoredAssetKind
{
    public override string Extension => ".scene";
    public override Type AssetType => typeof(SceneRoots);

    public override EngineObject Create(object prepared, IAssetResolver assets) =>
        new SceneRoots(new ObjectReader(assets).ReadScene((AuthoredValue)prepared));
}

/// <summary>The originals of a scene's objects, below one that holds them together.</summary>
public sealed class SceneRoots(GameObject holder) : EngineObject
{
    public GameObject Holder { get; } = holder;

    protected internal override void OnDestroyed() => Lifetime.Destroy(Holder);
}
