using Engine.Objects;

namespace Engine.Canvas;

/// <summary>A value between two bounds that the player sets along a line.</summary>
public sealed class Slider : Selectable, IPrepareDragHandler, IDragHandler
{
    private float _minValue, _maxValue = 1, _value;

    public float MinValue
    {
        get => _minValue;
        set
        {
            _minValue = value;
            Value = _value;
        }
    }

    public float MaxValue
    {
        get => _maxValue;
        set
        {
            _maxValue = value;
            Value = _value;
        }
    }

    public bool HasWholeNumbers { get; set; }

    /// <summary>The value, kept within the bounds. Listeners are told of changes by code as well as by the player.</summary>
    public float Value
    {
        get => _value;
        set
        {
            value = MathF.Max(_minValue, MathF.Min(_maxValue, HasWholeNumbers ? MathF.Round(value) : value));
            if (value == _value)
            {
                ShowValue();
                return;
            }
            _value = value;
            ShowValue();
            ValueChanged.Invoke(value);
        }
    }

    public UiEvent<float> ValueChanged { get; } = new();

    /// <summary>The part of the bar from its left end to the value.</summary>
    public RectTransform? Fill { get; set; }

    /// <summary>The handle, which stands at the value.</summary>
    public RectTransform? Handle { get; set; }

    public void OnPrepareDrag(PointerEventData data) => OnDrag(data);

    public void OnDrag(PointerEventData data)
    {
        if (!IsInteractable)
            return;
        var track = Handle?.Parent as RectTransform ?? RectTransform;
        var part = (ScreenSpace.ToLocal(track, data.Position, data.PressCamera).X - track.Rect.X) / MathF.Max(1, track.Rect.Width);
        Value = _minValue + (_maxValue - _minValue) * Math.Clamp(part, 0, 1);
    }

    protected override void OnEnabled()
    {
        base.OnEnabled();
        ShowValue();
    }

    private void ShowValue()
    {
        var part = _maxValue > _minValue ? (_value - _minValue) / (_maxValue - _minValue) : 0;
        if (Fill != null)
            Fill.AnchorMax = Fill.AnchorMax with { X = part };
        if (Handle == null)
            return;
        Handle.AnchorMin = Handle.AnchorMin with { X = part };
        Handle.AnchorMax = Handle.AnchorMax with { X = part };
    }
}
