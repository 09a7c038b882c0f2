using Engine.Drawing;
using Engine.Objects;

namespace Engine.Canvas;

/// <summary>A touch of the interface, from press to release. Places are pixels of the screen from the lower left corner.</summary>
public sealed class PointerEventData
{
    /// <summary>The number of the touch.</summary>
    public int PointerId { get; internal set; }

    public float2 Position { get; internal set; }

    /// <summary>How far the touch has moved since the last frame.</summary>
    public float2 Delta { get; internal set; }

    public float2 PressPosition { get; internal set; }

    /// <summary>The camera that shows what was pressed.</summary>
    public Camera? PressCamera { get; internal set; }

    /// <summary>What lies topmost under the touch now.</summary>
    public GameObject? Hit { get; internal set; }

    public bool IsDragging { get; internal set; }

    /// <summary>Whether a handler has said that nothing else should react.</summary>
    public bool IsUsed { get; private set; }

    /// <summary>The object that takes the drag.</summary>
    public GameObject? Dragged { get; internal set; }

    /// <summary>The objects that took the press, and would take the click.</summary>
    internal GameObject? Pressed { get; set; }
    internal GameObject? Clicked { get; set; }

    public void Use() => IsUsed = true;

    /// <summary>Hands a drag that has just begun on to a scroll view, whose contents follow the finger from now on.</summary>
    public void LeaveTo(ScrollView scroll) => Dragged = scroll.GameObject;

    internal void Renew() => IsUsed = false;
}

// What an object implements to hear of touches. An event goes to the nearest object at or above the touched graphic that takes it, to all
// its components that do, and no further.

public interface IPointerDownHandler { void OnPointerDown(PointerEventData data); }

/// <summary>Follows every press, also when the touch has become a drag of something else.</summary>
public interface IPointerUpHandler { void OnPointerUp(PointerEventData data); }

/// <summary>
/// Hears of clicks: a press and its release on the same object. If another object took a drag in between, it is no click.
/// </summary>
public interface IPointerClickHandler { void OnPointerClick(PointerEventData data); }

/// <summary>Hears of a press that may become a drag of this object, or of something inside that hands its drag on.</summary>
public interface IPrepareDragHandler { void OnPrepareDrag(PointerEventData data); }

public interface IBeginDragHandler { void OnBeginDrag(PointerEventData data); }

public interface IDragHandler { void OnDrag(PointerEventData data); }

public interface IEndDragHandler { void OnEndDrag(PointerEventData data); }

/// <summary>Hears of what is dropped on this object, before the dragged object hears that its drag has ended.</summary>
public interface IDropHandler { void OnDrop(PointerEventData data); }

/// <summary>Hears of the mouse wheel while the pointer rests on this object. Over anything else the wheel zooms.</summary>
public interface IScrollHandler { void OnScroll(float2 notches); }
