using Engine.Drawing;
using Engine.Input;
using Engine.Machine;
using Engine.Objects;

namespace Engine.Canvas;

/// <summary>Brings each frame's touches to the controls, before anything else happens in the frame.</summary>
public static class UiEventSystem
{
    /// <summary>Units of the canvas that a finger may tremble before it drags.</summary>
    private const float DragThreshold = 12;

    /// <summary>Units between two taps on a map that are still meant for one thing there.</summary>
    private const float SameThing = 96;

    /// <summary>
    /// Seconds after a click in which another press at its place may be the rest of a double click, and frames: what a click opens may
    /// take longer than that to come.
    /// </summary>
    private const double DoubleClickSeconds = 0.25;
    private const int DoubleClickFrames = 3;

    private static readonly List<PointerEventData> Pointers = [];
    private static readonly Stack<PointerEventData> Free = new();

    /// <summary>The areas that have let the latest press through.</summary>
    private static readonly List<GameObject> Passed = [];

    private static bool _isEnabled = true;
    private static (float2 Pointer, int Tree) _hoveredAt;
    private static GameObject? _scrolled;
    private static (GameObject? Thing, float2 Position, double Seconds, int Frame) _lastClick;

    /// <summary>While off, the interface hears of no touch; those on their way are let go.</summary>
    public static bool Enabled
    {
        get => _isEnabled;
        set
        {
            _isEnabled = value;
            while (!_isEnabled && Pointers.Count > 0)
                Release(Pointers[^1], isCancelled: true);
        }
    }

    /// <summary>The topmost graphic that takes a touch at this point of the screen.</summary>
    public static Graphic? FindHit(float2 screenPoint) => FindHit(screenPoint, null);

    /// <summary>What a touch at this point of the screen is meant for; nothing in a group that only swallows it.</summary>
    public static GameObject? FindTarget(float2 screenPoint) =>
        FindHit(screenPoint)?.GameObject is { } hit && !IsSwallowed(hit) ? hit : null;

    internal static void Process()
    {
        foreach (var touch in Touches.All)
        {
            // Any handler may switch the interface off.
            if (touch.IsWheel || !_isEnabled)
                continue;
            var data = FindPointer(touch.Id);
            if (touch.Phase == TouchPhase.Began)
                Press(touch);
            else if (data != null)
                Follow(data, touch);
        }
        if (_isEnabled)
            ScrollHovered();
    }

    /// <summary>
    /// Ends the presses and drags of an object that has just been hidden, as though the system had taken the touch. A click still comes if
    /// the object is back in time, as a list item is whose list was filled anew.
    /// </summary>
    internal static void LetGo(GameObject thing)
    {
        // What hears of it may switch the interface off, and no touch is left.
        for (var i = Pointers.Count - 1; i >= 0 && i < Pointers.Count; i--)
        {
            var data = Pointers[i];
            if (data.Pressed != thing && data.Dragged != thing)
                continue;
            data.Hit = null;
            if (data.IsDragging)
                data.Clicked = null;
            if (data.Pressed == thing)
                EndPress(data);
            if (data.Dragged == thing)
                EndDrag(data);
        }
    }

    private static Graphic? FindHit(float2 screenPoint, List<GameObject>? passed)
    {
        var draws = SortedDraws.Sort();
        for (var i = draws.Count - 1; i >= 0; i--)
        {
            if (draws[i] is CanvasLayer layer && layer.FindHit(screenPoint, passed) is { } hit)
                return hit;
        }
        return null;
    }

    private static bool IsSwallowed(GameObject thing)
    {
        for (var transform = thing.Transform; transform != null; transform = transform.Parent)
        {
            if (transform.GetComponent<CanvasGroup>() is { SwallowsTouches: true })
                return true;
        }
        return false;
    }

    private static PointerEventData? FindPointer(int id)
    {
        foreach (var pointer in Pointers)
        {
            if (pointer.PointerId == id)
                return pointer;
        }
        return null;
    }

    private static void Press(in Touch touch)
    {
        if (!Free.TryPop(out var data))
            data = new();
        Pointers.Add(data);
        data.PointerId = touch.Id;
        data.Position = touch.Position;
        data.PressPosition = touch.Position;
        data.Delta = default;
        FindPressed(data);
        foreach (var area in Passed)
            Send<IPointerClickHandler>(area, data, static (handler, data) => handler.OnPointerClick(data));
        // What was closed may have switched the interface off.
        if (!_isEnabled)
            return;
        data.PressCamera = data.Hit?.GetComponentInParent<UiCanvas>()?.Root.Camera;
        data.Clicked = FindHandler<IPointerClickHandler>(data.Hit);
        data.Dragged = FindHandler<IDragHandler>(data.Hit);
        data.Pressed = FindHandler<IPointerDownHandler>(data.Hit) ?? data.Clicked;
        InputField.LoseFocus(data.Hit);
        Send<IPointerDownHandler>(data.Pressed, data, static (handler, data) => handler.OnPointerDown(data));
        Send<IPrepareDragHandler>(FindHandler<IPrepareDragHandler>(data.Hit), data, static (handler, data) => handler.OnPrepareDrag(data));
    }

    /// <summary>Finds what a press is meant for, and what it closes on its way there.</summary>
    private static void FindPressed(PointerEventData data)
    {
        Passed.Clear();
        var hit = FindHit(data.Position, Passed)?.GameObject;
        data.Hit = hit != null && !IsSwallowed(hit) ? hit : null;
        Passed.RemoveAll(IsSwallowed);
        if (IsRestOfClick(data))
        {
            data.Hit = null;
            Passed.Clear();
        }
        // A second tap on what has opened something closes it, and doesn't open it again.
        else if (Passed.Count > 0 && _lastClick.Thing != null && FindHandler<IPointerClickHandler>(data.Hit) == _lastClick.Thing
            && IsNear(data.Position, _lastClick.Position, SameThing))
            data.Hit = null;
    }

    /// <summary>
    /// Whether a press is the rest of a double click whose first click has hidden what was clicked, or laid something over it. It isn't meant
    /// for what is there now, and would close a question before anybody has read it.
    /// </summary>
    private static bool IsRestOfClick(PointerEventData data)
    {
        var (thing, position, seconds, frame) = _lastClick;
        if (GameTime.Clock.Seconds - seconds >= DoubleClickSeconds && GameTime.Frame - frame > DoubleClickFrames)
            return false;
        if (Lifetime.IsMissing(thing) || !IsNear(data.Position, position, DragThreshold))
            return false;
        if (!thing.IsActiveInHierarchy)
            return true;
        return (Passed.Count > 0 || FindHandler<IPointerClickHandler>(data.Hit) != thing)
            && ScreenSpace.Contains((RectTransform)thing.Transform, data.Position);
    }

    /// <summary>Whether two points of the screen are less than some units of the canvas apart.</summary>
    private static bool IsNear(float2 a, float2 b, float units)
    {
        var distance = units * UiCanvas.ScaleFor(Display.Width, Display.Height);
        return (a - b).LengthSquared() < distance * distance;
    }

    private static void Follow(PointerEventData data, in Touch touch)
    {
        (data.Position, data.Delta) = (touch.Position, touch.Delta);
        if (touch.Phase != TouchPhase.Stationary)
            data.Hit = FindTarget(touch.Position);
        if (touch.Delta != default)
            Drag(data);
        if (touch.IsOver)
            Release(data, touch.Phase == TouchPhase.Cancelled);
    }

    private static void Drag(PointerEventData data)
    {
        if (Lifetime.IsMissing(data.Dragged))
            return;
        if (!data.IsDragging)
        {
            if (IsNear(data.Position, data.PressPosition, DragThreshold))
                return;
            data.IsDragging = true;
            var first = data.Dragged;
            Send<IBeginDragHandler>(first, data, static (handler, data) => handler.OnBeginDrag(data));
            if (data.Pressed != data.Dragged)
            {
                // The press was the beginning of a drag, and not meant for what lay under it.
                EndPress(data);
                data.Clicked = null;
            }
            if (data.Dragged != first)
                Send<IBeginDragHandler>(data.Dragged, data, static (handler, data) => handler.OnBeginDrag(data));
        }
        Send<IDragHandler>(data.Dragged, data, static (handler, data) => handler.OnDrag(data));
    }

    private static void Release(PointerEventData data, bool isCancelled)
    {
        // The drag of this very frame may have switched the interface off.
        if (!Pointers.Remove(data))
            return;
        if (isCancelled)
            data.Hit = null;
        EndPress(data);
        if (!isCancelled)
        {
            if (data.Clicked != null && data.Clicked == FindHandler<IPointerClickHandler>(data.Hit))
            {
                _lastClick = (data.Clicked, data.Position, GameTime.Clock.Seconds, GameTime.Frame);
                Send<IPointerClickHandler>(data.Clicked, data, static (handler, data) => handler.OnPointerClick(data));
            }
            // What only scrolled lets nothing fall.
            else if (data.IsDragging && !Lifetime.IsMissing(data.Dragged) && data.Dragged.GetComponent<ScrollView>() == null)
                Send<IDropHandler>(FindHandler<IDropHandler>(data.Hit), data, static (handler, data) => handler.OnDrop(data));
        }
        EndDrag(data);
        data.Hit = data.Clicked = null;
        Free.Push(data);
    }

    private static void EndPress(PointerEventData data)
    {
        var pressed = data.Pressed;
        data.Pressed = null;
        Send<IPointerUpHandler>(pressed, data, static (handler, data) => handler.OnPointerUp(data), isEnd: true);
    }

    private static void EndDrag(PointerEventData data)
    {
        var dragged = data.Dragged;
        data.Dragged = null;
        if (data.IsDragging)
            Send<IEndDragHandler>(dragged, data, static (handler, data) => handler.OnEndDrag(data), isEnd: true);
        data.IsDragging = false;
    }

    private static void ScrollHovered()
    {
        var now = (Pointer.Position, RectTransform.TreeVersion);
        if (now != _hoveredAt)
        {
            _hoveredAt = now;
            _scrolled = FindHandler<IScrollHandler>(FindTarget(Pointer.Position));
            Pointer.WheelPinches = _scrolled == null;
        }
        if (Pointer.Wheel == default || Lifetime.IsMissing(_scrolled))
            return;
        foreach (var component in _scrolled.Components)
        {
            if (component is IScrollHandler handler and Behaviour { IsActiveAndEnabled: true })
                handler.OnScroll(Pointer.Wheel);
        }
    }

    /// <summary>The nearest object at or above this one that takes the event.</summary>
    private static GameObject? FindHandler<T>(GameObject? thing) where T : class
    {
        for (var transform = thing?.Transform; transform != null; transform = transform.Parent)
        {
            foreach (var component in transform.GameObject.Components)
            {
                if (component is T and Behaviour { IsActiveAndEnabled: true })
                    return transform.GameObject;
            }
        }
        return null;
    }

    /// <summary>
    /// Sends an event to all components of an object that take it, also if the first of them hides it: a button that closes its own screen
    /// is heard. The end of something also comes to an object that was hidden before, since it has heard of the beginning.
    /// </summary>
    private static void Send<T>(GameObject? to, PointerEventData data, Action<T, PointerEventData> call, bool isEnd = false)
        where T : class
    {
        if (Lifetime.IsMissing(to) || !isEnd && !to.IsActiveInHierarchy)
            return;
        data.Renew();
        foreach (var component in to.Components)
        {
            if (component is not T handler || component is not Behaviour { Enabled: true } || Lifetime.IsMissing(component))
                continue;
            try { call(handler, data); }
            catch (Exception exception) { ConsoleLog.Exception(exception); }
        }
    }
}
