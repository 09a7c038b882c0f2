/*
 * Drives scroll views, toggles, sliders, dropdowns and input fields through a CanvasStage and
 * checks their state and the events they raise. A test builds its own stage and controls, runs a
 * frame so that layout and first values settle, then sends input or sets values and compares.
 * AddScrollView builds the view that the scrolling tests share, and Forwarder plays a list item
 * that hands its drags on. Places in Tap and Drag count from the top, while those given straight
 * to InputQueue count from the bottom, so 1000 there is 80 below the upper edge.
 */
using Engine.Canvas;
using Engine.Input;
using Engine.Objects;

namespace Engine.Tests.Canvas;

public class ControlTests
{
    [Fact]
    public void A_finger_on_a_button_in_a_list_scrolls_or_presses_but_never_both()
    {
        using var stage = new CanvasStage();
        var scroll = AddScrollView(stage, 400);
        var clicks = 0;
        var button = stage.Add<Image>(0, 0, 100, 72, scroll.Content).GameObject.AddComponent<Button>();
        button.Clicked.Add(_ => clicks++);
        stage.Run();

        stage.Tap(50, 30);
        Assert.Equal(1, clicks);
        Assert.Equal(1f, scroll.NormalizedPosition.Y);

        // The finger goes up 40 units, which scrolls the contents and costs the button its click.
        // Only a lower bound is checked below, because the view may glide on after the lift.
        stage.Drag(50, 60, 50, 20);
        Assert.Equal(1, clicks);
        Assert.True(scroll.Content!.AnchoredPosition.Y >= 40);

        button.IsInteractable = false;
        // Back at the upper end the button lies under (50, 30) again, so the missing click is owed
        // to IsInteractable and not to a tap that misses.
        scroll.NormalizedPosition = new(0, 1);
        stage.Run();
        stage.Tap(50, 30);
        Assert.Equal(1, clicks);
    }

    [Fact]
    public void A_view_glides_springs_back_and_follows_the_wheel()
    {
        using var stage = new CanvasStage();
        var scroll = AddScrollView(stage, 1000);
        var told = new List<float>();
        scroll.ValueChanged.Add(place => told.Add(place.Y));
        stage.Run();
        // The first frame tells the starting place once; 1 is the upper end and 0 the lower.
        Assert.Equal([1], told);

        // Pulled down from its upper end it gives way, and comes back.
        stage.Drag(50, 20, 50, 120, lift: false);
        // The finger goes 100 down, yet the contents follow by less, since they are already at
        // their end.
        Assert.InRange(scroll.Content!.AnchoredPosition.Y, -99, -20);
        InputQueue.LiftFinger(1);
        stage.Run(60);
        Assert.Equal(0, scroll.Content.AnchoredPosition.Y, 0.01f);

        InputQueue.MovePointer(new(50, 1000));
        stage.Run();
        InputQueue.TurnWheel(new(0, -2));
        stage.Run(60);
        // Two notches of 144 units make 288, well within the 800 that can be scrolled.
        Assert.Equal(288, scroll.Content.AnchoredPosition.Y, 1f);
        Assert.Equal(0, Touches.Count);

        scroll.NormalizedPosition = new(0, 0);
        stage.Run(2);
        // The lower end is contents less view: 1000 - 200 = 800.
        Assert.Equal(800, scroll.Content.AnchoredPosition.Y);
        Assert.Equal(0, told[^1]);
    }

    [Fact]
    public void A_finger_stops_a_view_that_glides_even_on_something_that_takes_drags()
    {
        using var stage = new CanvasStage();
        var scroll = AddScrollView(stage, 1000);
        // The listener takes press and drags for itself, so the view has to notice the finger
        // without drag events of its own.
        stage.Add<TouchArea>(0, 0, 200, 1000, scroll.Content).GameObject.AddComponent<PointerTests.Listener>();
        scroll.Velocity = new(0, 600);
        stage.Run(2);
        Assert.NotEqual(0, scroll.Velocity.Y);
        InputQueue.PutFinger(1, new(50, 1000));
        stage.Run();
        Assert.Equal(0, scroll.Velocity.Y);
        InputQueue.LiftFinger(1);
        stage.Run();
    }

    [Fact]
    public void A_second_finger_leaves_the_contents_to_the_first()
    {
        using var stage = new CanvasStage();
        var scroll = AddScrollView(stage, 1000);
        stage.Run();
        // Finger 1 moves 80 up and stays down, so it holds the contents through the loop below.
        stage.Drag(50, 180, 50, 100, lift: false);
        // Later rounds also show that the lift of finger 2 leaves nothing behind that lets its
        // next touch take the contents over.
        for (var i = 0; i < 3; i++)
        {
            InputQueue.PutFinger(2, new(150, 1000));
            stage.Run();
            InputQueue.MoveFinger(2, new(150, 950));
            stage.Run();
            Assert.Equal(80, scroll.Content!.AnchoredPosition.Y, 0.01f);
            InputQueue.LiftFinger(2);
            stage.Run();
        }
        // Finger 1 stood 100 below the top, which is 980 from the bottom; 1000 is 20 further up,
        // so 80 becomes 100.
        InputQueue.MoveFinger(1, new(50, 1000));
        stage.Run();
        Assert.Equal(100, scroll.Content!.AnchoredPosition.Y, 0.01f);
    }

    [Fact]
    public void A_view_is_free_again_when_the_item_that_passed_its_drag_on_has_gone()
    {
        using var stage = new CanvasStage();
        var scroll = AddScrollView(stage, 1000);
        var item = stage.Add<TouchArea>(0, 0, 200, 1000, scroll.Content).GameObject;
        item.AddComponent<Forwarder>().To = scroll;
        stage.Run();
        stage.Drag(50, 180, 50, 100, lift: false);
        // The item goes in mid-drag, so the view must be released although the item is inactive
        // when the lift comes.
        item.SetActive(false);
        InputQueue.LiftFinger(1);
        stage.Run();

        item.SetActive(true);
        scroll.NormalizedPosition = new(0, 1);
        stage.Drag(50, 100, 50, 70, lift: false);
        // The finger moved 100 - 70 = 30 up; the new drag counts from the reset place and not from
        // the one broken off.
        Assert.Equal(30, scroll.Content!.AnchoredPosition.Y, 0.01f);
    }

    [Fact]
    public void A_list_that_goes_across_leaves_the_other_way_to_the_page_around_it()
    {
        using var stage = new CanvasStage();
        var page = AddScrollView(stage, 1000);
        var across = stage.Add<Image>(0, 0, 200, 100, page.Content).GameObject.AddComponent<ScrollView>();
        across.IsHorizontal = true;
        across.IsVertical = false;
        across.Content = stage.Add<RectTransform>(0, 0, 600, 100, across);
        stage.Run();

        // 5 units across and 60 up: the drag is mostly upright, so the page gets it and the list
        // inside stays where it is.
        stage.Drag(150, 80, 145, 20, lift: false);
        Assert.Equal(0, MathF.Round(across.Content.AnchoredPosition.X));
        Assert.Equal(60, MathF.Round(page.Content!.AnchoredPosition.Y));
        InputQueue.LiftFinger(1);
        stage.Run();
        page.NormalizedPosition = new(0, 1);
        // Now it is 50 across and 5 up, and the list keeps the drag.
        stage.Drag(150, 50, 100, 45, lift: false);
        Assert.Equal(-50, MathF.Round(across.Content.AnchoredPosition.X));
        Assert.Equal(0, MathF.Round(page.Content.AnchoredPosition.Y));
    }

    /// <summary>
    /// The mark is as long as the seen share of the contents: 200 / 400 of a track of 200 gives
    /// 100. For 100000 that would be 0.4, so a least length of 32 holds, which leaves 168 to
    /// travel; half way is 84.
    /// </summary>
    [Theory]
    [InlineData(400, 1, 100, 100)]
    [InlineData(400, 0, 0, 100)]
    [InlineData(100000, 1, 168, 32)]
    [InlineData(100000, 0.5f, 84, 32)]
    [InlineData(100000, 0, 0, 32)]
    public void The_mark_of_the_longest_contents_can_still_be_seen(float height, float place, float bottom, float length)
    {
        using var stage = new CanvasStage();
        var scroll = AddScrollView(stage, height);
        scroll.VerticalBar = stage.Add<RectTransform>(0, 0, 0, 0, stage.Add<RectTransform>(0, 0, 8, 200, scroll));
        // With no size of its own the bar is just as long as the stretch between its anchors,
        // which the view sets.
        scroll.VerticalBar.SizeDelta = default;
        scroll.NormalizedPosition = new(0, place);
        stage.Run(2);
        var (bar, track) = (scroll.VerticalBar, ((RectTransform)scroll.VerticalBar.Parent!).Rect);
        Assert.Equal(bottom, MathF.Round(bar.AnchorMin.Y * track.Height));
        Assert.Equal(length, MathF.Round(bar.Rect.Height));
    }

    [Fact]
    public void Of_a_group_one_toggle_is_on()
    {
        using var stage = new CanvasStage();
        var group = stage.Add<ToggleGroup>(0, 0, 300, 72);
        var toggles = Enumerable.Range(0, 3)
            .Select(i => stage.Add<Image>(i * 100, 0, 100, 72, group).GameObject.AddComponent<Toggle>()).ToList();
        toggles[0].IsOn = true;
        stage.Run();
        // Listening starts after the first toggle was switched on, so that change is not in the
        // list.
        var heard = new List<string>();
        for (var i = 0; i < 3; i++)
        {
            // A for loop has one i for all its rounds; the copy gives each handler its own number.
            var number = i;
            toggles[i].ValueChanged.Add(isOn => heard.Add($"{number}{(isOn ? "+" : "-")}"));
        }

        // x = 150 is the second toggle. The old one goes off before the new one is told to be on,
        // and the second tap changes nothing, as the group must keep one on.
        stage.Tap(150, 30);
        stage.Tap(150, 30);
        Assert.Equal(["0-", "1+"], heard);

        // With AllowsNone the same tap switches the last toggle off.
        group.AllowsNone = true;
        stage.Tap(150, 30);
        var all = new List<Toggle>();
        group.GetToggles(all);
        Assert.Equal(toggles, all);
        Assert.DoesNotContain(all, toggle => toggle.IsOn);
    }

    [Fact]
    public void Bars_and_knobs_are_seen_to_move_but_stand_right_when_they_appear()
    {
        using var stage = new CanvasStage();
        var bar = stage.Add<Image>(0, 0, 100, 10);
        var toggle = stage.Add<TouchArea>(0, 100, 100, 50).GameObject.AddComponent<Toggle>();
        toggle.Knob = stage.Add<RectTransform>(0, 0, 20, 20, toggle);
        bar.FillSeconds = 0.2f;
        bar.FillAmount = 0.5f;
        toggle.IsOn = true;
        stage.Run();
        // Values set before the first frame are shown at once: half of 100 units, and the knob at
        // its far end.
        Assert.Equal(50, Filled());
        Assert.Equal(1, toggle.Knob.AnchorMin.X);

        bar.FillAmount = 1;
        toggle.IsOn = false;
        stage.Run(4);
        // Four frames in, both are still on their way, so a range is checked; 20 more are enough
        // to finish.
        Assert.InRange(Filled(), 55, 95);
        Assert.InRange(toggle.Knob.AnchorMin.X, 0.05f, 0.95f);
        stage.Run(20);
        Assert.Equal(100, Filled());
        Assert.Equal(0, toggle.Knob.AnchorMin.X);

        // The bar is the one thing drawn here and starts at x = 0, so its rightmost corner is its
        // filled width. This needs Run before it, which clears the draws of earlier frames.
        float Filled() => MathF.Round(stage.Device.Draws[0].Call.Mesh.Positions.ToArray().Max(place => place.X));
    }

    [Fact]
    public void A_slider_stays_between_its_bounds_and_tells_of_code_too()
    {
        using var stage = new CanvasStage();
        var slider = stage.Add<TouchArea>(100, 0, 200, 48).GameObject.AddComponent<Slider>();
        slider.Handle = stage.Add<RectTransform>(0, 0, 32, 48, slider);
        slider.MinValue = 10;
        slider.MaxValue = 20;
        var heard = new List<float>();
        slider.ValueChanged.Add(heard.Add);
        stage.Run();

        slider.Value = 15;
        // 99 is held to the upper bound, so 20 is told.
        slider.Value = 99;
        stage.Tap(150, 20);
        // At 150 the finger is 50 of 200 along the slider: 10 + 0.25 * 10 = 12.5. The drag starts
        // on that same value, which is not told twice, and ends at 150 of 200, which is 17.5.
        stage.Drag(150, 20, 250, 20);

        Assert.Equal([15, 20, 12.5f, 17.5f], heard.Select(value => MathF.Round(value, 3)));
        Assert.Equal(0.75f, slider.Handle.AnchorMin.X);
    }

    [Fact]
    public void A_list_opens_over_everything_and_closes_with_a_choice_or_a_press_beside_it()
    {
        using var stage = new CanvasStage();
        var dropdown = stage.Add<Image>(100, 100, 300, 72).GameObject.AddComponent<Dropdown>();
        dropdown.Caption = stage.Add<Label>(0, 0, 300, 72, dropdown);
        dropdown.List = stage.Add<RectTransform>(0, 8, 300, 448, dropdown);
        // Anchored to the lower left corner of the dropdown, the list hangs 8 below it: 100 + 72 +
        // 8 = 180 from the top.
        dropdown.List.AnchorMin = dropdown.List.AnchorMax = default;
        var rows = stage.Add<LinearLayout>(0, 0, 300, 448, dropdown.List);
        rows.IsVertical = true;
        dropdown.Row = stage.Add<Image>(0, 0, 300, 72, rows).GameObject.AddComponent<Toggle>();
        stage.Add<Label>(0, 0, 300, 72, dropdown.Row);
        dropdown.Options.AddRange([new("第一章"), new("第二章"), new("第三章")]);
        // Options is filled in place, without its setter, so the caption is refreshed by hand;
        // assigning a new list further down needs no such call.
        dropdown.RefreshShownValue();
        // Added after the dropdown and lying where the list opens, the button would get the taps
        // if the list did not open above it.
        var below = stage.Add<Image>(100, 172, 300, 600).GameObject.AddComponent<Button>();
        var clicks = 0;
        below.Clicked.Add(_ => clicks++);
        stage.Run();
        Assert.Equal("第一章", dropdown.Caption.Text);

        stage.Tap(150, 130);
        stage.Run(2);
        Assert.True(dropdown.IsOpen);
        // Rows are 72 high: 80 into the list is 8 into the second one, index 1.
        stage.Tap(150, 180 + 80);
        Assert.False(dropdown.IsOpen);
        Assert.Equal(1, dropdown.Value);
        Assert.Equal("第二章", dropdown.Caption.Text);

        stage.Tap(150, 130);
        // By its set height the list reaches to 628, so 700 is beside it and on the button. This
        // press closes the list and goes no further; the next one clicks.
        stage.Tap(150, 700);
        Assert.False(dropdown.IsOpen);
        Assert.Equal(1, dropdown.Value);
        Assert.Equal(0, clicks);
        stage.Tap(150, 700);
        Assert.Equal(1, clicks);

        // With one option left, index 1 no longer exists, so Value falls back to 0 and the caption
        // follows.
        dropdown.Options = [new("第四章")];
        Assert.Equal(0, dropdown.Value);
        Assert.Equal("第四章", dropdown.Caption.Text);
    }

    [Fact]
    public void A_field_takes_text_from_keys_input_method_and_clipboard()
    {
        using var stage = new CanvasStage();
        var field = stage.Add<Image>(0, 0, 300, 72).GameObject.AddComponent<InputField>();
        field.Caption = stage.Add<Label>(24, 0, 0, 72, field);
        field.CharacterLimit = 8;
        var heard = new List<string>();
        field.ValueChanged.Add(heard.Add);
        stage.Run();
        // Nothing is focused yet, so the letter is lost.
        InputQueue.Type("x");
        stage.Run();
        Assert.Equal("", field.Text);

        stage.Tap(50, 30);
        InputQueue.Type("钢石");
        // What is being composed shows in the caption, but is neither part of Text nor told to
        // ValueChanged.
        InputQueue.Compose("zhi", 3);
        stage.Run();
        Assert.Empty(stage.Errors);
        Assert.Equal("钢石", field.Text);
        Assert.Equal("钢石zhi", field.Caption.Text);
        Assert.True(TextInput.IsActive);
        // The line break does not get into a field of one line. The last sign takes two chars,
        // which makes 6 of the 8 allowed.
        InputQueue.Type("之城🏙\n");
        stage.Run();
        Assert.Equal("钢石之城🏙", field.Text);

        // Backspace takes both chars of the last sign at once and leaves 4.
        stage.Press(Key.Backspace);
        stage.Press(Key.A, Key.Control);
        stage.Press(Key.C, Key.Control);
        // End drops the selection, so that the paste adds to the text: 4 + 4 = 8. The second paste
        // finds no room and tells nothing.
        stage.Press(Key.End);
        stage.Press(Key.V, Key.Control);
        stage.Press(Key.V, Key.Control);
        Assert.Equal("钢石之城钢石之城", field.Text);
        // Two steps with Shift select the last two letters, which the typed mark then replaces.
        stage.Press(Key.Left, Key.Shift);
        stage.Press(Key.Left, Key.Shift);
        InputQueue.Type("!");
        stage.Run();
        Assert.Equal("钢石之城钢石!", field.Text);
        Assert.Equal(["钢石", "钢石之城🏙", "钢石之城", "钢石之城钢石之城", "钢石之城钢石!"], heard);

        stage.Tap(600, 600);
        Assert.False(TextInput.IsActive);

        stage.Tap(50, 30);
        // Switching the field off while it is focused ends text input too.
        field.IsInteractable = false;
        InputQueue.Type("?");
        stage.Run();
        Assert.Equal("钢石之城钢石!", field.Text);
        Assert.False(TextInput.IsActive);
    }

    [Fact]
    public void A_field_keeps_up_with_strokes_that_come_in_one_frame()
    {
        using var stage = new CanvasStage();
        var field = stage.Add<Image>(0, 0, 300, 72).GameObject.AddComponent<InputField>();
        field.Caption = stage.Add<Label>(0, 0, 0, 72, field);
        field.IsMultiline = true;
        field.Caption.MostLines = 0;
        field.Text = "first\nsecond";
        stage.Run();
        field.Focus();

        // The strokes wait for one frame and must be taken in order, each on the result of the one
        // before. Control+A and Delete empty the text, x is typed, and Down must go by the one
        // line now there and not by the two last shown.
        InputQueue.Press(Key.Control);
        InputQueue.Press(Key.A);
        InputQueue.Release(Key.Control);
        InputQueue.Press(Key.Delete);
        InputQueue.Type("x");
        InputQueue.Press(Key.Down);
        InputQueue.Type("y");
        stage.Run(2);

        Assert.Equal("xy", field.Text);
        Assert.Empty(stage.Errors);
    }

    [Fact]
    public void What_replaces_the_same_text_is_followed_by_what_comes_next()
    {
        using var stage = new CanvasStage();
        var field = stage.Add<Image>(0, 0, 300, 72).GameObject.AddComponent<InputField>();
        field.Text = "1";
        stage.Run();
        field.Focus();

        stage.Press(Key.A, Key.Control);
        // Typing 1 over the selected 1 leaves the text as it was but must still drop the
        // selection; otherwise the 2 would replace it and the text would be 2.
        InputQueue.Type("1");
        InputQueue.Type("2");
        stage.Run();

        Assert.Equal("12", field.Text);
    }

    [Fact]
    public void A_press_beside_what_is_being_composed_finds_its_letter()
    {
        using var stage = new CanvasStage();
        var field = stage.Add<Image>(0, 0, 300, 72).GameObject.AddComponent<InputField>();
        field.Caption = stage.Add<Label>(0, 0, 300, 72, field);
        field.Text = "一二三四";
        stage.Run();
        field.Focus();
        stage.Press(Key.Home);
        InputQueue.Compose("中中", 2);
        stage.Run();

        // The caption reads 中中一二三四 with letters as wide as the font size, so four widths in is
        // just after 二. Less the two composed letters that is index 2 of Text, where the mark
        // goes.
        stage.Tap(4 * field.Caption.Font.Size, 30);
        InputQueue.Compose("", 0);
        InputQueue.Type("!");
        stage.Run();

        Assert.Equal("一二!三四", field.Text);
    }

    [Fact]
    public void A_long_text_slides_so_that_its_caret_is_seen()
    {
        using var stage = new CanvasStage();
        var field = stage.Add<Image>(0, 0, 300, 100).GameObject.AddComponent<InputField>();
        field.Caption = stage.Add<Label>(0, 0, 300, 100, field);
        field.IsMultiline = true;
        field.Caption.MostLines = 0;
        field.Caption.Anchor = TextAnchor.UpperLeft;
        field.Text = "1\n2\n3\n4\n5";
        stage.Run();

        field.Focus();
        stage.Run();
        // Five lines of 36 are 180 high in a field of 100; with the caret on the last line the
        // caption slides up by the 80 that do not fit.
        Assert.Equal(5 * 36 - 100, field.Caption.RectTransform.AnchoredPosition.Y);
        // Four steps up bring the caret to the first line and the caption back.
        for (var line = 5; line > 1; line--)
            stage.Press(Key.Up);
        Assert.Equal(0, field.Caption.RectTransform.AnchoredPosition.Y);
    }

    /// <summary>A list item that takes drags for itself, and passes them on.</summary>
    private sealed class Forwarder : Behaviour, IBeginDragHandler, IDragHandler, IEndDragHandler
    {
        /// <summary>
        /// Must be set before the first drag, as the handlers use it unchecked.
        /// </summary>
        public ScrollView To { get; set; } = null!;

        public void OnBeginDrag(PointerEventData data) => To.OnBeginDrag(data);
        public void OnDrag(PointerEventData data) => To.OnDrag(data);
        public void OnEndDrag(PointerEventData data) => To.OnEndDrag(data);
    }

    /// <summary>
    /// Builds a masked view of 200 by 200. The contents hang from its upper left corner, so their Y
    /// runs from 0 at the upper end to height - 200 at the lower. No frame is run here; that is
    /// left to the caller.
    /// </summary>
    private static ScrollView AddScrollView(CanvasStage stage, float height)
    {
        var scroll = stage.Add<Image>(0, 0, 200, 200).GameObject.AddComponent<ScrollView>();
        scroll.GameObject.AddComponent<RectMask>();
        scroll.Content = stage.Add<RectTransform>(0, 0, 200, height, scroll);
        return scroll;
    }
}
