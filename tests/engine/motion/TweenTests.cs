/*
 * Checks tweens, which move a value to its target over time, and sequences, which run tweens one
 * after another or side by side. Creating a tween is enough to start it; frames then advance it.
 * Steps and completions call back into the tests, which also kill or complete tweens from inside
 * those callbacks.
 */
using Engine.Canvas;
using Engine.Maths;
using Engine.Motion;
using Engine.Objects;
using Engine.Tests.Objects;

namespace Engine.Tests.Motion;

public sealed class TweenTests : Stage
{
    [Fact]
    public void A_popup_swells_shrinks_and_fades_at_once_then_closes()
    {
        var popup = new GameObject("popup").Transform;
        var group = popup.GameObject.AddComponent<CanvasGroup>();
        var closed = 0;
        // Append puts a tween behind the previous one, while Insert at 0 lets the fade run beside
        // both.
        new TweenSequence()
            .Append(popup.TweenScale(1.2f, 0.1f).SetEase(EaseAlgorithm.Linear))
            .Append(popup.TweenScale(0.6f, 0.2f).SetEase(EaseAlgorithm.Linear).OnComplete(() => closed++))
            .Insert(0, group.TweenOpacity(0, 0.3f).SetEase(EaseAlgorithm.Linear));

        this.Play(0.05);
        Assert.Equal(1.1f, popup.LocalScale.X, 1e-5f);
        this.Play(0.15);
        // The second tween starts from the 1.2 the first one reached, not from the scale at its
        // creation: half-way from 1.2 to 0.6 is 0.9.
        Assert.Equal(0.9f, popup.LocalScale.Y, 1e-5f);
        // 0.2 of the fade's 0.3 seconds have passed, which leaves a third.
        Assert.Equal(1f / 3, group.Alpha, 1e-5f);
        Assert.Equal(0, closed);
        this.Play(0.2);
        Assert.Equal(new float3(0.6f), popup.LocalScale);
        Assert.Equal(0, group.Alpha);
        Assert.Equal(1, closed);
    }

    [Fact]
    public void A_frame_that_is_longer_than_several_steps_still_goes_through_all_of_them()
    {
        var tip = new GameObject("tip").Transform;
        var told = new List<string>();
        var sequence = new TweenSequence()
            .Append(tip.TweenLocalY(75, 0.1f).OnComplete(() => told.Add("up")))
            .Append(tip.TweenLocalY(100, 0.1f).SetEase(EaseAlgorithm.Linear).OnComplete(() => told.Add("higher")));

        RunFrame(0.15);
        // The first step uses 0.1 of the frame's 0.15 seconds and the remaining 0.05 take the
        // second half-way from 75 to 100.
        Assert.Equal(87.5f, tip.LocalPosition.Y, 1e-3f);
        // Complete jumps to the end and still reports the unfinished step before the sequence
        // itself.
        sequence.OnComplete(() => told.Add("over")).Complete();
        Assert.Equal(100, tip.LocalPosition.Y);
        Assert.Equal(["up", "higher", "over"], told);
        Assert.False(sequence.IsAlive);
    }

    [Fact]
    public void A_killed_tween_stays_where_it_is_and_tells_nobody()
    {
        float turned = 0;
        var told = false;
        var spin = Tween.Run(0, -100, 0.3f, value => turned = value).SetEase(EaseAlgorithm.Linear).OnComplete(() => told = true);
        this.Play(0.15);
        spin.Kill();
        this.Play(1);
        // Completing a killed tween must neither move the value to -100 nor call back.
        spin.Complete();
        Assert.Equal(-50, turned, 0.01f);
        Assert.False(told);
    }

    [Fact]
    public void A_movement_slows_down_towards_its_end_unless_it_has_another_ease()
    {
        float usual = 0, other = 0;
        Tween.Run(0, 1, 0.2f, value => usual = value);
        Tween.Run(0, 1, 0.2f, value => other = value).SetEase(EaseAlgorithm.Quad_EaseIn);
        RunFrame(0.1);
        // Half-way, the usual ease gives 1 - 0.5 * 0.5 * 0.5 = 0.875, and the quadratic ease-in
        // 0.5 * 0.5 = 0.25.
        Assert.Equal(0.875f, usual, 1e-5f);
        Assert.Equal(0.25f, other, 1e-5f);
    }

    [Fact]
    public void A_callback_may_kill_the_sequence_that_runs_it()
    {
        float last = 0;
        TweenSequence? sequence = null;
        // The first tween ends within this frame and kills the sequence. The 0.05 seconds left
        // over must not reach the second tween, whose setter would change last.
        sequence = new TweenSequence()
            .Append(Tween.Run(0, 1, 0.1f, _ => { }).OnComplete(() => sequence!.Kill()))
            .Append(Tween.Run(0, 1, 0.1f, value => last = value));
        RunFrame(0.15);
        Assert.Equal(0, last);
    }

    [Fact]
    public void A_tween_that_asks_for_its_own_end_at_every_step_ends_once()
    {
        var ends = 0;
        Tween? tween = null;
        // Complete is called from within a step, so it must not report the end again if it is
        // asked once more. Half of the time is enough here, as the first step already ends the
        // tween.
        tween = Tween.Run(0, 1, 1, _ => { }).OnStep(() => tween!.Complete()).OnComplete(() => ends++);
        this.Play(0.5);
        Assert.Equal(1, ends);
        Assert.False(tween.IsAlive);
    }

    [Fact]
    public void A_tween_ends_with_its_object_and_a_faulty_one_harms_no_other()
    {
        var gone = new GameObject("gone");
        gone.Transform.TweenScale(2, 1).OnStep(() => Assert.False(gone.IsDestroyed));
        // Its setter throws in its first step. Several frames pass, yet there is one error, so the
        // tween is dropped after its first failure.
        Tween.Run(0, 1, 1, _ => throw new InvalidOperationException("on purpose"));
        float other = 0;
        Tween.Run(0, 1, 0.2f, value => other = value);
        this.Play(0.1);
        Lifetime.DestroyNow(gone);
        this.Play(0.2);
        Assert.Equal(1, other);
        Assert.Equal("System.InvalidOperationException: on purpose", Assert.Single(Errors));
    }

    [Fact]
    public void A_zero_length_tween_reaches_its_end_and_reports_it()
    {
        var thing = new GameObject("thing").Transform;
        var done = false;
        // With no duration there is no progress to divide by; the first frame sets the target and
        // reports the end.
        thing.TweenLocalPosition(new(1, 2, 3), 0).OnComplete(() => done = true);
        RunFrame(0.01);
        Assert.True(done);
        Assert.Equal(new(1, 2, 3), thing.LocalPosition);
    }

    [Fact]
    public void Running_tweens_allocate_nothing()
    {
        var thing = new GameObject("thing").Transform;
        // The tweens take 100 seconds, so they are still running throughout the four seconds that
        // the check plays.
        new TweenSequence()
            .Append(thing.TweenLocalPosition(new(1, 2, 3), 100))
            .Insert(0, thing.TweenScale(2, 100))
            .Insert(0, thing.TweenLocalRotation(Mathematics.FromEuler(new(0, 90, 0)), 100));
        this.AssertNoGarbage();
    }
}
