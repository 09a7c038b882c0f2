using System.Numerics;
using Engine.Maths;
using Engine.Objects;
using Engine.Text;
using SkiaSharp;

namespace Engine.Drawing;

/// <summary>
/// A text that stands in the world, on a model say. It faces -z, round the place of its object. Its own material can have any shader that
/// mixes by opacity; the text is the main texture.
/// </summary>
public sealed class TextMesh : Renderer
{
    /// <summary>The size in which letters are painted, in pixels.</summary>
    private const float PixelSize = 64;

    /// <summary>A character stands in the middle of its line with the baseline this part of the size below.</summary>
    private const float BaselineBelowMiddle = 0.38f;

    /// <summary>The distance between two lines, as a part of the size.</summary>
    private const float LineHeight = 1.25f;

    private static readonly TextLayout Layout = new();

    /// <summary>Is of the kind of all texts and pictures, for which it stands until there is one.</summary>
    private static readonly Texture2D Blank = new(2, 2) { HasSmallerCopies = true };

    [NonSerialized] private readonly Mesh _mesh = new() { Name = "Text" };
    [NonSerialized] private Texture2D? _picture;
    private string _text = "";
    private float _size = 1;

    public string Text
    {
        get => _text;
        set
        {
            if (value == _text)
                return;
            _text = value;
            Forget();
        }
    }

    /// <summary>The height of a character, in units of the object.</summary>
    public float Size
    {
        get => _size;
        set
        {
            _size = value;
            Forget();
        }
    }

    protected override void OnEnabled()
    {
        SharedMaterial ??= NewInk();
        base.OnEnabled();
    }

    internal override Mesh? Show(Camera? camera, out float4x4 place)
    {
        place = Transform.LocalToWorld;
        if (string.IsNullOrWhiteSpace(_text))
            return null;
        if (_picture is null)
            Paint();
        // Somebody may have given the text a new material since.
        if (SharedMaterial!.MainTexture != _picture)
            Materials[0].MainTexture = _picture;
        return _mesh;
    }

    private void Forget()
    {
        Lifetime.Destroy(_picture);
        _picture = null;
    }

    private void Paint()
    {
        Layout.Arrange(_text, new(PixelSize, PixelSize * LineHeight, Bold: true));
        var (width, height) = ((int)MathF.Ceiling(Layout.Width) + 2, (int)MathF.Ceiling(Layout.Height));
        // Drivers compile programs anew for pictures whose sizes aren't powers of two, and their smaller copies are less exact.
        var room = new int2((int)BitOperations.RoundUpToPowerOf2((uint)width), (int)BitOperations.RoundUpToPowerOf2((uint)height));
        using var bitmap = new SKBitmap(room.x, room.y, SKColorType.Rgba8888, SKAlphaType.Premul);
        using (var canvas = new SKCanvas(bitmap))
            Write(canvas, width);

        _picture = new(room.x, room.y) { Name = "Text", HasSmallerCopies = true };
        _picture.SetPixels(bitmap);

        var half = new float2(width, height) * (_size / PixelSize / 2);
        _mesh.Positions = [new(-half, 0), new(-half.X, half.Y, 0), new(half, 0), new(half.X, -half.Y, 0)];
        // The text begins in the upper left corner.
        var (right, bottom) = ((float)width / room.x, 1 - (float)height / room.y);
        _mesh.Uv = [new(0, bottom), new(0, 1), new(right, 1), new(right, bottom)];
        _mesh.SetIndices([0, 1, 2, 2, 3, 0]);
    }

    private static void Write(SKCanvas canvas, int width)
    {
        using var font = new SKFont { Size = PixelSize, Subpixel = true, Hinting = SKFontHinting.None };
        using var paint = new SKPaint { Color = SKColors.White, IsAntialias = true };
        foreach (var line in Layout.Lines)
        {
            var start = new float2((width - line.Width) / 2, line.Top + line.Height / 2 + PixelSize * BaselineBelowMiddle);
            foreach (var glyph in Layout.Glyphs.Slice(line.First, line.Count))
            {
                if (glyph.IsBreak)
                    continue;
                font.Typeface = Typefaces.Face(glyph.Face);
                canvas.DrawText(glyph.Rune.ToString(), start.X + glyph.X, start.Y, SKTextAlign.Left, font, paint);
            }
        }
    }

    /// <summary>Lets drivers finish what pictures and texts need that will come into the world later.</summary>
    public static void WarmUp() => NewInk();

    /// <summary>Makes a material for pictures and texts that stand in the world.</summary>
    internal static Material NewInk()
    {
        var ink = new Material(Shader.Get("Unlit")) { RenderQueue = 3000 };
        ink.SetInt(ShaderProperty.Id("_SrcFactor"), (int)BlendFactor.SourceAlpha);
        ink.SetInt(ShaderProperty.Id("_DstFactor"), (int)BlendFactor.OneMinusSourceAlpha);
        ink.SetInt(ShaderProperty.Id("_ZWrite"), 0);
        ink.MainTexture = Blank;
        ink.WarmUp(ShaderUse.Single);
        return ink;
    }

    protected internal override void OnDestroyed()
    {
        Lifetime.Destroy(_picture);
        Lifetime.Destroy(_mesh);
    }
}
