using Engine.Maths;
using SkiaSharp;

namespace Engine.Drawing;

/// <summary>
/// A texture with pixels from content or code. Parts of it can be rewritten at any time; only what changed is sent to the device.
/// </summary>
public sealed class Texture2D : Texture
{
    private byte[] _pixels;

    public Texture2D(int width, int height, TextureFormat format = TextureFormat.Rgba8) : base(width, height, format)
    {
        _pixels = new byte[width * height * BytesPerPixel(format)];
        Changed = (default, new(width, height));
    }

    /// <summary>Another texture with the pixels of one that is only drawn.</summary>
    internal Texture2D(Texture2D drawn) : base(drawn.Width, drawn.Height, drawn.Format)
    {
        _pixels = drawn._pixels;
        Copies = drawn.Copies;
        Changed = drawn.Changed;
        HasSmallerCopies = drawn.HasSmallerCopies;
        IsOnlyDrawn = true;
    }

    /// <summary>Whether the device keeps smaller copies too, with which it stays smooth wherever it is seen smaller than it is.</summary>
    public bool HasSmallerCopies { get; init; }

    /// <summary>Whether the pixels are forgotten as soon as the device has them, because nobody will read or change them.</summary>
    internal bool IsOnlyDrawn { get; init; }

    /// <summary>The pixels of all rows, from the lowest up and without gaps.</summary>
    public ReadOnlySpan<byte> Pixels => _pixels;

    /// <summary>The smaller copies, if they were made ahead: a frame has no time for those of several large pictures.</summary>
    internal byte[][]? Copies { get; private set; }

    /// <summary>The area that has changed since the device took its copy.</summary>
    internal (int2 From, int2 To) Changed { get; private set; }

    /// <summary>Replaces a part with rows that stand in the span from the lowest up.</summary>
    public void SetPixels(int x, int y, int width, int height, ReadOnlySpan<byte> rows)
    {
        if (x < 0 || y < 0 || width < 0 || height < 0 || x + width > Width || y + height > Height)
            throw new ArgumentOutOfRangeException(nameof(width),
                $"{width} x {height} pixels at {x}, {y} don't lie inside {Width} x {Height}.");
        var size = BytesPerPixel(Format);
        if (rows.Length != width * height * size)
            throw new ArgumentException($"{width} x {height} pixels take {width * height * size} bytes, not {rows.Length}.", nameof(rows));
        if (rows.IsEmpty)
            return;
        Copies = null;
        for (var row = 0; row < height; row++)
            rows.Slice(row * width * size, width * size).CopyTo(_pixels.AsSpan(((y + row) * Width + x) * size));
        var (from, to) = Changed;
        Changed = from == to
            ? (new(x, y), new(x + width, y + height))
            : (new(Math.Min(from.x, x), Math.Min(from.y, y)), new(Math.Max(to.x, x + width), Math.Max(to.y, y + height)));
    }

    public void SetPixels(ReadOnlySpan<byte> rows) => SetPixels(0, 0, Width, Height, rows);

    /// <summary>Replaces all pixels with those of a picture of the same size, whose rows begin at the top.</summary>
    internal void SetPixels(SKBitmap picture)
    {
        for (var y = 0; y < Height; y++)
            SetPixels(0, Height - 1 - y, Width, 1, picture.GetPixelSpan().Slice(y * picture.RowBytes, Width * BytesPerPixel(Format)));
    }

    /// <summary>Replaces all pixels with those of a file of the same size, without another copy of them. False if it is damaged.</summary>
    internal unsafe bool Decode(SKCodec picture)
    {
        fixed (byte* place = _pixels)
        {
            if (picture.GetPixels(new(Width, Height, SKColorType.Rgba8888, SKAlphaType.Premul), (nint)place) != SKCodecResult.Success)
                return false;
        }
        // Files begin with the uppermost row.
        var size = Width * BytesPerPixel(Format);
        var kept = new byte[size];
        for (var y = 0; y < Height / 2; y++)
        {
            var low = _pixels.AsSpan(y * size, size);
            var high = _pixels.AsSpan((Height - 1 - y) * size, size);
            low.CopyTo(kept);
            high.CopyTo(low);
            kept.CopyTo(high);
        }
        return true;
    }

    /// <summary>Makes the smaller copies ahead, on any thread.</summary>
    internal void MakeCopies()
    {
        if (SmallerCopies.Serve(this))
            Copies = SmallerCopies.Make(this);
    }

    internal void MarkSeen()
    {
        Changed = default;
        Copies = null;
        if (IsOnlyDrawn)
            _pixels = [];
    }
}
