/*
 * Hands whole collections of records to list and map controls. Setting Datacontext, or a SetDirty
 * carried out at the end of the late frame, ends in Apply, which marks the records as changed;
 * Execute then passes them to Show once and clears the mark. The subclasses supply the cast to
 * their control. Selection, scrolling and the refresh of a single record bypass this path and act
 * on the control directly.
 */
using System.Collections;
using System.Diagnostics.CodeAnalysis;
using Engine.Canvas;
using Framework.Ui;

namespace Orvek.Canvas;

/// <summary>
/// A control that shows records. It gets them when they are set or marked as changed, not whenever it is shown or hidden.
/// </summary>
public abstract class UiRecordsProperty<T> : UiProperty where T : class
{
    private T? _records;
    private bool _isChanged;

    public virtual T? Datacontext
    {
        get => _records;
        set
        {
            _records = value;
            Apply();
        }
    }

    protected override object? data => _records;

    public override void Apply()
    {
        _isChanged = true;
        base.Apply();
    }

    protected abstract void Show(UiBehaviour control, T? records);

    protected override void Execute(UiBehaviour? control)
    {
        if (!_isChanged || control == null)
            return;
        // Cleared before Show, so that a change of Active during Show doesn't start it a second
        // time. Without a control the mark stays set.
        _isChanged = false;
        Show(control, _records);
    }
}

public class UiList : UiRecordsProperty<IList>, IUiList
{
    private Action? initCallBack;

    public virtual object? Extra { get => List.Extra; set => List.Extra = value; }
    public virtual List<int> SelectedIndices => List.SelectedIndices;
    public virtual int MaxSelection { get => List.MaxSelection; set => List.MaxSelection = value; }
    public virtual ScrollView? ScrollView => List.ScrollView;

    private UIControls.UiList List => (UIControls.UiList)Control!;

    public virtual void Select(int index)
    {
        if (index < 0)
            List.UnSelectAll();
        else
            List.SelectAtIndex(index);
    }

    public virtual void ScrollTo(int index, float seconds = 0) => List.ScrollTo(index, seconds);

    public virtual void SetInitCallBack(Action? action) => initCallBack = action;

    protected override bool Support([NotNullWhen(true)] UiBehaviour? control) => control is UIControls.UiList;

    protected override void Show(UiBehaviour control, IList? records)
    {
        List.Datacontext = records;
        // The callback reaches the control only here, so SetInitCallBack has to come before the
        // records it is meant for are set.
        List.InitCallBack = initCallBack;
    }
}

public class UnChangedUiList : UiRecordsProperty<IList>, IUiUnChanegdList
{
    protected override bool Support([NotNullWhen(true)] UiBehaviour? control) => control is UIControls.UnChangedUiList;

    protected override void Show(UiBehaviour control, IList? records) => ((UIControls.UnChangedUiList)control).Datacontext = records;
}

public class UiFixedMap : UiRecordsProperty<IDictionary>, IUiFixedMap
{
    public virtual void RefreshImmediate(string key, object? record)
    {
        // Only a key that is there already gets the new record, so that a later Show of the whole
        // map keeps it; an unknown key goes to the control alone. This writes into the caller's
        // own dictionary.
        if (Datacontext?.Contains(key) == true)
            Datacontext[key] = record;
        ((UIControls.UiFixedMap)Control!).RefreshImmediate(key, record);
    }

    protected override bool Support([NotNullWhen(true)] UiBehaviour? control) => control is UIControls.UiFixedMap;

    protected override void Show(UiBehaviour control, IDictionary? records) => ((UIControls.UiFixedMap)control).Datacontext = records;
}
