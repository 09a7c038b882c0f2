/*
 * Connects the controls of a view to the handler interfaces that its owner implements. Process
 * walks the view's elements, and Wire picks the connection by the control's type and the owner's
 * interfaces. Where a control's own callback carries no key, a lambda or a small adapter
 * (KeyedDrag, KeyedDrop) holds the element's key and adds it to the call. Handlers are added anew
 * at each run, so a view should be processed once for an owner; a second run would make list and
 * map selections arrive twice.
 */
using Engine.Canvas;
using Framework.Base;
using Orvek.UIControls;

namespace Framework.Ui;

/// <summary>Leads what the player does with the elements of a view to the handlers that a business has for it.</summary>
public static class DefaultReactCanvas
{
    public static void Process(UiViewComponent view, IComponent owner)
    {
        foreach (var element in view.elements.elements)
        {
            if (element.Element != null)
                Wire(element.Element, element.Key, owner);
        }
    }

    private static void Wire(UiBehaviour control, string key, object owner)
    {
        // The first case that fits wins, so the order of cases with the same control type is a
        // ranking. A control whose interface the owner lacks matches nothing and stays
        // unconnected, without an error.
        switch (control)
        {
            case Button button when owner is IUiClickedEventHandler clicked:
                button.Clicked.Add(_ => clicked.OnClicked(key));
                break;
            case Toggle toggle when owner is IUiSelectedEventHandler selected:
                toggle.ValueChanged.Add(on => selected.OnSelected(key, on));
                break;
            // An owner with both the index and the key interface hears only the index of a tab: a
            // change to index 2 calls OnSelectedIndex(key, 2), and OnSelectedKey isn't called.
            case UiTab tab when owner is IUiSelectedIndexEventHandler index:
                tab.OnValueChanged.Add(change => index.OnSelectedIndex(key, change.Index));
                break;
            case UiTab tab when owner is IUiSelectedKeyHandler selectedKey:
                tab.OnValueChanged.Add(change => selectedKey.OnSelectedKey(key, change.Key));
                break;
            case UiJoystick joystick when owner is IUiJoystickEventHandler handler:
                joystick.EventHandler = handler;
                break;
            // The drag handler comes before the pointer handler because UiDragEventHandler holds
            // one object. This direct form passes no key, so an owner with several drag areas
            // can't tell them apart by it; the adapter in the next case can.
            case UiDrag drag when owner is IUiDragEventHandler handler:
                drag.UiDragEventHandler = handler;
                break;
            case UiDrag drag when owner is IUiPointerEventHandler pointer:
                drag.UiDragEventHandler = new KeyedDrag(key, pointer);
                break;
            case UiEventDispatcher dispatcher:
                Wire(dispatcher, key, owner);
                break;
            case UiDrop drop when owner is IUiDropEventHandler handler:
                drop.DropEvent = handler;
                break;
            case UiDrop drop when owner is IUiDroppedEventHandler handler:
                drop.DropEvent = new KeyedDrop(key, handler);
                break;
            case UiPointDownUp point when owner is IUiPointEventHandler handler:
                point.PointEvent = handler;
                break;
            case Dropdown dropdown when owner is IUiSelectedIndexEventHandler index:
                dropdown.ValueChanged.Add(value => index.OnSelectedIndex(key, value));
                break;
            case UiList list:
                Wire(list, key, owner);
                break;
            case UiFixedMap map when owner is IUiSelectedKeyHandler selectedKey:
                map.OnSelected += (_, selected) => selectedKey.OnSelectedKey(key, selected);
                break;
            case Slider slider when owner is IUiProgressValueHandler progress:
                slider.ValueChanged.Add(value => progress.OnProgressValueChanged(key, value));
                break;
            case InputField field when owner is IUiInputContentHandle input:
                field.ValueChanged.Add(text => input.OnInputContentChanged(key, text));
                break;
        }
    }

    private static void Wire(UiEventDispatcher dispatcher, string key, object owner)
    {
        // These tests are independent, unlike the cases above: an owner may take up all three
        // callbacks. Each is assigned and not added, so it replaces whatever the dispatcher had
        // there before.
        if (owner is IUiPointerEventHandler pointer)
            dispatcher.Callback = (type, data) => pointer.OnPointer(key, type, data);
        if (owner is IUiDoubleTouchEventHandler touches)
            dispatcher.DoubleTouchCallback = (type, data) => touches.OnDoubleTouch(key, type, data);
        if (owner is IUiLongPressProcessEventHandler press)
            dispatcher.LongPressProcessCallback = (pressed, progress) => press.OnLongPressProcess(key, pressed, progress);
    }

    private static void Wire(UiList list, string key, object owner)
    {
        if (owner is IUiSelectedIndexEventHandler selected)
            list.OnSelected += (_, index) => selected.OnSelectedIndex(key, index);
        if (owner is IUiUnSelectedIndexEventHandler unselected)
            list.OnUnSelected += (_, index) => unselected.OnUnSelectedIndex(key, index);
        // The selection is read from the list when the event comes, so the business gets all
        // selected indices and not just the changed one. An owner that also takes single indices
        // hears OnSelectedIndex first, as that was subscribed earlier.
        if (owner is IUiSelectedIndicesEventHandler indices)
        {
            list.OnSelected += (_, _) => indices.OnSelectedIndicesChanged(key, list.SelectedIndices);
            list.OnUnSelected += (_, _) => indices.OnSelectedIndicesChanged(key, list.SelectedIndices);
        }
        if (owner is IUiClickedIndexEventHandler clicked)
            list.OnClicked += (_, index) => clicked.OnClickedIndex(key, index);
    }

    private sealed class KeyedDrag(string key, IUiPointerEventHandler owner) : IUiDragEventHandler
    {
        public void OnBeginDrag(PointerEventData data) => owner.OnPointer(key, UiPointerEventType.BeginDrag, data);
        public void OnDrag(PointerEventData data) => owner.OnPointer(key, UiPointerEventType.Dragging, data);
        public void OnEndDrag(PointerEventData data) => owner.OnPointer(key, UiPointerEventType.EndDrag, data);
    }

    private sealed class KeyedDrop(string key, IUiDroppedEventHandler owner) : IUiDropEventHandler
    {
        public void OnDrop(PointerEventData data)
        {
            // The record is found through the list cell around the dragged object: a cell with
            // Index 2 gives Datacontext[2]. If there is no dragged object, cell, context or data,
            // the record is null and OnDropped is still called.
            var cell = data.Dragged?.GetComponentInParent<UiListcell>();
            owner.OnDropped(key, cell?.Context?.Datacontext?[cell.Index], data);
        }
    }
}
