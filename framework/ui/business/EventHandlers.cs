using Engine.Canvas;
using Orvek.UIControls;

namespace Framework.Ui;

// What a business implements to hear of its elements. The first argument is the element's key; only those that stand for one area of the
// screen, and not for an element, come without.

public interface IUiClickedEventHandler { void OnClicked(string key); }

public interface IUiSelectedEventHandler { void OnSelected(string key, bool value); }

public interface IUiSelectedIndexEventHandler { void OnSelectedIndex(string key, int index); }

public interface IUiUnSelectedIndexEventHandler { void OnUnSelectedIndex(string key, int index); }

public interface IUiSelectedIndicesEventHandler { void OnSelectedIndicesChanged(string key, List<int> indices); }

public interface IUiClickedIndexEventHandler { void OnClickedIndex(string key, int index); }

public interface IUiSelectedKeyHandler { void OnSelectedKey(string key, string? selected); }

public interface IUiProgressValueHandler { void OnProgressValueChanged(string key, float value); }

public interface IUiInputContentHandle { void OnInputContentChanged(string key, string value); }

/// <summary>Hears of all gestures on an element. A long press comes without data.</summary>
public interface IUiPointerEventHandler { void OnPointer(string key, UiPointerEventType type, PointerEventData? data); }

public interface IUiDoubleTouchEventHandler { void OnDoubleTouch(string key, UiDoubleTouchEventType type, DoubleTouchEventData data); }

public interface IUiLongPressProcessEventHandler { void OnLongPressProcess(string key, bool pressed, float progress); }

public interface IUiDragEventHandler
{
    void OnBeginDrag(PointerEventData data);
    void OnDrag(PointerEventData data);
    void OnEndDrag(PointerEventData data);
}

public interface IUiDropEventHandler { void OnDrop(PointerEventData data); }

/// <summary>Hears what was dropped on an element, with the record of the list item if it was one.</summary>
public interface IUiDroppedEventHandler { void OnDropped(string key, object? record, PointerEventData data); }

public interface IUiPointEventHandler
{
    void OnPointerDown(PointerEventData data);
    void OnPointerUp(PointerEventData data);
}

/// <summary>Hears of a joystick: its direction, with a length of at most 1, and the touched point in the joystick's own space.</summary>
public interface IUiJoystickEventHandler
{
    void OnUiJoystickBegin(float2 axis, float2 point);
    void OnUiJoystickActive(float2 axis, float2 point);
    void OnUiJoystickUpdate(float2 axis, float2 point);
    void OnUiJoystickEnd(float2 axis, float2 point);
}
