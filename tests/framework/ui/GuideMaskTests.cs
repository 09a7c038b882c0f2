/*
 * Checks the guide that frames an element with a hole in a mask, points at it with a hand and puts
 * a notice beside it. The constructor builds a panel with mask and notice, and a button that the
 * guide finds by its key; a test then sets Info, runs frames and reads the result. Three systems
 * of coordinates meet here: Place counts from the upper left corner, IsHit from the lower left,
 * and holes, hand and notice from the middle of the screen. The button's middle is therefore (200,
 * 70), (200, 1010) and (-760, 470).
 */
using Engine.Canvas;
using Engine.Maths;
using Engine.Objects;
using Framework.Ui;

namespace Framework.Tests.Ui;

/// <summary>What points at things. The panel fills the screen, which is 1920 by 1080.</summary>
public sealed class GuideMaskTests : IDisposable
{
    private readonly UiStage _stage = new();
    private readonly GameObject _panel;
    private readonly UiNoviceComponent _guide;
    private readonly UniqueObject _button;

    public GuideMaskTests()
    {
        _panel = UiStage.Fill(new GameObject("panel", _stage.Root.GameObject));
        _guide = _panel.AddComponent<UiNoviceComponent>();
        _guide.MaskRect = UiStage.Fill(new GameObject("mask", _panel)).AddComponent<UiMaskImage>();
        _guide.Notice = UiStage.Place<Image>(_panel, 0, 0, 400, 80).RectTransform;
        var thing = UiStage.Place<Image>(_stage.Root.GameObject, 100, 40, 200, 60).GameObject;
        // While the object is inactive the component can get its key before it first becomes
        // active.
        thing.SetActive(false);
        _button = thing.AddComponent<UniqueObject>();
        _button.Key = "button";
        thing.SetActive(true);
    }

    /// <summary>
    /// Rounded, so that small errors of the layout don't matter when it is compared with whole
    /// numbers.
    /// </summary>
    private (float2 Middle, float2 Size) Hole => (Round(_guide.MaskRect.InnerRect.Center), Round(_guide.MaskRect.InnerRect.Size));

    public void Dispose()
    {
        // The panel and the button hang under the stage's root, so they are destroyed before the
        // stage itself goes.
        Lifetime.DestroyNow(_panel);
        Lifetime.DestroyNow(_button.GameObject);
        _stage.Dispose();
    }

    /// <summary>Beside the button, and on it.</summary>
    [Theory]
    [InlineData(ClickableAreaType.None, true, true)]
    [InlineData(ClickableAreaType.OnlyMask, true, false)]
    [InlineData(ClickableAreaType.ExceptMask, false, true)]
    [InlineData(ClickableAreaType.Any, false, false)]
    public void Touches_pass_only_where_they_may_and_after_a_moment(ClickableAreaType area, bool keepsBeside, bool keepsButton)
    {
        _guide.Info = new() { From = new() { Key = "button" }, ClickableArea = area, DelayClickable = 1 };
        _stage.Run();
        // A hit means that the mask keeps the touch for itself. During the first second it does so
        // everywhere, whatever the area says.
        Assert.True(_guide.MaskRect.IsHit(new(900, 500)) && _guide.MaskRect.IsHit(new(200, 1010)));
        // 70 frames are a little more than the one second of DelayClickable. From then on OnlyMask
        // lets touches through in the hole and ExceptMask beside it.
        _stage.Run(70);
        Assert.Equal(keepsBeside, _guide.MaskRect.IsHit(new(900, 500)));
        Assert.Equal(keepsButton, _guide.MaskRect.IsHit(new(200, 1010)));
    }

    [Fact]
    public void The_hole_goes_with_the_element_that_it_frames()
    {
        _guide.Info = new()
        {
            From = new() { Key = "button", SizeOffset = new(20) },
            Flags = UiNoviceMaskFlags.NormalWithFollow,
            NoticeSize = new(400, 80),
        };
        _stage.Run();
        // The offset of 20 is added to the whole width and height, 200 by 60, and not to each
        // side; the middle stays.
        Assert.Equal((new(-760, 470), new(220, 80)), Hole);
        // Below, since there is no room above, and beside the middle of the button, so that it is seen whole.
        Assert.Equal(new(-960 + 32 + 200, 470 - 80), Round(_guide.Notice!.AnchoredPosition));
        _button.Transform.LocalPosition += new float3(500, -300, 0);
        _stage.Run();
        Assert.Equal((new(-260, 170), new(220, 80)), Hole);
        // Now there is room above: half the hole and half the notice, 40 each, put it 80 over 170.
        // Before, the same sum would have reached 470 + 80 + 40 = 590, past the upper edge at 540.
        Assert.Equal(new(-260, 250), Round(_guide.Notice.AnchoredPosition));
    }

    /// <summary>The hand covers what is beside its finger.</summary>
    [Theory]
    [InlineData("button", 0, 90)]
    [InlineData("button", 1600, 270)]
    [InlineData("", 0, 90)]
    public void The_hand_leaves_the_middle_of_its_target_free_and_stays_in_the_window(string key, float moved, float degrees)
    {
        _guide.Handle = UiStage.Place<Image>(_panel, 0, 0, 96, 96).RectTransform;
        _button.Transform.LocalPosition += new float3(moved, 0, 0);
        _guide.Info = new() { From = new() { Key = key, SizeOffset = new(key == "" ? 200 : 0) } };
        _stage.Run();
        var (hand, side) = (_guide.Handle.AnchoredPosition, degrees == 90 ? 1 : -1);
        Assert.Equal(Hole.Middle + new float2(side * 80, 0), Round(hand));
        // Moved by 1600 the button's middle is at 840. On the right the hand would reach 840 + 80
        // + 96 = 1016, beyond the edge at 960, so it goes to the left and is turned by 270
        // degrees.
        Assert.InRange(hand.X + side * 96, -960, 960);
        Assert.Equal(Mathematics.FromEuler(new(0, 0, degrees)), _guide.Handle.LocalRotation);
    }

    /// <summary>Buttons stand in rows: whoever was to open the map saw the hand instead of its name.</summary>
    [Theory]
    [InlineData(false, 270)]
    [InlineData(true, 0)]
    public void The_hand_covers_no_other_button(bool isBetweenTwo, float degrees)
    {
        _guide.Handle = UiStage.Place<Image>(_panel, 0, 0, 96, 96).RectTransform;
        _button.Transform.LocalPosition += new float3(500, 0, 0);
        // The button now reaches from 600 to 800, so this neighbour stands 16 units to its right
        // and the hand must go left. The other one ends at 584, 16 units before it, and with both
        // there the hand takes neither side.
        UiStage.Place<Image>(_stage.Root.GameObject, 816, 40, 200, 60).GameObject.AddComponent<Button>();
        if (isBetweenTwo)
            UiStage.Place<Image>(_stage.Root.GameObject, 384, 40, 200, 60).GameObject.AddComponent<Button>();
        _guide.Info = new() { From = new() { Key = "button" } };
        _stage.Run();
        Assert.Equal(Mathematics.FromEuler(new(0, 0, degrees)), _guide.Handle.LocalRotation);
    }

    [Fact]
    public void The_hole_comes_to_its_goal_and_rests_there_before_it_sets_out_again()
    {
        _guide.Info = new()
        {
            From = new() { Key = "button" },
            To = new() { SizeOffset = new(130), PosOffset = new(300, -200) },
            Duration = 1,
            Rest = 1,
            IsLoop = true,
        };
        // One second of travel and one of rest: after 75 frames the hole has arrived, after 105 it
        // still rests, and after 135 it is on its way again.
        _stage.Run(75);
        Assert.Equal((new(300, -200), new(130)), Hole);
        _stage.Run(30);
        Assert.Equal((new(300, -200), new(130)), Hole);
        _stage.Run(30);
        Assert.NotEqual((new(300, -200), new(130)), Hole);
    }

    /// <summary>Up to the right and straight up. The words stand above the card otherwise.</summary>
    [Theory]
    [InlineData(500)]
    [InlineData(-700)]
    public void The_moving_hand_never_runs_over_the_words(float goal)
    {
        // The button's middle is now (-700, -430), so a goal at -700 lies straight above it and
        // one at 500 up to the right.
        _button.Transform.LocalPosition += new float3(60, -900, 0);
        _guide.Handle = UiStage.Place<Image>(_panel, 0, 0, 96, 96).RectTransform;
        _guide.Info = new()
        {
            From = new() { Key = "button" },
            To = new() { SizeOffset = new(130), PosOffset = new(goal, 200) },
            Duration = 1,
            Flags = UiNoviceMaskFlags.NormalWithFollow,
            NoticeSize = new(400, 80),
        };
        for (var frame = 0; frame < 70; frame++)
        {
            _stage.Run();
            var distance = float2.Abs(_guide.Handle.AnchoredPosition - _guide.Notice!.AnchoredPosition);
            // The words reach 200 and 40 from their middle and the hand 48, of which one unit is
            // spared for rounding. Being apart along one axis is enough. The loop checks the whole
            // second of travel and some frames after it.
            Assert.True(distance.X >= 200 + 47 || distance.Y >= 40 + 47, $"The hand is {distance} from the middle of the words.");
        }
        Assert.InRange(_guide.Notice!.AnchoredPosition.X, -960 + 200, 960 - 200);
    }

    /// <summary>Whoever took up a card while the hand set out again had the guide over all that he did with it.</summary>
    [Fact]
    public void A_touch_puts_the_guide_away_also_when_the_hole_has_just_set_out_again()
    {
        _guide.Info = new()
        {
            From = new() { Key = "button" },
            To = new(),
            Duration = 1,
            IsLoop = true,
            DelayClickable = 0.5f,
            Flags = UiNoviceMaskFlags.ShowMask,
            ClickableArea = ClickableAreaType.Any,
        };
        // The first round ends after 60 frames, so the second is ten frames old. If the delay of
        // half a second began anew with each round, this touch would still be held back.
        _stage.Run(70);
        _stage.Press(200, 70);
        Assert.False(_guide.MaskRect.Visible);
        _stage.Release();
    }

    /// <summary>Nobody could touch what isn't there.</summary>
    [Fact]
    public void Without_a_place_nothing_is_kept_from_the_player()
    {
        _guide.Info = new() { DelayClickable = 0 };
        _stage.Run();
        Assert.False(_guide.MaskRect.Visible || _guide.MaskRect.IsHit(new(900, 500)));
    }

    [Fact]
    public void Equal_places_may_lack_a_shape_but_not_differ_in_their_key()
    {
        // NaN is not equal to itself by the operator, so a comparison of the fields with == would
        // find these two different.
        Assert.Equal(new UiNoviceMaskInfo.MaskTransform { Key = "a", Shape = float.NaN }, new() { Key = "a", Shape = float.NaN });
        Assert.NotEqual(new UiNoviceMaskInfo.MaskTransform { Key = "a" }, new() { Key = "A" });
    }

    private static float2 Round(float2 value) => new(MathF.Round(value.X), MathF.Round(value.Y));
}
