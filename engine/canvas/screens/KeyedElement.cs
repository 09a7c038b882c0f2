using Engine.Objects;

namespace Engine.Canvas.Screens;

/// <summary>
/// A control that a screen's code knows by its key, with what is to be told of its data. It may stand on a part of the element.
/// </summary>
public readonly record struct KeyedElement(string Key, GameObject Thing, UiBehaviour Control, EngineObject? Setter, string Parameter);

/// <summary>A component on the root of a view or list item. It gets the keyed elements below it, without those of roots inside.</summary>
public interface IViewRoot
{
    void SetElements(IReadOnlyList<KeyedElement> elements);
}
