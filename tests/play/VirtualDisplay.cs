using System.Buffers.Binary;
using System.Diagnostics;

namespace Play.Tests;

/// <summary>A screen that nobody looks at but the test.</summary>
public sealed class VirtualDisplay : IDisposable
{
    private readonly DirectoryInfo _folder = Directory.CreateTempSubdirectory("display-");
    private readonly Process _server;

    public VirtualDisplay(int width, int height)
    {
        _server = Process.Start(new ProcessStartInfo("Xvfb", $"-displayfd 1 -screen 0 {width}x{height}x24 -fbdir {_folder.FullName}")
        {
            RedirectStandardOutput = true,
            RedirectStandardError = true,
        })!;
        _server.BeginErrorReadLine();
        var number = _server.StandardOutput.ReadLine() ?? throw new InvalidOperationException("The virtual display did not start.");
        Name = $":{number}";
    }

    public string Name { get; }

    /// <summary>What the screen shows now, as 0xRRGGBB, by row and column.</summary>
    public int[,] Read()
    {
        // The server keeps its picture in a file of the X window dump format: big-endian header, colour map, little-endian pixels.
        var dump = File.ReadAllBytes(Path.Combine(_folder.FullName, "Xvfb_screen0"));
        int Header(int field) => BinaryPrimitives.ReadInt32BigEndian(dump.AsSpan(field * 4));
        const int colourMapEntry = 12;
        int width = Header(4), height = Header(5), bytesPerLine = Header(12);
        var start = Header(0) + Header(19) * colourMapEntry;
        var pixels = new int[height, width];
        for (var y = 0; y < height; y++)
        {
            for (var x = 0; x < width; x++)
                pixels[y, x] = BinaryPrimitives.ReadInt32LittleEndian(dump.AsSpan(start + y * bytesPerLine + x * 4)) & 0xFFFFFF;
        }
        return pixels;
    }

    /// <summary>Presses and lets go of the left button at a pixel from the upper left corner.</summary>
    public void Click(int x, int y) => Run("mousemove", $"{x}", $"{y}", "click", "1");

    /// <summary>Takes something along with the left button held, as slowly as a hand does.</summary>
    public void Drag((int X, int Y) from, (int X, int Y) to) => Run(
        "mousemove", $"{from.X}", $"{from.Y}", "sleep", "0.1", "mousedown", "1", "sleep", "0.1",
        "mousemove", $"{(from.X + to.X) / 2}", $"{(from.Y + to.Y) / 2}", "sleep", "0.1",
        "mousemove", $"{to.X}", $"{to.Y}", "sleep", "0.1", "mouseup", "1");

    /// <summary>Lets the display vanish, as when the connection to it breaks.</summary>
    public void Vanish()
    {
        _server.Kill();
        _server.WaitForExit();
    }

    public void Dispose()
    {
        Vanish();
        _server.Dispose();
        _folder.Delete(recursive: true);
    }

    private void Run(params ReadOnlySpan<string> words)
    {
        var tool = new ProcessStartInfo("xdotool", words.ToArray());
        tool.Environment["DISPLAY"] = Name;
        using var process = Process.Start(tool)!;
        process.WaitForExit();
        Assert.Equal(0, process.ExitCode);
    }
}
