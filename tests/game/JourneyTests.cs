/*
 * Starts the application from its released content and logs in and out over and over, each time
 * two frames later, to see that it returns to the title with nothing left over. Start sets the
 * data folder, preferences and catalog before it loads the first scene. All waiting goes through
 * WaitFor, which turns frames until a condition holds. Dispose stops the application and clears
 * the scenes, which are static and outlive the test.
 */
using Engine.Content;
using Engine.Machine;
using Engine.Memory;
using Engine.Objects;
using Engine.Tests;
using Framework.App;
using Framework.Ui;
using Game.Screens;
using Orvek.UIControls;

namespace Game.Tests;

/// <summary>The whole game with its packed content, without a window.</summary>
public sealed class JourneyTests : IDisposable
{
    /// <summary>
    /// Relative to the test binaries; the released client has to be there before the test runs.
    /// </summary>
    private static readonly string Client = Path.GetFullPath(Path.Combine(AppContext.BaseDirectory, "../../Client/release"));

    private readonly DirectoryInfo _data = Directory.CreateTempSubdirectory("journey");
    private readonly FastClock _clock = new();

    public void Dispose()
    {
        // There may be no application if Start failed, hence the null checks.
        AppNode.Instance?.AppStop();
        AppNode.Instance?.Destroy();
        // Unloads from the end until only one scene is left, whose roots are destroyed next.
        while (Scenes.Loaded.Count > 1)
            Scenes.Unload(Scenes.Loaded[^1]);
        while (Scenes.Base.Roots.Count > 0)
            Lifetime.DestroyNow(Scenes.Base.Roots[^1]);
        _clock.Dispose();
        _data.Delete(recursive: true);
    }

    [Fact]
    public void ALogoutAtAnyMomentLeadsBackToTheTitleAndLeavesNothingBehind()
    {
        Start();
        var before = (0, 0, 0);
        for (var frames = 0; frames < 40; frames += 2)
        {
            WaitFor("the title", () => IsOpen(UIDefines.TowerStartPanel) && !IsOpen(UIDefines.CombatLoading));
            // Measured at the third visit to the title, after two rounds, so that what is created
            // once and kept does not count as left behind.
            if (frames == 4)
                before = Count();
            ChannelLogin.Instance.Login();
            WaitFor("the login", () => PlayerDataManger.Instance.IsLogin);
            for (var frame = 0; frame < frames; frame++)
                RunFrame();
            UIEventSystemExtend.Broadcast(ChannelLoginManager.Logout);
        }
        WaitFor("the title", () => IsOpen(UIDefines.TowerStartPanel) && !IsOpen(UIDefines.CombatLoading));
        Assert.Equal(before, Count());
    }

    private void Start()
    {
        File.Copy(Path.Combine(Client, HotUpdate.RecordFile), Path.Combine(AppContext.BaseDirectory, HotUpdate.RecordFile), overwrite: true);
        // A temporary folder keeps the test away from the player's real data.
        DataFolder.Use(_data.FullName);
        Preferences.Current = new(Path.Combine(_data.FullName, "preferences.json"));
        FrameworkContent.Register();
        AssetCatalog.RuntimePath = Path.Combine(Client, "content");
        AssetCatalog.Current = new LocalCatalog(Path.Combine(AssetCatalog.RuntimePath, "catalog.json"));
        AssetCatalog.Current.LoadScene("Start");
        WaitFor("the application", () => AppNode.Instance?.Active != null);
    }

    /// <summary>
    /// A screen counts as open only once its runner has started; a missing window means no.
    /// </summary>
    private static bool IsOpen(UIKey screen) =>
        UIHelper.GetWindow(AppNode.Instance, screen.IsGlobal)?.HasName(screen.Name, out var node) == true && node.runner.Started;

    private static (int Scenes, int Objects, int Blocks) Count() => (Scenes.Loaded.Count,
        Scenes.Loaded.Sum(scene => scene.Roots.Sum(Count)), NativeMemory.CountLive(AllocatorKind.Persistent));

    /// <summary>
    /// Counts the object itself and all its descendants: one with two childless children gives 3.
    /// </summary>
    private static int Count(GameObject thing) =>
        1 + Enumerable.Range(0, thing.Transform.ChildCount).Sum(child => Count(thing.Transform.GetChild(child).GameObject));

    private static void WaitFor(string what, Func<bool> isThere) => Assert.True(SpinWait.SpinUntil(() =>
    {
        RunFrame();
        return isThere();
    }, TimeSpan.FromSeconds(30)), $"{what} never came: {StartFailure.Text}");

    /// <summary>Files are read beside the frames, which take no time here.</summary>
    private static void RunFrame()
    {
        FrameLoop.Run();
        Thread.Sleep(1);
    }
}
