using Engine.Canvas;
using Engine.Motion;
using Engine.Objects;
using Orvek.UIControls;

namespace Game.Screens;

/// <summary>
/// Moves the cards of a list to their places. The children of the list are its template and then its cells. Each cell contains an item,
/// whose first child is the panel that moves.
/// </summary>
public class UIListItemChangePos : UiBehaviour
{
    private const float ReorderSeconds = 0.2f;
    private const float MoveSeconds = 0.3f;

    [NonSerialized]
    private readonly List<Tween> _tweens = new(8);

    /// <summary>The items that are moved by the last change of order.</summary>
    [NonSerialized]
    private readonly List<Transform> _transforms = new(8);

    /// <summary>The cards whose items the list hasn't created yet, and the positions from which they come.</summary>
    [NonSerialized]
    private readonly List<(int Index, float3 Start)> _waiting = [];

    /// <summary>
    /// Changes the order of the items: the card at each old index moves to its new one. False if these aren't all items of the list; then
    /// nothing moves.
    /// </summary>
    public bool SetTargets(List<int> targets)
    {
        if (Transform.ChildCount < targets.Count + 1)
            return false;
        _tweens.ForEach(tween => tween.Kill());
        _tweens.Clear();
        _transforms.Clear();
        if (!GetComponent<UiList>()!.MoveItems(targets))
            return false;
        for (var i = 0; i < targets.Count; i++)
        {
            if (FindItem(targets[i]) is not { } item)
                continue;
            // An item that wasn't visible before starts from its old cell.
            if (item.LocalPosition == default)
                item.Position = GetCell(i).Position;
            _transforms.Add(item);
            _tweens.Add(item.TweenLocalPosition(default, ReorderSeconds));
        }
        return true;
    }

    /// <summary>Moves a card from a position in the world to its own place.</summary>
    public void SetMove(int index, float3 start)
    {
        if (index >= 0)
            _waiting.Add((index, start));
    }

    public float3 GetItemWorldPosition(int index) => (FindItem(index) ?? GetCell(index)).Position;

    /// <summary>Starts the waiting movements, since the list has created the items by now.</summary>
    protected override void OnLateFrame()
    {
        foreach (var (index, start) in _waiting)
        {
            if (index + 1 >= Transform.ChildCount || FindItem(index) is not { ChildCount: > 0 } item)
                continue;
            var panel = item.GetChild(0);
            panel.Position = start;
            panel.TweenLocalPosition(default, MoveSeconds);
        }
        _waiting.Clear();
    }

    private Transform GetCell(int index) => Transform.GetChild(index + 1);

    private Transform? FindItem(int index)
    {
        var cell = GetCell(index);
        for (var i = 0; i < cell.ChildCount; i++)
        {
            if (cell.GetChild(i) is { GameObject.IsActiveInHierarchy: true } item)
                return item;
        }
        return null;
    }
}
