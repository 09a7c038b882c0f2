/*
 * Holds an image in memory, moves it to and from PNG files, and compares it with a stored one.
 * Rows run upwards in memory but downwards in files, so saving and loading both turn them over. A
 * comparison forgives small shifts of colour, moves by one pixel and a few stray pixels; beyond
 * that it saves the new picture and a map of the differences, and then fails the test. Use it
 * rather than the record's own equality, which compares the arrays by reference.
 */
using SkiaSharp;

namespace Gallery.Tests;

/// <summary>Four bytes a pixel, from the lowest row up.</summary>
public sealed record Picture(int Width, int Height, byte[] Pixels)
{
    /// <summary>How far colours may be apart, of 255. Drivers round and smooth edges in ways of their own.</summary>
    private const int Tolerance = 12;

    /// <summary>The part of all pixels that may differ all the same.</summary>
    private const double MayDiffer = 0.0005;

    /// <summary>Red, green and blue, counted from the lower left corner.</summary>
    public (int Red, int Green, int Blue) this[int x, int y]
    {
        get
        {
            // In a picture 640 wide, pixel (2, 1) begins at (640 + 2) * 4 = 2568.
            var at = (y * Width + x) * 4;
            return (Pixels[at], Pixels[at + 1], Pixels[at + 2]);
        }
    }

    public void Save(string file)
    {
        Directory.CreateDirectory(Path.GetDirectoryName(file)!);
        using var bitmap = new SKBitmap(new SKImageInfo(Width, Height, SKColorType.Rgba8888, SKAlphaType.Opaque));
        // With 540 rows, row 0 here becomes row 539 of the file.
        for (var y = 0; y < Height; y++)
            Pixels.AsSpan(y * Width * 4, Width * 4).CopyTo(bitmap.GetPixelSpan()[((Height - 1 - y) * Width * 4)..]);
        using var png = bitmap.Encode(SKEncodedImageFormat.Png, 100);
        using var stream = File.Create(file);
        png.SaveTo(stream);
    }

    public static Picture Load(string file)
    {
        // The size is read first, so that decoding can ask for four bytes a pixel in this order,
        // whatever format the file has.
        var stored = SKBitmap.DecodeBounds(file);
        using var bitmap = SKBitmap.Decode(file, new SKImageInfo(stored.Width, stored.Height, SKColorType.Rgba8888, SKAlphaType.Opaque));
        var pixels = new byte[bitmap.Width * bitmap.Height * 4];
        for (var y = 0; y < bitmap.Height; y++)
            bitmap.GetPixelSpan().Slice((bitmap.Height - 1 - y) * bitmap.Width * 4, bitmap.Width * 4)
                .CopyTo(pixels.AsSpan(y * bitmap.Width * 4));
        return new(bitmap.Width, bitmap.Height, pixels);
    }

    public void ShouldEqual(string stored, string made)
    {
        if (!File.Exists(stored))
        {
            // Failing here as well keeps a test without a stored picture from passing unnoticed.
            Save(made);
            Assert.Fail($"There is no stored picture yet. If {made} is as it should be, copy it to {stored}.");
        }
        var other = Load(stored);
        // Sizes must agree before pixels are compared, since both pictures are indexed by the
        // width and height of one.
        Assert.Equal(other.Width, Width);
        Assert.Equal(other.Height, Height);
        var differences = new byte[Pixels.Length];
        var count = 0;
        for (var y = 0; y < Height; y++)
        {
            for (var x = 0; x < Width; x++)
            {
                // Looks both ways. If a white dot on black is missing from the new picture, its
                // black pixel still finds black beside the dot in the stored one; only the look
                // from the stored side notices.
                var differs = !IsFoundIn(other, x, y) || !other.IsFoundIn(this, x, y);
                count += differs ? 1 : 0;
                var at = (y * Width + x) * 4;
                // Pixels that match are darkened to a quarter, so that the white ones stand out.
                // Alpha stays 0, which doesn't matter as Save declares the pixels opaque.
                for (var channel = 0; channel < 3; channel++)
                    differences[at + channel] = differs ? (byte)255 : (byte)(Pixels[at + channel] / 4);
            }
        }
        // At 960 by 540 the limit is 259.2, so 259 differing pixels pass and 260 fail.
        if (count <= Width * Height * MayDiffer)
            return;
        Save(made);
        var marked = Path.ChangeExtension(made, ".differences.png");
        new Picture(Width, Height, differences).Save(marked);
        Assert.Fail($"{count} pixels differ from {stored}: see {made} and, in white, {marked}.");
    }

    /// <summary>Whether the other picture has this pixel's colour there or right beside it.</summary>
    private bool IsFoundIn(Picture other, int x, int y)
    {
        var own = (y * Width + x) * 4;
        // Cut off at the borders: a corner pixel has four candidates, one inside has nine.
        for (var row = Math.Max(0, y - 1); row <= Math.Min(Height - 1, y + 1); row++)
        {
            for (var column = Math.Max(0, x - 1); column <= Math.Min(Width - 1, x + 1); column++)
            {
                var at = (row * Width + column) * 4;
                // Each channel must be near enough by itself: 100 matches 112 but not 113. Alpha
                // isn't compared.
                if (Math.Abs(Pixels[own] - other.Pixels[at]) <= Tolerance && Math.Abs(Pixels[own + 1] - other.Pixels[at + 1]) <= Tolerance
                    && Math.Abs(Pixels[own + 2] - other.Pixels[at + 2]) <= Tolerance)
                    return true;
            }
        }
        return false;
    }
}
