/*
 * Checks how tweens move, fade, ease, repeat and end. Most tests build a UiTweenContext over the
 * box with Make, start it with Play and let time pass with Run, which moves the stage's clock and
 * then ticks the tween by hand. The callbacks write into _told, which Read joins and empties, so
 * the order of events can be compared as one text. One test uses a UiTweenComponent instead and
 * leaves the ticking to the stage's frames.
 */
using Engine.Canvas;
using Engine.Drawing;
using Engine.Maths;
using Engine.Objects;
using Framework.Actions;
using Framework.Ui;

namespace Framework.Tests.Ui;

/// <summary>A box that a tween first moves by 100 within a second, and then fades within another.</summary>
public sealed class TweenTests : IDisposable
{
    private readonly UiStage _stage = new();
    private readonly List<string> _told = [];
    private readonly Image _box;
    /// <summary>
    /// Time is the start within the sequence: the movement takes 0 to 1 second, the fade 1 to 2.
    /// Values left out count as zero, so the fade ends at 0.
    /// </summary>
    private readonly ActionParallel _root = Parallel(Sequence(0,
        new UiTweenPosition { toValue = new(100, 0, 0), Duration = 1 },
        new UiTweenAlpha { fromValue = 1, Time = 1, Duration = 1 }));

    public TweenTests()
    {
        _box = UiStage.Place<Image>(_stage.Root.GameObject, 0, 0, 10, 10);
        // Place ties the box to the upper left corner. Anchoring it to the middle lets its local X
        // read 0 at rest, which the checks build on.
        _box.RectTransform.AnchorMin = _box.RectTransform.AnchorMax = new(0.5f);
        _box.RectTransform.AnchoredPosition = default;
    }

    private float X => MathF.Round(_box.Transform.LocalPosition.X);
    /// <summary>
    /// Without a CanvasGroup the box counts as opaque, 1.
    /// </summary>
    private float Alpha => MathF.Round(_box.GetComponent<CanvasGroup>()?.Alpha ?? 1, 2);

    public void Dispose() => _stage.Dispose();

    [Fact]
    public void A_tween_plays_again_and_again_however_it_ended()
    {
        var tween = Make(_root);
        var group = _box.GameObject.AddComponent<CanvasGroup>();
        for (var round = 0; round < 3; round++)
        {
            // The round before left alpha at 0, and the fade does not touch it during its first
            // second, so it has to be put back.
            group.Alpha = 1;
            Play(tween);
            Run(tween, 0.5);
            Assert.Equal(50, X);
            Assert.Equal(1, Alpha);
            Run(tween, 1);
            Assert.Equal(100, X);
            Assert.Equal(0.5f, Alpha);
            // Brings the total to 2.1 seconds, just past the length of 2, so the tween ends by
            // itself.
            Run(tween, 0.6);
            Assert.Equal(100, X);
            Assert.Equal(0, Alpha);
            Assert.False(tween.IsPlaying);

            Play(tween);
            Run(tween, 0.5);
            // Stop puts the box back to where it began, whereas OverPlay below jumps to the end
            // values. Both still tell "stop" and "done".
            tween.Stop();
            Assert.Equal(0, X);
            Assert.False(tween.IsPlaying);

            Play(tween);
            Run(tween, 0.5);
            tween.OverPlay();
            Assert.Equal(100, X);
            Assert.Equal(0, Alpha);
            Assert.False(tween.IsPlaying);

            // Swaps the order of the steps, not their direction: the fade now comes first but
            // still runs from 1 to 0, giving 0.75 after a quarter second, and the movement reaches
            // 50 at 1.5 seconds. It holds for one play, since the next round moves first again.
            tween.Inverse();
            Assert.False(tween.IsPlaying);
            Play(tween);
            Run(tween, 0.25);
            Assert.Equal(0.75f, Alpha);
            Run(tween, 1.25);
            Assert.Equal(50, X);
            Run(tween, 0.6);
            Assert.False(tween.IsPlaying);
            Assert.Equal("play stop done play stop done play stop done play stop done", Read());
        }
    }

    [Fact]
    public void A_repeating_tween_tells_of_each_round_and_finishes_once()
    {
        var tween = Make(_root);
        // The first argument acts as a speed: at 2, the two seconds pass in one. So 2.1 seconds
        // hold two full rounds and the start of a third, which Stop ends with the last "stop".
        // "done" is told with the first round only.
        tween.Play(2, true, _ => _told.Add("done"));
        Run(tween, 2.1);
        tween.Stop();
        Assert.Equal("play loop stop done play loop stop play stop", Read());
    }

    [Fact]
    public void An_eased_movement_sets_out_slowly()
    {
        var ease = new TimeEase { Way = EaseWay.Ease, Algorithm = EaseAlgorithm.Quad_EaseIn };
        var tween = Make(Parallel(Sequence(0, new UiTweenPosition { toValue = new(100, 0, 0), Duration = 1, m_Ease = ease })));
        Play(tween);
        Run(tween, 0.5);
        // Quadratic easing in gives 0.5 * 0.5 = 0.25 of the way at half time, where an even
        // movement would be at 50.
        Assert.Equal(25, X);
        Run(tween, 0.6);
        Assert.Equal(100, X);
    }

    /// <summary>The last step hides the very object that plays.</summary>
    [Fact]
    public void A_component_begins_once_it_is_seen_and_can_switch_itself_off()
    {
        // The object is hidden first, so that Mode and Asset are set before the component is
        // enabled for the first time.
        _box.GameObject.SetActive(false);
        var component = _box.GameObject.AddComponent<UiTweenComponent>();
        (component.Mode, component.Asset) = (AutoPlayMode.OnEnable, new UiTweenAsset
        {
            data = new()
            {
                Action = Parallel(
                    Sequence(0, new UiTweenAlpha { fromValue = 1, Duration = 0.1f }, new UiTweenActive { Time = 0.1f }),
                    Sequence(0, new UiTweenPosition { toValue = new(100, 0, 0), Duration = 1 })),
            },
        });
        for (var round = 0; round < 3; round++)
        {
            _box.GameObject.SetActive(true);
            // Two frames of 0.3 seconds would outlast the fade of 0.1, yet alpha must still be
            // near 1: these first long frames do not count as playing time.
            _stage.Run(2, seconds: 0.3);
            Assert.InRange(Alpha, 0.95f, 1);
            // Three frames of 1/60 second make 0.05, half of the fade.
            _stage.Run(3);
            Assert.InRange(Alpha, 0.4f, 0.6f);
            _stage.Run(6);
            Assert.False(_box.GameObject.IsActive);
            Assert.False(component.IsPlaying);
            // Hiding the object cuts the one-second movement short and X returns to 0, while the
            // finished fade keeps its 0.
            Assert.Equal(0, X);
            Assert.Equal(0, Alpha);
        }
        Assert.Empty(_stage.Journal.Errors);
    }

    [Fact]
    public void What_comes_in_ends_in_its_place_though_it_was_stopped_or_the_window_changed()
    {
        var tween = Make(Parallel(Sequence(0, new UiTweenMoveBy { BeginOffset = new(640, 0, 0), Duration = 1 })));
        for (var round = 0; round < 3; round++)
        {
            Play(tween);
            Run(tween, 0.5);
            // The offset shrinks from 640 to nothing, so half is left at half time. Stopping drops
            // the rest and does not return to the starting offset.
            Assert.Equal(320, X);
            tween.Stop();
            Assert.Equal(0, X);
        }

        Play(tween);
        Run(tween, 0.5);
        // Shifts the box in mid-movement, as a changed layout would. The shift must survive, so
        // the end is 50 and not 0.
        _box.RectTransform.AnchoredPosition += new float2(50, 0);
        Run(tween, 0.6);
        Assert.Equal(50, X);
    }

    [Fact]
    public void Each_track_has_its_target_also_behind_a_disabled_one()
    {
        var second = UiStage.Place<Image>(_stage.Root.GameObject, 0, 0, 10, 10);
        var disabled = Sequence(0, new UiTweenAlpha { toValue = 5 });
        disabled.Enabled = false;
        // The box is target 0 and the second image target 1. The disabled track would set the box
        // to 5 if it ran, and index 2 has no target at all, which must neither throw nor keep the
        // tween playing.
        var root = Parallel(disabled, Sequence(1, new UiTweenAlpha { toValue = 1 }), Sequence(2, new UiTweenAlpha()));
        var tween = new UiTweenContext([_box.Transform, second.Transform], root, null, null);
        Play(tween);
        Run(tween, 0.6);
        Assert.Equal(1, Alpha);
        Assert.Equal(1, MathF.Round(second.GetComponent<CanvasGroup>()!.Alpha, 2));
        Assert.False(tween.IsPlaying);
        // Too many targets are refused on construction, even when the array holds only nulls.
        Assert.Throws<IndexOutOfRangeException>(() => new UiTweenContext(new Transform[9], root, null, null));
    }

    /// <summary>The box stands at 10, is half as large, turned by 90 degrees, half clear and grey.</summary>
    [Theory]
    [MemberData(nameof(Steps))]
    public void Steps_end_where_they_should(UiTweenInterval step, string property, float expected)
    {
        _box.Transform.LocalPosition = new(10, 0, 0);
        _box.Transform.LocalScale = new(0.5f);
        _box.Transform.LocalRotation = Mathematics.FromEuler(new(0, 0, 90));
        _box.GameObject.AddComponent<CanvasGroup>().Alpha = 0.5f;
        _box.Colour = new(0.5f, 0.5f, 0.5f, 1);
        var mark = new GameObject("Mark").AddComponent<UniqueObject>();
        mark.Key = "mark";
        // The mark must be registered before the tween plays, as the step with toRef finds it by
        // its key.
        UniqueObjectQuery.Instance.Register(mark);
        mark.Transform.LocalPosition = new(7, 0, 0);

        var tween = Make(Parallel(Sequence(0, step)));
        Play(tween);
        Run(tween, 0.6);
        var value = property switch
        {
            "x" => _box.Transform.LocalPosition.X,
            "scale" => _box.Transform.LocalScale.X,
            "angle" => Mathematics.ToEuler(_box.Transform.LocalRotation).Z,
            "alpha" => _box.GetComponent<CanvasGroup>()!.Alpha,
            _ => _box.Colour.X,
        };
        Assert.Equal(expected, value, 0.01f);
    }

    /// <summary>
    /// Relative values add to the start: 10 + 5 = 15, 0.5 + 1 = 1.5, 90 + 45 = 135, and 0.5 - 1 =
    /// -0.5, which is not clamped. A reference adds to the mark: 7 + 5 = 12. ScaleBy, RotateBy and
    /// AlphaBy end at their own "to", whatever the box had before. Back_EaseOut overshoots on its
    /// way but must end at exactly the target.
    /// </summary>
    public static TheoryData<UiTweenInterval, string, float> Steps => new()
    {
        { new UiTweenPosition { toValue = new(5, 0, 0), toRelative = PropertyValueType.Relative }, "x", 15 },
        { new UiTweenPosition { toValue = new(5, 0, 0), toRelative = PropertyValueType.Reference, toRef = "mark" }, "x", 12 },
        { new UiTweenMoveBy { EndOffset = new(5, 0, 0) }, "x", 15 },
        { new UiTweenScale { toValue = new(1), toRelative = PropertyValueType.Relative }, "scale", 1.5f },
        { new UiTweenScaleBy { from = new(1), to = new(3) }, "scale", 3 },
        { new UiTweenRotation { toValue = new(0, 0, 45), toRelative = PropertyValueType.Relative }, "angle", 135 },
        { new UiTweenRotateBy { to = new(0, 0, 30) }, "angle", 30 },
        { new UiTweenAlpha { toValue = -1, toRelative = PropertyValueType.Relative }, "alpha", -0.5f },
        { new UiTweenAlphaBy { to = 0.25f }, "alpha", 0.25f },
        { new UiTweenColor { toValue = Colour.White, m_Ease = new() { Algorithm = EaseAlgorithm.Back_EaseOut } }, "colour", 1 },
    };

    private static ActionParallel Parallel(params IAction[] tracks) => new() { _Actions = [.. tracks] };

    /// <summary>
    /// The target is an index into the transforms given to the context.
    /// </summary>
    private static UiTweenActionSequence Sequence(int target, params IAction[] steps) =>
        new() { TargetIndex = target, _Actions = [.. steps] };

    /// <summary>
    /// Any event other than OnPlay and OnStop is written down as "loop".
    /// </summary>
    private UiTweenContext Make(ActionParallel root) => new([_box.Transform], root, null,
        (_, happened) =>
            _told.Add(happened switch { UiTweenCallbackEvent.OnPlay => "play", UiTweenCallbackEvent.OnStop => "stop", _ => "loop" }));

    private void Play(UiTweenContext tween) => tween.Play(1, false, _ => _told.Add("done"));

    /// <summary>
    /// Uses 20 frames a second, so 0.25 seconds are 5 frames. Rounding keeps a product that falls
    /// just short of a whole number from losing a frame. The clock moves before the tick, so the
    /// tick sees the new time.
    /// </summary>
    private void Run(UiTweenContext tween, double seconds)
    {
        for (var frame = 0; frame < (int)Math.Round(seconds * 20); frame++)
        {
            _stage.Run(1, 0.05);
            tween.Tick();
        }
    }

    private string Read()
    {
        var text = string.Join(" ", _told);
        _told.Clear();
        return text;
    }
}
