/*
 * Reads and sets the choice among several, by index or by key, and reports changes of a tab strip.
 * The two value classes ask the control for the current choice unless a change is waiting, so
 * Change writes only what differs from the player's choice. Showing or hiding the element reads
 * the choice and writes it back. The callback class listens to its tab control from Initialize
 * until Destroy.
 */
using System.Diagnostics.CodeAnalysis;
using Engine.Canvas;
using Framework.Ui;
using Orvek.UIControls;

namespace Orvek.Canvas;

/// <summary>Which one of several is chosen, by its number.</summary>
public class UiSelectedIndex : UiValueProperty<int>, IUiSelectedIndex
{
    private readonly List<Toggle> _toggles = [];

    public virtual int SelectedIndex { get => Value; set => Change(value); }

    protected override bool Support([NotNullWhen(true)] UiBehaviour? control) =>
        control is UIControls.UiList or Dropdown or ToggleGroup or UiTab;

    /// <summary>
    /// A list with several selected items answers with the last, so [1, 4] gives 4. An empty
    /// selection falls through to -1, which FindIndex also returns where no toggle is on.
    /// </summary>
    protected override int Read(UiBehaviour control) => control switch
    {
        Dropdown dropdown => dropdown.Value,
        UiTab tab => tab.SelectedIndex,
        ToggleGroup group => FindToggles(group).FindIndex(toggle => toggle.IsOn),
        UIControls.UiList { SelectedIndices: [.., var last] } => last,
        _ => -1,
    };

    protected override void Write(UiBehaviour control, int value)
    {
        switch (control)
        {
            case UIControls.UiList list when value < 0:
                list.UnSelectAll();
                break;
            // An index that is already selected matches no case, so the write-back after showing
            // the element doesn't select it again.
            case UIControls.UiList list when !list.SelectedIndices.Contains(value):
                list.SelectAtIndex(value);
                break;
            case Dropdown dropdown:
                dropdown.Value = value;
                break;
            case UiTab tab:
                tab.SelectedIndex = value;
                break;
            case ToggleGroup group:
                var toggles = FindToggles(group);
                // With 1 and three toggles this sets off, on, off; -1 or an index past the end
                // sets all off.
                for (var i = 0; i < toggles.Count; i++)
                    toggles[i].IsOn = i == value;
                break;
        }
    }

    private List<Toggle> FindToggles(ToggleGroup group)
    {
        // The one list is refilled at each call, so a result holds only until the next call.
        _toggles.Clear();
        group.GetToggles(_toggles);
        return _toggles;
    }
}

/// <summary>Which one of several is chosen, by its key.</summary>
public class UiSelectedKey : UiValueProperty<string?>, IUiSelectedKey
{
    public virtual string? SelectedKey { get => Value; set => Change(value); }

    protected override bool Support([NotNullWhen(true)] UiBehaviour? control) => control is UiTab or UIControls.UiFixedMap;

    protected override string? Read(UiBehaviour control) =>
        control is UiTab tab ? tab.SelectedKey : ((UIControls.UiFixedMap)control).SelectedKey;

    protected override void Write(UiBehaviour control, string? value)
    {
        if (control is UiTab tab)
            tab.SelectedKey = value ?? "";
        else if (control is UIControls.UiFixedMap map && map.SelectedKey != value)
            map.SelectAtKey(value);
    }
}

/// <summary>Tells a callback of every change of a tab strip.</summary>
public class UiSelectedAction : UiProperty, IUiSelectedAction
{
    private Action<int, string>? _action;

    public virtual Action<int, string>? SelectedAction { get => _action; set => SetValue(ref _action, value); }

    protected override void OnInitialized(UiBehaviour? control) => ((UiTab)control!).OnValueChanged.Add(OnChanged);

    /// <summary>
    /// Initialize stores the element before Support judges it, so Control may be null or of another
    /// kind here; the soft cast covers both.
    /// </summary>
    protected override void OnDestroy(UiBehaviour? control) => (control as UiTab)?.OnValueChanged.Remove(OnChanged);

    protected override bool Support([NotNullWhen(true)] UiBehaviour? control) => control is UiTab;

    /// <summary>
    /// Looks up the callback at each event, so a new SelectedAction needs no new subscription.
    /// </summary>
    private void OnChanged((int Index, string Key) change) => _action?.Invoke(change.Index, change.Key);
}
