using Engine.Drawing;
using Engine.Objects;

namespace Engine.Canvas;

/// <summary>A touch on its way over the interface, from press to release. Places are pixels of the screen from the lower left corner.</summary>
public sealed class PointerEventData
{
    /// <summary>The number of the touch.</summary>
    public int PointerId { get; internal set; }

    public float2 Position { get; internal set; }

    /// <summary>The way since the last frame.</summary>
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

    /// <summary>For who hears that a drag begins, and has no use for it: the contents follow the finger from now on.</summary>
    public void LeaveTo(ScrollView scroll) => Dragged = scroll.GameObject;

    internal void Renew() => IsUsed = false;
}

// What an object implements to hear of touches. An event goes to the nearest object at or above the touched graphic that takes it, to all
// its components that do, and no further.

public interface IPointerDownHandler { void OnPointerDown(PointerEventData data); }

/// <summary>Follows every press, also when the touch has become a drag of something else.</summary>
public interface IPointerUpHandler { void OnPointerUp(PointerEventData data); }

/// <summary>
/// Pressed and released on the same object. A drag that something else took is no click; one that the pressed object itself took is.
/// </summary>
public interface IPointerClickHandler { void OnPointerClick(PointerEventData data); }

/// <summary>Pressed, and perhaps dragged soon, by itself or by something inside that hands its drag on.</summary>
public interface IPrepareDragHandler { void OnPrepareDrag(PointerEventData data); }

public interface IBeginDragHandler { void OnBeginDrag(PointerEventData data); }

public interface IDragHandler { void OnDrag(PointerEventData data); }

public interface IEndDragHandler { void OnEndDrag(PointerEventData data); }

/// <summary>Something that was dragged is let go here, before it hears that its drag has ended.</summary>
public interface IDropHandler { void OnDrop(PointerEventData data); }

/// <summary>The mouse wheel over something that it scrolls; elsewhere it pinches.</summary>
public interface IScrollHandler { void OnScroll(float2 notches); }
