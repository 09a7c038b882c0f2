using System.Reflection;
using Engine.Content;
using Engine.Drawing;
using Engine.Machine;
using Engine.Maths;
using Engine.Objects;
using Framework.App;
using Game.Start;

namespace Gallery.Tests.Screens;

/// <summary>Every screen file has a picture here, taken as ./play --screen shows it.</summary>
public sealed class ScreenTests(ScreenTests.Program program) : IClassFixture<ScreenTests.Program>
{
    private static readonly string Content = Path.GetFullPath(Path.Combine(AppContext.BaseDirectory, "../../Client/release/content"));
    private static readonly string Files = Path.GetFullPath(Path.Combine(AppContext.BaseDirectory, "../../../../content/screens"));

    public static TheoryData<string> All =>
        [.. from file in Directory.GetFiles(Files, "*.xml", SearchOption.AllDirectories) orderby file select Path.GetFileNameWithoutExtension(file)];

    [Theory]
    [MemberData(nameof(All))]
    public void A_screen_looks_as_it_was_designed(string screen)
    {
        program.Show(screen);
        program.Gallery.ShouldLookLike(screen);
    }

    /// <summary>The game, which enters its domain anew for each screen.</summary>
    public sealed class Program : IDisposable
    {
        /// <summary>Enough for a screen to have come in, and few enough for a notice to be still there.</summary>
        private const int Frames = 40;

        /// <summary>For those whose parts come in one after another.</summary>
        private static readonly Dictionary<string, int> LongerFrames = new()
        {
            ["CombatAward"] = 80,
            ["CombatComplete"] = 300,
            ["LevelUpAwardPanel"] = 80,
            ["TaskComplete"] = 80,
        };

        /// <summary>The others pass unseen, which is ten times faster.</summary>
        private const int DrawnFrames = 3;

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
            Preferences.Current = new(Path.Combine(_data.FullName, $"{screen}.json"));
            GameApp.SingleScreen = (screen, null);
            AppNode.Instance.SwitchDomain("Game");
            Pipeline.Stop();
            Gallery.Run(LongerFrames.GetValueOrDefault(screen, Frames) - DrawnFrames);
            Pipeline.Start(Gallery.Device);
            Gallery.Run(DrawnFrames);
        }

        public void Dispose()
        {
            FrameLoop.Quit();
            Gallery.Dispose();
            _data.Delete(recursive: true);
        }
    }

    /// <summary>Has everything there at once, so that each frame of a picture is the same in every run.</summary>
    public class PromptCatalog : DispatchProxy
    {
        private readonly LocalCatalog _catalog = new(Path.Combine(Content, "catalog.json"));

        protected override object? Invoke(MethodInfo? method, object?[]? arguments)
        {
            var answer = method!.Invoke(_catalog, arguments);
            (answer as AssetHandle)?.WaitForCompletion();
            return answer;
        }
    }
}
