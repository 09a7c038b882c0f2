using Engine.Drawing;
using Engine.Objects;

namespace Engine.Canvas;

/// <summary>How a control looks in one of its states: its ground, and the colour of what stands on it. Null leaves things as they are.</summary>
public readonly record struct ControlLook(Sprite? Ground, float4? Ink = null);

/// <summary>A control that can be pressed and switched off, and shows it.</summary>
public abstract class Selectable : UiBehaviour, IPointerDownHandler, IPointerUpHandler
{
    private readonly List<Graphic> _inked = [];
    private bool _isInteractable = true;
    private Graphic? _targetGraphic;
    private float _faceHeight = float.NaN;

    [NonSerialized]
    private bool _isPressed;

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

    /// <summary>What shows the ground. A button without one of its own stands for it: its text and picture are those of the button.</summary>
    public Graphic? TargetGraphic
    {
        get => _targetGraphic;
        set
        {
            _targetGraphic = value;
            ShowState();
        }
    }

    public ControlLook Normal { get; set; }
    public ControlLook Pressed { get; set; }
    public ControlLook Disabled { get; set; }

    /// <summary>While a toggle is on.</summary>
    public ControlLook Chosen { get; set; }

    /// <summary>How opaque the whole control is while it is switched off.</summary>
    public float DisabledAlpha { get; set; } = 1;

    /// <summary>What takes the ink's colour.</summary>
    public IList<Graphic> Inked => _inked;

    /// <summary>What stands on the control and goes down with it.</summary>
    public RectTransform? Face { get; set; }

    /// <summary>How far the face goes down.</summary>
    public float PressDepth { get; set; }

    protected virtual bool IsChosen => false;

    public virtual void OnPointerDown(PointerEventData data) => SetPressed(_isInteractable);

    public virtual void OnPointerUp(PointerEventData data) => SetPressed(false);

    protected override void OnEnabled() => ShowState();

    protected override void OnDisabled() => SetPressed(false);

    /// <summary>Gives the parts the looks of the state. Called whenever it changes.</summary>
    protected virtual void ShowState()
    {
        var look = !_isInteractable ? Disabled : _isPressed ? Pressed : IsChosen ? Chosen : Normal;
        if (_targetGraphic is Image image && (look.Ground ?? Normal.Ground) is { } ground)
            image.Sprite = ground;
        if ((look.Ink ?? Normal.Ink) is { } ink)
        {
            foreach (var graphic in _inked)
                graphic.Colour = ink;
        }
        if (Face != null)
        {
            if (float.IsNaN(_faceHeight))
                _faceHeight = Face.AnchoredPosition.Y;
            Face.AnchoredPosition = Face.AnchoredPosition with { Y = _faceHeight - (_isPressed ? PressDepth : 0) };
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

public sealed class Button : Selectable, IPointerClickHandler
{
    public UiEvent<Button> Clicked { get; } = new();

    public void OnPointerClick(PointerEventData data)
    {
        if (IsInteractable)
            Clicked.Invoke(this);
    }
}
