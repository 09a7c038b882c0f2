using Framework.Base;
using Framework.Services;

namespace Framework.Ui;

/// <summary>
/// The base of every screen's business. It lives as long as its screen is in use or in the pool: <see cref="OnInitialized"/> comes once,
/// OnStart and OnEnd with every opening.
/// </summary>
public abstract class AbstractUiBusiness : RunnableComponent, IUiBusiness, IDestroyable
{
    private UiPropertyManger? _properties;

    public virtual IUiHandle? Handle { get; set; }
    public virtual object? Parameter { get; set; }
    public virtual UiView? View { get; private set; }

    public override void SetContext(RunnableNode? context)
    {
        base.SetContext(context);
        Handle = context as IUiHandle;
    }

    public virtual void SetUiView(UiView? view)
    {
        View = view;
        _properties = new();
        _properties.Initialize(view, this);
        OnInitialized();
    }

    /// <summary>The bound element of this key; null where the view has none, or one that can't be bound so.</summary>
    public virtual T? GetProperty<T>(string key) where T : class, IUiProperty => _properties?.GetProperty<T>(key);

    /// <summary>The screen's argument as a T. A text is read as a JSON record.</summary>
    public bool RequireParameter<T>(out T? data)
    {
        data = default;
        switch (Parameter)
        {
            case T typed:
                data = typed;
                return true;
            case string json:
                try
                {
                    data = SerializeHelper.FromJson<T>(json);
                    return data != null;
                }
                catch (Exception exception)
                {
                    Log.Error(exception.Message);
                    return false;
                }
            default:
                return false;
        }
    }

    /// <summary>
    /// An argument for where the screen is shown by itself, to its author or for its picture. The node finds tables and managers.
    /// </summary>
    public virtual object? MakeExample(RunnableNode context) => null;

    public override void OnStart()
    {
        base.OnStart();
        if (LocalizationManager.Instance == null)
            return;
        LocalizationChanged();
        LocalizationManager.AddChanEvent(LocalizationChanged);
    }

    public override void OnEnd()
    {
        if (LocalizationManager.Instance != null)
            LocalizationManager.RemoveChanEvent(LocalizationChanged);
        base.OnEnd();
    }

    public virtual void Destroy()
    {
        OnDestroy();
        _properties?.Destroy();
    }

    /// <summary>Called once, when the view's elements can be bound.</summary>
    protected virtual void OnInitialized() { }

    protected virtual void OnDestroy() { }

    protected virtual void OnLocalizationChanged() { }

    private void LocalizationChanged()
    {
        if ((View as UiView_Canvas)?.Component is not { } component)
            return;
        LocalizationManager.Instance!.LocalizationChanged(component.LocalizationComponentItems);
        OnLocalizationChanged();
        component.GameObject.SetActive(View.runner.Started);
    }
}

/// <summary>A business that hears of the changes of a data manager, which it finds up the tree, while it runs.</summary>
public abstract class AbstractUiBusiness<T1> : AbstractUiBusiness where T1 : class, IAutoRegister
{
    protected T1? dataMgr;

    public override void OnStart()
    {
        base.OnStart();
        dataMgr = Context.FindComponent<T1>(true);
        dataMgr?.AutoRegist(this, true);
    }

    public override void OnEnd()
    {
        base.OnEnd();
        dataMgr?.AutoUnRegist(this);
    }
}

public abstract class AbstractUiBusiness<T1, T2> : AbstractUiBusiness where T1 : class, IAutoRegister where T2 : class, IAutoRegister
{
    protected T1? dataMgr1;
    protected T2? dataMgr2;

    public override void OnStart()
    {
        base.OnStart();
        dataMgr1 = Context.FindComponent<T1>(true);
        dataMgr2 = Context.FindComponent<T2>(true);
        dataMgr1?.AutoRegist(this, true);
        dataMgr2?.AutoRegist(this, true);
    }

    public override void OnEnd()
    {
        base.OnEnd();
        dataMgr1?.AutoUnRegist(this);
        dataMgr2?.AutoUnRegist(this);
    }
}

public abstract class AbstractUiBusiness<T1, T2, T3> : AbstractUiBusiness
    where T1 : class, IAutoRegister where T2 : class, IAutoRegister where T3 : class, IAutoRegister
{
    protected T1? dataMgr1;
    protected T2? dataMgr2;
    protected T3? dataMgr3;

    public override void OnStart()
    {
        base.OnStart();
        dataMgr1 = Context.FindComponent<T1>(true);
        dataMgr2 = Context.FindComponent<T2>(true);
        dataMgr3 = Context.FindComponent<T3>(true);
        dataMgr1?.AutoRegist(this, true);
        dataMgr2?.AutoRegist(this, true);
        dataMgr3?.AutoRegist(this, true);
    }

    public override void OnEnd()
    {
        base.OnEnd();
        dataMgr1?.AutoUnRegist(this);
        dataMgr2?.AutoUnRegist(this);
        dataMgr3?.AutoUnRegist(this);
    }
}
