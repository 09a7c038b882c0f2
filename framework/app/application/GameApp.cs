using System.Collections;
using Engine.Canvas;
using Engine.Content;
using Engine.Drawing;
using Engine.Machine;
using Engine.Objects;
using Framework.Base;
using Framework.Ui;

namespace Framework.App;

/// <summary>
/// Drives the application: it prepares the services, brings the catalog up to date, loads the application's node, starts it one frame
/// later, and ticks everything from then on.
/// </summary>
public class GameApp : Behaviour
{
    private const int FramesPerSecond = 60;

    private AppNode? _app;
    private bool _applicationPaused;

    /// <summary>A screen that is to be shown by itself in place of the game, and the text of its argument.</summary>
    public static (string Name, string? Argument)? SingleScreen { get; set; }

    /// <summary>A level that is to be opened straight away, and how fast it is played.</summary>
    public static (string Name, float Speed)? SingleLevel { get; set; }

    public AppDataAsset AppAsset = null!;

    /// <summary>The material of interface graphics that have none of their own.</summary>
    public Material? ReplaceUIDefault;

    protected override void OnCreated()
    {
        Lifetime.KeepAcrossScenes(GameObject);
        if (!Lifetime.IsMissing(ReplaceUIDefault))
            Graphic.DefaultMaterial = ReplaceUIDefault;
        CanvasPropertyFactory.Initilize();
        RoutineManager.Create(this);
        Log.InitLogger(new EngineLogger());
        Screen.NeverSleeps = true;
        Screen.TargetFrameRate = FramesPerSecond;
        StartCoroutine(StartApplication());
    }

    protected override void OnFrame()
    {
        if (!_applicationPaused)
            DriverHelper.Update();
    }

    protected override void OnLateFrame()
    {
        if (_applicationPaused)
            return;
        DriverHelper.LateUpdate();
        UiPropertiesUpdate.Update();
    }

    protected override void OnFixedStep()
    {
        if (!_applicationPaused)
            DriverHelper.FixedUpdate();
    }

    protected override void OnPaused(bool paused) => _applicationPaused = paused;

    protected override void OnQuit()
    {
        _app?.AppStop();
        _app?.Destroy();
        _app = null;
    }

    protected override void OnDestroyed()
    {
        OnQuit();
        RoutineManager.Dispose();
    }

    private IEnumerator StartApplication()
    {
        yield return UpdateCatalogs();
        _app = AppNode.Create(AppAsset.data);
        LoadableHelper.LoadAsync(_app).Catch(_ => StartFailure.ReportDamage()).Then(_ => StartCoroutine(StartNextFrame(_app)));
    }

    private static IEnumerator StartNextFrame(AppNode app)
    {
        yield return null;
        app.AppStart();
    }

    /// <summary>Updates the content catalogs. Without an answer the program starts with those that it has.</summary>
    private static IEnumerator UpdateCatalogs()
    {
        var check = AssetCatalog.Current.CheckForUpdates();
        yield return check;
        var newer = check.Result ?? [];
        if (check.Exception != null)
            Log.Warn($"Whether there is newer content could not be found out: {check.Exception.Message}");
        AssetCatalog.Current.Release(check);
        if (newer.Count == 0)
            yield break;
        var update = AssetCatalog.Current.Update(newer);
        yield return update;
        AssetCatalog.Current.Release(update);
    }
}
