using Engine.Canvas;
using Engine.Objects;

namespace Game.Screens;

/// <summary>Selects the canvas of an object, of its parent or of its first child.</summary>
public enum CityCanvasSortingOrderChangedType { Self, Parent, Child }

/// <summary>Keeps the sorting order of a canvas at a fixed difference to that of another one.</summary>
public sealed class CityCanvasSortingOrderChanged : Behaviour
{
    /// <summary>The object of the other canvas. Without it, nothing happens.</summary>
    public Transform? Target;

    public CityCanvasSortingOrderChangedType TargetOperation;
    public CityCanvasSortingOrderChangedType SelfOperation;

    /// <summary>The difference by which this canvas is sorted higher.</summary>
    public int Value;

    private UiCanvas? _own, _other;

    protected override void OnFrame()
    {
        if (Target == null)
            return;
        _own ??= Find(Transform, SelfOperation);
        _other ??= Find(Target, TargetOperation);
        if (_own != null && _other != null)
            _own.SortingOrder = _other.SortingOrder + Value;
    }

    private static UiCanvas? Find(Transform place, CityCanvasSortingOrderChangedType type) => type switch
    {
        CityCanvasSortingOrderChangedType.Parent => place.Parent?.GetComponent<UiCanvas>(),
        CityCanvasSortingOrderChangedType.Child => place.ChildCount > 0 ? place.GetChild(0).GetComponent<UiCanvas>() : null,
        _ => place.GetComponent<UiCanvas>(),
    };
}
