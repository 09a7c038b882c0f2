/*
 * Turns presses into two animator triggers, Enter on pointer down and End on release or drag. The
 * trigger ids are looked up from their names in OnStart, so later changes to the names have no
 * effect.
 */
using Engine.Canvas;
using Engine.Motion;
using Framework.Ui;

namespace Orvek.UIControls;

/// <summary>Tells an animator when its object is pressed, and when it is let go or dragged.</summary>
public class UiButtonClickAnimatorEvent : UiRunnableComponent, IPointerDownHandler, IPointerUpHandler, IDragHandler
{
    public Animator? Animator;
    public string EnterName = "Enter";
    public string EndName = "End";

    private bool _isDragged;

    public int Enter { get; private set; }
    public int End { get; private set; }

    public override void OnStart() => (Enter, End) = (Animator.Id(EnterName), Animator.Id(EndName));

    public void OnPointerDown(PointerEventData data) => Set(Enter);

    public void OnDrag(PointerEventData data)
    {
        // End goes out while the pointer is still down; the flag then keeps the release from
        // sending it a second time.
        _isDragged = true;
        Set(End);
    }

    public void OnPointerUp(PointerEventData data)
    {
        if (!_isDragged)
            Set(End);
        // Cleared on each release, so that the next press without a drag sends its End.
        _isDragged = false;
    }

    private void Set(int trigger)
    {
        // Both are cleared first, so that an unused Enter can't remain set beside a new End.
        Animator?.ResetTrigger(Enter);
        Animator?.ResetTrigger(End);
        Animator?.SetTrigger(trigger);
    }
}
