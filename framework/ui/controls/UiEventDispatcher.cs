using Engine.Canvas;
using Engine.Input;
using Engine.Machine;
using Framework.Ui;

namespace Orvek.UIControls;

public enum UiPointerEventType { Down, Up, Click, BeginDrag, Dragging, EndDrag, LongPress, DoubleClick }

public enum UiDoubleTouchEventType { BeginDoubleTouch, DoubleTouchDragging, EndDoubleTouch }

/// <summary>One finger of two, in pixels of the screen.</summary>
public class TouchEventDataBase
{
    public float2 position;
    public float2 deltaPosition;
}

/// <summary>Two fingers, and how far they are apart.</summary>
public class DoubleTouchEventData
{
    public readonly TouchEventDataBase[] touches = [new(), new()];
    public float distance;

    /// <summary>Whether the distance has changed by more than a tremble.</summary>
    public bool isTouchMoved;

    public float deltaDistance;
}

/// <summary>Tells what fingers do on its area: clicks, double clicks, drags of one finger, long presses and pinches of two.</summary>
public class UiEventDispatcher : UiBehaviour, IPointerDownHandler, IPointerUpHandler, IPointerClickHandler,
    IBeginDragHandler, IDragHandler, IEndDragHandler
{
    /// <summary>The shortest time of a long press in seconds. Below it there are none.</summary>
    private const float ShortestLongPress = 0.1f;

    /// <summary>Seconds until a press is a long one.</summary>
    public float longPress = 0.5f;

    /// <summary>Seconds between the two clicks of a double click, and pixels between their places; at most.</summary>
    public float doubleClick = 0.5f;
    public float doubleClickDistanceLimit = 50;

    /// <summary>Seconds from which a press tells how far it is from a long one.</summary>
    public float longPressProcessThreshold = 0.25f;

    /// <summary>Pixels by which the distance of two fingers changes at least when they move.</summary>
    public float doubleTouchThreshold = 2;

    /// <summary>Seconds until the long press; not a number while nothing is pressed.</summary>
    [NonSerialized]
    private float pressing = float.NaN;

    [NonSerialized]
    private bool dragging;

    /// <summary>The place of the last click; NaN before the first.</summary>
    [NonSerialized]
    private float2 _lastClick = new(float.NaN);

    [NonSerialized]
    private float _sinceClick;

    [NonSerialized]
    private DoubleTouchEventData? _fingers;

    [NonSerialized]
    private bool _isPinching;

    /// <summary>A long press comes without data.</summary>
    public Action<UiPointerEventType, PointerEventData?>? Callback { get; set; }

    public Action<UiDoubleTouchEventType, DoubleTouchEventData>? DoubleTouchCallback { get; set; }
    public Action<bool, float>? LongPressProcessCallback { get; set; }
    public UiEvent<PointerEventData> OnClick { get; } = new();

    public void OnPointerDown(PointerEventData data)
    {
        Callback?.Invoke(UiPointerEventType.Down, data);
        // This frame's time passed before the touch, and may have been long.
        if (longPress > ShortestLongPress)
            pressing = longPress + GameTime.Delta;
    }

    public void OnPointerUp(PointerEventData data)
    {
        OnEndDrag(data);
        Callback?.Invoke(UiPointerEventType.Up, data);
        StopPress();
    }

    public void OnPointerClick(PointerEventData data)
    {
        // Without a click before this one, the distance is not a number and fits nothing.
        var isDouble = float2.Distance(data.Position, _lastClick) <= doubleClickDistanceLimit && _sinceClick < doubleClick;
        _lastClick = data.Position;
        _sinceClick = 0;
        if (isDouble)
            Callback?.Invoke(UiPointerEventType.DoubleClick, data);
        Callback?.Invoke(UiPointerEventType.Click, data);
        OnClick.Invoke(data);
    }

    /// <summary>Passes a drag on to the screen. If that doesn't use it, a list around the area scrolls.</summary>
    public void OnBeginDrag(PointerEventData data)
    {
        BeginDrag(data);
        if (!data.IsUsed && GameObject.GetComponentInParent<ScrollView>() is { IsActiveAndEnabled: true } scroll)
            data.LeaveTo(scroll);
    }

    public void OnDrag(PointerEventData data)
    {
        if (Touches.Count != 1)
        {
            OnEndDrag(data);
            return;
        }
        // The other finger of a pinch has gone, and this one goes on.
        if (!dragging)
            BeginDrag(data);
        Callback?.Invoke(UiPointerEventType.Dragging, data);
    }

    public void OnEndDrag(PointerEventData data)
    {
        if (!dragging)
            return;
        dragging = false;
        Callback?.Invoke(UiPointerEventType.EndDrag, data);
    }

    protected override void OnStarted()
    {
        if (Transform is not Engine.Objects.RectTransform)
            throw new Exception(Name + "的UI节点没有RectTransform组件");
    }

    protected override void OnFrame()
    {
        Press();
        _sinceClick += GameTime.Delta;
        Pinch();
    }

    /// <summary>Forgets the press, so that the screen doesn't find it when it opens again.</summary>
    protected override void OnDisabled()
    {
        dragging = _isPinching = false;
        pressing = float.NaN;
        _lastClick = new(float.NaN);
    }

    private void BeginDrag(PointerEventData data)
    {
        if (Touches.Count != 1)
            return;
        dragging = true;
        Callback?.Invoke(UiPointerEventType.BeginDrag, data);
        StopPress();
    }

    private void StopPress()
    {
        pressing = float.NaN;
        LongPressProcessCallback?.Invoke(false, 0);
    }

    private void Press()
    {
        if (!(pressing > 0))
            return;
        pressing -= GameTime.Delta;
        var elapsed = longPress - pressing;
        if (elapsed >= longPressProcessThreshold)
            LongPressProcessCallback?.Invoke(true, (elapsed - longPressProcessThreshold) / (longPress - longPressProcessThreshold));
        if (pressing > 0)
            return;
        pressing = float.NaN;
        Callback?.Invoke(UiPointerEventType.LongPress, null);
    }

    private void Pinch()
    {
        var touches = Touches.All;
        if (touches.Length != 2 || DoubleTouchCallback == null || !UiEventSystem.Enabled || !IsMine(touches[0]) || !IsMine(touches[1]))
        {
            EndPinch();
            return;
        }
        var distance = float2.Distance(touches[0].Position, touches[1].Position);
        if (!_isPinching)
        {
            _isPinching = true;
            _fingers ??= new();
            Take(touches, distance);
            _fingers.isTouchMoved = false;
            _fingers.deltaDistance = 0;
            DoubleTouchCallback(UiDoubleTouchEventType.BeginDoubleTouch, _fingers);
        }
        // Fingers that are put down anew have moved neither apart nor together.
        else if (touches[0].Phase == TouchPhase.Began || touches[1].Phase == TouchPhase.Began)
            Take(touches, distance);
        else if (touches[0].Phase == TouchPhase.Moved || touches[1].Phase == TouchPhase.Moved)
        {
            _fingers!.deltaDistance = distance - _fingers.distance;
            _fingers.isTouchMoved = MathF.Abs(_fingers.deltaDistance) >= doubleTouchThreshold;
            Take(touches, distance);
            DoubleTouchCallback(UiDoubleTouchEventType.DoubleTouchDragging, _fingers);
        }
    }

    private void EndPinch()
    {
        if (!_isPinching)
            return;
        _isPinching = false;
        _fingers!.isTouchMoved = false;
        _fingers.deltaDistance = 0;
        DoubleTouchCallback?.Invoke(UiDoubleTouchEventType.EndDoubleTouch, _fingers);
    }

    private void Take(ReadOnlySpan<Touch> touches, float distance)
    {
        for (var i = 0; i < 2; i++)
        {
            _fingers!.touches[i].deltaPosition = _isPinching ? touches[i].Delta : default;
            _fingers.touches[i].position = touches[i].Position;
        }
        _fingers!.distance = distance;
    }

    /// <summary>Whether a touch belongs to this area. Fingers that already pinch may leave it.</summary>
    private bool IsMine(in Touch touch)
    {
        if (_isPinching)
            return touch.IsWheel || ScreenSpace.Contains(RectTransform, touch.Position, UiRoot.Instance?.UiCamera);
        return UiEventSystem.FindTarget(touch.Aim)?.GetComponentInParent<UiEventDispatcher>() == this;
    }
}
