using Engine.Content;
using Engine.Objects;

namespace Tools;

/// <summary>
/// Makes every asset out of its packed file, as the game does, so that what is wrong with it shows before the game starts.
/// </summary>
public sealed class AssetMaker(ContentFolder content, KeptFiles kept)
{
    /// <summary>Sounds and pictures: they name no other assets, and whoever names them doesn't look into them.</summary>
    private static readonly string[] Plain = [".ogg", ".wav", ".png", ".jpg", ".webp"];

    /// <summary>Changes with the code that reads files.</summary>
    private static readonly string EngineVersion = $"{typeof(AssetKind).Module.ModuleVersionId}";

    private readonly HashSet<AssetSource> _unfinished = [];
    private readonly Dictionary<AssetSource, ContentException> _broken = [];

    /// <summary>
    /// Makes all assets, and notes what is wrong. Their files are packed first, and then prepared side by side. Of sounds and pictures that
    /// an earlier run has found to be sound only those are made that others need.
    /// </summary>
    public void MakeAll()
    {
        foreach (var source in content.Assets)
            content.Try(source.File, () => Guard(source, () => Pack(source)));
        foreach (var source in content.Assets.FindAll(source => source.Prepared != null))
            content.Try(source.File, () => Make(source));
    }

    /// <summary>
    /// Makes the asset of a file, or returns it if it exists. If it is broken, everything that needs it fails with the same exception.
    /// </summary>
    public EngineObject Make(AssetSource source)
    {
        if (source.Asset == null)
            Guard(source, () => Create(source));
        return source.Asset!;
    }

    private void Guard(AssetSource source, Action action)
    {
        if (_broken.TryGetValue(source, out var known))
            throw known;
        _unfinished.Add(source);
        try { action(); }
        catch (Exception exception)
        {
            var problem = ContentFolder.Explain(source.File, exception);
            _broken.Add(source, problem);
            throw problem;
        }
        finally { _unfinished.Remove(source); }
    }

    private void Pack(AssetSource source)
    {
        if (source.Packed != null)
            return;
        var references = new References(this, source);
        var isPlain = Array.IndexOf(Plain, source.Kind.Extension) >= 0;
        var recipe = isPlain ? EngineVersion : source.Kind.GetRecipe(source.Bytes, source.File, references);
        source.KeptAs = recipe == null ? null : KeptFiles.NameOf(source, recipe);
        var known = source.KeptAs == null ? null : kept.Find(source.KeptAs);
        source.Packed = known ?? source.Kind.Pack(source.Bytes, source.File, references);
        // What only went into the packed file isn't loaded with it.
        source.Needs.Clear();
        if (known == null || !isPlain)
            Prepare(source);
    }

    private static Task<object> Prepare(AssetSource source) =>
        source.Prepared ??= Task.Run(() => source.Kind.Prepare(source.Packed!, source.File));

    private void Create(AssetSource source)
    {
        Pack(source);
        var asset = source.Kind.Create(Prepare(source).GetAwaiter().GetResult(), new References(this, source));
        // The game gives most holders of a record a copy of their own.
        if (asset is ScriptableAsset)
            Lifetime.Instantiate(asset);
        if (source.KeptAs != null)
            kept.Add(source.KeptAs, source.Packed!);
        source.Asset = asset;
    }

    private AssetSource Find(AuthoredValue reference, Type type)
    {
        var found = content.Find(reference.Text, type) ?? throw reference.Error(content.Miss(reference.Text, type));
        found.IsNamed = true;
        return found;
    }

    /// <summary>An asset that is loaded later, if ever; it may still have to be made. Null where there is none.</summary>
    private AssetSource? FindNamed(AuthoredValue reference, Type type) =>
        reference.AsText().Length == 0 || content.Find(reference.Text) == null && content.Awaited.Covers(reference.Text)
            ? null
            : Find(reference, type);

    /// <summary>Notes what an asset refers to, and refuses what isn't there or doesn't fit.</summary>
    private sealed class References(AssetMaker maker, AssetSource source) : IAssetResolver
    {
        public string FindGuid(AuthoredValue reference) => maker.FindNamed(reference, typeof(EngineObject))?.Guid ?? "";

        public string FindGuid(AuthoredValue reference, Type type) => maker.FindNamed(reference, type)?.Guid ?? "";

        public EngineObject? Find(AuthoredValue reference, Type type)
        {
            if (reference.AsText().Length == 0)
                return null;
            var found = maker.Find(reference, type);
            if (maker._unfinished.Contains(found))
                throw reference.Error($"{found} would be a part of itself");
            if (!source.Needs.Contains(found))
                source.Needs.Add(found);
            return RecordReader.Fit(maker.Make(found), type, reference);
        }

        public void OnRead(object record, AuthoredValue place) => source.Records.Add((record, place));
    }
}
