using Engine.Drawing;
using Engine.Objects;
using Engine.Text;

namespace Engine.Canvas;

/// <summary>Where a text stands in its area.</summary>
public enum TextAnchor
{
    UpperLeft, UpperCenter, UpperRight,
    MiddleLeft, MiddleCenter, MiddleRight,
    LowerLeft, LowerCenter, LowerRight,
}

/// <summary>Shows a text, plain or with tags (see <see cref="TextLayout"/>).</summary>
public sealed class Label : Graphic, ILayoutElement
{
    /// <summary>How far the baseline lies below the middle of a line, in font sizes. So Chinese characters stand in the middle.</summary>
    private const float BaselineBelowMiddle = 0.38f;

    private const float CaretWidth = 2;

    /// <summary>The height, as a part of the font size.</summary>
    private const float CaretHeight = 4 / 3f;

    private static readonly float4 EdgeColour = Drawing.Colour.FromHex("#0B1218CC");

    private string _text = "";
    private TextStyle _font = new(24, 36);
    private TextAnchor _anchor = TextAnchor.MiddleLeft;
    private int _mostLines = 1;
    private bool _isRich = true, _hasSoftEdge;
    private IReadOnlyList<Sprite> _sprites = [];
    private TextLayout? _layout;

    /// <summary>The width that the text is laid out for; below 0 it has to be laid out first.</summary>
    [NonSerialized]
    private float _laidOutWidth = -1;

    public string Text
    {
        get => _text;
        set => Change(ref _text, value ?? "");
    }

    /// <summary>Size, height of the lines, and weight.</summary>
    public TextStyle Font { get => _font; set => Change(ref _font, value); }

    public TextAnchor Anchor { get => _anchor; set => Change(ref _anchor, value); }

    /// <summary>A longer text ends in "…"; 0 shows all lines. In an area without a width, lines are as long as they like.</summary>
    public int MostLines { get => _mostLines; set => Change(ref _mostLines, value); }

    public bool IsRich { get => _isRich; set => Change(ref _isRich, value); }

    /// <summary>A dark edge that keeps the text readable straight on a scene.</summary>
    public bool HasSoftEdge { get => _hasSoftEdge; set => Change(ref _hasSoftEdge, value); }

    /// <summary>The pictures that the text calls by their numbers.</summary>
    public IReadOnlyList<Sprite> Sprites { get => _sprites; set => Change(ref _sprites, value); }

    /// <summary>Whether the area has no room for the whole text.</summary>
    public bool IsCut => Layout.IsCut || _mostLines == 0 && Layout.Height > RectTransform.Rect.Height + 1;

    public float minWidth => -1;
    public float preferredWidth { get; private set; } = -1;
    public float flexibleWidth => -1;
    public float minHeight => -1;
    public float preferredHeight { get; private set; } = -1;
    public float flexibleHeight => -1;
    public int layoutPriority => 0;

    /// <summary>The text as it is broken into lines for the area that it has now.</summary>
    internal TextLayout Layout => LayOut(RectTransform.Rect.Width);

    public void CalculateLayoutInputHorizontal()
    {
        if (preferredWidth < 0)
            preferredWidth = LayOut(0).Width;
    }

    public void CalculateLayoutInputVertical() => preferredHeight = Layout.Height;

    /// <summary>The lower left corner of a line's first letter, from the upper left corner of the area; in units, y down.</summary>
    internal float2 LineStart(in TextLine line, float2 area)
    {
        var free = new float2(area.X - line.Width, area.Y - _layout!.Height);
        var part = new float2((int)_anchor % 3, (int)_anchor / 3) * 0.5f;
        return new(free.X * part.X, free.Y * part.Y + line.Top + line.Height / 2 + line.Size * BaselineBelowMiddle);
    }

    /// <summary>Where a caret stands before this place of the text.</summary>
    internal Rect CaretAt(int index)
    {
        var (number, x) = Layout.CaretAt(index);
        var line = Layout.Lines[number];
        var area = RectTransform.Rect;
        var start = LineStart(line, area.Size);
        var height = line.Size * CaretHeight;
        var middle = area.Y + area.Height - start.Y + line.Size * BaselineBelowMiddle;
        return new(area.X + start.X + x, middle - height / 2, CaretWidth, height);
    }

    /// <summary>The place in the text that is nearest to a point of the label's own space.</summary>
    internal int IndexAt(float2 point)
    {
        var area = RectTransform.Rect;
        var lines = Layout.Lines;
        var number = 0;
        while (number < lines.Length - 1 && area.Y + area.Height - point.Y > BottomOf(lines[number], area.Size))
            number++;
        return Layout.IndexAt(number, point.X - area.X - LineStart(lines[number], area.Size).X);
    }

    private float BottomOf(in TextLine line, float2 area) => LineStart(line, area).Y - line.Size * BaselineBelowMiddle + line.Height / 2;

    protected override void Fill(CanvasMesh mesh)
    {
        var layout = Layout;
        var isComplete = true;
        if (_hasSoftEdge)
            isComplete &= AddLetters(mesh, layout, GlyphShape.Soft);
        isComplete &= AddLetters(mesh, layout, GlyphShape.Sharp);
        if (!isComplete)
            SetVerticesDirty();
    }

    private TextLayout LayOut(float width)
    {
        if (_layout == null)
        {
            _layout = new();
            _layout.SpriteWidth = WidthOfSprite;
        }
        if (width == _laidOutWidth)
            return _layout;
        _layout.Arrange(_text, _font, width, _mostLines, _isRich);
        _laidOutWidth = width;
        return _layout;
    }

    private bool AddLetters(CanvasMesh mesh, TextLayout layout, GlyphShape shape)
    {
        var brush = new AtlasBrush(mesh, PixelAdjustedRect, PixelsPerUnit);
        var scale = PixelsPerUnit;
        var isComplete = true;
        var (toned, tone) = (new float4(float.NaN), 0);
        foreach (var line in layout.Lines)
        {
            var start = LineStart(line, PixelAdjustedRect.Size);
            var x = MathF.Round(start.X * scale);
            var baseline = brush.Height - MathF.Round(start.Y * scale);
            if (shape == GlyphShape.Soft)
                baseline -= MathF.Round(scale);
            foreach (var glyph in layout.Glyphs.Slice(line.First, line.Count))
            {
                if (glyph.IsBreak)
                    continue;
                if (glyph.Sprite >= 0)
                {
                    if (shape == GlyphShape.Sharp)
                        isComplete &= AddSprite(mesh, glyph, x / scale + glyph.X, baseline / scale);
                    continue;
                }
                // Chinese letters stand on whole pixels, where all of one kind look the same.
                var phases = glyph.IsWide ? 1 : GlyphShape.Phases;
                var (place, phase) = Math.DivRem((int)MathF.Round((x + glyph.X * scale) * phases), phases);
                var colour = shape == GlyphShape.Soft ? EdgeColour with { W = EdgeColour.W * Colour.W } : ColourOf(glyph);
                if (colour != toned)
                {
                    toned = colour;
                    tone = GlyphShape.ToneOf(colour);
                }
                isComplete &= GlyphAtlas.Shared.TryGet(shape.Key(glyph.Face, glyph.Glyph, glyph.Size * scale, phase, scale, tone),
                    out var cell);
                brush.Add(cell, place + cell.Left, baseline + cell.Bottom, colour);
            }
        }
        return isComplete;
    }

    private float4 ColourOf(in TextGlyph glyph)
    {
        if (glyph.Colour == 0)
            return Colour;
        var bytes = glyph.Colour;
        var own = Drawing.Colour.FromBytes((byte)(bytes >> 24), (byte)(bytes >> 16), (byte)(bytes >> 8), (byte)bytes);
        return own with { W = own.W * Colour.W };
    }

    private float WidthOfSprite(int number) => number < _sprites.Count ? _sprites[number].Rect.Width / _sprites[number].Rect.Height : 0;

    private bool AddSprite(CanvasMesh mesh, in TextGlyph glyph, float x, float baseline)
    {
        if (glyph.Sprite >= _sprites.Count)
            return true;
        var bottom = baseline + (BaselineBelowMiddle - 0.5f) * glyph.Size;
        var area = new Rect(PixelAdjustedRect.X + x, PixelAdjustedRect.Y + bottom, glyph.Advance, glyph.Size);
        return Image.Add(mesh, _sprites[glyph.Sprite], area, PixelsPerUnit, Colour);
    }

    private void Change<T>(ref T field, T value)
    {
        if (EqualityComparer<T>.Default.Equals(field, value))
            return;
        field = value;
        _laidOutWidth = preferredWidth = -1;
        SetVerticesDirty();
        LayoutPass.Mark(RectTransform);
    }
}
