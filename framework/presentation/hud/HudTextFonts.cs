using System.Runtime.InteropServices;
using Engine.Content;
using Engine.Drawing;
using Engine.Objects;
using Framework.Base;

namespace Framework.Presentation;

/// <summary>A letter of a font, with its rectangle in texels of the main texture: left edge, lower edge, width and height.</summary>
[Authored]
public class HudTextCharacter
{
    public char Key;
    public float4 Rect;
}

/// <summary>A font, whose letters form a range in the list of all characters.</summary>
[Authored]
public class FontData
{
    public const int Codes = 128;

    public string Name = "";
    public int Offset;
    public int Count;

    /// <summary>The index of each letter in the list of all characters, or -1.</summary>
    [NonSerialized] public readonly short[] CharIndices = new short[Codes];
}

/// <summary>An animation of a text. It has one row in the texture for movement and size, and another for opacity.</summary>
[Authored]
public class AnimationData
{
    public string Name = "";

    /// <summary>The index of the first row.</summary>
    public int Index;

    /// <summary>The duration in seconds.</summary>
    public float Duration;
}

/// <summary>The fonts of the numbers that float up, and their animations.</summary>
public class HudTextFonts : IdentityData, IInitializable, IDestroyable
{
    /// <summary>The most letters in a text.</summary>
    public const int Letters = 16;

    /// <summary>The render queue behind that of the bars, so that numbers cover them.</summary>
    private const int Queue = 3001;

    private Texture2D? _uvTexture;

    public string Name = "";
    public Texture2D? MainTexture;
    public Texture2D? AnimaTexture;
    public HudTextCharacter[] Characters = [];
    public FontData[] Fonts = [];
    public AnimationData[] Animations = [];
    public Shader? FontShader;

    /// <summary>The scale and the offset that convert colours of the animation texture to a movement in units, and to a size.</summary>
    public float4 OffsetAnimaTS, ScaleAnimaTS;

    /// <summary>The number of the animation's texels for each second.</summary>
    public float FrameRate = 60;

    public Mesh? sharedMesh { get; private set; }
    public Material? material { get; private set; }

    public void Initialize()
    {
        if (sharedMesh != null)
            return;
        _uvTexture = new(FontData.Codes, Math.Max(Fonts.Length, 1), TextureFormat.RgbaHalf)
        {
            Name = "Letters",
            Filter = TextureFilter.Point,
        };
        FillAll();
        material = new(FontShader!) { Name = Name, RenderQueue = Queue, MainTexture = MainTexture };
        material.SetTexture(ShaderProperty.Id("_UVTex"), _uvTexture);
        material.SetTexture(ShaderProperty.Id("_AnimaTex"), AnimaTexture);
        material.SetVector(ShaderProperty.Id("_Offset_Anima_TS"), OffsetAnimaTS);
        material.SetVector(ShaderProperty.Id("_Scale_Anima_TS"), ScaleAnimaTS);
        material.SetFloat(ShaderProperty.Id("_FrameRate"), FrameRate);
        material.WarmUp(ShaderUse.Instanced);
        sharedMesh = new() { Name = Name, Positions = [.. Enumerable.Range(0, Letters).SelectMany(MakeSquare)] };
    }

    public void Destroy()
    {
        Lifetime.Destroy(sharedMesh);
        Lifetime.Destroy(material);
        Lifetime.Destroy(_uvTexture);
        sharedMesh = null;
    }

    /// <summary>The index of a font by its name, or of the first font if there is none.</summary>
    public int GetFontIndex(string name)
    {
        var index = Array.FindIndex(Fonts, font => font.Name == name);
        if (index < 0)
            Log.Error("Can't find font by " + name);
        return Math.Max(index, 0);
    }

    /// <summary>An animation by its name, or the first one if there is none.</summary>
    public AnimationData GetAnimation(string name)
    {
        if (Array.Find(Animations, animation => animation.Name == name) is { } found)
            return found;
        Log.Error("Can't find animation by " + name);
        return Animations[0];
    }

    /// <summary>The character for a letter, or null if the font lacks it.</summary>
    public HudTextCharacter? GetCharacter(int font, char letter) =>
        letter < FontData.Codes && Fonts[font].CharIndices[letter] is var index and >= 0 ? Characters[index] : null;

    /// <summary>Exchanges the letters, to which the ranges of the fonts refer.</summary>
    public void SetCharacters(List<HudTextCharacter> characters)
    {
        Characters = [.. characters];
        if (sharedMesh != null)
            FillAll();
    }

    /// <summary>The two triangles of a letter. z is the index of the letter, for the shader.</summary>
    private static IEnumerable<float3> MakeSquare(int k) =>
        [new(k, 0, k), new(k + 1, 0, k), new(k + 1, 1, k), new(k + 1, 1, k), new(k, 1, k), new(k, 0, k)];

    private void FillAll()
    {
        for (var i = 0; i < Fonts.Length; i++)
            Fill(Fonts[i], i);
    }

    private void Fill(FontData font, int row)
    {
        Span<Half> rects = stackalloc Half[FontData.Codes * 4];
        for (var code = 0; code < FontData.Codes; code++)
        {
            var index = Array.FindIndex(Characters, font.Offset, font.Count, letter => letter.Key == code);
            font.CharIndices[code] = (short)index;
            if (index < 0)
                continue;
            for (var i = 0; i < 4; i++)
                rects[code * 4 + i] = (Half)Characters[index].Rect[i];
        }
        _uvTexture!.SetPixels(0, row, FontData.Codes, 1, MemoryMarshal.AsBytes(rects));
    }
}

public class HudTextAsset : ConfigAsset<HudTextFonts>;

public class HudTextAssetReference(string guid = "") : ConfigAssetReference<HudTextAsset>(guid);
