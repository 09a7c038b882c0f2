/*
 * Checks which object a touch reaches and which events it hears, in what order. Clicker and
 * Listener note their name and the event on the current stage, and can switch the interface off,
 * hide their parent or throw at a chosen event; DropTarget notes drops. A test places them, sends
 * fingers and compares the notes as one string, each Read giving only what came since the one
 * before. UiEventSystem.Enabled is static, so a test that has it switched off must switch it on
 * again.
 */
using Engine.Canvas;
using Engine.Input;

namespace Engine.Tests.Canvas;

public class PointerTests
{
    [Fact]
    public void An_event_reaches_only_the_nearest_object_that_takes_it()
    {
        using var stage = new CanvasStage();
        var outer = stage.Add<Image>(0, 0, 400, 400).GameObject.AddComponent<Listener>();
        var inner = stage.Add<Image>(0, 0, 200, 200, outer).GameObject.AddComponent<Clicker>();
        var picture = stage.Add<Image>(0, 0, 100, 100, inner);
        outer.Name = "outer";
        inner.Name = "inner";
        stage.Run();

        // Each event looks for its own taker from the picture upwards: down and up pass the inner
        // object by and reach the outer one, while the click stops at the inner one.
        stage.Tap(50, 50);

        // The inner one takes clicks only.
        Assert.Equal("outer.down outer.up inner.click", stage.Read());
        // The same point in pixels from the lower left: 1080 - 50 = 1030.
        Assert.Equal(picture, UiEventSystem.FindHit(new(50, 1030)));
    }

    [Fact]
    public void A_drag_ends_with_up_click_drop_and_end_as_far_as_they_apply()
    {
        using var stage = new CanvasStage();
        var dragged = stage.Add<Image>(0, 0, 100, 100).GameObject.AddComponent<Listener>();
        var target = stage.Add<Image>(200, 0, 100, 100).GameObject.AddComponent<DropTarget>();
        dragged.Name = "a";
        target.Name = "b";
        stage.Run();

        // 20 units are enough for a drag; the finger is still over a, so a click comes as well.
        stage.Drag(50, 50, 70, 50);
        Assert.Equal("a.down a.begin a.drag a.up a.click a.end", stage.Read());

        // Over the target a drop takes the place of the click.
        stage.Drag(50, 50, 250, 50);
        Assert.Equal("a.down a.begin a.drag a.up b.drop a.end", stage.Read());

        // 5 units are too few to begin a drag, and the touch stays a click.
        stage.Drag(50, 50, 55, 50);
        Assert.Equal("a.down a.up a.click", stage.Read());
    }

    [Fact]
    public void A_control_that_throws_keeps_a_touch_from_no_other()
    {
        using var stage = new CanvasStage();
        var (a, b) = (stage.Add<Image>(0, 0, 100, 100).GameObject.AddComponent<Listener>(),
            stage.Add<Image>(200, 0, 100, 100).GameObject.AddComponent<Listener>());
        a.Name = "a";
        b.Name = "b";
        a.ThrowsAt = "down";
        stage.Run();

        InputQueue.PutFinger(1, new(50, 1030));
        InputQueue.PutFinger(2, new(250, 1030));
        stage.Run();

        // The note is written before the throw, so a.down is there; the stage keeps the error, and
        // finger 2 is still served.
        Assert.Equal("a.down b.down", stage.Read());
        Assert.Single(stage.Errors);
    }

    /// <summary>
    /// No event is called none, so there the object is hidden from outside with the finger still
    /// down; with drag it is hidden from within its own handler. Both break the touch off: up and
    /// end come, but no drop, though the finger is over the target. With up the finger was really
    /// lifted, so the drop still comes.
    /// </summary>
    [Theory]
    [InlineData("none", "a.down a.begin a.drag a.up a.end")]
    [InlineData("drag", "a.down a.begin a.drag a.up a.end")]
    [InlineData("up", "a.down a.begin a.drag a.up b.drop a.end")]
    public void What_is_hidden_under_the_finger_hears_that_the_touch_is_over(string moment, string heard)
    {
        using var stage = new CanvasStage();
        // HidesAt hides the parent, so the object gets one of its own; otherwise the whole canvas
        // would go.
        var group = stage.Add<Engine.Objects.RectTransform>(0, 0, 100, 100);
        var dragged = stage.Add<Image>(0, 0, 100, 100, group).GameObject.AddComponent<Listener>();
        var target = stage.Add<Image>(200, 0, 100, 100).GameObject.AddComponent<DropTarget>();
        dragged.Name = "a";
        target.Name = "b";
        dragged.HidesAt = moment;
        stage.Run();
        stage.Drag(50, 50, 250, 50, lift: moment == "up");
        group.GameObject.SetActive(false);
        // No frame is run since the hiding, so up and end must be told at once and not with the
        // next frame.
        Assert.Equal(heard, stage.Read());

        // The touch has nothing to do with its next showing.
        group.GameObject.SetActive(true);
        InputQueue.MoveFinger(1, new(60, 1030));
        stage.Run();
        InputQueue.LiftFinger(1);
        stage.Run();
        Assert.Equal("", stage.Read());
    }

    [Fact]
    public void A_click_lasts_while_its_list_is_filled_anew()
    {
        using var stage = new CanvasStage();
        var item = stage.Add<Image>(0, 0, 100, 100).GameObject.AddComponent<Listener>();
        item.Name = "a";
        stage.Run();
        InputQueue.PutFinger(1, new(50, 1030));
        stage.Run();
        // Off and on again with no frame between, while the finger is down. The item must hear a
        // single up and still get its click.
        item.GameObject.SetActive(false);
        item.GameObject.SetActive(true);
        InputQueue.LiftFinger(1);
        stage.Run(2);
        Assert.Equal("a.down a.up a.click", stage.Read());
    }

    [Fact]
    public void The_rest_of_a_double_click_is_not_meant_for_what_the_first_one_brought_up()
    {
        using var stage = new CanvasStage();
        var button = stage.Add<Image>(0, 0, 100, 100).GameObject.AddComponent<Listener>();
        // Added later, the question covers the button once it is shown.
        var question = stage.Add<Image>(0, 0, 400, 400).GameObject.AddComponent<Listener>();
        button.Name = "button";
        question.Name = "question";
        question.GameObject.SetActive(false);
        stage.Run();
        stage.Tap(50, 50);
        // Nothing new has come up between the two taps, so both reach the button.
        stage.Tap(50, 50);
        Assert.Equal("button.down button.up button.click button.down button.up button.click", stage.Read());

        question.GameObject.SetActive(true);
        stage.Run();
        // Soon after the last tap and 2 units from it, this counts as the rest of a double click
        // and is dropped whole, down and up included.
        stage.Tap(52, 50);
        Assert.Equal("", stage.Read());
        // Just as soon, but 248 units away, which makes it a touch of its own.
        stage.Tap(300, 50);
        Assert.Equal("question.down question.up question.click", stage.Read());
        question.GameObject.SetActive(false);
        stage.Run(30);
        // This one hits nothing, since the button ends at 100 and the question is hidden.
        stage.Tap(300, 50);
        stage.Tap(50, 50);
        Assert.Equal("button.down button.up button.click", stage.Read());
    }

    [Fact]
    public void The_rest_of_a_double_click_is_not_meant_for_what_stood_behind_a_closed_page()
    {
        using var stage = new CanvasStage();
        var behind = stage.Add<Image>(0, 0, 400, 400).GameObject.AddComponent<Listener>();
        var page = stage.Add<Engine.Objects.RectTransform>(0, 0, 400, 400);
        var button = stage.Add<Image>(0, 0, 100, 100, page).GameObject.AddComponent<Clicker>();
        behind.Name = "behind";
        button.Name = "button";
        // The click hides the page, which is the button's parent, and lays bare what is behind.
        button.HidesAt = "click";
        stage.Run(30);
        stage.Tap(50, 50);
        stage.Tap(52, 50);
        Assert.Equal("button.click", stage.Read());
        stage.Tap(300, 50);
        Assert.Equal("behind.down behind.up behind.click", stage.Read());

        page.GameObject.SetActive(true);
        stage.Run(30);
        stage.Tap(50, 50);
        // With 30 frames between, the second tap at the same place is a new one and reaches what
        // is behind.
        stage.Run(30);
        stage.Tap(50, 50);
        Assert.Equal("button.click behind.down behind.up behind.click", stage.Read());
    }

    [Fact]
    public void What_closes_by_a_touch_beside_it_keeps_that_from_nothing_but_what_has_opened_it()
    {
        using var stage = new CanvasStage();
        var opener = stage.Add<Image>(0, 0, 100, 100).GameObject.AddComponent<Listener>();
        var other = stage.Add<Image>(200, 0, 100, 100).GameObject.AddComponent<Listener>();
        var bubble = stage.Add<Engine.Objects.RectTransform>(0, 0, 600, 600);
        var beside = stage.Add<TouchArea>(0, 0, 600, 600, bubble);
        var closer = beside.GameObject.AddComponent<Clicker>();
        opener.Name = "opener";
        other.Name = "other";
        beside.Name = "beside";
        beside.LetsThrough = true;
        closer.HidesAt = "click";
        stage.Run(30);
        // The click closes the bubble first; then the object below gets the whole touch, from down
        // to click.
        stage.Tap(250, 50);
        Assert.Equal("beside.click other.down other.up other.click", stage.Read());

        bubble.GameObject.SetActive(false);
        stage.Run(30);
        stage.Tap(50, 50);
        // The test itself shows the bubble in place of the opener, right after the opener's click.
        bubble.GameObject.SetActive(true);
        stage.Run();
        // The rest of a double click leaves it open.
        stage.Tap(50, 50);
        Assert.Equal("opener.down opener.up opener.click", stage.Read());
        stage.Run(30);
        // This touch closes the bubble, but the opener does not hear it, or a real one would show
        // the bubble again at once.
        stage.Tap(50, 50);
        Assert.Equal("beside.click", stage.Read());
        Assert.False(bubble.GameObject.IsActive);
    }

    [Fact]
    public void Touches_find_what_is_seen()
    {
        using var stage = new CanvasStage();
        var ground = stage.Add<Image>(0, 0, 600, 600);
        var mask = stage.Add<RectMask>(0, 0, 100, 100);
        // The picture reaches to 300 but its mask ends at 100, so at 150 the ground is found.
        var masked = stage.Add<Image>(0, 0, 300, 50, mask);
        var group = stage.Add<CanvasGroup>(0, 0, 0, 0);
        var faded = stage.Add<Image>(0, 200, 100, 100, group);
        var flat = stage.Add<Image>(300, 300, 100, 100);
        // Layouts flatten the depth of what they scale.
        flat.RectTransform.LocalScale = new(2, 2, 0);
        stage.Run();

        Graphic? At(float x, float y) => UiEventSystem.FindHit(new(x, 1080 - y));
        Assert.Equal(masked, At(50, 25));
        Assert.Equal(ground, At(150, 25));
        // Scaled by 2 from its upper left corner, the picture covers 300 to 500. A depth of 0
        // leaves its matrix without an inverse, so the hit cannot rest on plain inversion.
        Assert.Equal(flat, At(490, 490));

        // Colour plays no part in the hit. The two switches below count at once, with no frame run
        // between.
        faded.Colour = default;
        Assert.Equal(faded, At(50, 250));
        group.BlocksRaycasts = false;
        Assert.Equal(ground, At(50, 250));
        group.BlocksRaycasts = true;
        faded.IsRaycastTarget = false;
        Assert.Equal(ground, At(50, 250));
        Assert.Null(At(700, 700));
    }

    [Fact]
    public void Switching_the_interface_off_lets_go_of_what_is_pressed()
    {
        using var stage = new CanvasStage();
        var pressed = stage.Add<Image>(0, 0, 100, 100).GameObject.AddComponent<Listener>();
        pressed.Name = "a";
        stage.Run();
        InputQueue.PutFinger(1, new(50, 1030));
        stage.Run();

        // Switching off ends the touch with an up but no click; the lift and the tap that follow
        // go unheard.
        UiEventSystem.Enabled = false;
        InputQueue.LiftFinger(1);
        stage.Run(2);
        stage.Tap(50, 50);
        // Set back before the comparison, so that a failure does not leave it off for other tests.
        UiEventSystem.Enabled = true;

        Assert.Equal("a.down a.up", stage.Read());
    }

    /// <summary>
    /// Here a switches off within its own handler while finger 2 is on b. At down, b has not been
    /// served yet and hears nothing. At drag both touches are broken off, so no click comes. At up,
    /// finger 1 was really lifted, so a still gets its click and end, while b gets an up alone.
    /// </summary>
    [Theory]
    [InlineData("down", "a.down a.up")]
    [InlineData("drag", "a.down b.down a.begin a.drag b.up a.up a.end")]
    [InlineData("up", "a.down b.down a.begin a.drag a.up b.up a.click a.end")]
    public void A_touch_may_switch_the_interface_off_for_all(string moment, string heard)
    {
        using var stage = new CanvasStage();
        var (a, b) = (stage.Add<Image>(0, 0, 100, 100).GameObject.AddComponent<Listener>(),
            stage.Add<Image>(200, 0, 100, 100).GameObject.AddComponent<Listener>());
        a.Name = "a";
        b.Name = "b";
        a.SwitchesOffAt = moment;
        stage.Run();

        void PutFingers()
        {
            InputQueue.PutFinger(1, new(50, 1030));
            InputQueue.PutFinger(2, new(250, 1030));
            stage.Run();
        }
        PutFingers();
        // The move and both lifts are queued for the same frame; 30 units are enough to begin a
        // drag.
        InputQueue.MoveFinger(1, new(80, 1030));
        InputQueue.LiftFinger(1);
        InputQueue.LiftFinger(2);
        stage.Run(2);
        Assert.Equal(heard, stage.Read());
        Assert.Empty(stage.Errors);

        // Nothing of it is left for the touches that come later.
        a.SwitchesOffAt = null;
        UiEventSystem.Enabled = true;
        // The same finger numbers serve again, so anything left of the old touches would show in
        // these notes.
        PutFingers();
        Assert.Equal("a.down b.down", stage.Read());
        InputQueue.LiftFinger(2);
        stage.Run();
        Assert.Equal("b.up b.click", stage.Read());
    }

    [Fact]
    public void What_is_hidden_under_two_fingers_may_switch_the_interface_off()
    {
        using var stage = new CanvasStage();
        var pressed = stage.Add<Image>(0, 0, 100, 100).GameObject.AddComponent<Listener>();
        pressed.Name = "a";
        pressed.SwitchesOffAt = "up";
        stage.Run();
        InputQueue.PutFinger(1, new(50, 1030));
        InputQueue.PutFinger(2, new(60, 1030));
        stage.Run();

        // The first up switches the interface off while the touches are being ended; even so each
        // finger must give exactly one up, told without a frame.
        pressed.GameObject.SetActive(false);
        UiEventSystem.Enabled = true;

        Assert.Equal("a.down a.down a.up a.up", stage.Read());
    }

    public class Clicker : UiBehaviour, IPointerClickHandler
    {
        public string? SwitchesOffAt { get; set; }
        public string? HidesAt { get; set; }
        public string? ThrowsAt { get; set; }

        /// <summary>
        /// The note comes first and the throw last, so the event is recorded and the other two
        /// actions are done before an error leaves the handler. A property left null matches no
        /// event.
        /// </summary>
        protected void Note(string what)
        {
            Tests.Objects.Actor.Stage!.Note($"{Name}.{what}");
            if (what == SwitchesOffAt)
                UiEventSystem.Enabled = false;
            if (what == HidesAt)
                Transform.Parent!.GameObject.SetActive(false);
            if (what == ThrowsAt)
                throw new InvalidOperationException(Name);
        }

        public void OnPointerClick(PointerEventData data) => Note("click");
    }

    /// <summary>
    /// Takes presses and drags besides the click of Clicker, but no drops, so it can be dragged
    /// without being a target.
    /// </summary>
    public sealed class Listener : Clicker, IPointerDownHandler, IPointerUpHandler, IBeginDragHandler, IDragHandler, IEndDragHandler
    {
        public void OnPointerDown(PointerEventData data) => Note("down");
        public void OnPointerUp(PointerEventData data) => Note("up");
        public void OnBeginDrag(PointerEventData data) => Note("begin");
        public void OnDrag(PointerEventData data) => Note("drag");
        public void OnEndDrag(PointerEventData data) => Note("end");
    }

    /// <summary>
    /// Takes nothing but drops, so a finger that is lifted over it adds a single note.
    /// </summary>
    public sealed class DropTarget : UiBehaviour, IDropHandler
    {
        public void OnDrop(PointerEventData data) => Tests.Objects.Actor.Stage!.Note($"{Name}.drop");
    }
}
