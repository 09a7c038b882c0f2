/*
 * Gathers the combinations of shader, keywords and use with which the content is drawn, and makes
 * one more asset of them. Collect takes the materials of the finished assets first, then what
 * moving models need, and last the shader sources. These steps share one sorted set, which drops
 * duplicates. Their order matters, because the later ones ask what the earlier ones have found.
 */
using System.Security.Cryptography;
using System.Text.Json;
using Engine.Content;
using Engine.Drawing;
using Engine.Drawing.Models;
using Engine.Objects;
using Framework.Assets;
using Framework.Presentation;
using Framework.Rendering;

namespace Tools;

/// <summary>Finds out in which ways the content is drawn, so that the game can prepare for them.</summary>
public static class ShaderVariants
{
    private const string Declaration = "@shader ";

    /// <summary>Makes the asset that lists all variants. All other assets must have been made before.</summary>
    public static AssetSource Collect(ContentFolder content)
    {
        var variants = new SortedSet<(string Shader, string Keywords, ShaderUse Use)>();
        foreach (var source in content.Assets)
            AddMaterials(source.Asset, variants);
        // A presentation step can switch on a keyword that the crowd material itself doesn't show,
        // so each such keyword gives a variant of its own. Other records give an empty keyword and
        // thus the plain variant again, which the set drops.
        if (variants.Any(variant => variant.Use == ShaderUse.Moving))
        {
            variants.Add((ShadowMapRendererFeature.CasterShader, "", ShaderUse.Moving));
            foreach (var (step, _) in content.Records)
                Add(Palette.Shared.CrowdMaterial, ShaderUse.Moving, variants, KeywordOf(step));
        }
        // Code draws with the other shaders. Those with properties for each instance are drawn instanced.
        foreach (var shader in FindShaders(content.Root))
        {
            // A shader known only from moving models still gets its plain variant here.
            if (variants.Any(variant => variant.Shader == shader.Name && variant.Use != ShaderUse.Moving))
                continue;
            var isInstanced = shader.Properties.Any(property => property.IsInstanced);
            variants.Add((shader.Name, "", isInstanced ? ShaderUse.Instanced : ShaderUse.Single));
        }

        // The joined keywords become a list again: "A B" gives two entries, and an empty text
        // gives none.
        var record = new
        {
            Variants = variants.Select(variant => new
            {
                variant.Shader,
                Keywords = variant.Keywords.Split(' ', StringSplitOptions.RemoveEmptyEntries),
                Use = variant.Use.ToString(),
            }),
        };
        return new("GameShaderVariants.shadervariants", AssetKind.Find(".shadervariants")!, JsonSerializer.SerializeToUtf8Bytes(record))
        {
            Guid = Convert.ToHexStringLower(MD5.HashData("GameShaderVariants"u8)),
            Address = GlobalPrecacheMgr.ADDRESSPATH,
        };
    }

    private static void AddMaterials(EngineObject? asset, SortedSet<(string, string, ShaderUse)> variants)
    {
        if (asset is Material own)
            Add(own, ShaderUse.Single, variants);
        if ((asset as GameObject ?? (asset as SceneRoots)?.Holder) is not { } root)
            return;
        var renderers = new List<Renderer>();
        root.GetComponentsInChildren(renderers, includeInactive: true);
        foreach (var material in renderers.SelectMany(renderer => renderer.SharedMaterials).Distinct())
            Add(material, ShaderUse.Single, variants);
        // A model with baked movement counts for the crowd, and only another one can count as
        // instanced. Either comes on top of the single variants above.
        if (root.GetComponent<MovingModel>() is { Baked: not null })
            Add(Palette.Shared.CrowdMaterial, ShaderUse.Moving, variants);
        else if (renderers.Exists(renderer => renderer.SharedMaterial == Palette.Shared.Material))
            Add(Palette.Shared.Material, ShaderUse.Instanced, variants);
    }

    private static void Add(Material material, ShaderUse use, SortedSet<(string, string, ShaderUse)> variants, string further = "")
    {
        // The order is that of the shader's own list, so equal sets of keywords give equal texts.
        // With A, B and C declared, C enabled and A as the further one, this gives "A C". A
        // further keyword that the shader doesn't declare adds nothing.
        var keywords = material.Shader.Keywords.Where(keyword => keyword == further || material.IsKeywordEnabled(keyword));
        variants.Add((material.Shader.Name, string.Join(' ', keywords), use));
    }

    /// <summary>The keyword that a step of a presentation switches on for the body that it changes.</summary>
    private static string KeywordOf(object record) => record switch
    {
        RpMaterialColor colour => colour.Keyword,
        RpMaterialFloat number => number.Keyword,
        _ => "",
    };

    private static IEnumerable<Shader> FindShaders(string root)
    {
        var folder = Path.Combine(root, "shaders");
        if (!Directory.Exists(folder))
            return [];
        // Only the first declaration in a file counts. OfType leaves out the nulls, from files
        // without a declaration as well as from names that find no shader.
        return Directory.GetFiles(folder, "*.glsl", SearchOption.AllDirectories)
            .Select(file => File.ReadLines(file).FirstOrDefault(line => line.StartsWith(Declaration, StringComparison.Ordinal)))
            .OfType<string>().Select(line => Shader.Find(line[Declaration.Length..].Trim())).OfType<Shader>();
    }
}
