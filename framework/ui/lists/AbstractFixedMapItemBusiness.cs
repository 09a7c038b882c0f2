using Engine.Canvas;
using Framework.Base;
using Orvek.UIControls;

namespace Framework.Ui;

/// <summary>What works for one item of a fixed map.</summary>
public interface IUiFixedMapitemBusiness
{
    string Key { get; }
    void Initialize(UiFixedMapitem item);
    void Refresh();
    void Selected(bool selected);
    void Click();
    void Reset();
    void Show();
    void Hide();
}

public interface IUiFixedListitemBusinessProvider
{
    IUiFixedMapitemBusiness Create();
}

/// <summary>Stands on a fixed map and makes the businesses of its items.</summary>
public abstract class UiFixedMapitemBusinessProvider<T> : UiBehaviour, IUiFixedListitemBusinessProvider
    where T : IUiFixedMapitemBusiness, new()
{
    public virtual IUiFixedMapitemBusiness Create() => new T();
}

/// <summary>The base of what works for the items of fixed maps. It is not ticked.</summary>
public abstract class AbstractFixedMapItemBusiness : ItemBusiness<UiFixedMapitem>, IUiFixedMapitemBusiness
{
    public virtual string Key => Item.Key;

    public UiFixedMap Map => Item.Context!;

    public override RunnableNode? Context => Item?.Context?.Context;
}

public abstract class AbstractFixedMapItemBusiness<Tdata> : AbstractFixedMapItemBusiness
{
    protected Tdata? data;

    protected override void OnRefresh() => data = Map.Datacontext?[Key] is { } record ? (Tdata)record : default;
}
