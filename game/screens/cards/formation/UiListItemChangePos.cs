using Engine.Canvas;
using Engine.Motion;
using Engine.Objects;
using Orvek.UIControls;

namespace Game.Screens;

/// <summary>
/// Stands on a list of cards and lets them fly to their places. The list's children are its template and then its cells; in a cell lies the
/// item, and in that, as its first child, the panel that flies.
/// </summary>
public class UiListItemChangePos : UiBehaviour
{
    private const float ReorderSeconds = 0.2f;
    private const float MoveSeconds = 0.3f;

    [NonSerialized]
    private readonly List<Tween> _tweens = new(8);

    /// <summary>The items that the last reorder moves.</summary>
    [NonSerialized]
    private readonly List<Transform> _transforms = new(8);

    /// <summary>Cards whose items the list has yet to make, and where they come from.</summary>
    [NonSerialized]
    private readonly List<(int Index, float3 Start)> _waiting = [];

    /// <summary>
    /// Follows records whose order in the list has changed: the card of each old index flies to its new one. False where these aren't all
    /// records; then nothing moves.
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
            // One that was out of sight comes from there.
            if (item.LocalPosition == default)
                item.Position = GetCell(i).Position;
            _transforms.Add(item);
            _tweens.Add(item.TweenLocalPosition(default, ReorderSeconds));
        }
        return true;
    }

    /// <summary>Lets a card fly from a place in the world to its own.</summary>
    public void SetMove(int index, float3 start)
    {
        if (index >= 0)
            _waiting.Add((index, start));
    }

    public float3 GetItemWorldPosition(int index) => (FindItem(index) ?? GetCell(index)).Position;

    /// <summary>New cells have their items by now.</summary>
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
