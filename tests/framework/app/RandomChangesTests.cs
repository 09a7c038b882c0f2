/*
 * Puts an app of two domains with two scenes each through random steps: switching the domain,
 * running a scene or finishing a load or unload that was left open. The parts in the app, its
 * domains and its scenes report their hooks to the running test through the static Part.Test, and
 * from there may set off further steps or leave work open. Live plays one round, lets Settle
 * finish what is open, checks what remains and tears the app down. The random numbers come from a
 * seed, and the steps are recorded for the message of a failed check.
 */
using Engine.Tests;
using Framework.App;
using Framework.Assets;
using Framework.Base;
using Framework.Tests.Base;

namespace Framework.Tests.App;

/// <summary>
/// Domains and scenes change in any order, also from within the hooks of what begins and ends, and take their time to load and to go. One
/// domain with one running scene is left.
/// </summary>
public sealed class RandomChangesTests : IDisposable
{
    private readonly Journal _journal = new();
    private readonly TestCatalog _catalog = new();
    /// <summary>
    /// Loads and unloads that wait to be finished. Part.Work adds to it, and Finish takes from it
    /// in random order.
    /// </summary>
    private readonly List<Async> _work = [];
    private readonly List<string> _steps = [];
    private Random _random = null!;
    /// <summary>
    /// How many calls of Interfere are under way. A new one begins only at 0, 1 or 2, so they nest
    /// at most three deep.
    /// </summary>
    private int _depth;
    /// <summary>
    /// Set while Settle runs, so that hooks start no more changes and the open work can run out.
    /// </summary>
    private bool _isCalm;

    /// <summary>
    /// Wrappers create the parts, so the test reaches them through a static property, which has to
    /// be set before the first app is made.
    /// </summary>
    public RandomChangesTests() => Part.Test = this;

    public void Dispose()
    {
        Part.Test = null;
        _catalog.Dispose();
        _journal.Dispose();
    }

    [Theory]
    [InlineData(1)]
    [InlineData(2)]
    public void Any_order_of_changes_leaves_one_domain_with_one_scene(int seed)
    {
        _random = new(seed);
        // All rounds draw from one generator, so a round that fails can be repeated only by
        // running those before it with the same seed.
        for (var round = 0; round < 2000; round++)
            Live();
    }

    private void Live()
    {
        _steps.Clear();
        _isCalm = false;
        var app = AppNode.Create(new() { DomainAssets = [Domain("A"), Domain("B")], components = { new PartWrapper { Name = "app" } } });
        // The app starts only when its loading is over, which may need steps of Finish, so changes
        // can also come before the start.
        LoadableHelper.LoadAsync(app).Then(_ => app.AppStart());
        for (var step = _random.Next(10); step > 0; step--)
            Do();
        Settle();
        var (domains, scenes) = (new List<AppDomainNode>(), new List<SceneNode>());
        app.GetComponents(domains);
        app.Active!.GetComponents(scenes);
        Check(domains.Count == 1 && domains[0].runner.Started, $"{domains.Count} domains");
        Check(scenes.Count == 1 && scenes[0].runner.Started && SceneManager.Instance!.FocusScene == scenes[0], $"{scenes.Count} scenes");

        app.AppStop();
        app.Destroy();
        Settle();
        // Errors that begin with "RunWithScene" are accepted in a round; any other fails it. The
        // list is then emptied for the next round.
        foreach (var error in _journal.Errors)
            Check(error.StartsWith("RunWithScene", StringComparison.Ordinal), error);
        _journal.Errors.Clear();
    }

    private void Check(bool isSound, string what) => Assert.True(isSound, $"{what} after {string.Join(", ", _steps)}");

    private void Settle()
    {
        _isCalm = true;
        // Finishing one piece can open others, such as the load of the next scene, so the list is
        // looked at anew each time.
        while (_work.Count > 0)
            Finish();
    }

    private void Do()
    {
        // A case that cannot be met falls to the next: 0 or 1 with no open work runs a scene, and
        // 0 to 3 without a scene manager switches the domain. 4 and 5 switch it in any event.
        switch (_random.Next(6))
        {
            case < 2 when _work.Count > 0:
                Finish();
                break;
            case < 4 when SceneManager.Instance is { } scenes:
                var scene = _random.Next(2) == 0 ? "X" : "Y";
                _steps.Add($"scene {scene}");
                scenes.RunAsync(scene);
                break;
            default:
                var domain = _random.Next(2) == 0 ? "A" : "B";
                _steps.Add($"domain {domain}");
                AppNode.Instance.SwitchDomain(domain);
                break;
        }
    }

    private void Finish()
    {
        var work = _work[_random.Next(_work.Count)];
        // Taken out before it is completed, since completing runs hooks that may call Finish again
        // and could pick the same piece.
        _work.Remove(work);
        _steps.Add($"{work.State} ends");
        work.Completed();
    }

    private void Interfere(string moment)
    {
        // Goes on in one case out of five. The brackets in the recorded steps show what happened
        // within which hook.
        if (_isCalm || _depth > 2 || _random.Next(5) > 0)
            return;
        _steps.Add($"({moment}");
        _depth++;
        Do();
        _depth--;
        _steps.Add(")");
    }

    /// <summary>
    /// A part stands on either side of the scene manager, so changes can come from hooks of
    /// components listed before it and after it.
    /// </summary>
    private static AppDomainAsset Domain(string name)
    {
        var scenes = new SceneManagerWrapper { Scenes = [Scene("X"), Scene("Y")] };
        return new()
        {
            data = new()
            {
                Name = name,
                components = { new PartWrapper { Name = name }, scenes, new PartWrapper { Name = name + "'" } },
            }
        };
    }

    private static SceneDataAsset Scene(string name) =>
        new() { data = new() { Name = name, components = { new PartWrapper { Name = name }, new PartWrapper { Name = name + "'" } } } };

    private sealed class PartWrapper : ConfigurableComponentWrapper<Part>
    {
        public string Name = "";
    }

    private sealed class Part : ConfigurableComponent<PartWrapper>, IInitializable, IDestroyable
    {
        public static RandomChangesTests? Test { get; set; }

        public void Initialize() => Tell("begins");

        public override void OnAsyncLoad(IAsyncGroup group) => Work(group, "load");

        public override void OnLoaded() => Tell("is loaded");

        public override void OnStart() => Tell("starts");

        public override void OnEnd() => Tell("ends");

        public override void OnAsyncUnload(IAsyncGroup group) => Work(group, "unload");

        public void Destroy() => Tell("goes");

        private void Tell(string moment) => Test!.Interfere($"{data.Name} {moment}");

        /// <summary>
        /// One call in four leaves work open, which holds up the group until Finish completes it;
        /// the others add nothing to the group.
        /// </summary>
        private void Work(IAsyncGroup group, string what)
        {
            if (Test!._random.Next(4) > 0)
                return;
            var work = new Async { State = $"{data.Name}'s {what}" };
            Test._work.Add(work);
            work.Join(group);
        }
    }
}
