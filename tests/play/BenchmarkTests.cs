/*
 * Runs the built benchmark program with --once and expects it to end with 0.
 */
using System.Diagnostics;

namespace Play.Tests;

public sealed class BenchmarkTests
{
    private static readonly string Benchmarks =
        Path.GetFullPath(Path.Combine(AppContext.BaseDirectory, "../../Benchmarks/release/Benchmarks"));

    [Fact]
    public void Every_benchmark_works()
    {
        using var run = Process.Start(new ProcessStartInfo(Benchmarks, "--once") { RedirectStandardOutput = true })!;
        var said = run.StandardOutput.ReadToEnd();
        run.WaitForExit();
        // The message starts 64 characters before "FAILED"; without that word it is the whole
        // output.
        Assert.True(run.ExitCode == 0, said[Math.Max(0, said.IndexOf("FAILED", StringComparison.Ordinal) - 64)..]);
    }
}
