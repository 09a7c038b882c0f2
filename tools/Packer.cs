using System.Security.Cryptography;
using Engine.Content;
using Framework.App;

namespace Tools;

/// <summary>
/// Checks the content and writes what the program ships with: each asset's packed file, and the catalog that lists them.
/// </summary>
public static class Packer
{
    private const string CatalogFile = "catalog.json";

    /// <summary>
    /// Returns what is wrong; then what was packed before stays as it is. The record lists the hashes of the assemblies that may run.
    /// New assets lack a GUID and perhaps a number: they get them where the content is to be completed, and are refused elsewhere.
    /// </summary>
    public static IReadOnlyList<string> Pack(string source, string target, string record, bool complete)
    {
        var content = new ContentFolder(source, complete);
        // Whoever names a file that can't be read, or needs a broken asset, would be blamed, too.
        if (content.Problems.Count > 0)
            return content.Problems;
        var kept = new KeptFiles();
        var maker = new AssetMaker(content, kept);
        maker.MakeAll();
        if (content.Problems.Count > 0)
            return content.Problems;
        foreach (var type in typeof(IContentCheck).Assembly.GetTypes())
        {
            if (!type.IsClass || !type.IsAssignableTo(typeof(IContentCheck)))
                continue;
            // What stops one check may well be named by another.
            try { content.Problems.AddRange(((IContentCheck)Activator.CreateInstance(type)!).FindProblems(content)); }
            catch (Exception exception) { content.Problems.Add($"{type.Name} has stopped: {exception.GetBaseException()}"); }
        }
        if (content.Problems.Count > 0)
            return content.Problems;
        var variants = ShaderVariants.Collect(content);
        maker.Make(variants);
        content.Assets.Add(variants);
        if (complete)
            content.Awaited.Shorten();
        if (content.Awaited.Count > 0)
            Console.WriteLine($"{content.Awaited.Count} assets are still to come: content/{AwaitedAssets.FileName} lists them.");
        Write(content.Assets, target, record);
        kept.Shorten();
        return [];
    }

    /// <summary>The catalog comes last: whoever is stopped before leaves files that the old one refuses.</summary>
    private static void Write(List<AssetSource> assets, string target, string record)
    {
        Directory.CreateDirectory(target);
        var entries = assets.AsParallel().AsOrdered().Select(asset => Write(asset, target)).ToArray();
        File.WriteAllLines(record, entries.Where(entry => entry.Kind == AssemblyKind.FileExtension).Select(entry => entry.Hash));
        File.WriteAllBytes(Path.Combine(target, CatalogFile), new ContentCatalog(entries).Write());
        var current = entries.Select(entry => entry.File).Append(CatalogFile).ToHashSet();
        foreach (var file in Directory.GetFiles(target))
        {
            // Whatever else lies there was never packed.
            if (!current.Contains(Path.GetFileName(file)) && ContentFolder.GuidPattern().IsMatch(Path.GetFileNameWithoutExtension(file)))
                File.Delete(file);
        }
    }

    private static ContentEntry Write(AssetSource asset, string target)
    {
        var (file, packed) = (asset.Guid + asset.Kind.Extension, asset.Packed!);
        var path = Path.Combine(target, file);
        if (!File.Exists(path) || !packed.AsSpan().SequenceEqual(File.ReadAllBytes(path)))
            File.WriteAllBytes(path, packed);
        return new(asset.Guid, asset.Address, asset.Kind.Extension, file, packed.Length, Convert.ToHexStringLower(SHA256.HashData(packed)),
            [.. asset.Needs.Select(need => need.Guid)]);
    }
}
