/*
 * Ties a screen's view to the object that displays it. UiView_Canvas starts the load in
 * OnAsyncLoad, and the result reaches SetViewComponent, which hides the object, hands its parts to
 * the node and enters its depth elements. OnStart then shows the object, OnEnd hides it and
 * OnAsyncUnload gives a loaded one back. UiDepthManager writes the depth, which travels through
 * OnDepthChanged to the component.
 */
using Engine.Canvas;
using Engine.Objects;
using Framework.Assets;
using Framework.Base;

namespace Framework.Ui;

/// <summary>Finds the elements of a view by their keys.</summary>
public interface IUieleProvider
{
    object? FindUiele(string key);
}

/// <summary>What a screen shows: elements with keys, mounts for other views, and a place between them.</summary>
public abstract class UiView : FullyComponent, IUieleProvider, IUiDepthElement, IUiDepthContainer
{
    private int _depth;

    /// <summary>The object that is hung on mounts; null until it has loaded.</summary>
    public abstract GameObject? Root { get; }

    public IUiMount? Mounted { get; set; }

    public virtual List<IUiDepthElement> DepthElements { get; } = [];

    public virtual int Depth
    {
        get => _depth;
        set
        {
            // The depth manager writes every element it visits on each pass, so this test keeps
            // unchanged views from setting their canvas again.
            if (_depth == value)
                return;
            _depth = value;
            OnDepthChanged();
        }
    }

    public virtual int Priority { get; set; }
    public virtual IUiDepthContainer? DepthParent { get; set; }

    /// <summary>
    /// Resolves to the extension in DepthTree, which ignores null, sets the element's DepthParent
    /// and asks for a new numbering.
    /// </summary>
    public virtual void AddDepthElement(IUiDepthElement? element) => this.Add(element);

    public virtual void RemoveDepthElement(IUiDepthElement? element) => this.Remove(element);

    public abstract IUiMount? GetMount(string? name);

    public abstract void UnMount();

    public abstract object? FindUiele(string key);

    /// <summary>Loads whatever is missing at once, if that is possible.</summary>
    public virtual void FinishLoading() { }

    public virtual void ChangeStyle(string element, string style) { }

    /// <summary>Plays the movement of this key and calls back at its end; where there is none, at once.</summary>
    public abstract void DoTween(string key, FinishedCallback? callback);

    protected virtual void OnDepthChanged() { }
}

/// <summary>A view on the canvas: an instance of the asset of its name.</summary>
public class UiView_Canvas : UiView
{
    private bool _componentsAdded;
    private IResAsync? _loading;

    public UiView_Canvas(string asset) => Asset = asset;

    /// <summary>Makes a view of an object that exists already.</summary>
    public UiView_Canvas(UiViewComponent component)
    {
        // The empty name marks a view that loads nothing, so OnAsyncLoad starts no request and
        // OnAsyncUnload recycles nothing.
        Asset = "";
        SetViewComponent(component);
    }

    public UiViewComponent? Component { get; private set; }
    public string Asset { get; }
    public override GameObject? Root => Component?.GameObject;

    public override void OnAsyncLoad(IAsyncGroup group)
    {
        base.OnAsyncLoad(group);
        if (Asset.Length == 0)
            return;
        var loading = ResManager.Instance.GetResAsync<GameObject>(Asset);
        _loading = loading;
        loading.Then(request =>
        {
            // Without an instance Component stays null, which the members below read as a view
            // that has nothing to show or find.
            if (request.GetResult() is not { } instance)
                return;
            if (instance.GetComponent<UiViewComponent>() is { } component)
                SetViewComponent(component);
            else
                Log.Error("The view {0} has no {1} on its root", Asset, nameof(UiViewComponent));
        }).Join(group);
    }

    public override void FinishLoading()
    {
        // Waits only for a request that is still running; a view made from an existing object has
        // none.
        if (_loading is { IsCompleted: false })
            _loading.Res.WaitForCompletion();
    }

    public override void OnAsyncUnload(IAsyncGroup group)
    {
        base.OnAsyncUnload(group);
        if (Asset.Length > 0 && Component != null)
            ResManager.Instance.RecycleRes(Component.GameObject);
    }

    public void SetViewComponent(UiViewComponent component)
    {
        Component = component;
        // Comes before the parts join the node: UiRunnableComponent.Activate does nothing on an
        // inactive object, so such parts begin to run when OnStart shows it.
        component.GameObject.SetActive(false);
        AddNodeComponents();
        // The list's order becomes the drawing order, because DepthTree appends. A part that is no
        // depth element turns into null and is skipped there.
        foreach (var element in component.UiDepthElements)
            AddDepthElement(element as IUiDepthElement);
    }

    public override void SetContext(RunnableNode? context)
    {
        base.SetContext(context);
        AddNodeComponents();
    }

    public override void OnStart()
    {
        base.OnStart();
        Component?.GameObject.SetActive(true);
    }

    public override void OnEnd()
    {
        base.OnEnd();
        if (!Lifetime.IsMissing(Component))
            Component.GameObject.SetActive(false);
    }

    public override IUiMount? GetMount(string? name) => Component?.Mounts.Find(mount => mount.Key == name);

    public override void UnMount() => Mounted?.UnMount(this);

    /// <summary>
    /// Gives the whole UiElement entry, whereas GetUiComponent gives the control in it, or null if
    /// that has another type.
    /// </summary>
    public override object? FindUiele(string key) => Component?.elements.Find(key);

    public T? GetUiComponent<T>(string key) where T : UiBehaviour => Component?.elements.Find<T>(key);

    public override void DoTween(string key, FinishedCallback? callback)
    {
        if (Component?.elements.Find(key) is not { } element)
            callback?.Invoke(null);
        else
            (element.Element as IUiPlayable)?.Play(callback);
    }

    public override string ToString() => $"Canvas go={Component?.GameObject}";

    protected override void OnDepthChanged() => Component?.SetDepth(Depth);

    private void AddNodeComponents()
    {
        // Context and component can arrive in either order, and both setters call this. Whichever
        // comes second does the work, and the flag keeps a later SetContext from adding the parts
        // twice.
        if (_componentsAdded || Component == null || Context == null)
            return;
        _componentsAdded = true;
        foreach (var component in Component.UiComponents)
            Context.AddComponent(component);
    }
}
