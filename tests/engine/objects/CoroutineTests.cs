/*
 * Runs coroutines on an idle host and compares the notes they leave with the order expected. Steps
 * is the common routine: it notes a number before each wait and a closing word from its finally
 * block, so the notes show both progress and clean-up. StartCoroutine runs a routine up to its
 * first wait at once, and each RunAndRead then advances one frame and returns only the notes made
 * since the last read.
 */
using System.Collections;
using Engine.Objects;

namespace Engine.Tests.Objects;

public sealed class CoroutineTests : Stage
{
    private readonly Behaviour _host = new GameObject("host").AddComponent<Idler>();

    private sealed class Idler : Behaviour;

    private sealed class Request : IWaitable
    {
        public bool IsDone { get; set; }
    }

    private sealed class Broken : IWaitable
    {
        /// <summary>
        /// Counts the questions: the first gets false and the second throws, so the failure strikes
        /// while the routine is waiting.
        /// </summary>
        private int _asked;

        public bool IsDone => ++_asked > 1 ? throw new InvalidOperationException("no answer") : false;
    }

    /// <summary>Notes each step, what it yields in between, and its end.</summary>
    private IEnumerator Steps(string name, params object?[] waits)
    {
        try
        {
            for (var i = 0; i < waits.Length; i++)
            {
                Note($"{name}{i}");
                // An exception among the waits is thrown from inside the routine instead of being
                // yielded.
                yield return waits[i] is Exception exception ? throw exception : waits[i];
            }
            Note($"{name}{waits.Length}");
        }
        finally
        {
            Note($"{name}-closed");
        }
    }

    private string RunAndRead(double seconds = 0)
    {
        RunFrame(seconds);
        return Read();
    }

    [Fact]
    public void A_routine_begins_at_once_and_goes_on_when_its_wait_is_over()
    {
        var request = new Request();
        // The 0.1 second wait begins in the frame that notes a1: 0.09 is too little, and 0.02 more
        // makes 0.11. The last request is done from the outset but still costs a frame, so a3 and
        // a4 come in separate frames.
        var routine = _host.StartCoroutine(Steps("a", null, new WaitForSeconds(0.1f), request, new Request { IsDone = true }));
        Assert.Equal("a0", Read());
        Assert.Equal("a1", RunAndRead());
        Assert.Equal("", RunAndRead(0.09));
        Assert.Equal("a2", RunAndRead(0.02));
        Assert.Equal("", RunAndRead());
        request.IsDone = true;
        Assert.Equal("a3", RunAndRead());
        Assert.False(routine.IsDone);
        Assert.Equal("a4 a-closed", RunAndRead());
        Assert.True(routine.IsDone);
    }

    [Fact]
    public void Who_waits_for_a_routine_goes_on_in_the_frame_in_which_that_ends()
    {
        // The argument that starts "other" is evaluated before outer starts, hence other0 comes
        // first, while inner starts only when outer yields it. The brackets are needed: a bare
        // null would be taken as the whole waits array.
        _host.StartCoroutine(Steps("outer", Steps("inner", [null]), _host.StartCoroutine(Steps("other", null, null))));
        Assert.Equal("other0 outer0 inner0", Read());
        Assert.Equal("other1 inner1 inner-closed outer1", RunAndRead());
        Assert.Equal("other2 other-closed outer2 outer-closed", RunAndRead());
    }

    [Fact]
    public void However_a_routine_ends_its_finally_blocks_run()
    {
        var steps = Steps("steps", null, null);
        _host.StartCoroutine(steps);
        var routine = _host.StartCoroutine(Steps("outer", Steps("inner", new Request())));
        _host.StartCoroutine(Steps("thrown", null, new InvalidOperationException("broken")));
        _host.StartCoroutine(Steps("odd", 5));
        _host.StartCoroutine(Steps("mute", new Broken()));
        var orphan = _host.GameObject.AddComponent<Idler>();
        orphan.StartCoroutine(Steps("orphan", null, null));
        Coroutine? quitter = null;
        IEnumerator StopItself()
        {
            // StartCoroutine runs up to this yield before quitter is assigned, so the stop has to
            // come after it.
            yield return null;
            _host.StopCoroutine(quitter!);
            Note("stopped");
            yield return null;
            Note("never");
        }
        quitter = _host.StartCoroutine(StopItself());
        Assert.Equal("steps0 outer0 inner0 thrown0 odd0 odd-closed mute0 orphan0", Read());

        _host.StopCoroutine(steps);
        _host.StopCoroutine(routine);
        Lifetime.Destroy(orphan);
        Assert.Equal("steps-closed inner-closed outer-closed", Read());
        // The routine that stops itself still runs on to its next yield, so "stopped" is noted but
        // "never" is not. The orphan gets no further step; its finally block runs when the
        // destruction is carried out in this frame.
        Assert.Equal("thrown1 thrown-closed mute-closed stopped orphan-closed", RunAndRead());
        Assert.Equal("", RunAndRead());
        Assert.Equal(
            ["A coroutine can't wait for a System.Int32.", "broken", "no answer"],
            Errors.Select(error => error.Replace("System.InvalidOperationException: ", "")));
    }
}
