using System.Diagnostics.CodeAnalysis;
using Engine.Canvas;
using Engine.Objects;
using Framework.Base;

namespace Framework.Ui;

/// <summary>The base of all bound elements. What is set reaches the control at once.</summary>
public abstract class UiProperty : IUiProperty, IDestroyable
{
    private Flags _flags;

    /// <summary>Whether an element without a control is active.</summary>
    private bool _active;

    [Flags]
    private enum Flags : uint { ApplyImmediately = 1, Dirty = 2, Disposed = 4, Registered = 8 }

    public virtual string Key { get; private set; } = "";
    public virtual bool IsDisposed => Has(Flags.Disposed);

    public virtual bool HasRegistered
    {
        get => Has(Flags.Registered);
        set => Set(Flags.Registered, value);
    }

    /// <summary>Whether the element's object is active. All properties of the element share it.</summary>
    public virtual bool Active
    {
        get => Whole?.IsActive ?? _active;
        set
        {
            if (value == Active)
                return;
            _active = value;
            Whole?.SetActive(value);
            ReadBack();
            Execute();
        }
    }

    protected UiElement? Element { get; private set; }
    protected UiBehaviour? Control => Element?.Element;
    protected IComponent? Owner { get; private set; }
    private GameObject? Whole => Element?.Whole ?? Control?.GameObject;

    /// <summary>Whether a change waits for the end of the late frame.</summary>
    protected bool IsDirty => Has(Flags.Dirty);

    /// <summary>The data for the element's setter.</summary>
    protected virtual object? data => null;

    public virtual bool Initialize(string key, object? element, IComponent owner, bool applyImmediately)
    {
        Element = element as UiElement;
        if (!Accept(Element))
            return false;
        Key = key;
        Owner = owner;
        Set(Flags.ApplyImmediately, applyImmediately);
        ReadBack();
        OnInitialized(Control);
        OnInitialized();
        return true;
    }

    public virtual void Apply()
    {
        Set(Flags.Dirty, false);
        Execute();
    }

    public virtual void SetDirty()
    {
        if (IsDirty)
            return;
        Set(Flags.Dirty, true);
        UiPropertiesUpdate.Registry(this);
    }

    public virtual void Destroy()
    {
        Set(Flags.Disposed, true);
        OnDestroy();
        OnDestroy(Control);
    }

    protected virtual void OnInitialized() { }

    protected virtual void OnInitialized(UiBehaviour? control) { }

    protected virtual void OnDestroy() { }

    protected virtual void OnDestroy(UiBehaviour? control) { }

    /// <summary>Takes over what the control shows now: the player may have changed it.</summary>
    protected virtual void ReadBack() { }

    protected virtual bool Accept(UiElement? element) => Support(element?.Element);

    protected abstract bool Support([NotNullWhen(true)] UiBehaviour? control);

    protected virtual void Execute()
    {
        if (Element is { Setter: IUiElementSetter setter })
            setter.Setdata(Control, data, Element.Parameter);
        Execute(Control);
    }

    /// <summary>Gives the control its value.</summary>
    protected virtual void Execute(UiBehaviour? control) { }

    /// <summary>Stores a value and applies it, unless it is there already.</summary>
    protected void SetValue<T>(ref T field, T value)
    {
        if (field != null && EqualityComparer<T>.Default.Equals(field, value))
            return;
        field = value;
        Apply();
    }

    private bool Has(Flags flag) => (_flags & flag) != 0;

    private void Set(Flags flag, bool value) => _flags = value ? _flags | flag : _flags & ~flag;
}

/// <summary>An element with one value. It stands in the control, which the player may change, too.</summary>
public abstract class UiValueProperty<T> : UiProperty
{
    private T _value = default!;

    protected T Value
    {
        get => IsDirty || Control == null ? _value : Read(Control);
        set
        {
            _value = value;
            Apply();
        }
    }

    protected void Change(T value)
    {
        if (!EqualityComparer<T>.Default.Equals(value, Value))
            Value = value;
    }

    protected abstract T Read(UiBehaviour control);

    protected abstract void Write(UiBehaviour control, T value);

    protected override void ReadBack()
    {
        if (Control != null)
            _value = Read(Control);
    }

    protected override void Execute(UiBehaviour? control)
    {
        if (control != null)
            Write(control, _value);
    }
}
