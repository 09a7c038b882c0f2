using Engine.Canvas;
using Engine.Objects;
using Framework.Base;

namespace Framework.Ui;

/// <summary>A part of a view that joins the screen's node as a component.</summary>
public class UiComponent : UiBehaviour, IComponent
{
    public virtual RunnableNode? Context { get; private set; }

    /// <summary>The screen that it belongs to.</summary>
    public UiNode? Ui { get; private set; }

    public virtual void SetContext(RunnableNode? context)
    {
        Context = context;
        Ui = context?.FindParent<UiNode>(true) ?? Ui;
        OnSetContext();
    }

    protected virtual void OnSetContext() { }
}

/// <summary>Runs with its screen, while its object is shown.</summary>
public class UiRunnableComponent : UiComponent, IRunnable
{
    private Runner? _runner;

    public virtual Runner runner => _runner ??= new(this) { Active = IsActiveAndEnabled };

    public virtual void OnStart() { }

    public virtual void OnEnd() { }

    protected override void OnEnabled() => Activate();

    protected override void OnStarted() => Activate();

    protected override void OnSetContext() => Activate();

    protected override void OnDisabled() => runner.Active = false;

    private void Activate()
    {
        if (!IsActiveAndEnabled || Context == null)
            return;
        runner.Active = true;
        runner.Restore();
    }
}

/// <summary>Draws its object at a fixed distance over another one.</summary>
public class UiDepthComponent : UiRunnableComponent
{
    /// <summary>The distance to the other object in the drawing order.</summary>
    public int BaseLayer;

    private readonly List<UiDepthComponent> _below = [];
    private UiCanvas? canvas;

    public bool IsParent { get; private set; }
    public int CurLayer { get; private set; }

    public void SetLayer(int layer, bool isParent)
    {
        if (canvas == null)
        {
            canvas = UiPanel.CanvasOf(GameObject);
            canvas.HasOwnSorting = true;
            GameObject.GetComponentsInChildren(_below, includeInactive: true);
            _below.Remove(this);
        }
        CurLayer = layer + BaseLayer;
        IsParent = isParent;
        canvas.SortingOrder = CurLayer;
        if (!isParent)
            return;
        foreach (var component in _below)
        {
            if (!Lifetime.IsMissing(component))
                component.SetLayer(CurLayer, false);
        }
    }
}
