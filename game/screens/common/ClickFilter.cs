using Orvek.UIControls;

namespace Game.Screens;

/// <summary>Tells the clicks on an element from the ends of drags, after which the element also hears of a click.</summary>
internal struct ClickFilter
{
    private bool _isDragged;

    /// <summary>Whether an event is a real click. It must hear of all events of the element.</summary>
    public bool IsClick(UiPointerEventType type)
    {
        if (type == UiPointerEventType.Down)
            _isDragged = false;
        else if (type is UiPointerEventType.BeginDrag or UiPointerEventType.Dragging)
            _isDragged = true;
        return type == UiPointerEventType.Click && !_isDragged;
    }
}
