using System.Numerics;

namespace Engine.Drawing;

/// <summary>
/// Makes the smaller copies of small pictures. Drivers compile something for each new size, which takes a tenth of a second on a machine
/// without a graphics card.
/// </summary>
internal static class SmallerCopies
{
    /// <summary>The number of pixels above which the driver is the faster.</summary>
    private const int MostPixels = 512 * 512;

    public static bool Serve(Texture2D picture) =>
        picture is { HasSmallerCopies: true, Format: TextureFormat.Rgba8 } && picture.Width * picture.Height <= MostPixels;

    /// <summary>Makes all copies, each half as large as the one before.</summary>
    public static byte[][] Make(Texture2D picture)
    {
        var copies = new byte[BitOperations.Log2((uint)Math.Max(picture.Width, picture.Height))][];
        var (width, height) = (picture.Width, picture.Height);
        for (var i = 0; i < copies.Length; i++)
        {
            copies[i] = new byte[Math.Max(1, width / 2) * Math.Max(1, height / 2) * 4];
            (width, height) = Halve(i == 0 ? picture.Pixels : copies[i - 1], width, height, copies[i]);
        }
        return copies;
    }

    /// <summary>Writes a picture of four bytes a pixel with half its width and height, but at least 1, and returns its size.</summary>
    public static (int Width, int Height) Halve(ReadOnlySpan<byte> from, int width, int height, Span<byte> into)
    {
        var (newWidth, newHeight) = (Math.Max(1, width / 2), Math.Max(1, height / 2));
        // Where there is only one column or row left, it counts twice.
        var (right, up) = (width > 1 ? 4 : 0, height > 1 ? width * 4 : 0);
        var at = 0;
        for (var y = 0; y < newHeight; y++)
        {
            var row = from[(y * 2 * width * 4)..];
            for (var x = 0; x < newWidth; x++)
            {
                for (var channel = 0; channel < 4; channel++)
                {
                    var place = x * 8 + channel;
                    into[at++] = (byte)((row[place] + row[place + right] + row[place + up] + row[place + up + right] + 2) / 4);
                }
            }
        }
        return (newWidth, newHeight);
    }
}
