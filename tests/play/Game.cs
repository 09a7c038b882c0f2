using System.Diagnostics;
using System.Runtime.InteropServices;

namespace Play.Tests;

/// <summary>
/// The real program on a display of its own, with an own folder for what it stores. The test looks at pixels and clicks.
/// </summary>
public sealed partial class Game : IDisposable
{
    /// <summary>What a program hears when its terminal is closed.</summary>
    public const int HangUp = 1;

    private const int Terminate = 15;

    /// <summary>Far more than the program needs: on a machine that has much else to do, a start may take a minute.</summary>
    private static readonly TimeSpan Patience = TimeSpan.FromMinutes(5);

    public static readonly string Client = Path.GetFullPath(Path.Combine(AppContext.BaseDirectory, "../../Client/release/Client"));

    private readonly VirtualDisplay _display;
    private readonly Process _process;

    /// <param name="display">Where the window is shown.</param>
    /// <param name="dataFolder">The folder with the player's data.</param>
    /// <param name="settings">Environment variables of the program alone: others are started beside it.</param>
    public Game(VirtualDisplay display, string dataFolder, params ReadOnlySpan<(string Name, string Value)> settings)
        : this(Client, display, dataFolder, settings) { }

    /// <summary>Opens a level straight away, and plays it faster.</summary>
    public Game(VirtualDisplay display, string dataFolder, string level, int speed)
        : this(Client, display, dataFolder, [], "--level", level, "--speed", $"{speed}") { }

    public Game(string client, VirtualDisplay display, string dataFolder, params ReadOnlySpan<(string Name, string Value)> settings)
        : this(client, display, dataFolder, settings, []) { }

    private Game(string client, VirtualDisplay display, string dataFolder, ReadOnlySpan<(string Name, string Value)> settings,
        params string[] arguments)
    {
        _display = display;
        // Tests that a closed terminal doesn't end (nohup) would hand that on.
        var start = new ProcessStartInfo("env", ["--default-signal=HUP", client, .. arguments])
        {
            RedirectStandardError = true,
            RedirectStandardOutput = true,
        };
        start.Environment["DISPLAY"] = display.Name;
        start.Environment["XDG_DATA_HOME"] = dataFolder;
        start.Environment.Remove("WAYLAND_DISPLAY");
        foreach (var (name, value) in settings)
            start.Environment[name] = value;
        _process = Process.Start(start)!;
        _process.OutputDataReceived += (_, line) => Write(line.Data);
        _process.ErrorDataReceived += (_, line) => Write(line.Data);
        _process.BeginOutputReadLine();
        _process.BeginErrorReadLine();
    }

    public string Said { get; private set; } = "";

    /// <summary>Waits until the screen looks as it should.</summary>
    /// <param name="what">For the message if it never does.</param>
    /// <param name="isThere">Looks at the pixels.</param>
    public async Task See(string what, Func<int[,], bool> isThere)
    {
        var waited = Stopwatch.StartNew();
        while (!isThere(_display.Read()))
        {
            Assert.False(_process.HasExited, $"The program ended while the test waited for {what}. It said: {Said}");
            Assert.True(waited.Elapsed < Patience, $"There is no {what} on the screen. The program said: {Said}");
            await Task.Delay(50, TestContext.Current.CancellationToken);
        }
    }

    public void Click(int x, int y) => _display.Click(x, y);

    /// <summary>Ends the program as a system does that shuts down.</summary>
    public async Task<int> End(int signal = Terminate)
    {
        Assert.Equal(0, Kill(_process.Id, signal));
        return await WaitForEnd();
    }

    public async Task<int> WaitForEnd()
    {
        var end = _process.WaitForExitAsync(TestContext.Current.CancellationToken);
        var first = await Task.WhenAny(end, Task.Delay(Patience, TestContext.Current.CancellationToken));
        Assert.True(first == end, $"The program doesn't end. It said: {Said}");
        return _process.ExitCode;
    }

    public void Dispose()
    {
        if (!_process.HasExited)
            _process.Kill();
        _process.WaitForExit();
        _process.Dispose();
    }

    private void Write(string? line)
    {
        lock (_process)
            Said += line + "\n";
    }

    [LibraryImport("libc", EntryPoint = "kill")]
    private static partial int Kill(int process, int signal);
}
