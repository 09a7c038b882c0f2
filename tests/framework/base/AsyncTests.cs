/*
 * Checks the contract of asynchronous operations: in which order listeners run, how groups wait
 * and gather failures, and how routines, polling and await go on after a completion. Tests
 * complete the operations by hand, so each step happens at a known point and the journal shows its
 * effect at once. An operation's exception is set before Completed is called, because listeners
 * and groups look at it during the completion.
 */
using System.Collections;
using Engine.Objects;
using Framework.Base;

namespace Framework.Tests.Base;

public sealed class AsyncTests : IDisposable
{
    private readonly Journal _journal = new();
    private readonly Async _work = new();

    public void Dispose() => _journal.Dispose();

    [Fact]
    public void Listeners_are_called_once_in_their_order()
    {
        // Plain callbacks run after the negative orders and before 0, in the sequence in which
        // they were added, whatever was added between them.
        _work.On(new Listener(_journal, "100"), 100).On(_ => _journal.Write("first"));
        _work.On(new Listener(_journal, "0"), 0).On(new Listener(_journal, "-5"), -5).On(_ => _journal.Write("second"));
        _work.Completed();
        Assert.Equal("-5 first second 0 100", _journal.Read());

        // Once the operation has completed, a listener is called as it is added, so its order
        // number no longer matters and -5 comes second.
        _work.On(_ => _journal.Write("late")).On(new Listener(_journal, "later"), -5);
        Assert.Equal("late later", _journal.Read());

        // A second completion is logged instead of thrown, and no listener hears of it.
        _work.Completed();
        Assert.Equal("Connot Completed Again!!", _journal.ReadError());
        Assert.Equal("", _journal.Read());
    }

    [Fact]
    public void A_removed_listener_is_not_called()
    {
        OnAsyncCompleted twice = _ => _journal.Write("plain");
        var ordered = new Listener(_journal, "ordered");
        _work.On(twice).On(twice).On(ordered, 0);
        // One removal takes away one registration, so "plain" is still written once. Removing a
        // listener that is no longer there does nothing.
        _work.RemoveOn(twice).RemoveOn(ordered).RemoveOn(ordered);
        _work.Completed();
        Assert.Equal("plain", _journal.Read());
    }

    [Fact]
    public void A_listener_that_throws_keeps_nobody_waiting()
    {
        // The exception goes to the log and not to the caller of Completed, and the listeners
        // behind it still get their turn.
        _work.On(_ => throw new InvalidOperationException("lost thread")).On(_ => _journal.Write("next"));
        _work.Completed();
        Assert.Equal("next", _journal.Read());
        Assert.Contains("lost thread", _journal.ReadError());
    }

    [Fact]
    public void A_group_completes_after_all_that_was_pending_when_it_joined()
    {
        var (done, other, late) = (new Async(), new Async(), new Async());
        done.Completed();
        var group = new AsyncGroup();
        group.On(_ => _journal.Write("group"));
        // An operation that has already completed without failure adds nothing to wait for.
        done.Join(group);
        Assert.True(group.Empty);

        // Joining twice must not leave the group waiting for a second completion that never comes.
        _work.Join(group).Join(group);
        other.Join(group);
        _work.On(_ => _journal.Write("work"));
        _work.Completed();
        group.End();
        // The group has been ended but still waits for other, so late can join and is waited for
        // too. That is why completing other does not yet write "group".
        late.Join(group);
        other.Completed();
        Assert.Equal("work", _journal.Read());

        late.Completed();
        Assert.Equal("group", _journal.Read());
        Assert.Null(group.Exception);
    }

    [Fact]
    public void A_group_gathers_the_failures_of_its_members()
    {
        var (good, group) = (new Async(), new AsyncGroup());
        _work.Join(group);
        good.Join(group);
        group.End();
        var failure = new InvalidDataException();
        _work.Exception = failure;
        _work.Completed();
        good.Completed();
        // Only the failed member appears in the collected exceptions; good leaves no trace.
        Assert.Equal([failure], Assert.IsType<AsyncGroupException>(group.Exception).elementExceptions);
    }

    [Fact]
    public void What_is_given_up_is_no_failure_of_its_group()
    {
        var group = new AsyncGroup();
        _work.Join(group);
        group.End();
        // Giving up is told apart from failing by this exception type, which the group does not
        // take over.
        _work.Exception = new AsyncCanelException();
        _work.Completed();
        Assert.True(group.IsCompleted);
        Assert.Null(group.Exception);
    }

    [Fact]
    public void A_routine_waits_for_what_it_yields()
    {
        var host = new GameObject();
        host.AddComponent<RoutineHolder>().StartCoroutine(Steps());
        FrameLoop.Run();
        Assert.Equal("asked", _journal.Read());
        // Completed between two frames, the operation lets the routine go on by the end of the
        // next one.
        _work.Completed();
        FrameLoop.Run();
        Assert.Equal("answered", _journal.Read());
        Lifetime.DestroyNow(host);

        IEnumerator Steps()
        {
            _journal.Write("asked");
            yield return _work;
            _journal.Write("answered");
        }
    }

    [Fact]
    public void An_operation_that_runs_again_calls_its_listeners_again_but_leaves_a_completed_group_alone()
    {
        var (engine, group) = (new Restartable(), new AsyncGroup());
        engine.On(_ => _journal.Write("run"));
        engine.Join(group);
        group.End();
        engine.Completed();
        // The restart keeps the registered listeners, hence the second "run". The group completed
        // with the first run, and completing it again would have logged an error.
        engine.Restart();
        engine.Completed();
        Assert.Equal("run run", _journal.Read());
        Assert.Empty(_journal.Errors);
    }

    [Fact]
    public void A_failure_that_a_group_comes_too_late_for_is_logged()
    {
        _work.Exception = new InvalidDataException("torn page");
        _work.Completed();
        var group = new AsyncGroup { State = "album" };
        // The failure happened before the group came, so it is logged together with the group's
        // State, which tells where it belongs.
        _work.Join(group);
        group.Destroy();
        Assert.True(group.IsCompleted);
        var error = _journal.ReadError();
        Assert.Contains("album", error);
        Assert.Contains("torn page", error);
    }

    [Theory]
    [InlineData(false, "then")]
    [InlineData(true, "catch")]
    public void Work_goes_on_after_a_success_or_a_failure(bool fails, string expected)
    {
        // Both are registered before the completion, and just the one that fits the outcome is
        // called.
        _work.Then(_ => _journal.Write("then")).Catch(_ => _journal.Write("catch"));
        _work.Exception = fails ? new InvalidDataException() : null;
        _work.Completed();
        Assert.Equal(expected, _journal.Read());
    }

    [Fact]
    public void Work_goes_on_at_once_where_there_is_nothing_to_wait_for()
    {
        ((IAsync?)null).Then(nothing => _journal.Write($"after {nothing ?? (object)"nothing"}"));
        _work.Exception = new InvalidDataException();
        _work.Completed();
        // On an operation that has already completed, Then runs at once even after a failure,
        // unlike a Then that was registered before it.
        _work.Then(_ => _journal.Write("after failure")).Catch(_ => _journal.Write("catch"));
        Assert.Equal("after nothing after failure catch", _journal.Read());
    }

    [Fact]
    public void Polled_work_is_asked_once_a_frame_until_it_completes()
    {
        // The first update polls all three. In the second, a completes and leaves the list, and
        // broken is passed over once. An operation that throws stays in the list, so broken is
        // polled in updates one and three and logs two errors.
        var (a, broken, b) = (new Polled(_journal, "a", 2), new Polled(_journal, "broken", -1), new Polled(_journal, "b", 3));
        AsyncMonitor.Update();
        AsyncMonitor.Update();
        // Completing in its second poll, a lets the one behind it wait for the next frame.
        Assert.Equal("a broken b a b", _journal.Read());
        AsyncMonitor.Update();
        Assert.Equal("broken b", _journal.Read());
        Assert.True(a.IsCompleted && b.IsCompleted);
        Assert.Equal(2, _journal.Errors.Count);
        // Takes the throwing operation out of the monitor, which is static and would go on polling
        // it during other tests.
        broken.Completed();
    }

    [Fact]
    public async Task The_languages_own_waiting_goes_on_inside_the_completion()
    {
        var request = new Request();
        var story = Wait();
        Assert.Equal("asked", _journal.Read());
        // The code after the await runs inside this call, so the journal can be read straight
        // away.
        request.Completed();
        Assert.Equal("got 7", _journal.Read());
        await story;
        Assert.Equal(7, await request);

        async Task Wait()
        {
            _journal.Write("asked");
            _journal.Write($"got {await request}");
        }
    }

    private sealed class Listener(Journal journal, string name) : IAsyncListener
    {
        public void OnAsyncCompleted(IAsync aAsync) => journal.Write(name);
    }

    /// <summary>
    /// Resets IsCompleted and nothing else, to stand for an operation that can run repeatedly.
    /// </summary>
    private sealed class Restartable : Async
    {
        public void Restart() => IsCompleted = false;
    }

    private sealed class Request : AsyncAwaitable<AwaiterResultable<int>>, IAsyncResultable<int>
    {
        public int GetResult() => 7;
    }

    private sealed class Polled(Journal journal, string name, int polls) : Async, IAsyncChecker
    {
        /// <summary>
        /// Counts the polls down to completion. A negative start throws on each poll and never
        /// completes.
        /// </summary>
        private int _left = polls;

        public void UpdateAsync()
        {
            journal.Write(name);
            if (_left < 0)
                throw new InvalidOperationException(name);
            if (--_left == 0)
                Completed();
        }
    }
}
