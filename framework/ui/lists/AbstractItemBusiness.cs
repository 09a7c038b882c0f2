using Engine.Canvas;
using Engine.Content;
using Framework.Base;
using Framework.Services;
using Orvek.UIControls;

namespace Framework.Ui;

/// <summary>What works for one item of a list.</summary>
public interface IUiListitemBusiness
{
    int Index { get; }
    void Initialize(UiListitem item);
    void Refresh();
    void Selected(bool selected);
    void Click();
    void Reset();
    void Show();
    void Hide();
}

[Authored]
public interface IUiListitemBusinessProvider
{
    IUiListitemBusiness Create();
}

/// <summary>Stands beside a template and makes the businesses of its items.</summary>
public abstract class UiListitemBusinessProvider<T> : UiBehaviour, IUiListitemBusinessProvider where T : IUiListitemBusiness, new()
{
    public virtual IUiListitemBusiness Create() => new T();
}

/// <summary>Makes the businesses of a template's items, by the settings that it holds.</summary>
public abstract class UiListitemBusinessWrapper : IUiListitemBusinessProvider
{
    public abstract IUiListitemBusiness Create();
}

public abstract class UiListitemBusinessWrapper<T> : UiListitemBusinessWrapper where T : IUiListitemBusiness, new()
{
    public override IUiListitemBusiness Create()
    {
        var business = new T();
        Initialize(business);
        return business;
    }

    protected virtual void Initialize(T business) { }
}

/// <summary>
/// The base of what works for list items. It lives as long as its item, which shows one record after another: OnInitialized comes once,
/// OnStart and OnRefresh with each record, OnEnd when the item is out of sight. In between it is ticked, if it can be.
/// </summary>
public abstract class AbstractItemBusiness : ItemBusiness<UiListitem>, IUiListitemBusiness
{
    /// <summary>The number of the record.</summary>
    public virtual int Index => Item.Index;

    public UiList List => Item.Context!;

    public override RunnableNode? Context => Item?.Context?.Context;

    protected static AudioManager? Audio => AudioManager.Instance;

    /// <summary>What the screen has attached to the list.</summary>
    public T? GetExtra<T>() where T : class => List.Extra as T;

    public override void Show()
    {
        base.Show();
        // It may have been hidden by what it started.
        if (Item.Cell != null)
            DriverHelper.Register(this);
    }

    public override void Hide()
    {
        DriverHelper.UnRegister(this);
        base.Hide();
    }

    /// <summary>The record that the item shows now.</summary>
    private protected Tdata? Read<Tdata>() => List.Datacontext?[Index] is { } record ? (Tdata)record : default;
}

public abstract class AbstractItemBusiness<Tdata> : AbstractItemBusiness
{
    protected Tdata? data;

    protected override void OnRefresh() => data = Read<Tdata>();
}

/// <summary>Refreshes its item when a data manager up the tree reports a change of its record.</summary>
public abstract class ObservableItemBusiness<TMgr, Tdata, TKey> : AbstractItemBusiness, IDataObserver<Tdata>
    where TMgr : class, IAutoRegister where Tdata : IDataElement<TKey>
{
    protected Tdata? data;
    protected TMgr? _manager;

    public virtual bool CanNotify(Tdata record) => data != null && Equals(data.Key, record.Key);

    public virtual void NofityDATA(Tdata record) => Refresh();

    protected override void OnRefresh() => data = Read<Tdata>();

    protected override void OnStart()
    {
        base.OnStart();
        _manager = Context?.FindComponent<TMgr>(true);
        _manager?.AutoRegist(this, true);
    }

    protected override void OnEnd()
    {
        _manager?.AutoUnRegist(this);
        base.OnEnd();
    }
}
