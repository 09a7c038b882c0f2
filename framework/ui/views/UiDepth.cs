using Engine.Objects;

namespace Framework.Ui;

/// <summary>Something of the interface that has a place between others, from back to front.</summary>
public interface IUiDepthElement
{
    int Depth { get; set; }

    /// <summary>The priority, which lifts the element over all with a lower one.</summary>
    int Priority { get; set; }

    IUiDepthContainer? DepthParent { get; set; }
}

public interface IUiDepthContainer
{
    List<IUiDepthElement> DepthElements { get; }
    void AddDepthElement(IUiDepthElement? element);
    void RemoveDepthElement(IUiDepthElement? element);
}

/// <summary>What all containers do with their elements.</summary>
internal static class DepthTree
{
    public static void Add(this IUiDepthContainer container, IUiDepthElement? element)
    {
        if (element == null)
            return;
        container.DepthElements.Add(element);
        element.DepthParent = container;
        UiDepthManager.Instance?.SetDirty();
    }

    public static void Remove(this IUiDepthContainer container, IUiDepthElement? element)
    {
        if (element == null)
            return;
        container.DepthElements.Remove(element);
        element.DepthParent = null;
        UiDepthManager.Instance?.SetDirty();
    }
}

/// <summary>Numbers everything in the interface from back to front, once after each frame that changed something.</summary>
public class UiDepthManager : Behaviour
{
    private const int DepthStep = 20;
    private const int PriorityStep = 1000;

    private readonly Stack<IUiDepthElement> _stack = new(32);
    private bool _dirty;

    public static UiDepthManager? Instance { get; private set; }

    public UiMount Root = null!;

    public void SetDirty() => _dirty = true;

    protected override void OnCreated() => Instance = this;

    protected override void OnDestroyed()
    {
        base.OnDestroyed();
        if (Instance == this)
            Instance = null;
    }

    protected override void OnLateFrame()
    {
        if (!_dirty)
            return;
        _dirty = false;
        var visited = 0;
        _stack.Push(Root);
        while (_stack.TryPop(out var element))
        {
            element.Depth = visited++ * DepthStep + element.Priority * PriorityStep;
            if (element is not IUiDepthContainer container)
                continue;
            for (var i = container.DepthElements.Count - 1; i >= 0; i--)
                _stack.Push(container.DepthElements[i]);
        }
    }
}
