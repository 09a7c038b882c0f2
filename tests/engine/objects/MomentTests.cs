/*
 * Checks when an Actor gets each moment of its life: created, enabled, started, frame, fixed,
 * late, disabled and destroyed. Make builds sleeping objects, the tests wake, switch or destroy
 * them, and Read returns the notes in the order they were made. An Actor notes a moment first and
 * then runs the deed stored under its name, which lets a test interfere in the middle of a frame.
 * RunFrame(0) leaves out the fixed step and so keeps the expected lines short.
 */
using Engine.Objects;

namespace Engine.Tests.Objects;

public sealed class MomentTests : Stage
{
    /// <summary>An object that sleeps until the test wakes it.</summary>
    private Actor Make(string name, GameObject? parent = null)
    {
        var thing = new GameObject(name, parent);
        // Has to come before AddComponent: on an active object the component would be created at
        // once, before a test could give it deeds.
        thing.SetActive(false);
        var actor = thing.AddComponent<Actor>();
        return actor;
    }

    [Fact]
    public void Moments_come_in_their_order_and_a_whole_tree_is_created_before_it_is_enabled()
    {
        var parent = Make("a");
        var child = Make("b", parent.GameObject);
        // Active in itself, but still asleep under its inactive parent, so nothing is noted.
        child.GameObject.SetActive(true);
        RunFrame();
        Assert.Equal("", Read());

        parent.GameObject.SetActive(true);
        Assert.Equal("a.created b.created a.enabled b.enabled", Read());
        RunFrame();
        Assert.Equal("a.started b.started a.frame b.frame a.fixed b.fixed a.late b.late", Read());

        child.Enabled = false;
        // The child was disabled just before, so it must not be told a second time. Switching it
        // on again under the sleeping parent stays silent until the parent wakes, and neither
        // created nor started is repeated.
        parent.GameObject.SetActive(false);
        Assert.Equal("b.disabled a.disabled", Read());
        child.Enabled = true;
        parent.GameObject.SetActive(true);
        RunFrame(0);
        Assert.Equal("a.enabled b.enabled a.frame b.frame a.late b.late", Read());

        Lifetime.Destroy(parent.GameObject);
        // Destroy makes the whole tree count as missing at once, while disabled and destroyed wait
        // for the next frame.
        Assert.True(Lifetime.IsMissing(child));
        Assert.Equal("", Read());
        RunFrame();
        Assert.Equal("a.disabled b.disabled a.destroyed b.destroyed", Read());
    }

    [Fact]
    public void Objects_may_come_and_go_in_the_middle_of_a_frame()
    {
        var (a, b, c, d) = (Make("a"), Make("b"), Make("c"), Make("d"));
        foreach (var actor in new[] { a, b, c })
            actor.GameObject.SetActive(true);
        RunFrame(0);
        Read();

        a.Deeds["frame"] = _ =>
        {
            d.GameObject.SetActive(true);
            Lifetime.Destroy(b.GameObject);
            Lifetime.DestroyNow(c);
        };
        RunFrame(0);
        // d wakes during the frame moment, so it gets started and late but no frame. b loses its
        // frame at once but is disabled only at the end, whereas DestroyNow finishes c on the
        // spot.
        Assert.Equal("a.frame d.created d.enabled c.disabled c.destroyed d.started a.late d.late b.disabled b.destroyed", Read());

        a.Deeds["frame"] = _ => a.Enabled = false;
        a.Deeds["disabled"] = _ => a.Enabled = true;
        RunFrame(0);
        // Going off and on again within its own frame moment brings a no second frame moment, and
        // it keeps its late one.
        Assert.Equal("a.frame a.disabled a.enabled d.frame a.late d.late", Read());
    }

    [Fact]
    public void Who_was_switched_off_before_its_start_still_starts_before_its_first_frame()
    {
        var (a, b) = (Make("a"), Make("b"));
        a.GameObject.SetActive(true);
        b.GameObject.SetActive(true);
        b.Enabled = false;
        Read();
        a.Deeds["frame"] = _ => b.Enabled = true;
        RunFrame(0);
        Assert.Equal("a.started a.frame b.enabled b.started a.late b.late", Read());
    }

    [Fact]
    public void An_exception_is_logged_and_ends_only_its_own_moment()
    {
        var (a, b) = (Make("a"), Make("b"));
        // The names stand in the order in which the moments occur, because the errors are later
        // compared with the order of the Deeds keys.
        foreach (var moment in new[] { "created", "enabled", "started", "frame", "fixed", "late", "disabled", "destroyed" })
            a.Deeds[moment] = _ => throw new InvalidOperationException(moment);
        a.GameObject.SetActive(true);
        b.GameObject.SetActive(true);
        RunFrame();
        Lifetime.Destroy(a.GameObject);
        RunFrame(0);
        Assert.Equal(
            "a.created a.enabled b.created b.enabled a.started b.started a.frame b.frame a.fixed b.fixed a.late b.late " +
            "b.frame b.late a.disabled a.destroyed", Read());
        Assert.Equal(a.Deeds.Keys.Select(moment => "System.InvalidOperationException: " + moment), Errors);
    }

    [Fact]
    public void An_object_that_switches_itself_off_while_it_is_created_is_never_enabled()
    {
        var template = Make("template");
        var child = Make("child", template.GameObject);
        child.GameObject.SetActive(true);
        template.Deeds["created"] = actor => actor.GameObject.SetActive(false);
        template.GameObject.SetActive(true);
        RunFrame();
        // The waking stops right after the template's own created: the child isn't even created.
        // On the second waking, created isn't repeated for the template, so its deed can't switch
        // it off again.
        Assert.Equal("template.created", Read());

        template.GameObject.SetActive(true);
        Assert.Equal("child.created template.enabled child.enabled", Read());
    }

    [Fact]
    public void What_is_added_while_an_object_is_created_is_enabled_with_the_rest()
    {
        var first = Make("x");
        first.GameObject.AddComponent<Actor>();
        // Only the first Actor has this deed, so exactly one component is added: three are
        // created, and none is enabled before that.
        first.Deeds["created"] = actor => actor.GameObject.AddComponent<LastActor>();
        first.GameObject.SetActive(true);
        Assert.Equal("x.created x.created x.created x.enabled x.enabled x.enabled", Read());
    }

    [Fact]
    public void A_later_order_runs_later_whenever_it_was_enabled()
    {
        new GameObject("last").AddComponent<LastActor>();
        new GameObject("a").AddComponent<Actor>();
        RunFrame(0);
        // Enabled after "last" has already run a frame, yet b has to be placed ahead of it.
        new GameObject("b").AddComponent<Actor>();
        Read();
        RunFrame(0);
        Assert.Equal("b.started a.frame b.frame last.frame a.late b.late last.late", Read());
    }

    [FrameOrder(10)]
    private sealed class LastActor : Actor;
}
