using System.Security.Cryptography;
using System.Text;
using Engine.Content;
using Engine.Machine;
using Engine.Objects;

namespace Tools;

/// <summary>
/// Makes every asset out of its packed file, as the game does, so that what is wrong with it shows before the game starts.
/// </summary>
public sealed class AssetMaker(ContentFolder content)
{
    private readonly HashSet<AssetSource> _unfinished = [];
    private readonly Dictionary<AssetSource, ContentException> _broken = [];

    /// <summary>
    /// Makes the asset of a file, or returns it if it exists. If it is broken, everything that needs it fails with the same exception.
    /// </summary>
    public EngineObject Make(AssetSource source)
    {
        if (source.Asset != null)
            return source.Asset;
        if (_broken.TryGetValue(source, out var known))
            throw known;
        _unfinished.Add(source);
        try
        {
            var references = new References(this, source);
            source.Packed = source.Kind.GetRecipe(source.Bytes, source.File, references) is { } recipe
                ? PackOnce(source, recipe, references) : source.Kind.Pack(source.Bytes, source.File, references);
            // What only went into the packed file isn't loaded with it.
            source.Needs.Clear();
            var asset = source.Kind.Create(source.Kind.Prepare(source.Packed, source.File), references);
            // The game gives most holders of a record a copy of their own.
            if (asset is ScriptableAsset)
                Lifetime.Instantiate(asset);
            return source.Asset = asset;
        }
        catch (Exception exception)
        {
            var cause = exception.GetBaseException();
            var problem = exception as ContentException ?? new($"{source}: {cause.GetType().Name}: {cause.Message}", exception);
            _broken.Add(source, problem);
            throw problem;
        }
        finally
        {
            _unfinished.Remove(source);
        }
    }

    /// <summary>Packs a file, unless an earlier run has already packed the same bytes in the same way.</summary>
    private static byte[] PackOnce(AssetSource source, string recipe, References references)
    {
        var key = Convert.ToHexStringLower(SHA256.HashData([.. source.Bytes, .. Encoding.UTF8.GetBytes(recipe + source.File)]));
        var kept = Path.Combine(AppContext.BaseDirectory, "kept", key);
        if (File.Exists(kept))
            return File.ReadAllBytes(kept);
        var packed = source.Kind.Pack(source.Bytes, source.File, references);
        Directory.CreateDirectory(Path.GetDirectoryName(kept)!);
        AtomicFile.Write(kept, packed);
        return packed;
    }

    private AssetSource Find(AuthoredValue reference) =>
        content.Find(reference.Text) ?? throw reference.Error($"there is no asset {reference.Text}");

    /// <summary>An asset that is loaded later, if ever; it may still have to be made. Null where there is none.</summary>
    private AssetSource? FindNamed(AuthoredValue reference) =>
        reference.AsText().Length == 0 || content.Find(reference.Text) == null && content.Awaited.Covers(reference.Text)
            ? null
            : Find(reference);

    /// <summary>Notes what an asset refers to, and refuses what isn't there or doesn't fit.</summary>
    private sealed class References(AssetMaker maker, AssetSource source) : IAssetResolver
    {
        public string FindGuid(AuthoredValue reference) => maker.FindNamed(reference)?.Guid ?? "";

        public string FindGuid(AuthoredValue reference, Type type)
        {
            var named = maker.FindNamed(reference);
            var found = named?.AssetType ?? type;
            var isComponent = found == typeof(GameObject) && type.IsAssignableTo(typeof(Component));
            return isComponent || found.IsAssignableTo(type)
                ? named?.Guid ?? "" : throw reference.Error($"{reference.Text} is a {found.Name} and no {type.Name}");
        }

        public EngineObject? Find(AuthoredValue reference, Type type)
        {
            if (reference.AsText().Length == 0)
                return null;
            var found = maker.Find(reference);
            if (maker._unfinished.Contains(found))
                throw reference.Error($"{found} would be a part of itself");
            if (!source.Needs.Contains(found))
                source.Needs.Add(found);
            return RecordReader.Fit(maker.Make(found), type, reference);
        }

        public void OnRead(object record, AuthoredValue place) => source.Records.Add((record, place));
    }
}
