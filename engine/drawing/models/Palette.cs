using System.Text.Json;
using Engine.Content;

namespace Engine.Drawing.Models;

/// <summary>
/// The named colours that all models share, and the texture that holds them: two texels a colour, the second in the lighter tone of worn
/// edges.
/// </summary>
public sealed class Palette
{
    /// <summary>Fixed, so that a new colour leaves the models of the others as they are.</summary>
    private const int TextureWidth = 128;

    private static readonly Lazy<Palette> Loaded = new(LoadShared);

    private readonly Dictionary<string, int> _places = [];
    private Material? _material;
    private Material? _crowdMaterial;

    private Palette(IReadOnlyDictionary<string, string> colours)
    {
        if (colours.Count > TextureWidth / 2)
            throw new FormatException($"A palette has room for {TextureWidth / 2} colours, not for {colours.Count}.");
        Texture = new(TextureWidth, 1) { Name = "Palette", Filter = TextureFilter.Point };
        foreach (var (name, hex) in colours)
        {
            var colour = Colour.FromHex(hex);
            var texel = _places.Count * 2;
            _places.Add(name, texel);
            Write(texel, colour);
            Write(texel + 1, colour * 1.28f + new float4(0.012f));
        }
    }

    /// <summary>The palette of the game's models.</summary>
    public static Palette Shared => Loaded.Value;

    /// <summary>The names of the colours in their order, which is what models depend on.</summary>
    internal string Recipe => string.Join(' ', _places.Keys);

    public Texture2D Texture { get; }

    /// <summary>The one material of all models that take their colours from here.</summary>
    public Material Material => _material ??= new(Shader.Get("Lit")) { Name = "Palette", MainTexture = Texture };

    /// <summary>The one material of all baked models, which shaders know by its keyword.</summary>
    public Material CrowdMaterial
    {
        get
        {
            if (_crowdMaterial == null)
            {
                _crowdMaterial = new(Material) { Name = "Crowd" };
                _crowdMaterial.SetKeyword("SKINNING_ANIMATION", true);
            }
            return _crowdMaterial;
        }
    }

    /// <summary>Reads an object of names and "#RRGGBB".</summary>
    public static Palette Parse(string json) => new(JsonSerializer.Deserialize<Dictionary<string, string>>(json)!);

    private static Palette LoadShared()
    {
        using var reader = new StreamReader(typeof(Palette).Assembly.GetManifestResourceStream("models/palette.json")!);
        return Parse(reader.ReadToEnd());
    }

    /// <summary>The colour of this name in linear light.</summary>
    public float4 this[string colour] => this[Find(colour, isEdge: false)];

    /// <summary>The colour that a model finds at this place of the texture.</summary>
    public float4 this[float2 uv]
    {
        get
        {
            var texel = Texture.Pixels.Slice((int)(uv.X * TextureWidth) * 4, 3);
            return Colour.FromBytes(texel[0], texel[1], texel[2]);
        }
    }

    /// <summary>Where models find the colour in the texture.</summary>
    internal float2 Find(string colour, bool isEdge)
    {
        if (!_places.TryGetValue(colour, out var texel))
            throw new FormatException($"models/palette.json has no colour {colour}{Spelling.Suggest(colour, _places.Keys)}");
        return new((texel + (isEdge ? 1.5f : 0.5f)) / TextureWidth, 0.5f);
    }

    /// <summary>Where a colour in linear light lies; null where no colour of the palette looks like it.</summary>
    internal float2? Find(float4 light)
    {
        var shown = Colour.ToScreen(light) * 255;
        for (var texel = 0; texel < _places.Count * 2; texel++)
        {
            var known = Texture.Pixels.Slice(texel * 4, 3);
            if (MathF.Abs(known[0] - shown.X) <= 2 && MathF.Abs(known[1] - shown.Y) <= 2 && MathF.Abs(known[2] - shown.Z) <= 2)
                return new((texel + 0.5f) / TextureWidth, 0.5f);
        }
        return null;
    }

    private void Write(int texel, float4 light)
    {
        var shown = Colour.ToScreen(float4.Min(light, float4.One)) * 255;
        Texture.SetPixels(texel, 0, 1, 1, [(byte)MathF.Round(shown.X), (byte)MathF.Round(shown.Y), (byte)MathF.Round(shown.Z), 255]);
    }
}
