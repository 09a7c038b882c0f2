using Engine.Canvas;
using Framework.Ui;

namespace Orvek.UIControls;

/// <summary>
/// Passes on the drags that begin on it. In a list, those along its way scroll, and only those across it take something out.
/// </summary>
public class UiDrag : UiBehaviour, IBeginDragHandler, IDragHandler, IEndDragHandler
{
    /// <summary>The key that the screen gets with the drag.</summary>
    public string Key { get; set; } = "";

    /// <summary>The scroll view that the drag scrolls: the one around the area unless another was set.</summary>
    public ScrollView? ScrollView { get; set; }

    /// <summary>Whether every drag takes something out.</summary>
    public bool IsDragItem { get; private set; }

    public IUiDragEventHandler? UiDragEventHandler { get; set; }

    public void SetDragItem(bool isDragItem) => IsDragItem = isDragItem;

    public void OnBeginDrag(PointerEventData data)
    {
        var scroll = ScrollView ?? GameObject.GetComponentInParent<ScrollView>();
        if (!IsDragItem && scroll?.Follows(data) == true)
            data.LeaveTo(scroll);
        else
            UiDragEventHandler?.OnBeginDrag(data);
    }

    public void OnDrag(PointerEventData data) => UiDragEventHandler?.OnDrag(data);

    public void OnEndDrag(PointerEventData data) => UiDragEventHandler?.OnEndDrag(data);
}

/// <summary>Tells when something that was dragged is let go over it.</summary>
public class UiDrop : UiBehaviour, IDropHandler
{
    public IUiDropEventHandler? DropEvent { get; set; }

    public void OnDrop(PointerEventData data) => DropEvent?.OnDrop(data);
}

/// <summary>Tells when it is pressed and when it is let go.</summary>
public class UiPointDownUp : UiBehaviour, IPointerDownHandler, IPointerUpHandler
{
    public IUiPointEventHandler? PointEvent { get; set; }

    public void OnPointerDown(PointerEventData data) => PointEvent?.OnPointerDown(data);

    public void OnPointerUp(PointerEventData data) => PointEvent?.OnPointerUp(data);
}
