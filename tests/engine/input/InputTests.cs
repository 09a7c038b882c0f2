/*
 * Feeds simulated pointer, wheel, finger and key events into InputQueue and checks what the game
 * sees of them in Touches, Keys and TextInput. Queued events have no visible effect until a frame
 * runs, so each test queues first and then calls Frame, Phases or RunFrame. The queue and the
 * touch settings are static and outlive a test, which is why Dispose has to leave them as the next
 * test expects them.
 */
using Engine.Input;
using Engine.Machine;
using Engine.Tests.Objects;
using Tests.Shared;

namespace Engine.Tests.Input;

public sealed class InputTests : Stage
{
    public override void Dispose()
    {
        // One test switches this off, and a failed assertion there would skip its own line that
        // switches it on again.
        Touches.MultiTouchEnabled = true;
        // Other tests begin with no finger on the screen.
        InputQueue.LoseFocus();
        // A touch that ends is still listed in the frame that reports its end, so it takes a
        // second frame to empty the list.
        Frame();
        Frame();
        base.Dispose();
    }

    [Fact]
    public void The_held_left_button_is_touch_0()
    {
        InputQueue.MovePointer(new(100, 50));
        InputQueue.Press(PointerButton.Left);
        Assert.Equal([new Touch(0, TouchPhase.Began, new(100, 50), default)], Frame());
        Assert.Equal([new Touch(0, TouchPhase.Stationary, new(100, 50), default)], Frame());

        InputQueue.MovePointer(new(110, 50));
        InputQueue.MovePointer(new(110, 70));
        // Both moves fall into one frame and merge: the position is the last one, and the delta
        // runs from the last frame's (100, 50) to (110, 70), which is (10, 20).
        Assert.Equal([new Touch(0, TouchPhase.Moved, new(110, 70), new(10, 20))], Frame());

        InputQueue.Release(PointerButton.Left);
        Assert.Equal([new Touch(0, TouchPhase.Ended, new(110, 70), default)], Frame());
        Assert.Empty(Frame());
    }

    [Fact]
    public void What_happens_within_one_frame_is_still_seen_step_by_step()
    {
        InputQueue.MovePointer(new(5, 5));
        for (var click = 0; click < 2; click++)
        {
            InputQueue.Press(PointerButton.Left);
            InputQueue.MovePointer(new(8, 5));
            InputQueue.Release(PointerButton.Left);
        }
        // Six queued events spread over four frames, because a press and its release never share
        // one. The move between them gets no Moved phase of its own.
        Assert.Equal([TouchPhase.Began], Phases());
        Assert.Equal([TouchPhase.Ended], Phases());
        Assert.Equal([TouchPhase.Began], Phases());
        Assert.Equal([TouchPhase.Ended], Phases());
        Assert.Empty(Phases());
    }

    [Theory]
    [InlineData(1)]
    [InlineData(-1)]
    public void The_wheel_is_a_pinch_of_two_that_ends_when_it_rests(int notches)
    {
        InputQueue.MovePointer(new(300, 400));
        InputQueue.TurnWheel(new(0, notches));
        var begun = Frame();
        Assert.Equal([TouchPhase.Began, TouchPhase.Began], begun.Select(touch => touch.Phase));

        var now = begun;
        // The fingers travel for several frames after a single notch, and both must stay down
        // until the whole way is done.
        for (var frame = 0; frame < 15; frame++)
        {
            now = Frame();
            Assert.Equal(2, now.Length);
        }
        Assert.All(now, touch => Assert.True(touch.IsWheel && touch.Position is { X: >= 0, Y: 400 }));
        // One notch changes the distance by 80. For -1 the fingers come closer, so they must begin
        // at least 80 apart.
        Assert.Equal(80f * notches, Distance(now) - Distance(begun), 0.01f);

        for (var frame = 0; frame < 10; frame++)
            now = Frame();
        Assert.Empty(now);

        static float Distance(Touch[] touches) => float2.Distance(touches[0].Position, touches[1].Position);
    }

    [Fact]
    public void A_wheel_that_turns_fast_pinches_as_far_also_in_slow_frames()
    {
        InputQueue.MovePointer(new(300, 400));
        InputQueue.TurnWheel(new(0, 40));
        // Adds up the deltas of each frame instead of comparing first and last positions, so the
        // sum still holds if the pinch has to lift its fingers and begin anew on the way to 3200.
        var way = 0f;
        for (var frame = 0; frame < 40; frame++)
        {
            RunFrame(0.1);
            way += Touches.All is [var left, var right] ? right.Delta.X - left.Delta.X : 0;
        }
        Assert.Equal(80f * 40, way, 0.1f);
    }

    [Fact]
    public void A_press_ends_the_pinch_before_it_begins_as_touch_0()
    {
        InputQueue.TurnWheel(new(0, 1));
        Frame();
        InputQueue.Press(PointerButton.Left);
        // The press has to wait one frame, so that the two wheel touches are seen to end before
        // touch 0 begins.
        Assert.Equal([TouchPhase.Ended, TouchPhase.Ended], Phases());
        Assert.Equal([0], Frame().Select(touch => touch.Id));
        // While the button is held, turning the wheel adds no fingers: only touch 0 is left.
        InputQueue.TurnWheel(new(0, 1));
        Frame();
        Assert.Single(Frame());
    }

    [Fact]
    public void Without_multi_touch_only_the_first_finger_counts()
    {
        InputQueue.PutFinger(71, new(10, 10));
        InputQueue.PutFinger(72, new(20, 20));
        Assert.Equal(2, Frame().Length);

        Touches.MultiTouchEnabled = false;
        // The second finger is cancelled at once, though it still rests on the screen.
        Assert.Equal([TouchPhase.Stationary, TouchPhase.Cancelled], Phases());
        // Neither a new finger nor a move of the cancelled one may show while only one counts.
        InputQueue.PutFinger(73, new(30, 30));
        InputQueue.MoveFinger(72, new(21, 21));
        Assert.Equal(new(10, 10), Assert.Single(Frame()).Position);

        Touches.MultiTouchEnabled = true;
        InputQueue.LiftFinger(71);
        InputQueue.LiftFinger(72);
        InputQueue.PutFinger(74, new(40, 40));
        // Lifting finger 72 reports nothing, since its touch was cancelled before. Finger 74 gets
        // id 1, because id 0 is still taken by the touch that ends in this very frame.
        Assert.Equal([(0, TouchPhase.Ended), (1, TouchPhase.Began)], Frame().Select(touch => (touch.Id, touch.Phase)));
    }

    [Fact]
    public void A_minimised_game_stands_still_and_nothing_stays_held()
    {
        InputQueue.PutFinger(1, new(10, 10));
        Frame();
        InputQueue.Minimise();
        Assert.Equal([TouchPhase.Cancelled], Phases());
        // Taken after the frame that handled the minimising, so that only the following frame is
        // measured.
        var time = GameTime.Time;
        Frame();
        Assert.Equal(time, GameTime.Time);

        InputQueue.Restore();
        Frame();
        Frame();
        Assert.True(GameTime.Time > time);
    }

    [Fact]
    public void A_text_field_reads_keys_and_text_in_order()
    {
        InputQueue.Press(Key.Control);
        InputQueue.Press(Key.A);
        InputQueue.Release(Key.A);
        InputQueue.Release(Key.Control);
        InputQueue.Compose("gang", 4);
        Frame();
        // Releases make no strokes. The last flag is true for A because Control was still down
        // when A was pressed, although both are up by the end of the frame.
        Assert.Equal([new(Key.Control, false, true), new(Key.A, false, true)], Keys.Strokes.ToArray());
        // A key that goes down and up within one frame counts as pressed and as released, but not
        // as held.
        Assert.True(Keys.WasPressed(Key.A) && Keys.WasReleased(Key.A) && !Keys.IsHeld(Key.A));
        Assert.Equal("gang", TextInput.Composition);

        InputQueue.Type("钢");
        // Two presses without a release between them, as a held key repeats, give two strokes.
        InputQueue.Press(Key.Backspace);
        InputQueue.Press(Key.Backspace);
        Frame();
        Assert.Equal([new(Key.None, false, false, "钢"), new(Key.Backspace, false, false), new(Key.Backspace, false, false)],
            Keys.Strokes.ToArray());
        // Typed text ends the composition that led to it.
        Assert.Equal("", TextInput.Composition);

        Frame();
        Assert.True(Keys.Strokes.IsEmpty && Keys.IsHeld(Key.Backspace) && !Keys.WasPressed(Key.Backspace));
        // No release will arrive from a window without focus, so losing it must let go of held
        // keys.
        InputQueue.LoseFocus();
        Frame();
        Assert.True(Keys.WasReleased(Key.Backspace) && !Keys.IsHeld(Key.Backspace));
    }

    [Fact]
    public void Dragging_and_typing_make_no_garbage()
    {
        InputQueue.Press(PointerButton.Left);
        void Drag(int frames)
        {
            for (var i = 0; i < frames; i++)
            {
                InputQueue.MovePointer(new(i, i));
                InputQueue.Press(Key.W);
                InputQueue.Type("w");
                InputQueue.Release(Key.W);
                RunFrame();
            }
        }

        // Warms up whatever is allocated only once, before the measured run. Drag calls RunFrame
        // directly because Frame would allocate an array each time.
        Drag(10);
        Garbage.AssertNone(() => Drag(100));
    }

    /// <summary>
    /// Runs one frame of a sixtieth of a second and copies the touches, so that a test can compare
    /// them with those of later frames.
    /// </summary>
    private Touch[] Frame()
    {
        RunFrame(1 / 60.0);
        return Touches.All.ToArray();
    }

    /// <summary>
    /// The frame runs when this is called, not when the result is enumerated, since only Select is
    /// lazy.
    /// </summary>
    private IEnumerable<TouchPhase> Phases() => Frame().Select(touch => touch.Phase);
}
