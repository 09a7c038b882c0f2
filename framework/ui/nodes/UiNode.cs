using System.Diagnostics.CodeAnalysis;
using Engine.Canvas;
using Framework.Base;

namespace Framework.Ui;

/// <summary>An open screen, as those who opened it know it.</summary>
public interface IUiHandle
{
    /// <summary>The id of the node, which stays the same through all its openings.</summary>
    int InstanceId { get; }

    string Name { get; }
    EnumUiType UiType { get; }
    bool Visible { get; }

    /// <summary>Closes the screen, after its "FadeOut" if asked to. Closing it again does nothing.</summary>
    void Close(bool fade = false);

    /// <summary>Gives the screen another argument.</summary>
    void Refresh(object? arg);
}

public interface IUiManager
{
    IUiHandle? OpenUi(string uiName, EnumUiType type, string? layer, bool bMulti, object? arg);
    void CloseUi(IUiHandle? handle);
    void CloseByName(string name);
}

/// <summary>A business that wants to hear of another argument.</summary>
public interface IVMRefresh
{
    void Refresh();
}

/// <summary>A business that finishes with its argument before it looks at another one, such as a question that wants an answer.</summary>
public interface IVMLater
{
    void TakeLater(object arg);
}

/// <summary>
/// One open piece of interface: a view, and the business behind it. Those inside it are its child nodes. A closed one waits in the
/// pool, as it is, for the next opening of its name.
/// </summary>
public class UiNode(string name) : RunnableNode, IUiHandle, IUiManager, IReset
{
    private const string FadeOut = "FadeOut";

    private bool _isBound;

    /// <summary>The share of the pool that it was taken from last.</summary>
    private UiReuse? _owner;

    public int InstanceId { get; } = InstanceIDHelper.Get;
    public string Name { get; } = name;
    public EnumUiType UiType { get; private set; }

    /// <summary>The mount of the parent's view that it hangs on.</summary>
    public string? UiLayer { get; private set; }

    public UiView? View { get; private set; }
    public IUiBusiness? VM { get; private set; }
    public UiNode? Parent => Context as UiNode;
    public bool Visible => runner.Started;

    /// <summary>Whether the node is in use, and not in the pool.</summary>
    internal bool IsOpen { get; private set; }

    /// <summary>The page of the window that it was opened on.</summary>
    internal Page? Page { get; set; }

    /// <summary>
    /// Whether the screen is fading out. It then reacts to nothing more, not even to the second click of a double click.
    /// </summary>
    private bool IsFading
    {
        get;
        set
        {
            if (value == field)
                return;
            field = value;
            if (View?.Root is not { } root)
                return;
            var group = root.GetComponent<CanvasGroup>() ?? root.AddComponent<CanvasGroup>();
            group.SwallowsTouches = value;
            // The next opening finds it as it was.
            if (!value)
                group.Alpha = 1;
        }
    }

    protected virtual UiReuse? Reuse => FindParent<IUiReuseProvider>(true)?.Reuse;

    public void Initialize(UiView? view, IUiBusiness? business)
    {
        if (view != null)
            AddComponent(View = view);
        VM = business;
        AddComponent(business);
    }

    public void Close(bool fade = false)
    {
        if (!IsOpen || IsFading && fade)
            return;
        // Nobody would see it fade, and it would last until its page comes back.
        if (!fade || View == null || !Visible)
        {
            Parent?.CloseUi(this);
            return;
        }
        IsFading = true;
        View.DoTween(FadeOut, _ =>
        {
            // Closed meanwhile, it may belong to somebody else.
            if (IsFading)
                Close();
        });
    }

    public void Refresh(object? arg)
    {
        if (VM == null || ReferenceEquals(VM.Parameter, arg))
            return;
        if (VM is IVMLater later && arg != null)
        {
            later.TakeLater(arg);
            return;
        }
        VM.Parameter = arg;
        // One that is still being loaded has nothing to show it in, and finds it when it starts.
        if (_isBound)
            (VM as IVMRefresh)?.Refresh();
    }

    public virtual IUiHandle? OpenUi(string uiName, EnumUiType type, string? layer, bool bMulti, object? arg)
    {
        if (!bMulti)
            EndFade(uiName);
        if (bMulti || !HasName(uiName, out var node))
            return AddUI(uiName, type, layer, bMulti, arg);
        node.Refresh(arg);
        return node;
    }

    public virtual void CloseUi(IUiHandle? handle) => RemoveUI(handle, false);

    /// <summary>Closes every child of this name, the newest first.</summary>
    public void CloseByName(string name)
    {
        foreach (var node in Children())
        {
            if (node.Name == name)
                CloseUi(node);
        }
    }

    /// <summary>Finds the newest child of this name.</summary>
    public bool HasName(string name, [NotNullWhen(true)] out UiNode? node)
    {
        node = Children().Find(child => child.Name == name);
        return node != null;
    }

    /// <summary>Takes a screen out of the pool and lets it live here. Null where it can't be had.</summary>
    public IUiHandle? AddUI(string uiName, EnumUiType type, string? layer, bool bMulti, object? arg)
    {
        var isLeaving = loader.LoadStatus is ELoadStatus.Unloading or ELoadStatus.Unloaded;
        var reuse = Reuse;
        var node = isLeaving ? null : reuse?.Proxy.Get(uiName, null);
        if (node == null)
        {
            Log.Error("The screen {0} can't be opened in {1}", uiName, this);
            return null;
        }
        // The screens that were left open in it go with the window that they were taken for.
        if (node._owner != reuse)
            node.RemoveChildren();
        node._owner = reuse;
        node.IsOpen = true;
        if (node.VM != null)
            node.VM.Parameter = arg;
        node.UiType = type;
        node.UiLayer = layer;
        if (node.View != null)
            node.View.Priority = UiLayers.GetUiLayersPriority(layer);
        RunnableHelper.SetActive(node, true);
        OnOpening(node);
        AddComponent(node);
        return node;
    }

    /// <summary>
    /// Gives a child back to the pool. What is no child any more is in the pool already, perhaps in another's hands; so is what closes
    /// itself while it ends.
    /// </summary>
    public bool RemoveUI(IUiHandle? handle, bool unmount)
    {
        if (handle is not UiNode { IsOpen: true } node || node.Context != this)
            return false;
        node.IsOpen = node.IsFading = false;
        node.Page = null;
        RemoveComponent(node);
        node._owner!.Recycle(node);
        if (unmount)
            node.View?.UnMount();
        return true;
    }

    /// <summary>Does nothing: the node keeps everything for its next opening.</summary>
    void IReset.Reset() { }

    public override void OnLoaded()
    {
        base.OnLoaded();
        // Without a parent, because it was closed while it loaded, its business wouldn't find what it looks for up the tree.
        if (!CloseWithoutView() && Context != null)
            Bind();
    }

    public override void OnStart()
    {
        if (CloseWithoutView())
            return;
        Bind();
        MountTo();
        if (View is { Mounted: null })
        {
            Close();
            return;
        }
        Parent?.OnMounted(this);
        base.OnStart();
        // What it shows, and would do, is still that of its last opening; a popup would keep all others waiting.
        if (VM is IRunnable { runner.HasFailed: true })
            Close();
    }

    public override void OnEnd()
    {
        base.OnEnd();
        UnMountFrom();
    }

    public override string ToString() => $"UiNode:{Name} {loader.LoadStatus} Started={runner.Started} View={View} VC={VM}";

    protected override void OnBeforeUnload()
    {
        base.OnBeforeUnload();
        RemoveChildren();
    }

    /// <summary>Ends the fading of a screen that is opened again, so that it is opened anew.</summary>
    protected void EndFade(string uiName)
    {
        if (HasName(uiName, out var node) && node.IsFading)
            node.Close();
    }

    /// <summary>Called when a child is about to start.</summary>
    protected virtual void OnOpening(UiNode node) { }

    /// <summary>Called when a child's view was mounted above the others.</summary>
    protected virtual void OnMounted(UiNode node) { }

    protected virtual void MountTo()
    {
        if (View == null)
            return;
        if (Parent?.View?.GetMount(UiLayer) is { } mount)
            mount.Mount(View);
        else
            Log.Error("There is no mount {0} for {1}", UiLayer, this);
    }

    protected virtual void UnMountFrom() => View?.UnMount();

    /// <summary>Closes a screen whose view can't be loaded, since nobody could see or close it.</summary>
    private bool CloseWithoutView()
    {
        if (!IsOpen || View is not { Root: null })
            return false;
        Log.Error("The screen {0} closes again, since its view is missing", Name);
        Close();
        return true;
    }

    private void Bind()
    {
        if (_isBound)
            return;
        _isBound = true;
        VM?.SetUiView(View);
    }

    private void RemoveChildren()
    {
        foreach (var node in Children())
            RemoveUI(node, true);
    }

    /// <summary>The child nodes, the newest first.</summary>
    private List<UiNode> Children()
    {
        var children = new List<UiNode>();
        GetComponents(children);
        children.Reverse();
        return children;
    }
}
