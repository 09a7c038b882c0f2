using Engine.Objects;

namespace Engine.Canvas;

/// <summary>Is on or off, and changes with each click. Of those below a <see cref="ToggleGroup"/> only one is on.</summary>
public sealed class Toggle : ButtonBase
{
    private const float SlideSeconds = 0.15f;

    private bool _isOn;

    [NonSerialized]
    private Transition _sliding;

    [NonSerialized]
    private bool _isSeen;

    public bool IsOn
    {
        get => _isOn;
        set
        {
            if (value == _isOn)
                return;
            _sliding = _isSeen ? new(KnobPlace, SlideSeconds) : default;
            _isOn = value;
            ShowState();
            if (value)
                Group?.TurnOffOthers(this);
            ValueChanged.Invoke(value);
        }
    }

    public UiEvent<bool> ValueChanged { get; } = new();

    /// <summary>The object that is shown only while the toggle is on.</summary>
    public GameObject? OnState { get; set; }
    public GameObject? OffState { get; set; }

    /// <summary>The knob, which slides from the left end of its parent to the right one when the toggle is turned on.</summary>
    public RectTransform? Knob { get; set; }

    private float KnobPlace => _sliding.Towards(_isOn ? 1 : 0);

    public ToggleGroup? Group => GameObject.GetComponentInParent<ToggleGroup>();

    protected override bool IsChosen => _isOn;

    protected override void Click()
    {
        if (!_isOn || Group is not { AllowsNone: false })
            IsOn = !_isOn;
    }

    protected override void OnDisabled()
    {
        base.OnDisabled();
        _sliding = default;
        _isSeen = false;
    }

    protected override void OnLateFrame()
    {
        _isSeen = true;
        if (Knob == null)
            return;
        var place = KnobPlace;
        (Knob.AnchorMin, Knob.AnchorMax) = (Knob.AnchorMin with { X = place }, Knob.AnchorMax with { X = place });
        (Knob.Pivot, Knob.AnchoredPosition) = (Knob.Pivot with { X = place }, Knob.AnchoredPosition with { X = 0 });
    }

    protected override void ShowState()
    {
        base.ShowState();
        OnState?.SetActive(_isOn);
        OffState?.SetActive(!_isOn);
    }
}

/// <summary>Keeps at most one of the toggles below its object on.</summary>
public sealed class ToggleGroup : UiBehaviour
{
    private static readonly List<Toggle> Found = [];

    /// <summary>Whether a click turns off the one that is on.</summary>
    public bool AllowsNone { get; set; }

    /// <summary>Adds all toggles of the group as they stand in the tree, hidden ones too.</summary>
    public void GetToggles(List<Toggle> into)
    {
        Found.Clear();
        GameObject.GetComponentsInChildren(Found, includeInactive: true);
        foreach (var toggle in Found)
        {
            if (toggle.Group == this)
                into.Add(toggle);
        }
    }

    internal void TurnOffOthers(Toggle chosen)
    {
        var toggles = new List<Toggle>();
        GetToggles(toggles);
        foreach (var toggle in toggles)
        {
            if (toggle != chosen)
                toggle.IsOn = false;
        }
    }
}
