using Framework.Base;

namespace Framework.Ui;

/// <summary>
/// What the businesses of list items and of fixed items have in common: bound elements, and a hook for all that happens.
/// </summary>
public abstract class ItemBusiness<TItem> : IUieleProvider, IComponent, IDestroyable where TItem : UiViewComponent
{
    private readonly UiPropertyManger _properties = new();

    public TItem Item { get; private set; } = null!;

    /// <summary>The node that holds the list or the map.</summary>
    public abstract RunnableNode? Context { get; }

    public virtual void Initialize(TItem item)
    {
        Item = item;
        _properties.Initialize(this, this);
        OnInitialized();
    }

    /// <summary>The bound element of this key; null where the item has none, or one that can't be bound so.</summary>
    public T? GetProperty<T>(string key) where T : class, IUiProperty => _properties.GetProperty<T>(key);

    public virtual void Refresh() => OnRefresh();

    public virtual void Selected(bool selected) => OnSelected(selected);

    public virtual void Click() => OnClicked();

    public virtual void Reset() => OnReset();

    public virtual void Show() => OnStart();

    public virtual void Hide() => OnEnd();

    public virtual void SetContext(RunnableNode? context) { }

    public virtual object? FindUiele(string key) => Item?.elements.Find(key);

    public virtual void Destroy() => _properties.Destroy();

    protected virtual void OnInitialized() { }

    protected virtual void OnStart() { }

    protected virtual void OnEnd() { }

    protected virtual void OnRefresh() { }

    protected virtual void OnReset() { }

    protected virtual void OnClicked() { }

    protected virtual void OnSelected(bool selected) { }
}

internal static class ItemCalls
{
    /// <summary>What goes wrong in one item stops neither it nor the others.</summary>
    public static void Tell<TItem>(this TItem item, Action<TItem> what)
    {
        try { what(item); }
        catch (Exception exception) { Log.Exception(exception); }
    }
}
