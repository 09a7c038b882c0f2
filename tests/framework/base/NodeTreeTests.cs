/*
 * Checks the life of a component tree: initialising, loading, starting, ticking, stopping,
 * unloading and destroying, with components that are slow, fail, throw, or come and go halfway.
 * Actors and stage nodes write each step to a shared journal, and the tests compare that story as
 * text. Reading the journal also empties it, so each Read covers just what happened since the last
 * one. A test holds back an actor's Loading or Unloading and completes it later to choose the
 * moment a step ends, and uses the actor's Initializing and Starting hooks to interfere in the
 * middle of a walk.
 */
using Framework.Base;

namespace Framework.Tests.Base;

/// <summary>A root with the components a and c and, between them, a child node with the component b.</summary>
public sealed class NodeTreeTests : IDisposable
{
    private readonly Journal _journal = new();
    private readonly RootStage _root;
    private readonly StageNode _child;
    private readonly Actor _a;
    private readonly Actor _b;
    private readonly Actor _c;

    public NodeTreeTests()
    {
        _root = new(_journal);
        _child = new(_journal, "child");
        _a = new(_journal, "a");
        _b = new(_journal, "b");
        _c = new(_journal, "c");
        // The child has its component before it joins the root. The order of the next three calls
        // is the order in which the expected stories walk the tree.
        _child.AddComponent(_b);
        _root.AddComponent(_a);
        _root.AddComponent(_child);
        _root.AddComponent(_c);
    }

    public void Dispose()
    {
        // DriverHelper is static and would go on ticking a tree that is still active during later
        // tests.
        _root.runner.Active = false;
        _journal.Dispose();
    }

    [Fact]
    public void Who_misses_a_component_learns_its_name()
    {
        // Both calls start at the child: the first finds its own component, the second goes up to
        // the root.
        Assert.Same(_b, _child.Require<Actor>());
        Assert.Same(_root, _child.Require<RootStage>());
        Assert.Contains(nameof(NodeTreeTests), Assert.Throws<InvalidOperationException>(_child.Require<NodeTreeTests>).Message);
    }

    [Fact]
    public void A_tree_lives_and_dies_in_order()
    {
        _root.Initialize();
        // The second call adds nothing to the journal, as each init entry appears once below.
        _root.Initialize();
        Assert.Equal("init-root init-a init-child init-b after-init-child init-c after-init-root", _journal.Read());

        // With no load held back, everything is loaded before the call returns, and null says
        // there is nothing to wait for.
        Assert.Null(LoadableHelper.LoadAsync(_root));
        Assert.Equal("load-a loaded-a load-b loaded-b loaded-child load-c loaded-c loaded-root", _journal.Read());

        _root.runner.Restore();
        Assert.Equal("start-root start-a start-child start-b start-c", _journal.Read());

        // Starting goes from parent to children, ticking the other way: b before child, and root
        // last.
        DriverHelper.Update();
        Assert.Equal("tick-a tick-b tick-child tick-c tick-root", _journal.Read());

        _root.runner.Active = false;
        Assert.Equal("end-root end-a end-child end-b end-c", _journal.Read());
        // The tree is stopped, so this must leave no ticks at the head of the next story.
        DriverHelper.Update();

        _root.Destroy();
        // Unloading runs backwards, c before child before a, and a node is unloaded only after its
        // components. The child's before-unload hook shows up twice: once for the root's unload
        // and once for its own.
        Assert.Equal(
            "before-unload-child before-unload-root unload-c unloaded-c destroy-c " +
            "before-unload-child unload-b unloaded-b destroy-b unloaded-child destroy-child " +
            "unload-a unloaded-a destroy-a unloaded-root destroy-root", _journal.Read());
        Assert.Null(_a.Context);
        Assert.Empty(_journal.Errors);

        _root.Destroy();
        Assert.Equal("root DisposeRepeated!!", _journal.ReadError());
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void A_tree_waits_for_every_load_and_unload_below_it(bool failsToUnload)
    {
        _b.Loading = new();
        _c.Loading = new();
        _b.Unloading = new();
        var loading = LoadableHelper.LoadAsync(_root);
        loading.Then(_ => _journal.Write("then"));
        // Loads run side by side: c finishes while b is still pending, and the root waits for the
        // slower one.
        _c.Loading.Completed();
        Assert.Equal("load-a loaded-a load-b load-c loaded-c", _journal.Read());

        _b.Loading.Completed();
        Assert.Equal("loaded-b loaded-child loaded-root then", _journal.Read());

        _root.Destroy();
        // Drops the entries of c and a, which are gone already; neither waited for b.
        _journal.Read();
        Assert.Equal(ELoadStatus.Unloading, _root.loader.LoadStatus);
        // A failed unload counts as finished, so both cases expect the same story.
        _b.Unloading.Exception = failsToUnload ? new IOException("disk full") : null;
        _b.Unloading.Completed();
        Assert.Equal("unloaded-b destroy-b unloaded-child destroy-child unloaded-root destroy-root", _journal.Read());
    }

    [Fact]
    public void What_throws_while_the_tree_goes_keeps_nobody_else_alive()
    {
        _root.AddComponent(new StuckComponent());
        LoadableHelper.LoadAsync(_root);
        _journal.Read();
        _root.Destroy();
        var story = _journal.Read();
        Assert.StartsWith("before-unload-child before-unload-root unload-c", story);
        Assert.EndsWith("unload-a unloaded-a destroy-a unloaded-root destroy-root", story);
        // One error comes from BeforeUnload and one from Destroy; neither keeps the remaining
        // components from being unloaded.
        Assert.Equal(2, _journal.Errors.Count(error => error.Contains("stuck")));
    }

    [Fact]
    public void A_failed_load_keeps_the_tree_from_starting_and_is_told_once_with_component_and_cause()
    {
        _b.Loading = new();
        // Restore is called although the load failed, to show that the runner itself refuses to
        // start.
        LoadableHelper.LoadAsync(_root).Then(_ => _root.runner.Restore());
        _b.Loading.Exception = new InvalidDataException("no such picture");
        _b.Loading.Completed();

        Assert.False(_root.runner.Started);
        // A failed load still ends as Loaded, so the status alone does not tell whether the tree
        // can run.
        Assert.Equal(ELoadStatus.Loaded, _root.loader.LoadStatus);
        var error = _journal.ReadError();
        Assert.Contains("b failed to load", error);
        Assert.Contains("no such picture", error);
    }

    [Fact]
    public void A_load_that_throws_fails_like_any_other()
    {
        var broken = new BrokenComponent();
        _child.AddComponent(broken);
        LoadableHelper.LoadAsync(_root).Then(_ => _root.runner.Restore());
        // The exception is thrown inside the child, yet the root's next component is loaded as
        // usual.
        Assert.Contains("loaded-c", _journal.Read());

        DriverHelper.Update();
        Assert.False(_root.runner.Started);
        Assert.Equal(ELoadStatus.Loaded, _root.loader.LoadStatus);
        Assert.Contains("broken wheel", _journal.ReadError());
    }

    [Fact]
    public void What_can_not_be_initialised_is_named_and_keeps_the_tree_from_starting()
    {
        _b.Initializing = () => throw new InvalidDataException("no such table");
        _root.Initialize();
        // The component that throws is destroyed on the spot, and the walk goes on with the rest.
        Assert.Equal("init-root init-a init-child init-b destroy-b after-init-child init-c after-init-root", _journal.Read());
        var error = _journal.ReadError();
        Assert.Contains("b can't be initialised", error);
        Assert.Contains("no such table", error);

        LoadableHelper.LoadAsync(_root).Then(_ => _root.runner.Restore());
        DriverHelper.Update();
        // b takes no part in loading any more. This load reports no error, but the earlier failure
        // still keeps the root from starting.
        Assert.Equal("load-a loaded-a load-c loaded-c loaded-child loaded-root", _journal.Read());
        Assert.False(_root.runner.Started);
        Assert.Empty(_journal.Errors);
    }

    [Fact]
    public void What_is_added_while_others_are_initialised_is_initialised_once()
    {
        _a.Initializing = () => _root.AddComponent(new Actor(_journal, "added"));
        _root.Initialize();
        // The newcomer is initialised at once, in the middle of the walk, and not a second time
        // when the walk reaches the end of the list.
        Assert.Equal("init-root init-a init-added init-child init-b after-init-child init-c after-init-root", _journal.Read());
    }

    [Fact]
    public void What_is_added_while_the_tree_goes_goes_with_it()
    {
        _root.Initialize();
        LoadableHelper.LoadAsync(_root);
        // Holds the root in its unloading state while the two actors are added.
        _a.Unloading = new();
        _root.Destroy();
        _journal.Read();
        var (quick, slow) = (new Actor(_journal, "quick"), new Actor(_journal, "slow") { Loading = new() });
        _root.AddComponent(quick);
        _root.AddComponent(slow);
        // A component that joins a dying tree goes through its whole life at once. The slow one
        // can't be unloaded before its load has ended.
        Assert.Equal("init-quick load-quick loaded-quick unload-quick unloaded-quick destroy-quick init-slow load-slow", _journal.Read());

        _a.Unloading.Completed();
        Assert.Equal("unloaded-a destroy-a", _journal.Read());
        // The root has waited for the newcomer too: a is gone by now, but the root is unloaded
        // only after slow.
        slow.Loading.Completed();
        Assert.Equal("loaded-slow unload-slow unloaded-slow destroy-slow unloaded-root destroy-root", _journal.Read());
    }

    [Fact]
    public void What_is_added_while_the_tree_loads_delays_it()
    {
        _b.Loading = new();
        LoadableHelper.LoadAsync(_root);
        var late = new Actor(_journal, "late") { Loading = new() };
        _root.AddComponent(late);
        // The load that was pending at first is done, but the one added later still holds the root
        // back.
        _b.Loading.Completed();
        Assert.Equal(ELoadStatus.Loading, _root.loader.LoadStatus);

        late.Loading.Completed();
        Assert.Equal(ELoadStatus.Loaded, _root.loader.LoadStatus);
    }

    [Fact]
    public void What_is_added_from_within_the_loading_hook_is_waited_for()
    {
        var late = new Actor(_journal, "late") { Loading = new() };
        var node = new AddingNode(late);
        LoadableHelper.LoadAsync(node);
        Assert.Equal(ELoadStatus.Loading, node.loader.LoadStatus);

        late.Loading.Completed();
        Assert.Equal(ELoadStatus.Loaded, node.loader.LoadStatus);
    }

    [Fact]
    public void What_is_added_to_a_running_tree_starts_once_it_is_loaded()
    {
        Run();
        var (quick, slow, failing) = (new Actor(_journal, "quick"), new Actor(_journal, "slow"), new Actor(_journal, "failing"));
        slow.Loading = new();
        failing.Loading = new();
        _child.AddComponent(quick);
        _child.AddComponent(slow);
        _child.AddComponent(failing);
        // Each newcomer starts when its own load is done, without waiting for the others: quick
        // starts before slow has even begun to load.
        Assert.Equal("load-quick loaded-quick start-quick load-slow load-failing", _journal.Read());

        slow.Loading.Completed();
        Assert.Equal("loaded-slow start-slow", _journal.Read());

        failing.Loading.Exception = new InvalidDataException();
        failing.Loading.Completed();
        // It counts as loaded but gets no start entry, unlike slow.
        Assert.Equal("loaded-failing", _journal.Read());
        Assert.Contains("failing failed to load", _journal.ReadError());
    }

    [Fact]
    public void A_walk_leaves_nobody_out_when_components_come_and_go()
    {
        var added = new Actor(_journal, "added");
        // Changes the root's list while it is being walked: a drops out, which moves child and c
        // forward, and a new actor joins at the end.
        _a.Starting = () =>
        {
            _root.RemoveComponent(_a);
            _root.AddComponent(added);
        };
        // The added actor starts at once and just once, and child, b and c still get their turn.
        Assert.EndsWith("start-root start-a end-a load-added loaded-added start-added start-child start-b start-c", Run());

        DriverHelper.Update();
        Assert.Equal("tick-added tick-b tick-child tick-c tick-root", _journal.Read());
    }

    [Fact]
    public void What_is_stopped_while_it_starts_is_not_ticked()
    {
        _a.Starting = () => _root.runner.Active = false;
        // Only what had started is ended. The walk breaks off after a, so child, b and c have
        // neither a start nor an end entry.
        Assert.EndsWith("start-root start-a end-root end-a", Run());

        DriverHelper.Update();
        Assert.Equal("", _journal.Read());
    }

    [Fact]
    public void A_removed_component_stops_and_stays_loaded()
    {
        Run();
        // Removing stops the whole branch but neither unloads nor destroys it, so that is left to
        // whoever removed it.
        Assert.True(_root.RemoveComponent(_child));
        Assert.Equal("end-child end-b", _journal.Read());
        Assert.Null(_child.Context);
        Assert.Equal(ELoadStatus.Loaded, _child.loader.LoadStatus);

        Assert.False(_root.RemoveComponent(_child));
        Assert.Equal("Remove a component not belongs to the node", _journal.ReadError());
    }

    [Fact]
    public void A_start_that_throws_stops_nobody_else()
    {
        _a.Starting = () => throw new InvalidOperationException("no key");
        Run();
        Assert.True(_c.runner.Started);
        Assert.Contains("no key", _journal.ReadError());
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void An_unload_asked_for_while_loading_waits_for_the_load(bool fails)
    {
        _b.Loading = new();
        LoadableHelper.LoadAsync(_root);
        _root.Destroy();
        // The request is remembered rather than refused. The unload begins when b's load ends,
        // whether it succeeds or fails.
        Assert.Equal(ELoadStatus.Loading, _root.loader.LoadStatus);
        _journal.Read();

        _b.Loading.Exception = fails ? new InvalidDataException() : null;
        _b.Loading.Completed();
        var story = _journal.Read();
        Assert.StartsWith("loaded-b loaded-child loaded-root before-unload-child", story);
        Assert.EndsWith("unloaded-root destroy-root", story);
    }

    [Fact]
    public void A_second_unload_is_reported_and_ends_with_the_first()
    {
        LoadableHelper.LoadAsync(_root);
        _b.Unloading = new();
        LoadableHelper.UnloadAsync(_root);
        _journal.Read();

        // The second request does no work of its own; it is reported, and completing b once
        // finishes both.
        _root.Destroy();
        Assert.Contains("Can't UnloadAsync On State Unloading", _journal.ReadError());
        Assert.Equal("", _journal.Read());

        _b.Unloading.Completed();
        Assert.EndsWith("unloaded-root destroy-root", _journal.Read());
    }

    [Fact]
    public void Misuse_is_refused_by_name()
    {
        Assert.False(_root.AddComponent(null));
        LoadableHelper.LoadAsync(_child);
        LoadableHelper.LoadAsync(_child);
        Assert.Equal("It have been loaded but to be loaded again!!!!!!!", _journal.ReadError());

        var fresh = new RunnableNode();
        LoadableHelper.UnloadAsync(fresh);
        Assert.Contains("Can't UnloadAsync On State None", _journal.ReadError());
        // Nothing was loaded, so the call is reported as an error, yet it still moves the node to
        // Unloaded. The checks below rely on that.
        Assert.Equal(ELoadStatus.Unloaded, fresh.loader.LoadStatus);
        LoadableHelper.UnloadAsync(fresh);
        Assert.Equal("It have been unloaded but to be unloaded again!!!!!!!", _journal.ReadError());

        // Unloaded is final in both directions: such a node takes no components and can't become
        // one.
        var error = Assert.Throws<Exception>(() => fresh.AddComponent(_a));
        Assert.Equal("AddComponent a to Runnable Node Framework.Base.RunnableNode that has been unloaded", error.Message);
        error = Assert.Throws<Exception>(() => _root.AddComponent(fresh));
        Assert.Equal("component Framework.Base.RunnableNode has been unloaded", error.Message);
    }

    [Fact]
    public void Components_are_found_here_and_above()
    {
        // The nearest match wins: the child's own b is returned, not the root's a.
        Assert.Same(_b, _child.FindComponent<Actor>(true));
        Assert.Same(_child, _child.FindComponent<StageNode>(true));
        // Looks only among the components, whereas FindComponent above counted the node itself as
        // well.
        Assert.Null(_child.GetComponent<StageNode>());
        Assert.Same(_root, _child.FindParent<IRootNode>(true));
        // With false the search does not leave the node, so not even its direct parent is found.
        Assert.Null(_child.FindParent<IRootNode>(false));
        Assert.True(_child.HasComponent(_a, true));
        Assert.False(_child.HasComponent(_a, false));
        Assert.False(new StageNode(_journal, "bare").HasComponent(_a, true));

        // The list starts with b to show that matches are appended and nothing is cleared. The
        // child's b is not added again, so the search stays on the root's own components.
        var found = new List<Actor> { _b };
        _root.GetComponents(found);
        Assert.Equal([_b, _a, _c], found);
    }

    [Fact]
    public void A_second_component_of_exactly_the_same_type_is_refused()
    {
        var node = new RunnableNode();
        // A derived component does not block its base type: only an exact match counts as a second
        // one, and passing true allows even that.
        node.AddComponent(new DerivedComponent());
        Assert.NotNull(node.AddComponent<PlainComponent>(false));
        Assert.Null(node.AddComponent<PlainComponent>(false));
        Assert.Equal($"Already Has Component{typeof(PlainComponent)}", _journal.ReadError());
        Assert.NotNull(node.AddComponent<PlainComponent>(true));
    }

    /// <summary>
    /// Loads and starts the tree and returns the story so far. Initialize is not called, and a load
    /// held back by the test would still be pending when Restore runs.
    /// </summary>
    private string Run()
    {
        LoadableHelper.LoadAsync(_root);
        _root.runner.Restore();
        return _journal.Read();
    }

    private class PlainComponent : AbstractComponent;

    private sealed class DerivedComponent : PlainComponent;

    private sealed class BrokenComponent : LoadableComponent
    {
        public override void OnAsyncLoad(IAsyncGroup group) => throw new InvalidOperationException("broken wheel");
    }

    private sealed class StuckComponent : LoadableComponent, IBeforeUnload, IDestroyable
    {
        public void BeforeUnload() => throw new InvalidOperationException("stuck");

        public void Destroy() => throw new InvalidOperationException("stuck");
    }

    private sealed class AddingNode(IComponent late) : RunnableNode
    {
        public override void OnAsyncLoad(IAsyncGroup group)
        {
            // The base call comes first, so the component joins when the node's own loading is
            // already under way.
            base.OnAsyncLoad(group);
            AddComponent(late);
        }
    }
}
