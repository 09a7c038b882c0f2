/*
 * Grows random component trees and checks that their hooks arrive in a legal order. Live builds a
 * tree, takes random steps through Do, settles it, compares who runs with who may run, then
 * destroys the root and expects the whole tree to be gone. Branch, Trunk and Leaf pass their hooks
 * to a Life, whose Reach checks the moment and may call Do again from inside the hook, or throw.
 * Pending loads and unloads wait in _work until Finish ends them. The first wrong moment is kept
 * in _fault, and _steps holds the trail that Tell prints with a failure.
 */
using Framework.Base;

namespace Framework.Tests.Base;

/// <summary>
/// Trees grow, load, fail, start, stop and go in any order, also from within their own hooks. No part may skip a moment of its life or
/// live through one twice, and each runs exactly when its place in the tree says so.
/// </summary>
public sealed class RandomLivesTests : IDisposable
{
    private readonly Journal _journal = new();
    private readonly List<Life> _lives = [];
    /// <summary>
    /// Loads and unloads that have not ended. Live does not clear it, because Settle only returns
    /// once it is empty.
    /// </summary>
    private readonly List<Async> _work = [];
    private readonly List<string> _steps = [];
    private Random _random = null!;

    /// <summary>How many hooks are being interfered with, one inside another.</summary>
    private int _depth;
    /// <summary>
    /// Set while Settle runs: Reach then checks and notes the moment but neither interferes nor
    /// throws. Finish may still end work with an error.
    /// </summary>
    private bool _isCalm;
    /// <summary>
    /// Drawn once per tree. When false, neither hooks nor work throw "stumbled", though work may
    /// still be cancelled.
    /// </summary>
    private bool _canFail;
    private bool _isEnding;

    /// <summary>The first moment that came out of turn.</summary>
    private string? _fault;

    public void Dispose() => _journal.Dispose();

    [Theory]
    [InlineData(1)]
    [InlineData(2)]
    [InlineData(3)]
    public void Any_order_of_life_stays_sound(int seed)
    {
        // One generator serves all trees of a seed, so a failing tree only comes back when the
        // seed is run from its first tree.
        _random = new(seed);
        for (var tree = 0; tree < 1000; tree++)
            Live();
    }

    private void Live()
    {
        _lives.Clear();
        _steps.Clear();
        _canFail = _random.Next(2) == 0;
        _isEnding = false;
        var root = new Trunk(this);
        root.Initialize();
        LoadableHelper.LoadAsync(root).Then(_ => root.runner.Restore());
        for (var step = _random.Next(40); step > 0; step--)
            Do();
        Settle();
        Assert.True(_fault == null, _fault);
        // Without failures a part must run exactly when it may. With them it may have been left
        // standing, but running where it may not is wrong in either case.
        foreach (var life in _lives.Where(life => !life.IsGone))
            Assert.True(life.IsRunning == life.MayRun || _canFail && !life.IsRunning, Tell($"{life} runs: {life.IsRunning}"));

        // Set before the root is put to rest, because hooks called from here on can reach Do,
        // which must not wake the root again.
        _isEnding = true;
        root.runner.Active = false;
        root.Destroy();
        for (var step = _random.Next(10); step > 0; step--)
            Do();
        Settle();
        Assert.True(_fault == null, _fault);
        foreach (var life in _lives)
            Assert.True(life.IsGone, Tell($"{life} stayed"));
        // Only the planned failures may reach the log. The list is emptied afterwards, so that the
        // next tree answers for its own entries alone.
        foreach (var error in _journal.Errors)
            Assert.True(error.Contains("stumbled"), Tell(error));
        _journal.Errors.Clear();
    }

    private string Tell(string what) => $"{what}\nafter {string.Join(", ", _steps)}";

    /// <summary>All work ends, and nobody interferes any more.</summary>
    private void Settle()
    {
        _steps.Add("settle");
        _isCalm = true;
        // At least five frames pass, and more as long as work is left: ending one work can call
        // hooks that add another, and so can a frame.
        for (var frame = 0; frame < 5 || _work.Count > 0; frame++)
        {
            while (_work.Count > 0)
                Finish(_work[0]);
            DriverHelper.Update();
        }
        _isCalm = false;
    }

    private void Do()
    {
        // Of twelve draws five grow, one takes, two wake or rest, two end work and two run a
        // frame. A draw whose condition does not hold does nothing.
        var life = _lives[_random.Next(_lives.Count)];
        if (life.IsGone)
            return;
        switch (_random.Next(12))
        {
            case < 5 when life.Owner is RunnableNode node && !LoadableHelper.IsUnloaded(node):
                Grow(node);
                break;
            case 5 when life.CanBeTaken:
                Take(life);
                break;
            case 6 or 7 when !_isEnding || life.Owner is not IRootNode:
                life.IsActive = !life.IsActive;
                _steps.Add($"{(life.IsActive ? "wake" : "rest")} {life}");
                RunnableHelper.SetActive((IRunnable)life.Owner, life.IsActive);
                break;
            case 8 or 9 when _work.Count > 0:
                Finish(_work[_random.Next(_work.Count)]);
                break;
            // Only outside of hooks, so that a frame is never started from within another one.
            case > 9 when _depth == 0:
                _steps.Add("frame");
                DriverHelper.Update();
                break;
        }
    }

    private void Grow(RunnableNode node)
    {
        // The constructor enters the part in _lives, so it must be gone in the end even if adding
        // it stumbles.
        IComponent part = _random.Next(2) == 0 ? new Branch(this) : new Leaf(this);
        _steps.Add($"{part} to {node}");
        Try(() => node.AddComponent(part));
    }

    /// <summary>Whoever takes a part out of its tree lets it go.</summary>
    private void Take(Life life)
    {
        _steps.Add($"take {life}");
        life.Owner.Context!.RemoveComponent(life.Owner);
        // A node is destroyed directly. A leaf is deleted when its unloading ends, or at once if
        // there is nothing to wait for.
        if (life.Owner is RunnableNode node)
            node.Destroy();
        else if (LoadableHelper.UnloadAsync((ILoadable)life.Owner) is { } unloading)
            unloading.On(_ => Try(() => Instantiation.Delete(life.Owner)));
        else
            Try(() => Instantiation.Delete(life.Owner));
    }

    private static void Try(Action action)
    {
        // Swallows the planned failure alone; any other exception goes on to the caller.
        try { action(); }
        catch (InvalidOperationException exception) when (exception.Message.Contains("stumbled")) { }
    }

    private void Finish(Async work)
    {
        // Taken off the list first, since completing it may call hooks that pick from the same
        // list. Of eight draws, 0 fails if the tree allows it, 1 cancels and the rest end well.
        _work.Remove(work);
        work.Exception = _random.Next(8) switch
        {
            0 when _canFail => new InvalidOperationException("stumbled"),
            1 => new AsyncCanelException(),
            _ => null,
        };
        _steps.Add($"{work.State} ends {work.Exception?.Message}");
        work.Completed();
    }

    /// <summary>What one part has been through.</summary>
    private sealed class Life
    {
        private readonly RandomLivesTests _test;
        private readonly string _name;
        private string _moment = "born";

        public Life(RandomLivesTests test, IComponent owner)
        {
            _test = test;
            Owner = owner;
            // The number is the count before this part is added, so the root is node0 and the next
            // part node1 or leaf1.
            _name = (owner is RunnableNode ? "node" : "leaf") + test._lives.Count;
            test._lives.Add(this);
        }

        public IComponent Owner { get; }
        public bool IsActive { get; set; } = true;
        public bool IsGone => _moment == "destroy";
        public bool IsRunning => _moment == "start";
        /// <summary>
        /// Looks one level up only: the parent's own state already depends on the parts above it. A
        /// part without a parent may not run unless it is a root.
        /// </summary>
        public bool MayRun => IsActive && (Owner is IRootNode || Owner.Context is Branch { Life.IsRunning: true });

        public bool CanBeTaken
        {
            get
            {
                var parts = new List<IComponent>();
                Owner.Context?.GetComponents(parts);
                // The parent must list the part, and the part must be loading or loaded. A root
                // without a context has an empty list and is not taken.
                return parts.Contains(Owner) && ((ILoadable)Owner).loader.LoadStatus is ELoadStatus.Loading or ELoadStatus.Loaded;
            }
        }

        public override string ToString() => _name;

        /// <summary>The next moment, which must follow on one of these.</summary>
        public void Reach(string moment, params string[] after)
        {
            if (!after.Contains(_moment))
                _test._fault ??= _test.Tell($"{_name}: {moment} after {_moment}");
            // Set before anything interferes, so nested steps see the new moment, and a hook that
            // throws below still counts as lived through.
            _moment = moment;
            // Hooks at depth 0, 1 and 2 may interfere; one nested deeper is only checked, which
            // bounds the recursion.
            if (_test._isCalm || _test._depth > 2)
                return;
            _test._steps.Add($"({_name} {moment}");
            _test._depth++;
            if (_test._random.Next(5) == 0)
                _test.Do();
            _test._depth--;
            _test._steps.Add(")");
            if (!_test._canFail || _test._random.Next(30) != 0)
                return;
            _test._steps.Add($"{_name} stumbles");
            throw new InvalidOperationException($"{_name} stumbled");
        }

        /// <summary>Loads or unloads the part, at once or after a while.</summary>
        public void Work(IAsyncGroup group)
        {
            // One time in three the part gets work to wait for; otherwise it adds nothing to the
            // group.
            if (_test._random.Next(3) > 0)
                return;
            // Load and Unload call this before Reach, so the label names the moment before: a load
            // reads "node0's initialise".
            var work = new Async { State = $"{_name}'s {_moment}" };
            _test._work.Add(work);
            work.Join(group);
        }

        public void Initialise() => Reach("initialise", "born");

        public void Load(IAsyncGroup group)
        {
            Work(group);
            Reach("load", "initialise");
        }

        public void Loaded() => Reach("loaded", "load");
        /// <summary>
        /// Also follows "end", because a part that was put to rest can be woken again.
        /// </summary>
        public void Start() => Reach("start", "loaded", "end");
        public void End() => Reach("end", "start");

        public void Unload(IAsyncGroup group)
        {
            Work(group);
            Reach("unload", "loaded", "end");
        }

        public void Unloaded() => Reach("unloaded", "unload");
        /// <summary>
        /// A part may go before it was loaded, or even before it was initialised, but not straight
        /// from running or loaded.
        /// </summary>
        public void Destroy() => Reach("destroy", "unloaded", "initialise", "born");

        public void Tick()
        {
            if (!IsRunning)
                _test._fault ??= _test.Tell($"{_name} is ticked after {_moment}");
        }
    }

    private class Branch : RunnableNode, IUpdate
    {
        public Branch(RandomLivesTests test) => Life = new(test, this);

        public Life Life { get; }

        public override string ToString() => Life.ToString();

        public void Update() => Life.Tick();

        public override void OnAsyncLoad(IAsyncGroup group)
        {
            // The moment is noted first in the overrides that call their base. If it stumbles, the
            // base call is not reached.
            Life.Load(group);
            base.OnAsyncLoad(group);
        }

        public override void OnLoaded() => Life.Loaded();

        public override void OnStart()
        {
            Life.Start();
            base.OnStart();
        }

        public override void OnEnd()
        {
            Life.End();
            base.OnEnd();
        }

        public override void OnAsyncUnload(IAsyncGroup group)
        {
            Life.Unload(group);
            base.OnAsyncUnload(group);
        }

        public override void OnUnloaded() => Life.Unloaded();

        protected override void OnInitialized() => Life.Initialise();

        protected override void OnDestroy() => Life.Destroy();
    }

    private sealed class Trunk(RandomLivesTests test) : Branch(test), IRootNode;

    private sealed class Leaf : FullyComponent, IInitializable, IDestroyable, IUpdate
    {
        private readonly Life _life;

        public Leaf(RandomLivesTests test) => _life = new(test, this);

        public override string ToString() => _life.ToString();

        public void Initialize() => _life.Initialise();

        public override void OnAsyncLoad(IAsyncGroup group) => _life.Load(group);

        public override void OnLoaded() => _life.Loaded();

        public override void OnStart() => _life.Start();

        public override void OnEnd() => _life.End();

        public override void OnAsyncUnload(IAsyncGroup group) => _life.Unload(group);

        public override void OnUnloaded() => _life.Unloaded();

        public void Destroy() => _life.Destroy();

        public void Update() => _life.Tick();
    }
}
