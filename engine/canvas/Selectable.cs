using Engine.Drawing;
using Engine.Objects;

namespace Engine.Canvas;

/// <summary>
/// How a control looks in one of its states: its ground, and the colour and weight of what stands on it. What is null is as in the
/// normal state.
/// </summary>
public readonly record struct ControlLook(Sprite? Ground, float4? Ink = null, bool? IsBold = null);

/// <summary>A control that can be pressed and switched off, and shows it.</summary>
public abstract class Selectable : UiBehaviour, IPointerDownHandler, IPointerUpHandler
{
    private bool _isInteractable = true;
    private bool _looksDisabled;
    private Graphic? _targetGraphic;

    [NonSerialized]
    private bool _isPressed, _isShown;

    public bool IsInteractable
    {
        get => _isInteractable;
        set
        {
            if (value == _isInteractable)
                return;
            _isInteractable = value;
            ShowState();
        }
    }

    /// <summary>Whether it looks switched off, and still answers: for what then says why it does nothing.</summary>
    public bool LooksDisabled
    {
        get => _looksDisabled;
        set
        {
            if (value == _looksDisabled)
                return;
            _looksDisabled = value;
            ShowState();
        }
    }

    /// <summary>What shows the ground: the graphic on the control's own object, unless another was set.</summary>
    public Graphic? TargetGraphic
    {
        get => _targetGraphic ??= GetComponent<Graphic>();
        set
        {
            _targetGraphic = value;
            ShowState();
        }
    }

    public ControlLook Normal { get; set; }
    public ControlLook Pressed { get; set; }
    public ControlLook Disabled { get; set; }

    /// <summary>The looks of a toggle that is on.</summary>
    public ControlLook Chosen { get; set; }

    /// <summary>How opaque the whole control is while it is switched off.</summary>
    public float DisabledAlpha { get; set; } = 1;

    /// <summary>The graphics that take the ink's colour.</summary>
    public List<Graphic> Inked { get; set; } = [];

    /// <summary>What stands on the control and goes down with it. It covers all but the lower edge.</summary>
    public RectTransform? Face { get; set; }

    /// <summary>The height of the lower edge, and how far the face goes down.</summary>
    public float Edge { get; set; }

    protected virtual bool IsChosen => false;

    public virtual void OnPointerDown(PointerEventData data) => SetPressed(_isInteractable);

    public virtual void OnPointerUp(PointerEventData data) => SetPressed(false);

    protected override void OnEnabled()
    {
        ShowState();
        _isShown = true;
    }

    protected override void OnDisabled()
    {
        _isShown = false;
        SetPressed(false);
    }

    /// <summary>Gives the parts the looks of the state. Called whenever it changes.</summary>
    protected virtual void ShowState()
    {
        var isOff = (!_isInteractable || _looksDisabled) && (Disabled != default || !IsChosen);
        var look = isOff ? Disabled : _isPressed && Pressed != default ? Pressed : IsChosen ? Chosen : Normal;
        if (TargetGraphic is Image image && (look.Ground ?? Normal.Ground) is { } ground)
        {
            // A control goes down at once, and takes its time for every other change that can be seen.
            if (_isShown && !_isPressed)
                image.FadeTo(ground);
            else
                image.Sprite = ground;
        }
        foreach (var graphic in Inked)
        {
            if ((look.Ink ?? Normal.Ink) is { } ink)
                graphic.Colour = ink;
            if (graphic is Label label && (look.IsBold ?? Normal.IsBold) is { } isBold)
                label.Font = label.Font with { Bold = isBold };
        }
        if (Face != null)
        {
            (Face.AnchorMin, Face.AnchorMax) = (float2.Zero, float2.One);
            Face.OffsetMin = new(0, _isPressed ? 0 : Edge);
            Face.OffsetMax = new(0, _isPressed ? -Edge : 0);
        }
        if (DisabledAlpha < 1)
            (GetComponent<CanvasGroup>() ?? GameObject.AddComponent<CanvasGroup>()).Alpha = _isInteractable ? 1 : DisabledAlpha;
    }

    private void SetPressed(bool isPressed)
    {
        if (isPressed == _isPressed)
            return;
        _isPressed = isPressed;
        ShowState();
    }
}
