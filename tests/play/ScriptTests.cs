/*
 * Runs the build function of tools/machine.sh in a shell, inside an empty temporary folder, and
 * checks which of its calls lead to a build.
 */
using System.Diagnostics;

namespace Play.Tests;

/// <summary>What ./play and ./test have in common.</summary>
public sealed class ScriptTests : IDisposable
{
    private readonly DirectoryInfo _copy = Directory.CreateTempSubdirectory("copy-");

    public void Dispose() => _copy.Delete(recursive: true);

    /// <summary>All builds write to the same place: whoever takes a change back after a test plays without it.</summary>
    [Fact]
    public void What_was_built_from_other_sources_since_is_built_again()
    {
        var script = Path.GetFullPath("../../../../tools/machine.sh", AppContext.BaseDirectory);
        // Both functions are defined after the script is read, so that build calls these: nothing
        // is compiled, and dotnet only notes its second argument and the current change.
        var start = new ProcessStartInfo("bash", ["-euo", "pipefail", "-c", $$"""
            source '{{script}}'
            mkdir tools
            ln -s "$(type -P true)" tools/outline
            fingerprint() { echo "$change"; }
            dotnet() { echo "$2 $change" >>built; }
            change=old; build Client.csproj
            change=new; build City.slnx; build Client.csproj
            change=old; build Client.csproj; build Client.csproj
            """])
        {
            WorkingDirectory = _copy.FullName,
            RedirectStandardError = true,
        };
        using var shell = Process.Start(start)!;
        var said = shell.StandardError.ReadToEnd();
        shell.WaitForExit();
        Assert.True(shell.ExitCode == 0, said);
        // Two of the five calls leave no line: Client.csproj right after City.slnx with the same
        // change, and the last one, which repeats the call before.
        Assert.Equal(["Client.csproj old", "City.slnx new", "Client.csproj old"], File.ReadAllLines(Path.Combine(_copy.FullName, "built")));
    }
}
