/*
 * Checks SmallerCopies.Halve on small grey pictures, comparing both the size it returns and the
 * bytes it writes into the caller's buffer.
 */
using Engine.Drawing;

namespace Engine.Tests.Drawing;

public sealed class SmallerCopiesTests
{
    [Theory]
    [InlineData(2, 2, new byte[] { 0, 40, 80, 121 }, new byte[] { 60 })]
    [InlineData(4, 1, new byte[] { 10, 20, 30, 40 }, new byte[] { 15, 35 })]
    [InlineData(1, 2, new byte[] { 10, 20 }, new byte[] { 15 })]
    [InlineData(3, 3, new byte[] { 8, 8, 99, 8, 8, 99, 99, 99, 99 }, new byte[] { 8 })]
    public void Each_pixel_of_the_copy_is_the_mean_of_four(int width, int height, byte[] picture, byte[] expected)
    {
        var copy = new byte[expected.Length * 4];
        Assert.Equal((Math.Max(1, width / 2), Math.Max(1, height / 2)), SmallerCopies.Halve(InFourChannels(picture), width, height, copy));
        Assert.Equal(InFourChannels(expected), copy);
    }

    /// <summary>
    /// Repeats each grey in three channels and sets the fourth to 255, which any mean leaves at
    /// 255.
    /// </summary>
    private static byte[] InFourChannels(byte[] greys) => [.. greys.SelectMany(grey => new[] { grey, grey, grey, (byte)255 })];
}
