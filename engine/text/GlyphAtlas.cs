using Engine.Drawing;
using Engine.Objects;
using SkiaSharp;

namespace Engine.Text;

/// <summary>Where a shape lies in the atlas, in texels, and how far its lower left corner is from the point that it hangs on.</summary>
public readonly record struct AtlasCell(int X, int Y, int Width, int Height, int Left, int Bottom);

/// <summary>
/// What the atlas draws for a key: a filled path, perhaps stroked and soft, and perhaps with a part cut out. y points down. The tone is a
/// table that makes its edges heavier or lighter.
/// </summary>
internal readonly record struct AtlasOutline(SKPath Path, float Stroke = 0,
    float Blur = 0, SKPath? Without = null, byte[]? Tone = null) : IDisposable
{
    public void Dispose()
    {
        Path.Dispose();
        Without?.Dispose();
    }
}

/// <summary>A family of shapes, told apart by numbers. Sizes are pixels.</summary>
internal abstract class AtlasShape
{
    public abstract AtlasOutline Trace(in AtlasKey key);
}

internal readonly record struct AtlasKey(AtlasShape Shape, int Id, float A = 0, float B = 0, float C = 0, float D = 0);

/// <summary>
/// One texture with the coverage of everything that the interface draws in plain colours: letters, icons and the parts of boxes, each
/// made when it is first asked for, at exactly the size in pixels at which it is shown. Thus a whole screen draws from one texture.
/// </summary>
public sealed class GlyphAtlas
{
    private const int FirstSize = 2048;
    private const int LargestSize = 8192;

    /// <summary>The gap in texels between two shapes, so that smooth sampling never reaches a neighbour.</summary>
    private const int Gap = 1;

    /// <summary>A shape goes on a shelf that is higher than it by no more than this part.</summary>
    private const float ShelfSlack = 1.25f;

    /// <summary>
    /// How many pixels of new shapes a frame may draw, about 10 ms of work. What is missing then comes in the next ones. Counted work, not
    /// measured time, makes every machine show the same in the same frame.
    /// </summary>
    private const int WorkForFrame = 700_000;

    /// <summary>The work that even the smallest shape counts for, in pixels.</summary>
    private const int WorkForShape = 1000;

    public static GlyphAtlas Shared { get; } = new();

    private readonly Dictionary<AtlasKey, AtlasCell> _cells = [];
    private readonly List<Shelf> _shelves = [];
    private readonly SKPaint _paint = new() { IsAntialias = true, Color = SKColors.White, StrokeJoin = SKStrokeJoin.Round };
    private SKBitmap _sheet = new(new SKImageInfo(256, 256, SKColorType.Alpha8));
    private byte[] _rows = [];
    private int _spent;
    private bool _isFull;

    /// <summary>Whether something of this frame is missing, and whether there was a frame without that since the last clearance.</summary>
    private bool _lacksSome, _hasHeldAll;

    private record struct Shelf(int Y, int Height, int Used);

    public Texture2D Texture { get; private set; } = NewTexture(FirstSize);

    /// <summary>Grows when all cells have been thrown out, so that what was built from them must be built again.</summary>
    public int Generation { get; private set; }

    private static Texture2D NewTexture(int size) => new(size, size, TextureFormat.R8) { Name = "Glyphs" };

    /// <summary>Whether the frame has time left for shapes that can wait because others stand in for them.</summary>
    internal bool HasTime => _spent < WorkForFrame / 2;

    internal void BeginFrame()
    {
        _hasHeldAll |= !_lacksSome;
        _lacksSome = false;
        _spent = 0;
    }

    /// <summary>
    /// After a frame's shapes have been asked for: whether they didn't fit, and must be asked for again now that there is room.
    /// </summary>
    internal bool MakeRoom()
    {
        if (!_isFull)
            return false;
        // Old sizes and letters may have filled it. Where it never held all that one frame shows, it is too small.
        if (!_hasHeldAll && Texture.Width < LargestSize)
        {
            var old = Texture;
            Texture = NewTexture(old.Width * 2);
            Lifetime.DestroyNow(old);
        }
        _hasHeldAll = false;
        _cells.Clear();
        _shelves.Clear();
        _isFull = false;
        Generation++;
        return true;
    }

    /// <summary>False while there is no time or no room for it in this frame. An empty shape has no size.</summary>
    internal bool TryGet(in AtlasKey key, out AtlasCell cell)
    {
        if (_cells.TryGetValue(key, out cell))
            return true;
        if (_isFull || _spent > WorkForFrame || !TryDraw(key, out cell))
        {
            _lacksSome = true;
            return false;
        }
        _spent += cell.Width * cell.Height + WorkForShape;
        _cells.Add(key, cell);
        return true;
    }

    private bool TryDraw(in AtlasKey key, out AtlasCell cell)
    {
        using var outline = key.Shape.Trace(key);
        cell = default;
        var area = outline.Path.Bounds;
        if (area.IsEmpty)
            return true;
        // A blur reaches three times its deviation.
        area.Inflate(outline.Stroke / 2 + outline.Blur * 3, outline.Stroke / 2 + outline.Blur * 3);
        var (left, top) = ((int)MathF.Floor(area.Left), (int)MathF.Floor(area.Top));
        var (width, height) = ((int)MathF.Ceiling(area.Right) - left, (int)MathF.Ceiling(area.Bottom) - top);
        if (!TryPlace(width + Gap * 2, height + Gap * 2, out var x, out var y))
        {
            _isFull = true;
            return false;
        }
        Draw(outline, left, top, width, height);
        Texture.SetPixels(x, y, width + Gap * 2, height + Gap * 2, CopyRows(width + Gap * 2, height + Gap * 2, outline.Tone));
        cell = new(x + Gap, y + Gap, width, height, left, -(top + height));
        return true;
    }

    private bool TryPlace(int width, int height, out int x, out int y)
    {
        x = 0;
        y = 0;
        var best = -1;
        for (var i = 0; i < _shelves.Count; i++)
        {
            var shelf = _shelves[i];
            if (shelf.Height >= height && shelf.Height <= height * ShelfSlack && shelf.Used + width <= Texture.Width
                && (best < 0 || shelf.Height < _shelves[best].Height))
                best = i;
        }
        if (best < 0)
        {
            var floor = _shelves.Count == 0 ? 0 : _shelves[^1].Y + _shelves[^1].Height;
            if (floor + height > Texture.Height || width > Texture.Width)
                return false;
            best = _shelves.Count;
            _shelves.Add(new(floor, height, 0));
        }
        x = _shelves[best].Used;
        y = _shelves[best].Y;
        _shelves[best] = _shelves[best] with { Used = x + width };
        return true;
    }

    private void Draw(in AtlasOutline outline, int left, int top, int width, int height)
    {
        if (_sheet.Width < width + Gap * 2 || _sheet.Height < height + Gap * 2)
        {
            using var old = _sheet;
            _sheet = new(
                new SKImageInfo(Math.Max(old.Width, width + Gap * 2), Math.Max(old.Height, height + Gap * 2), SKColorType.Alpha8));
        }
        using var canvas = new SKCanvas(_sheet);
        // One large shape leaves a large sheet, which would take longer to clear than most letters to draw.
        canvas.ClipRect(new(0, 0, width + Gap * 2, height + Gap * 2));
        canvas.Clear();
        canvas.Translate(Gap - left, Gap - top);
        if (outline.Without is not null)
            canvas.ClipPath(outline.Without, SKClipOperation.Difference, antialias: true);
        _paint.Style = outline.Stroke > 0 ? SKPaintStyle.StrokeAndFill : SKPaintStyle.Fill;
        _paint.StrokeWidth = outline.Stroke;
        using var blur = outline.Blur > 0 ? SKMaskFilter.CreateBlur(SKBlurStyle.Normal, outline.Blur) : null;
        _paint.MaskFilter = blur;
        canvas.DrawPath(outline.Path, _paint);
        _paint.MaskFilter = null;
    }

    /// <summary>The drawn part with its rows from the lowest up.</summary>
    private ReadOnlySpan<byte> CopyRows(int width, int height, byte[]? tone)
    {
        if (_rows.Length < width * height)
            _rows = new byte[width * height];
        var drawn = _sheet.GetPixelSpan();
        for (var row = 0; row < height; row++)
            drawn.Slice((height - 1 - row) * _sheet.RowBytes, width).CopyTo(_rows.AsSpan(row * width));
        for (var i = 0; tone != null && i < width * height; i++)
            _rows[i] = tone[_rows[i]];
        return _rows.AsSpan(0, width * height);
    }
}
