using Engine.Machine;
using Engine.Objects;

namespace Engine.Canvas;

/// <summary>
/// Lays out what has changed, once in each frame: all widths are asked for, children first; then set, parents first; then the same with
/// the heights, which may depend on the widths.
/// </summary>
public static class LayoutPass
{
    /// <summary>A layout may change what another one depends on. Two that never agree don't stop the game.</summary>
    private const int MostRounds = 8;

    private static readonly List<RectTransform> Marked = [];
    private static readonly List<RectTransform> Rebuilding = [];
    private static readonly List<LayoutGroup> Groups = [];

    private enum Step { HorizontalInput, SetHorizontal, VerticalInput, SetVertical }

    /// <summary>Asks for a new layout of this object, and of the layout groups above that depend on it, in this frame's pass.</summary>
    public static void Mark(RectTransform rect)
    {
        var root = rect;
        var controller = FindController(rect);
        while (controller is not { endsLayout: true } && root.Parent is RectTransform above && FindController(above) is { } next)
        {
            root = above;
            controller = next;
        }
        if (controller != null && !Marked.Contains(root))
            Marked.Add(root);
    }

    /// <summary>Lays out this object and what lies below it before the call returns.</summary>
    public static void RebuildNow(RectTransform rect)
    {
        for (var step = Step.HorizontalInput; step <= Step.SetVertical; step++)
            Run(rect, step);
    }

    internal static void Run()
    {
        for (var round = 0; round < MostRounds; round++)
        {
            foreach (var group in Groups)
                group.MarkWhenChanged();
            if (Marked.Count == 0)
                return;
            Rebuilding.AddRange(Marked);
            Marked.Clear();
            foreach (var rect in Rebuilding)
            {
                if (!rect.IsDestroyed && rect.GameObject.IsActiveInHierarchy)
                    RebuildNow(rect);
            }
            Rebuilding.Clear();
        }
    }

    internal static void Add(LayoutGroup group) => Groups.Add(group);

    internal static void Remove(LayoutGroup group) => Groups.Remove(group);

    private static ILayoutController? FindController(RectTransform rect)
    {
        foreach (var component in rect.GameObject.Components)
        {
            if (component is ILayoutController controller and not Behaviour { Enabled: false })
                return controller;
        }
        return null;
    }

    private static void Run(RectTransform rect, Step step)
    {
        var setsSizes = step is Step.SetHorizontal or Step.SetVertical;
        if (setsSizes)
            Call(rect, step);
        foreach (var child in rect.Children)
        {
            if (child is RectTransform below && below.GameObject.IsActive)
                Run(below, step);
        }
        if (!setsSizes)
            Call(rect, step);
    }

    private static void Call(RectTransform rect, Step step)
    {
        Call(rect, step, groups: false);
        Call(rect, step, groups: true);
    }

    /// <summary>Runs a step for a rectangle: first what sizes the object itself, then what places its children.</summary>
    private static void Call(RectTransform rect, Step step, bool groups)
    {
        foreach (var component in rect.GameObject.Components)
        {
            if (component is Behaviour { Enabled: false } || component is LayoutGroup != groups)
                continue;
            try
            {
                switch (step)
                {
                    case Step.HorizontalInput: (component as ILayoutElement)?.CalculateLayoutInputHorizontal(); break;
                    case Step.SetHorizontal: (component as ILayoutController)?.SetLayoutHorizontal(); break;
                    case Step.VerticalInput: (component as ILayoutElement)?.CalculateLayoutInputVertical(); break;
                    case Step.SetVertical: (component as ILayoutController)?.SetLayoutVertical(); break;
                }
            }
            catch (Exception exception) { ConsoleLog.Exception(exception); }
        }
    }
}
