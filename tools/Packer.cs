using System.Security.Cryptography;
using Engine.Content;
using Engine.Objects;
using Framework.App;

namespace Tools;

/// <summary>Writes what the program ships with: each asset's packed file, and the catalog that lists them.</summary>
public sealed class Packer(ContentFolder content, string target, string record)
{
    private const string CatalogFile = "catalog.json";

    private readonly List<ContentEntry> _entries = [];

    public void Pack()
    {
        Directory.CreateDirectory(target);
        foreach (var source in content.Assets)
            content.Try(() => Pack(source));
        foreach (var source in content.Assets)
            content.Try(() => RefuseCircle(source, source, []));
        if (content.Problems.Count > 0)
            return;
        File.WriteAllBytes(Path.Combine(target, CatalogFile), new ContentCatalog([.. _entries]).Write());
        File.WriteAllLines(record, _entries.FindAll(entry => entry.Kind == AssemblyKind.FileExtension).ConvertAll(entry => entry.Hash));
        foreach (var old in Directory.GetFiles(target))
        {
            var name = Path.GetFileName(old);
            if (name != CatalogFile && !_entries.Exists(entry => entry.File == name))
                File.Delete(old);
        }
    }

    private void Pack(AssetSource source)
    {
        var packed = source.Kind.Pack(source.Bytes, source.File, new References(content, source));
        var file = source.Guid + source.Kind.Extension;
        var path = Path.Combine(target, file);
        if (!File.Exists(path) || !packed.AsSpan().SequenceEqual(File.ReadAllBytes(path)))
            File.WriteAllBytes(path, packed);
        var needs = source.Needs.ConvertAll(need => need.Guid).ToArray();
        _entries.Add(new(source.Guid, source.Address, source.Kind.Extension, file, packed.Length, Convert.ToHexStringLower(SHA256.HashData(packed)), needs));
    }

    /// <summary>An asset that is a part of itself could never be made.</summary>
    private static void RefuseCircle(AssetSource start, AssetSource at, HashSet<AssetSource> seen)
    {
        foreach (var need in at.Needs)
        {
            if (need == start)
                throw new ContentException($"{start}: the asset is a part of itself, by way of {at}");
            if (seen.Add(need))
                RefuseCircle(start, need, seen);
        }
    }

    /// <summary>Notes what an asset refers to, and refuses what isn't there or doesn't fit.</summary>
    private sealed class References(ContentFolder content, AssetSource source) : IAssetResolver
    {
        public string FindGuid(AuthoredValue reference) => reference.AsText().Length == 0 ? "" : Find(reference).Guid;

        public EngineObject? Find(AuthoredValue reference, Type type)
        {
            if (reference.AsText().Length == 0)
                return null;
            var found = Find(reference);
            var isComponent = found.AssetType == typeof(GameObject) && type.IsAssignableTo(typeof(Component));
            if (!isComponent && !found.AssetType.IsAssignableTo(type))
                throw reference.Error($"{reference.Text} is a {found.AssetType.Name} and no {type.Name}");
            if (!source.Needs.Contains(found))
                source.Needs.Add(found);
            if (!found.Kind.IsNeededByChecks)
                return null;
            if (!content.Made.TryGetValue(found, out var made))
                content.Made.Add(found, made = found.Kind.Create(found.Kind.Prepare(found.Bytes, found.File), new References(content, found)));
            return made;
        }

        private AssetSource Find(AuthoredValue reference) => content.Find(reference.Text) ?? throw reference.Error($"there is no asset {reference.Text}");
    }
}
