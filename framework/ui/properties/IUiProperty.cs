using System.Collections;
using Engine.Canvas;
using Engine.Drawing;
using Engine.Objects;
using Framework.Base;

namespace Framework.Ui;

/// <summary>An element of a view, as its business reads and writes it.</summary>
public interface IUiProperty
{
    string Key { get; }

    /// <summary>Binds the element. False if it isn't of a fitting kind.</summary>
    bool Initialize(string key, object? element, IComponent owner, bool applyImmediately);

    void Apply();
    bool IsDisposed { get; }

    /// <summary>Whether it waits for the end of the late frame to be applied.</summary>
    bool HasRegistered { get; set; }

    /// <summary>Whether the element is shown, with all that belongs to it.</summary>
    bool Active { get; set; }
}

/// <summary>Shows what a control can't show by itself, from the data of its bound element.</summary>
public interface IUiElementSetter
{
    void Setdata(UiBehaviour? control, object? data, string parameter);
}

public interface IUiText : IUiProperty
{
    string Text { get; set; }

    /// <summary>What the view's author wrote behind a leading "_&amp;", for the business to fill in.</summary>
    string Format { get; }
}

public interface IUiProgress : IUiProperty
{
    /// <summary>From 0 to 1.</summary>
    float Progress { get; set; }
}

public interface IUiImage : IUiProperty
{
    /// <summary>The address of the picture. Loaded when it is set while the screen runs; an empty one shows none.</summary>
    string Asset { get; set; }

    float4 Color { get; set; }
    float FillAmount { set; }
    void SetNativeSize();

    /// <summary>Whether each new picture is shown at its own size.</summary>
    bool IsSetNativeSize { get; set; }
}

/// <summary>An element that is only shown and hidden.</summary>
public interface IUiActive : IUiProperty;

public interface IUiNumber : IUiProperty
{
    int Number { get; set; }
}

public interface IUiSelectedAction : IUiProperty
{
    /// <summary>Called with the index and the key of the chosen tab.</summary>
    Action<int, string>? SelectedAction { get; set; }
}

/// <summary>A list that keeps the cells of what is in both the old and the new data.</summary>
public interface IUiUnChanegdList : IUiProperty
{
    IList? Datacontext { get; set; }
}

public interface IUiList : IUiProperty
{
    /// <summary>One record for each item. Setting it renews all items, also where it is the same list.</summary>
    IList? Datacontext { get; set; }

    /// <summary>Any object for the items' businesses, as a rule the screen that owns the list.</summary>
    object? Extra { get; set; }

    List<int> SelectedIndices { get; }
    int MaxSelection { get; set; }

    /// <summary>A negative index clears the selection.</summary>
    void Select(int index);

    /// <summary>Renews the items at the end of the frame.</summary>
    void SetDirty();

    /// <summary>Called once, when the items of the next data have been laid out.</summary>
    void SetInitCallBack(Action? action);

    /// <summary>The scroll view around the list.</summary>
    ScrollView? ScrollView { get; }

    /// <summary>Brings an item into the middle, as far as the ends of the list allow.</summary>
    void ScrollTo(int index, float seconds = 0);
}

public interface IUiSelectedIndex : IUiProperty
{
    /// <summary>The chosen index; -1 for none.</summary>
    int SelectedIndex { get; set; }
}

public interface IUiSelectedKey : IUiProperty
{
    string? SelectedKey { get; set; }
}

public interface IUiToggle : IUiProperty
{
    bool IsOn { get; set; }
}

public interface IUiFixedMap : IUiProperty
{
    /// <summary>The records by the keys of their items.</summary>
    IDictionary? Datacontext { get; set; }

    void RefreshImmediate(string key, object? record);
}

public interface IUiSelectable : IUiProperty
{
    bool Selectable { get; set; }
}

public interface IUiDropDown : IUiProperty
{
    List<OptionData>? Options { get; set; }
    void Select(int index);
}

/// <summary>One option of a drop-down list.</summary>
public class OptionData(string? text = null, Sprite? image = null)
{
    public OptionData(Sprite image) : this(null, image) { }

    public string? text = text;
    public Sprite? image = image;
}

/// <summary>Where an element stands and how large it is.</summary>
public interface IUiRect : IUiProperty
{
    /// <summary>The area in pixels of the screen.</summary>
    Rect ScreenRect { get; }

    /// <summary>The area in the element's own space.</summary>
    Rect Rect { get; }

    float2 Pivot { get; }
    RectTransform? Transform { get; }
}
