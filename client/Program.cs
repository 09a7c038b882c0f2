using System.Globalization;
using Engine.Content;
using Engine.Jobs;
using Engine.Machine;
using Engine.Sound;
using Engine.Window;
using Framework.App;

const string Title = "钢石之城";
const string FirstScene = "Start";

if (args is ["--screen", var screen, .. { Length: < 2 } argument])
    GameApp.SingleScreen = (screen, argument.FirstOrDefault());
else if (args is ["--level", var level])
    GameApp.SingleLevel = (level, 1);
else if (args is ["--level", var fastLevel, "--speed", var speed]
    && float.TryParse(speed, CultureInfo.InvariantCulture, out var factor) && factor is > 0 and < float.PositiveInfinity)
    GameApp.SingleLevel = (fastLevel, factor);
else if (args.Length > 0)
{
    Console.Error.WriteLine("""
        Options, for people who make the game:
          --screen NAME [ARGUMENT]       shows a screen by itself
          --level 1-1 [--speed 8]        opens a level straight away, and plays it faster
        """);
    return 1;
}

try
{
    // It takes as long as opening the window.
    var catalog = Task.Run(ReadCatalog);
    using var window = new GameWindow(Title, 1280, 720);
    using var splash = new Splash(window, Title);
    try
    {
        splash.Draw();
        // Whoever looks at a single screen or level changes nothing for the player.
        DataFolder.UseNamed(args.Length == 0 ? Title : $"{Title} {args[0]}");
        using var sound = SoundOutput.Open();
        // Worlds are calculated on this thread alone. With three workers a tick of a full fight takes 0.15 ms in place of 0.19, and one of
        // a grown city 0.07 in place of 0.06: that isn't worth waking other cores 30 times a second.
        JobSystem.WorkerCount = 0;
        Preferences.Current = new(Path.Combine(DataFolder.Path, "preferences.json"));
        LoadFirstScene(catalog);
        GameLoop.Run(window, splash);
        return 0;
    }
    catch (PlatformException problem)
    {
        ConsoleLog.Error(problem.Message);
        splash.Explain(problem);
        return 1;
    }
}
catch (PlatformException missing)
{
    ConsoleLog.Error(missing.Message);
    return 1;
}

static LocalCatalog ReadCatalog()
{
    ContentAssembly.Register(typeof(GameApp).Assembly);
    AssetCatalog.RuntimePath = Path.Combine(AppContext.BaseDirectory, "content");
    return new(Path.Combine(AssetCatalog.RuntimePath, "catalog.json"));
}

static void LoadFirstScene(Task<LocalCatalog> catalog)
{
    try
    {
        AssetCatalog.Current = catalog.GetAwaiter().GetResult();
        AssetCatalog.Current.LoadScene(FirstScene).Completed += scene =>
        {
            if (scene.Exception != null)
                StartFailure.ReportDamage(scene.Exception);
        };
    }
    catch (Exception exception) when (exception is IOException or ContentException)
    {
        StartFailure.Report("找不到游戏内容，请重新安装。", exception);
    }
}
