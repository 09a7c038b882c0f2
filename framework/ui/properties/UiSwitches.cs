/*
 * Binds the simpler controls: visibility, number, toggle, button, drop-down and screen area. The
 * value classes only map Read and Write to one member of their control, while UiValueProperty does
 * the storing and applying. The drop-down holds its options itself and fills the control anew in
 * Execute. The area is computed at each read and writes nothing.
 */
using System.Diagnostics.CodeAnalysis;
using Engine.Canvas;
using Engine.Objects;
using Framework.Ui;
using Orvek.UIControls;

namespace Orvek.Canvas;

/// <summary>
/// Needs no Execute of its own: Active in the base does the work, and a control of whatever kind
/// will do.
/// </summary>
public class UiActive : UiProperty, IUiActive
{
    protected override bool Support([NotNullWhen(true)] UiBehaviour? control) => control != null;
}

public class UiNumber : UiValueProperty<int>, IUiNumber
{
    /// <summary>
    /// Writes even an equal number, whereas IsOn and Selectable go through Change, which skips a
    /// value the control has already.
    /// </summary>
    public virtual int Number { get => Value; set => Value = value; }

    protected override bool Support([NotNullWhen(true)] UiBehaviour? control) => control is UiCombo;

    protected override int Read(UiBehaviour control) => ((UiCombo)control).Number;

    protected override void Write(UiBehaviour control, int value) => ((UiCombo)control).Number = value;
}

public class UiToggle : UiValueProperty<bool>, IUiToggle
{
    public virtual bool IsOn { get => Value; set => Change(value); }

    protected override bool Support([NotNullWhen(true)] UiBehaviour? control) => control is Toggle;

    protected override bool Read(UiBehaviour control) => ((Toggle)control).IsOn;

    protected override void Write(UiBehaviour control, bool value) => ((Toggle)control).IsOn = value;
}

public class UiSelectable : UiValueProperty<bool>, IUiSelectable
{
    public virtual bool Selectable { get => Value; set => Change(value); }

    protected override bool Support([NotNullWhen(true)] UiBehaviour? control) => control is Button;

    protected override bool Read(UiBehaviour control) => ((Button)control).IsInteractable;

    protected override void Write(UiBehaviour control, bool value) => ((Button)control).IsInteractable = value;
}

public class UiDropdown : UiProperty, IUiDropDown
{
    private List<OptionData>? _options;

    public virtual List<OptionData>? Options
    {
        get => _options;
        set
        {
            _options = value;
            Apply();
        }
    }

    protected override object? data => _options;

    public virtual void Select(int index)
    {
        if (Control is Dropdown dropdown)
            dropdown.Value = index;
    }

    protected override bool Support([NotNullWhen(true)] UiBehaviour? control) => control is Dropdown;

    protected override void Execute(UiBehaviour? control)
    {
        // Null leaves the control's options as they are, while an empty list clears them. A change
        // of Active runs this, too, and puts the choice back to 0, so Select has to come
        // afterwards.
        if (_options == null || control is not Dropdown dropdown)
            return;
        dropdown.Options.Clear();
        foreach (var option in _options)
            dropdown.Options.Add(new(option.text ?? "", option.image));
        dropdown.Value = 0;
        dropdown.RefreshShownValue();
    }
}

public class UiRect : UiProperty, IUiRect
{
    public virtual Rect ScreenRect
    {
        get
        {
            if (Transform is not { } area || UiRoot.Instance is not { } root)
                return default;
            var depth = area.LocalPosition.Z;
            // Two opposite corners go from local through world space to the screen; (100, 50) and
            // (300, 90) give the position 100, 50 and the size 200 by 40.
            var low = root.UiCamera.WorldToScreen(area.LocalToWorld.Point(new(area.Rect.Min, depth)));
            var high = root.UiCamera.WorldToScreen(area.LocalToWorld.Point(new(area.Rect.Max, depth)));
            return new(low.X, low.Y, high.X - low.X, high.Y - low.Y);
        }
    }

    public virtual Rect Rect => Transform?.Rect ?? default;
    public virtual float2 Pivot => Transform?.Pivot ?? default;
    public virtual RectTransform? Transform => Control?.Transform as RectTransform;

    /// <summary>
    /// Accepts even an element without a control; Transform is null then, and the areas and the
    /// pivot come out as default.
    /// </summary>
    protected override bool Support([NotNullWhen(true)] UiBehaviour? control) => true;
}
