using System.Reflection;
using Engine.Canvas;
using Engine.Content;
using Engine.Drawing;
using Engine.Input;
using Engine.Machine;
using Engine.Maths;
using Engine.Objects;
using Engine.Tests;
using Framework.App;
using Framework.Assets;
using Framework.Base;
using Framework.Ui;
using Game.Screens;
using Game.Start;
using Tests.Shared;

namespace Gallery.Tests.Screens;

/// <summary>Every screen file has a picture here, taken as ./play --screen shows it. Drafts have nothing to see yet.</summary>
public sealed class ScreenTests(ScreenTests.Program program) : IClassFixture<ScreenTests.Program>
{
    private static readonly string Content = Path.GetFullPath(Path.Combine(AppContext.BaseDirectory, "../../Client/release/content"));
    private static readonly string Files = Path.GetFullPath(Path.Combine(AppContext.BaseDirectory, "../../../../content/screens"));

    public static TheoryData<string> All =>
    [
        .. from file in Directory.GetFiles(Files, "*.xml", SearchOption.AllDirectories)
           where !file.Contains("/drafts/")
           orderby file
           select Path.GetFileNameWithoutExtension(file),
    ];

    [Theory]
    [MemberData(nameof(All))]
    public void A_screen_looks_as_it_was_designed(string screen)
    {
        program.Show(screen);
        program.Gallery.ShouldLookLike(screen);
        Assert.Empty(program.FindCutTexts(screen));
    }

    [Fact]
    public void The_catalogue_opens_also_where_no_city_runs()
    {
        program.Show("CityMainUI");
        Assert.True(UIHelper.GetWindow(SceneManager.Instance!.FocusScene!, false)!.HasName("CityMainUI", out var city));
        ((CityMainUIView)city.VM!).OnClicked("MainBuildTest");
        program.Gallery.Run(30);
        Assert.True(UIHelper.IsShow(city, UIDefines.CityBuildPanel));
    }

    /// <summary>
    /// A mask cuts the effects, before which stands a line of text. The hero stands between two panels. The towers are pictures of a
    /// sheet.
    /// </summary>
    [Fact]
    public void Models_and_effects_lie_among_the_elements_of_a_screen()
    {
        program.Show("CommonIntroducePanel");
        var view = Lifetime.Instantiate(new GameLooks().Read("""
            <view>
              <image sprite="page"><UiCanvas hasOwnSorting="true" sortingOrder="5000"/>
                <image sprite="popup" left="80" top="240" width="560" height="560">
                  <group left="0" right="0" top="0" bottom="0"><RectMask/>
                    <group left="30" top="380" width="0" height="0"><UiFXImage asset="effect/building_upgrade" type="bakedMesh"/></group>
                    <group left="360" top="400" width="0" height="0"><UiFXImage asset="effect/victory"/></group>
                  </group>
                  <text font="title" text="升级完成" left="40" top="300"/>
                </image>
                <image sprite="popup" left="720" top="240" width="480" height="560"/>
                <image left="1400" top="300" width="200" height="250"/>
                <image left="1620" top="300" width="200" height="250"/>
              </image>
              <group name="Hero" left="960" top="700" width="0" height="0"><UiFXImage asset="hero_mason"/></group>
              <image sprite="popup" left="860" top="620" width="480" height="120">
                <UiCanvas hasOwnSorting="true" sortingOrder="5020"/>
                <text font="title" text="石匠" left="40" mid="60"/>
              </image>
            </view>
            """), UiRoot.Instance!.RootMount.Transform);
        var scene = SceneManager.Instance!.FocusScene!;
        var world = scene.GetComponent<UiFXWorld>()!;
        var pictures = new List<Image>();
        view.GetComponentsInChildren(pictures);
        // Towers that earlier screens have shown don't know their size.
        ReleaseRegestry.Instance.Release();
        var towers = new List<UiFX>();
        foreach (var tower in (string[])["tower_arc", "tower_bolt"])
        {
            var model = ResManager.Instance.GetResAsync<AppearanceAsset>(tower);
            Assert.True(SpinWait.SpinUntil(() => model.GetResult() != null, Waiting.Patience));
            var size = model.GetResult()!.GameObject.AddComponent<UiFxModel>();
            size.UnitSize = new(4, 5);
            size.Pivot = new(0.5f, 0.1f);
            towers.Add(world.Play(tower, UiFXType.RenderTexture));
            towers[^1].Rotation = Mathematics.FromEuler(new(20, 160, 0));
        }
        Assert.True(SpinWait.SpinUntil(() =>
        {
            program.Gallery.Run(1);
            return towers.TrueForAll(tower => tower.Appearance != null);
        }, Waiting.Patience));
        var images = new List<UiFXImage>();
        view.GetComponentsInChildren(images);
        foreach (var image in images)
        {
            image.Depth = 5010;
            image.Transform.LocalRotation = Mathematics.FromEuler(new(-20, 0, 0));
            image.SetContext(scene);
        }
        foreach (var (tower, picture) in towers.Zip(pictures.Where(picture => picture.RectTransform.Rect.Size == new float2(200, 250))))
            picture.Sprite = world.GetSprite(tower);
        program.Gallery.Run(18);
        program.Gallery.ShouldLookLike("models-and-effects");
        Lifetime.DestroyNow(view);
    }

    /// <summary>The game, which enters its domain anew for each screen.</summary>
    public sealed class Program : IDisposable
    {
        /// <summary>Enough for a screen to have come in, and few enough for a notice to be still there.</summary>
        private const int Frames = 40;

        /// <summary>The frames that screens need whose parts come in one after another.</summary>
        private static readonly Dictionary<string, int> LongerFrames = new()
        {
            ["ChapterEnd"] = 780,
            ["CombatAward"] = 80,
            ["CombatComplete"] = 300,
            ["LevelUpAwardPanel"] = 80,
            ["TaskComplete"] = 80,
        };

        /// <summary>The others pass unseen, which is ten times faster.</summary>
        private const int DrawnFrames = 3;

        private static readonly (int Width, int Height)[] Windows = [(1280, 720), (960, 720), (1152, 720), (1560, 720)];

        private readonly DirectoryInfo _data = Directory.CreateTempSubdirectory("gallery-");

        public Program()
        {
            ContentAssembly.Register(typeof(GameApp).Assembly);
            ContentAssembly.Register(typeof(Init).Assembly);
            DataFolder.Use(_data.FullName);
            Preferences.Current = new(Path.Combine(_data.FullName, "preferences.json"));
            AssetCatalog.RuntimePath = Content;
            AssetCatalog.Current = DispatchProxy.Create<IAssetCatalog, PromptCatalog>();
            GameApp.SingleScreen = ("ScreenWindow", null);
            Lifetime.Instantiate(AssetCatalog.Current.Load<GameObject>("GameEngine").Result!);
            Gallery.Run(10);
        }

        public Gallery Gallery { get; } = new(1280, 720);

        public void Show(string screen)
        {
            SharedRandom.SetSeed(1);
            // What the examples of other screens have given to the player isn't seen. The last game saves it while it ends.
            AppNode.Instance.SwitchDomain("Start");
            // Or else the next screen would still find the last one's parts.
            Lifetime.BuryCondemned();
            Preferences.Current = new(Path.Combine(_data.FullName, $"{screen}.json"));
            GameApp.SingleScreen = (screen, null);
            AppNode.Instance.SwitchDomain("Game");
            Gallery.LookAway(() => Gallery.Run(LongerFrames.GetValueOrDefault(screen, Frames) - DrawnFrames));
            Gallery.Run(DrawnFrames);
        }

        /// <summary>Finds the texts for which the open screen has too little room in a window of any usual shape.</summary>
        public List<string> FindCutTexts(string screen)
        {
            var cut = new List<string>();
            var tables = new TableTexts(SceneManager.Instance!.FocusScene!);
            Pipeline.Stop();
            foreach (var (width, height) in Windows)
            {
                InputQueue.Resize(width, height);
                Gallery.Run(2);
                foreach (var (key, label) in FindLabels())
                {
                    var shown = label.Text;
                    // One that begins so is a format, in which no number stands yet.
                    var texts = tables.Of(screen, key).Prepend(shown).Where(text => !text.StartsWith("_&", StringComparison.Ordinal));
                    cut.AddRange(texts.Where(text => IsCut(label, text)).Select(text => $"{key} in {width}x{height}: {text}"));
                    label.Text = shown;
                }
            }
            InputQueue.Resize(Windows[0].Width, Windows[0].Height);
            Gallery.Run(2);
            return cut;
        }

        /// <summary>Finds all labels with their keys, or their names where the text is always the same.</summary>
        private static IEnumerable<(string Key, Label Label)> FindLabels()
        {
            var views = new List<UiViewComponent>();
            UiRoot.Instance!.GameObject.GetComponentsInChildren(views, includeInactive: true);
            var keys = views.SelectMany(view => view.elements.elements).Where(element => element.Element is Label)
                .ToLookup(element => element.Element, element => element.Key);
            var labels = new List<Label>();
            UiRoot.Instance.GameObject.GetComponentsInChildren(labels, includeInactive: true);
            return labels.ConvertAll(label => (keys[label].FirstOrDefault() ?? label.GameObject.Name, label));
        }

        private static bool IsCut(Label label, string text)
        {
            label.Text = text;
            LayoutPass.RebuildNow(UiRoot.Instance!.RootCanvas.RectTransform);
            return label.IsCut;
        }

        public void Dispose()
        {
            FrameLoop.Quit();
            GameApp.SingleScreen = null;
            Gallery.Dispose();
            _data.Delete(recursive: true);
        }
    }

    /// <summary>Has everything there at once, so that each frame of a picture is the same in every run.</summary>
    public class PromptCatalog : DispatchProxy
    {
        private readonly LocalCatalog _catalog = KnownRows.Open(Path.Combine(Content, "catalog.json"));

        protected override object? Invoke(MethodInfo? method, object?[]? arguments)
        {
            var answer = method!.Invoke(_catalog, arguments);
            (answer as AssetHandle)?.WaitForCompletion();
            return answer;
        }
    }
}
