using System.Runtime.InteropServices;
using Engine.Content;
using Engine.Drawing;
using Engine.Objects;
using Framework.Base;

namespace Framework.Presentation;

/// <summary>A letter of a font, and where its picture is: left and lower edge, width and height in texels of the main texture.</summary>
[Authored]
public class HudTextCharacter
{
    public char Key;
    public float4 Rect;
}

/// <summary>The letters of one font are a run of all characters.</summary>
[Authored]
public class FontData
{
    public const int Codes = 128;

    public string Name = "";
    public int Offset;
    public int Count;

    /// <summary>The places of the letters among all characters; -1 for those that the font lacks.</summary>
    [NonSerialized] public readonly short[] CharIndices = new short[Codes];
}

/// <summary>How a text moves: a row of the texture for its way and its size, and the next one for its opacity.</summary>
[Authored]
public class AnimationData
{
    public string Name = "";

    /// <summary>The first of its rows.</summary>
    public int Index;

    /// <summary>In seconds.</summary>
    public float Duration;
}

/// <summary>The letters of the numbers that float up, and how they move.</summary>
public class HudTextFonts : IdentityData, IInitializable, IDestroyable
{
    /// <summary>The most letters of a text.</summary>
    public const int Letters = 16;

    /// <summary>Behind the bars, which the numbers cover.</summary>
    private const int Queue = 3001;

    private Texture2D? _uvTexture;

    public string Name = "";
    public Texture2D? MainTexture;
    public Texture2D? AnimaTexture;
    public HudTextCharacter[] Characters = [];
    public FontData[] Fonts = [];
    public AnimationData[] Animations = [];
    public Shader? FontShader;

    /// <summary>Scale and offset that turn the colours of the animations into a way in units, and into a size.</summary>
    public float4 OffsetAnimaTS, ScaleAnimaTS;

    /// <summary>Texels of the animations for each second.</summary>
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
        for (var i = 0; i < Fonts.Length; i++)
            Fill(Fonts[i], i);
        material = new(FontShader!) { Name = Name, RenderQueue = Queue, MainTexture = MainTexture };
        material.SetTexture(ShaderProperty.Id("_UVTex"), _uvTexture);
        material.SetTexture(ShaderProperty.Id("_AnimaTex"), AnimaTexture);
        material.SetVector(ShaderProperty.Id("_Offset_Anima_TS"), OffsetAnimaTS);
        material.SetVector(ShaderProperty.Id("_Scale_Anima_TS"), ScaleAnimaTS);
        material.SetFloat(ShaderProperty.Id("_FrameRate"), FrameRate);
        sharedMesh = new() { Name = Name, Positions = [.. Enumerable.Range(0, Letters).SelectMany(MakeSquare)] };
    }

    public void Destroy()
    {
        Lifetime.Destroy(sharedMesh);
        Lifetime.Destroy(material);
        Lifetime.Destroy(_uvTexture);
        sharedMesh = null;
    }

    /// <summary>The first font where there is none of this name.</summary>
    public int GetFontIndex(string name)
    {
        var index = Array.FindIndex(Fonts, font => font.Name == name);
        if (index < 0)
            Log.Error("Can't find font by " + name);
        return Math.Max(index, 0);
    }

    /// <summary>The first animation where there is none of this name.</summary>
    public AnimationData GetAnimation(string name)
    {
        if (Array.Find(Animations, animation => animation.Name == name) is { } found)
            return found;
        Log.Error("Can't find animation by " + name);
        return Animations[0];
    }

    /// <summary>Null for a letter that the font lacks.</summary>
    public HudTextCharacter? GetCharacter(int font, char letter) =>
        letter < FontData.Codes && Fonts[font].CharIndices[letter] is var index and >= 0 ? Characters[index] : null;

    /// <summary>Two triangles. z is the letter's number, by which the shader finds out which one it is.</summary>
    private static IEnumerable<float3> MakeSquare(int k) =>
        [new(k, 0, k), new(k + 1, 0, k), new(k + 1, 1, k), new(k + 1, 1, k), new(k, 1, k), new(k, 0, k)];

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
