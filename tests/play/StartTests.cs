using System.Diagnostics;
using System.Runtime.InteropServices;

namespace Play.Tests;

public partial class StartTests
{
    private static readonly TimeSpan Patience = TimeSpan.FromSeconds(30);

    [Fact]
    public async Task The_window_shows_the_title_and_closes_when_asked()
    {
        using var display = new VirtualDisplay(1280, 720);
        using var game = StartGame(display.Name);

        var waited = Stopwatch.StartNew();
        int steel, stone;
        while (((steel, stone) = CountLetterPixels(display.Read())) is not ( > 5000, > 5000))
        {
            Assert.True(waited.Elapsed < Patience && !game.HasExited, $"{steel} pixels of steel and {stone} of stone on the screen");
            await Task.Delay(50, TestContext.Current.CancellationToken);
        }

        AskToEnd(game);
        await game.WaitForExitAsync(TestContext.Current.CancellationToken).WaitAsync(Patience, TestContext.Current.CancellationToken);
        Assert.Equal(0, game.ExitCode);
    }

    [Fact]
    public async Task Without_a_display_one_sentence_says_what_is_missing()
    {
        using var game = StartGame(display: "");

        var said = await game.StandardError.ReadToEndAsync(TestContext.Current.CancellationToken);
        await game.WaitForExitAsync(TestContext.Current.CancellationToken);

        Assert.Equal(1, game.ExitCode);
        Assert.StartsWith("No window can be opened", said);
        Assert.Single(said.Trim().Split('\n'));
    }

    private static Process StartGame(string display)
    {
        var client = Path.GetFullPath(Path.Combine(AppContext.BaseDirectory, "../../Client/release/Client"));
        var start = new ProcessStartInfo(client) { RedirectStandardError = true };
        start.Environment["DISPLAY"] = display;
        start.Environment.Remove("WAYLAND_DISPLAY");
        return Process.Start(start)!;
    }

    private static void AskToEnd(Process game)
    {
        const int sigterm = 15;
        Assert.Equal(0, Kill(game.Id, sigterm));
    }

    [LibraryImport("libc", EntryPoint = "kill")]
    private static partial int Kill(int process, int signal);

    // The word mark holds the only light pixels.
    private static (int Steel, int Stone) CountLetterPixels(int[,] screen)
    {
        int steel = 0, stone = 0;
        foreach (var pixel in screen)
        {
            int red = pixel >> 16, blue = pixel & 0xFF;
            if (red < 0xA0)
                continue;
            if (red > blue + 0x20)
                stone++;
            else
                steel++;
        }
        return (steel, stone);
    }
}
