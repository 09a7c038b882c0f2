/*
 * Runs the interface framework for tests without a real clock or pointer. The stage is itself the
 * game's clock: Run adds to Seconds and then runs one frame, and the pointer methods queue input
 * and run a frame so that it takes effect. The constructor makes the canvas root, provides the
 * window's view and starts the application. A Driver on the canvas passes frames on to the
 * framework, and TestScreen reports its moments to the test. Dispose must be called, since clock,
 * keys and root objects are shared by the whole process.
 */
using Engine.Canvas;
using Engine.Drawing;
using Engine.Input;
using Engine.Machine;
using Engine.Objects;
using Engine.Tests;
using Framework.App;
using Framework.Assets;
using Framework.Base;
using Framework.Tests.Base;
using Framework.Ui;

namespace Framework.Tests.Ui;

/// <summary>
/// An application with the scenes City and Combat, each with a window. Views are made by the test. Places are
/// counted from the upper left corner of the screen, which is 1920 by 1080.
/// </summary>
public sealed class UiStage : IClock, IDisposable
{
    /// <summary>
    /// The name under which the window's template is provided and by which MakeWindow asks for it,
    /// so both must use this one constant.
    /// </summary>
    public const string WindowView = "00000000000000000000000000000001";

    /// <summary>
    /// Set by an initializer, and so before the constructor puts the stage in its place.
    /// </summary>
    private readonly IClock _clockBefore = GameTime.Clock;
    private readonly List<string> _keys = [];

    public UiStage()
    {
        GameTime.Clock = this;
        CanvasPropertyFactory.Initilize();
        UIBuilder.InitializeBuilder();
        InputQueue.Resize(1920, 1080);
        Run();
        Root = MakeRoot();
        // Has to be provided before the application loads, as its windows and those of its scenes
        // take their view from here.
        Catalog.Provide(WindowView, () => MakeView("Normal", "Top", "Popup", "Loading"));
        App = AppNode.Create(new()
        {
            components = { MakeWindow("App") },
            DomainAssets = [new() { data =
                new() { Name = "Game", components = { new SceneManagerWrapper { Scenes = [Scene("City"), Scene("Combat")] } } } }],
        });
        LoadableHelper.LoadAsync(App);
        App.AppStart();
        Run();
        // Drops what was reported while starting up, so a test that expects no errors judges only
        // its own steps.
        Journal.Errors.Clear();
    }

    public Journal Journal { get; } = new();
    public TestCatalog Catalog { get; } = new();
    public UiRoot Root { get; }
    public AppNode App { get; }
    /// <summary>
    /// Looked up on each call, so after a change of scene it gives the new one, and Window follows.
    /// </summary>
    public SceneNode Focus => SceneManager.Instance!.FocusScene!;
    public UiWindow Window => Focus.UI!;

    /// <summary>
    /// Begins at 0 and moves only in Run, so tests do not depend on real time.
    /// </summary>
    public double Seconds { get; private set; }
    public DateTime UtcNow => DateTime.UnixEpoch.AddSeconds(Seconds);

    /// <summary>Declares a screen, with an empty view unless the test gives it one or answers for it.</summary>
    public UIKey Declare<T>(string name, EnumUiType type, UiLayer? layer = null,
        bool global = false, bool multi = false, bool hasView = true)
        where T : IUiBusiness, new()
    {
        // Remembered so that Dispose can take the key out again and a later test can declare the
        // same name.
        _keys.Add(name);
        if (hasView)
            Catalog.Provide(name, () => MakeView());
        return new(name, new UiBusinessWrapper<T>(), type, layer, global, multi);
    }

    /// <summary>The template of a view with these mounts.</summary>
    public static GameObject MakeView(params string[] mounts)
    {
        var view = GameObject.CreateTemplate("view");
        view.AddComponent<RectTransform>();
        var component = view.AddComponent<UiPanel>();
        foreach (var key in mounts)
        {
            // Each mount fills the view and is entered in two lists, one for mounts and one for
            // depth.
            var mount = Fill(new GameObject(key, view)).AddComponent<UiMount>();
            mount.Key = key;
            component.Mounts.Add(mount);
            component.UiDepthElements.Add(mount);
        }
        return view;
    }

    /// <summary>One that takes a second to close where it may fade.</summary>
    public static GameObject MakeFadingView(params string[] mounts)
    {
        var view = MakeView(mounts);
        var tween = view.AddComponent<UiTweenComponent>();
        // With no end value given, alpha runs from 1 to 0 within the second.
        var fade = new UiTweenActionSequence { Actions = [new UiTweenAlpha { fromValue = 1, Duration = 1 }] };
        tween.Asset = new() { data = new() { Action = new() { Actions = [fade] } } };
        // The entry's key, not the tween itself, marks it as the one for fading out.
        view.GetComponent<UiViewComponent>()!.elements.elements.Add(new(tween, null, "") { Key = "FadeOut" });
        return view;
    }

    /// <summary>An area that fills its parent.</summary>
    public static GameObject Fill(GameObject thing)
    {
        var area = thing.AddComponent<RectTransform>();
        // Anchors at 0 and 1 with no extra size make the area exactly as large as its parent, also
        // when that changes.
        area.AnchorMin = default;
        area.AnchorMax = new(1);
        area.SizeDelta = default;
        return thing;
    }

    /// <summary>An area in its parent, from the parent's upper left corner.</summary>
    public static T Place<T>(GameObject parent, float x, float y, float width, float height) where T : Component, new()
    {
        var thing = new GameObject(typeof(T).Name, parent);
        var area = thing.AddComponent<RectTransform>();
        // Anchors and pivot share the upper left corner, and the engine's Y points upwards, so y
        // is negated: a place at 20, 30 becomes 20, -30.
        area.AnchorMin = area.AnchorMax = area.Pivot = new(0, 1);
        area.AnchoredPosition = new(x, -y);
        area.SizeDelta = new(width, height);
        return thing.AddComponent<T>();
    }

    public void Run(int frames = 1, double seconds = 1 / 60.0)
    {
        for (var i = 0; i < frames; i++)
        {
            // Time moves before the frame, so everything in the frame sees the new time. Six
            // frames at the default step make 0.1 second.
            Seconds += seconds;
            FrameLoop.Run();
        }
    }

    public void Press(float x, float y)
    {
        // The input queue counts Y from the bottom: 50 from the top becomes 1030.
        InputQueue.MovePointer(new(x, 1080 - y));
        InputQueue.Press(PointerButton.Left);
        Run();
    }

    public void Move(float x, float y)
    {
        InputQueue.MovePointer(new(x, 1080 - y));
        Run();
    }

    /// <summary>
    /// Lets go wherever the pointer was last put, so a Move after Press makes a drag.
    /// </summary>
    public void Release()
    {
        InputQueue.Release(PointerButton.Left);
        Run();
    }

    public void Click(float x, float y)
    {
        // Press and release fall into separate frames, so each is handled by itself.
        Press(x, y);
        Release();
    }

    public void Dispose()
    {
        App.AppStop();
        App.Destroy();
        foreach (var key in _keys)
            UIKey.RemoveKey(key);
        // Takes the last root until none is left, because the list shrinks with each one
        // destroyed.
        while (Scenes.Base.Roots.Count > 0)
            Lifetime.DestroyNow(Scenes.Base.Roots[^1]);
        InputQueue.LoseFocus();
        Run();
        Catalog.Dispose();
        Journal.Dispose();
        // Comes last, since the Run above still needs the stage as the clock.
        GameTime.Clock = _clockBefore;
    }

    private static UiWindowWrapper MakeWindow(string name) => new() { Name = name, View = new(WindowView) };

    /// <summary>
    /// The window is named after its scene, such as CityWindow, which keeps it apart from the
    /// application's own, App.
    /// </summary>
    private static SceneDataAsset Scene(string name) =>
        new()
        {
            data = new()
            {
                Name = name,
                components = { new UiFXWorldWrapper(), MakeWindow(name + "Window"), new ResourcesCenterWrapper() },
            },
        };

    private static UiRoot MakeRoot()
    {
        var camera = new GameObject("Camera").AddComponent<Camera>();
        camera.IsInterface = true;
        camera.IsOrthographic = true;
        camera.OrthographicSize = 7.2f;
        var canvas = new GameObject("Canvas");
        // Stays inactive while camera, canvas and mounts are wired up, so the components wake only
        // when all references are set.
        canvas.SetActive(false);
        canvas.AddComponent<RectTransform>();
        var root = canvas.AddComponent<UiRoot>();
        root.UiCamera = camera;
        root.RootCanvas = canvas.AddComponent<UiCanvas>();
        root.RootCanvas.Camera = camera;
        canvas.AddComponent<CanvasRaycaster>();
        canvas.AddComponent<Driver>();
        root.RootMount = Fill(new GameObject("Root", canvas)).AddComponent<UiMount>();
        canvas.AddComponent<UiDepthManager>().Root = root.RootMount;
        canvas.SetActive(true);
        return root;
    }

    /// <summary>Ticks the framework, as the application does.</summary>
    private sealed class Driver : Behaviour
    {
        protected override void OnFrame() => DriverHelper.Update();

        protected override void OnLateFrame()
        {
            // Properties are updated after the late update, so changes made there still count in
            // the same frame.
            DriverHelper.LateUpdate();
            UiPropertiesUpdate.Update();
        }
    }
}

/// <summary>A screen that writes down its moments, and does in one of them what the test asks for.</summary>
public class TestScreen : AbstractUiBusiness, IVMRefresh
{
    /// <summary>
    /// Static, so one handler hears all screens and tells them apart by its first argument. It
    /// stays set until a test replaces it.
    /// </summary>
    public static Action<TestScreen, string>? Told { get; set; }

    public string Name => Handle?.Name ?? "";

    public void Refresh() => Told?.Invoke(this, "refresh");

    public override void OnStart()
    {
        // The base runs first, so the handler meets a screen that has already started.
        base.OnStart();
        Told?.Invoke(this, "start");
    }

    public override void OnEnd()
    {
        base.OnEnd();
        Told?.Invoke(this, "end");
    }

    protected override void OnInitialized() => Told?.Invoke(this, "init");

    protected override void OnDestroy() => Told?.Invoke(this, "destroy");
}
