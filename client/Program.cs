using Engine.Content;
using Engine.Jobs;
using Engine.Machine;
using Engine.Sound;
using Engine.Window;
using Framework.App;

const string Title = "钢石之城";
const string FirstScene = "Start";

try
{
    DataFolder.UseNamed(Title);
    using var window = new GameWindow(Title, 1280, 720);
    using var splash = new Splash(window, Title);
    using var sound = SoundOutput.Open();
    Preferences.Current = new(Path.Combine(DataFolder.Path, "preferences.json"));
    JobSystem.WorkerCount = Environment.ProcessorCount - 1;
    ContentAssembly.Register(typeof(GameApp).Assembly);
    AssetCatalog.RuntimePath = Path.Combine(AppContext.BaseDirectory, "content");
    try
    {
        AssetCatalog.Current = new LocalCatalog(Path.Combine(AssetCatalog.RuntimePath, "catalog.json"));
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
    GameLoop.Run(window, splash);
    return 0;
}
catch (PlatformException missing)
{
    Console.Error.WriteLine(missing.Message);
    return 1;
}
