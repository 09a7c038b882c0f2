namespace Game.Tests;

/// <summary>What <c>tools/balance</c> has asked for, and where it reads the answers.</summary>
internal static class BalanceTable
{
    /// <summary>The number of this process among those that share the work, from 0.</summary>
    public static int Share => Read("SHARE", 0);

    public static int Read(string name, int otherwise) =>
        int.TryParse(Environment.GetEnvironmentVariable(name), out var value) ? value : otherwise;

    /// <summary>Prints a line past all that the game logs.</summary>
    public static void Write(string line) => File.AppendAllText(Environment.GetEnvironmentVariable("TABLE")!, line + "\n");

    /// <summary>What this process has to do.</summary>
    public static IEnumerable<T> TakeShare<T>(IEnumerable<T> work) => work.Where((_, i) => i % Read("SHARES", 1) == Share);
}
