using Engine.Canvas;

namespace Framework.Ui;

public interface IUiMount
{
    void Mount(UiView view);
    void UnMount(UiView view);
}

/// <summary>A place in a view where other views are hung.</summary>
public class UiMount : UiBehaviour, IUiMount, IUiDepthContainer, IUiDepthElement
{
    public string Key = "";

    public List<IUiDepthElement> DepthElements { get; } = [];
    public int Depth { get; set; }
    public int Priority { get; set; }
    public IUiDepthContainer? DepthParent { get; set; }

    /// <summary>Mounts a view above all others here. One that is mounted already is only brought to the front.</summary>
    public void Mount(UiView view)
    {
        if (view.Mounted == this)
            RemoveDepthElement(view);
        if (view.Root is { } root)
            SetparentHelper.Mount(root.Transform, Transform);
        view.Mounted = this;
        AddDepthElement(view);
    }

    public void UnMount(UiView view)
    {
        if (view.Root is { } root)
            root.Transform.SetParent(null);
        view.Mounted = null;
        RemoveDepthElement(view);
    }

    public void AddDepthElement(IUiDepthElement? element) => this.Add(element);

    public void RemoveDepthElement(IUiDepthElement? element) => this.Remove(element);
}
