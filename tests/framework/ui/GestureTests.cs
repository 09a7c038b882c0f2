/*
 * Drives fingers, mouse and wheel through a UiStage and checks which gestures are told and in what
 * order. Add lays a UiEventDispatcher over the area and has it write the type of each event into
 * _told; Read joins these words and empties the list, so an assertion sees what came since the
 * last Read. The stage counts y from the top and InputQueue from the bottom, so a finger at y 980
 * is at 100 on the stage (1080 - 100). Holding and waiting are done by running frames, whose
 * length a test may choose.
 */
using Engine.Canvas;
using Engine.Input;
using Engine.Maths;
using Framework.Ui;
using Orvek.UIControls;

namespace Framework.Tests.Ui;

/// <summary>What fingers and the mouse do on an area of 400 by 400 in the upper left corner.</summary>
public sealed class GestureTests : IDisposable
{
    private readonly UiStage _stage = new();
    private readonly List<string> _told = [];

    public void Dispose() => _stage.Dispose();

    /// <summary>
    /// At 60 frames a second, 0.3 s less three frames leaves 15 frames between the clicks, and 0.6
    /// s leaves 33. The first case is both quick and near, and its DoubleClick comes before the
    /// second Click.
    /// </summary>
    [Theory]
    [InlineData(0.3, 20, "Down Up Click Down Up DoubleClick Click")]
    [InlineData(0.6, 20, "Down Up Click Down Up Click")]
    [InlineData(0.3, 60, "Down Up Click Down Up Click")]
    public void Two_quick_clicks_in_one_place_are_a_double_click(double seconds, float distance, string told)
    {
        Add();
        _stage.Click(100, 100);
        _stage.Run((int)(seconds * 60) - 3);
        _stage.Click(100 + distance, 100);
        Assert.Equal(told, Read());
    }

    [Fact]
    public void The_mouse_drags_like_a_finger()
    {
        Add();
        _stage.Press(100, 100);
        _stage.Move(105, 100);
        _stage.Move(150, 120);
        _stage.Move(160, 120);
        _stage.Release();
        // Three moves give two Dragging: the first, of 5 units, starts nothing, and the second
        // brings BeginDrag and Dragging at once. The Click still follows, though the finger has
        // dragged.
        Assert.Equal("Down BeginDrag Dragging Dragging EndDrag Up Click", Read());
    }

    [Fact]
    public void A_long_press_tells_how_far_it_is()
    {
        var area = Add();
        var progress = new List<float>();
        // A part lies between 0 and 1, so -1 can stand for the report that the press is over.
        area.LongPressProcessCallback = (pressed, part) => progress.Add(pressed ? part : -1);
        _stage.Press(100, 100);
        // The frames of 0.25, 0.125 and 0.125 seconds add up to half a second, by which time
        // LongPress has been told.
        _stage.Run(1, 0.25);
        _stage.Run(2, 0.125);
        Assert.Equal("Down LongPress", Read());
        Assert.Equal([0, 0.5f, 1], progress.Select(part => MathF.Round(part, 1)));
        _stage.Release();
        Assert.Equal(-1, progress[^1]);
        Assert.Equal("Up Click", Read());
    }

    [Fact]
    public void A_slow_frame_before_a_tap_does_not_make_it_long()
    {
        Add();
        InputQueue.PutFinger(1, new(100, 980));
        // Together these frames last 0.6 s, more than the half second that makes a long press
        // above. The finger is new in the first of them, so that frame's length must not count as
        // time held.
        _stage.Run(2, 0.3);
        InputQueue.LiftFinger(1);
        _stage.Run();
        Assert.Equal("Down Up Click", Read());
    }

    /// <summary>A screen that was closed under the finger and opened again.</summary>
    [Fact]
    public void Nothing_is_left_of_a_gesture_when_its_area_goes()
    {
        var area = Add();
        _stage.Click(100, 100);
        // Two frames lie between the clicks, few enough for a DoubleClick if the area still
        // remembered the first one.
        CloseAndOpen();
        _stage.Click(100, 100);
        Assert.Equal("Down Up Click Down Up Click", Read());
        _stage.Press(100, 100);
        CloseAndOpen();
        _stage.Run(20, 0.1);
        // Up is told because the area goes, not because the finger is lifted. It stays down for
        // two more seconds, and neither a new Down nor a LongPress comes of it.
        Assert.Equal("Down Up", Read());
        _stage.Release();

        void CloseAndOpen()
        {
            area.GameObject.SetActive(false);
            _stage.Run();
            area.GameObject.SetActive(true);
            _stage.Run();
        }
    }

    [Fact]
    public void Two_fingers_pinch()
    {
        var area = Add();
        // The third part of the number format is empty, so zero is written by the first part, as
        // +0.
        area.DoubleTouchCallback = (type, data) =>
            _told.Add($"{type}{data.distance}{data.deltaDistance:+0;-0;}{(data.isTouchMoved ? "!" : "")}");
        Put(1, 100);
        _stage.Run();
        Put(2, 300);
        _stage.Run(2);
        InputQueue.MoveFinger(2, new(250, 980));
        _stage.Run();
        InputQueue.MoveFinger(2, new(249, 980));
        _stage.Run();
        InputQueue.LiftFinger(2);
        _stage.Run(2);
        // Fingers at 100 and 300 are 200 apart. Moving one to 250 gives 150-50 and counts as
        // moved; one more unit gives 149-1 without the mark. The second still frame after the
        // beginning adds no event.
        Assert.Equal("BeginDoubleTouch200+0 DoubleTouchDragging150-50! DoubleTouchDragging149-1 EndDoubleTouch149+0",
            string.Join(" ", _told.Where(line => line.Contains("Double"))));
        InputQueue.LiftFinger(1);
        _stage.Run();

        static void Put(ulong finger, float x) => InputQueue.PutFinger(finger, new(x, 980));
    }

    /// <summary>Two fingers, and the wheel, which pinches where the mouse is.</summary>
    [Theory]
    [InlineData(false, false, true)]
    [InlineData(true, false, false)]
    [InlineData(false, true, false)]
    public void A_pinch_reaches_only_what_lies_on_top_and_nothing_while_the_interface_is_off(bool isCovered, bool isOff, bool isHeard)
    {
        var area = Add();
        area.DoubleTouchCallback = (type, _) => _told.Add(type.ToString());
        // The cover begins at x 150, so the finger at 100 still touches the area, while the finger
        // at 300 and the mouse at 200 are on the cover. One finger alone must not make a pinch.
        if (isCovered)
            UiStage.Place<TouchArea>(_stage.Root.GameObject, 150, 0, 400, 400);
        _stage.Run();
        UiEventSystem.Enabled = !isOff;
        InputQueue.PutFinger(1, new(100, 980));
        InputQueue.PutFinger(2, new(300, 980));
        _stage.Run(2);
        Assert.Equal(isHeard, Read().Contains("BeginDoubleTouch"));
        InputQueue.LiftFinger(1);
        InputQueue.LiftFinger(2);
        _stage.Run(2);
        _told.Clear();
        _stage.Move(200, 200);
        foreach (var notch in new[] { 1, -1 })
        {
            InputQueue.TurnWheel(new(0, notch));
            _stage.Run(30);
            Assert.Equal(isHeard, Read().Contains("DoubleTouchDragging"));
        }
        // The switch is static and is not undone by disposing of the stage.
        UiEventSystem.Enabled = true;
    }

    /// <summary>Its fingers are put down anew several times.</summary>
    [Theory]
    [InlineData(40)]
    [InlineData(-40)]
    public void The_wheel_pinches_as_far_as_it_is_turned(int notches)
    {
        var way = 0f;
        // The changes of all events are summed, also of those that begin a pinch. 40 notches make
        // 3200 units, far more than the area is wide, so putting the fingers down anew must not
        // add a jump of its own.
        Add().DoubleTouchCallback = (_, fingers) => way += fingers.deltaDistance;
        _stage.Move(200, 200);
        InputQueue.TurnWheel(new(0, notches));
        _stage.Run(120);
        Assert.Equal(80f * notches, way, 0.1f);
    }

    [Fact]
    public void A_joystick_follows_the_finger_that_began_it()
    {
        var stick = UiStage.Place<TouchArea>(_stage.Root.GameObject, 0, 0, 400, 400).GameObject.AddComponent<UiJoystick>();
        stick.Visual = UiStage.Place<UiJoystickVisual>(stick.GameObject, 0, 0, 200, 200);
        // The visual is 200 wide, so 100 units are a full push. 15 units give 0.15, which is below
        // 0.2 and leaves the value at zero; 30 units upwards give 0.3; 200 units to the right are
        // held at 1.
        stick.Sensitivity = 0.2f;
        stick.EventHandler = new Stick(_told);
        _stage.Run();
        _stage.Press(200, 200);
        _stage.Move(215, 200);
        Assert.Equal(UIJoystickState.Down, stick.State);
        Assert.Equal(default, stick.Value);
        _stage.Move(200, 170);
        Assert.Equal(270, Mathematics.ToEuler(stick.Visual.Transform.LocalRotation).Z, 0.1f);
        // The second finger lands inside the area too, but no line of its own may appear in what
        // is told.
        InputQueue.PutFinger(2, new(100, 900));
        _stage.Move(400, 200);
        InputQueue.LiftFinger(2);
        _stage.Run();
        _stage.Release();
        Assert.Equal("begin<0, 0> active<0, 0> update<0, 0.3> update<1, 0> end<1, 0>", Read());
        // The end is told with the last axis, and only afterwards is the value zero.
        Assert.Equal(default, stick.Value);
    }

    [Fact]
    public void A_screen_hears_of_drags_drops_and_presses_while_it_is_there()
    {
        var key = _stage.Declare<Desk>("Desk", EnumUiType.Newpage);
        var page = _stage.Declare<TestScreen>("Page", EnumUiType.Newpage);
        var view = UiStage.MakeView();
        Keep(Area<UiDrag>(0));
        Keep(Area<UiDrop>(200));
        Keep(Area<UiPointDownUp>(400));
        _stage.Catalog.Provide("Desk", view);
        // The screen is created by the framework when it is shown, so the test hands over its list
        // through a static property beforehand.
        Desk.Told = _told;
        UIHelper.Show(_stage.Focus, key);
        _stage.Run(2);

        _stage.Click(450, 50);
        Assert.Equal("down up", Read());
        _stage.Press(50, 50);
        _stage.Move(250, 50);
        Assert.Equal("begin drag", Read());
        _stage.Release();
        // The drop is told before the end of the drag, so a handler of the drop can still count on
        // the drag going on.
        Assert.Equal("drop end", Read());

        // A page that covers it takes the drag away.
        _stage.Press(50, 50);
        _stage.Move(250, 50);
        // The pointer is over the drop area by now, yet no drop is told: the drag ends first, then
        // the screen. The later release finds nothing to end.
        UIHelper.Show(_stage.Focus, page);
        Assert.Equal("begin drag end over", Read());
        _stage.Release();
        Assert.Equal("", Read());

        T Area<T>(float x) where T : UiBehaviour, new() => UiStage.Place<TouchArea>(view, x, 0, 100, 100).GameObject.AddComponent<T>();
        void Keep(UiBehaviour control) =>
            view.GetComponent<UiViewComponent>()!.elements.elements.Add(new(control, null, "") { Key = control.GetType().Name });
    }

    private UiEventDispatcher Add()
    {
        var area = UiStage.Place<TouchArea>(_stage.Root.GameObject, 0, 0, 400, 400).GameObject.AddComponent<UiEventDispatcher>();
        area.Callback = (type, _) => _told.Add(type.ToString());
        _stage.Run();
        return area;
    }

    private string Read()
    {
        var text = string.Join(" ", _told);
        _told.Clear();
        return text;
    }

    public sealed class Desk : AbstractUiBusiness, IUiDragEventHandler, IUiDropEventHandler, IUiPointEventHandler
    {
        public static List<string> Told { get; set; } = [];

        public override void OnEnd()
        {
            // The base goes first, so whatever it tells while ending stands before "over".
            base.OnEnd();
            Told.Add("over");
        }

        public void OnBeginDrag(PointerEventData data) => Told.Add("begin");
        public void OnDrag(PointerEventData data) => Told.Add("drag");
        public void OnEndDrag(PointerEventData data) => Told.Add("end");
        public void OnDrop(PointerEventData data) => Told.Add("drop");
        public void OnPointerDown(PointerEventData data) => Told.Add("down");
        public void OnPointerUp(PointerEventData data) => Told.Add("up");
    }

    private sealed class Stick(List<string> told) : IUiJoystickEventHandler
    {
        public void OnUiJoystickBegin(float2 axis, float2 point) => Note("begin", axis);
        public void OnUiJoystickActive(float2 axis, float2 point) => Note("active", axis);
        public void OnUiJoystickUpdate(float2 axis, float2 point) => Note("update", axis);
        public void OnUiJoystickEnd(float2 axis, float2 point) => Note("end", axis);

        /// <summary>
        /// One decimal at most, so 0.3 and 1 are written without the tail of a float.
        /// </summary>
        private void Note(string what, float2 axis) => told.Add($"{what}<{axis.X:0.#}, {axis.Y:0.#}>");
    }
}
