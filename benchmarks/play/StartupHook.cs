using Benchmarks.Play;
using Engine.Objects;
using Framework.App;

/// <summary>What the runtime looks for in an assembly that is to run inside another program.</summary>
internal static class StartupHook
{
    private static IEnumerator<Func<bool>>? _steps;

    public static void Initialize()
    {
        if (Environment.GetEnvironmentVariable(UsedGenerics.FolderVariable) is { } folder)
        {
            var generics = new UsedGenerics();
            AppDomain.CurrentDomain.ProcessExit += (_, _) => generics.Write(folder);
        }
        var table = new PhaseTable("start");
        FrameLoop.Began += () =>
        {
            // The game's own assembly is loaded by then.
            if (AppNode.Instance != null)
                Continue(table);
        };
    }

    private static void Continue(PhaseTable table)
    {
        try
        {
            _steps ??= PlayedGame.Play(table).GetEnumerator();
            while (_steps.Current?.Invoke() != false)
            {
                if (!_steps.MoveNext())
                    Environment.Exit(0);
            }
        }
        catch (Exception exception)
        {
            Console.Error.WriteLine(exception);
            Environment.Exit(1);
        }
    }
}
