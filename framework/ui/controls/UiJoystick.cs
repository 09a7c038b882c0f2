using Engine.Canvas;
using Engine.Machine;
using Engine.Maths;
using Engine.Objects;
using Framework.Ui;

namespace Orvek.UIControls;

public enum UIJoystickState { None, Down, Active }

/// <summary>A stick that appears under the finger. It belongs to one finger until that is lifted.</summary>
public class UiJoystick : UiBehaviour, IPointerDownHandler, IDragHandler, IPointerUpHandler
{
    private const int NoFinger = -1;

    /// <summary>How far the stick has to be drawn before it counts, as a part of its length.</summary>
    public float Sensitivity;

    public UiJoystickVisual? Visual;

    private bool b_Interactive = true;

    [NonSerialized]
    private int _downFinger = NoFinger;

    [NonSerialized]
    private float2 _down;

    /// <summary>Half the height of the visual, which is how far the stick can be moved.</summary>
    [NonSerialized]
    private float _halfSize;

    public IUiJoystickEventHandler? EventHandler { get; set; }
    public UIJoystickState State { get; private set; }

    /// <summary>The direction, as long as 1 at most.</summary>
    public float2 Value { get; private set; }

    public void SetInteractive(bool interactive)
    {
        b_Interactive = interactive;
        if (!interactive)
            Cancel(new(float.NaN));
    }

    public void OnPointerDown(PointerEventData data)
    {
        if (!b_Interactive || _downFinger != NoFinger)
            return;
        _downFinger = data.PointerId;
        _down = Find(data);
        _halfSize = MathF.Max(1, (Visual?.Size.Y ?? 0) / 2);
        if (Visual != null)
        {
            Visual.Active = true;
            Visual.Transform.LocalPosition = new(_down, 0);
            Visual.SetDirection(default);
        }
        State = UIJoystickState.Down;
        Value = default;
        EventHandler?.OnUiJoystickBegin(default, default);
        data.Use();
    }

    public void OnDrag(PointerEventData data)
    {
        if (!b_Interactive || data.PointerId != _downFinger)
            return;
        data.Use();
        var point = Find(data);
        var way = point - _down;
        var distance = way.Length();
        var part = MathF.Min(distance, _halfSize) / _halfSize;
        var value = distance > 0 ? way * (part / distance) : default;
        Visual?.SetDirection(value);
        if (State == UIJoystickState.Down && part > Sensitivity)
        {
            State = UIJoystickState.Active;
            EventHandler?.OnUiJoystickActive(default, point);
        }
        if (State != UIJoystickState.Active)
            return;
        Value = value;
        EventHandler?.OnUiJoystickUpdate(value, point);
    }

    public void OnPointerUp(PointerEventData data)
    {
        if (!b_Interactive || data.PointerId != _downFinger)
            return;
        Cancel(Find(data));
        data.Use();
    }

    public void Cancel(float2 point)
    {
        if (State == UIJoystickState.None)
            return;
        if (Visual != null)
            Visual.Active = false;
        State = UIJoystickState.None;
        _downFinger = NoFinger;
        EventHandler?.OnUiJoystickEnd(Value, point);
        Value = default;
    }

    protected override void OnStarted()
    {
        if (Visual != null)
            Visual.Active = false;
    }

    /// <summary>Ends the touch, whose finger is ignored from then on.</summary>
    protected override void OnDisabled() => Cancel(new(float.NaN));

    private float2 Find(PointerEventData data) => ScreenSpace.ToLocal(RectTransform, data.Position, data.PressCamera);
}

/// <summary>The stick itself: it turns to where it is drawn, stretches its thumb, and grows and vanishes when it is let go.</summary>
public class UiJoystickVisual : UiBehaviour
{
    /// <summary>The shortest direction that counts, as a part of the stick's width.</summary>
    private const float ShortestDirection = 0.1f;

    public float invisibleAlpha;
    public float visibleAlpha = 1;

    /// <summary>The thumb, which points to the left when it isn't rotated.</summary>
    public Graphic? thumb;

    /// <summary>The time in seconds in which the stick vanishes.</summary>
    public float Animation = 0.2f;

    [NonSerialized]
    private readonly List<Graphic> _graphics = [];

    [NonSerialized]
    private bool _bActive, _animating;

    [NonSerialized]
    private float _animatime;

    public float2 Size => RectTransform.Rect.Size;

    public bool Active
    {
        get => _bActive;
        set
        {
            _bActive = value;
            _animating = !value;
            _animatime = 0;
            if (value)
                SetAlpha(visibleAlpha);
            Transform.LocalScale = new(1, value ? 0.7f : 1, 1);
            if (thumb != null)
                thumb.Transform.LocalScale = new(1);
        }
    }

    public void SetDirection(float2 value)
    {
        var length = value.Length();
        // From the left, where the thumb points, counter-clockwise.
        var angle = length >= ShortestDirection ? MathF.Atan2(-value.Y, -value.X) : 0;
        Transform.LocalRotation = Mathematics.FromEuler(new(0, 0, angle / Mathematics.DegreesToRadians));
        if (thumb != null)
            thumb.Transform.LocalScale = new(MathF.Max(1, length * Size.X / 2 / thumb.RectTransform.Rect.Width), 1, 1);
    }

    protected override void OnCreated() => GameObject.GetComponentsInChildren(_graphics, includeInactive: true);

    protected override void OnFrame()
    {
        if (!_animating)
            return;
        _animatime += GameTime.Delta;
        if (_animatime > Animation)
        {
            _animating = false;
            SetAlpha(invisibleAlpha);
            return;
        }
        var part = _animatime / Animation;
        Transform.LocalScale = new(1 + 0.5f * part, 0.7f + 0.8f * part, 1);
    }

    private void SetAlpha(float alpha)
    {
        foreach (var graphic in _graphics)
            graphic.Colour = graphic.Colour with { W = alpha };
    }
}
