using System.Diagnostics;
using System.Globalization;
using Play.Tests;

namespace Benchmarks.Play;

/// <summary>
/// Starts the real program with a new player, and lets it play by itself: on this machine's screen, or on one that nobody looks at.
/// </summary>
internal static class PlayBenchmark
{
    private static readonly string Client = Path.GetFullPath(Path.Combine(AppContext.BaseDirectory, "../../Client/release/Client"));
    private static readonly string Generics =
        Path.GetFullPath(Path.Combine(AppContext.BaseDirectory, "../../../../benchmarks/play/generics"));

    /// <param name="minutes">How long to play at least.</param>
    /// <param name="notesGenerics">Notes for the precompiler which generic methods are used. That needs a slower game.</param>
    /// <returns>Whether the game has played to the end.</returns>
    public static bool Run(double minutes = 0, bool notesGenerics = false)
    {
        var data = Directory.CreateTempSubdirectory("player-");
        using var display = Environment.GetEnvironmentVariable("DISPLAY") is { Length: > 0 } ? null : new VirtualDisplay(1280, 720);
        var start = new ProcessStartInfo(Client);
        start.Environment["DOTNET_STARTUP_HOOKS"] = typeof(PlayBenchmark).Assembly.Location;
        start.Environment["XDG_DATA_HOME"] = data.FullName;
        // Whoever plays for the first time has no programs yet that the graphics driver has kept.
        start.Environment["MESA_SHADER_CACHE_DIR"] = data.FullName;
        if (notesGenerics)
        {
            start.Environment["DOTNET_ReadyToRun"] = "0";
            start.Environment[UsedGenerics.FolderVariable] = Generics;
        }
        if (display != null)
            start.Environment["DISPLAY"] = display.Name;
        start.Environment[PlayedGame.MinutesVariable] = minutes.ToString(CultureInfo.InvariantCulture);
        var isGood = Play(start);
        if (isGood && !notesGenerics)
        {
            // The second start finds what the first has kept.
            start.Environment.Remove(PlayedGame.MinutesVariable);
            isGood = Play(start);
        }
        data.Delete(recursive: true);
        return isGood;
    }

    private static bool Play(ProcessStartInfo start)
    {
        using var game = Process.Start(start)!;
        game.WaitForExit();
        return game.ExitCode == 0;
    }
}
