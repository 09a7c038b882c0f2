using Engine.Drawing;
using Engine.Objects;

namespace Engine.Canvas;

/// <summary>One line of a drop-down list.</summary>
public readonly record struct DropdownOption(string Text, Sprite? Image = null);

/// <summary>Shows the chosen one of some options, and all of them in a list that opens below it.</summary>
public sealed class Dropdown : Selectable, IPointerClickHandler
{
    /// <summary>The sorting order of an open list: above all screens, below what must cover everything.</summary>
    private const int ListOrder = 32000;

    private List<DropdownOption> _options = [];
    private int _value;

    /// <summary>The list's authored height, and its distance from the control.</summary>
    private float _mostHeight = float.NaN, _gap;

    [NonSerialized]
    private GameObject? _cover;

    [NonSerialized]
    private readonly List<GameObject> _rows = [];

    /// <summary>After a change inside the list, <see cref="RefreshShownValue"/> shows what it says now.</summary>
    public List<DropdownOption> Options
    {
        get => _options;
        set
        {
            _options = value;
            Value = _value;
        }
    }

    /// <summary>The number of the chosen option.</summary>
    public int Value
    {
        get => _value;
        set
        {
            value = Math.Clamp(value, 0, Math.Max(0, _options.Count - 1));
            var hasChanged = value != _value;
            _value = value;
            RefreshShownValue();
            if (hasChanged)
                ValueChanged.Invoke(value);
        }
    }

    public UiEvent<int> ValueChanged { get; } = new();

    /// <summary>The label that shows the chosen option.</summary>
    public Label? Caption { get; set; }
    public Image? CaptionImage { get; set; }

    /// <summary>The list with its ground. It is as high as its options, and at most as it was made.</summary>
    public RectTransform? List { get; set; }

    /// <summary>The line from which those of the options are copied: its first label shows the text, its last image the picture.</summary>
    public Toggle? Row { get; set; }

    /// <summary>Shown while the list is open, and only while it is closed.</summary>
    public GameObject? OpenState { get; set; }
    public GameObject? ClosedState { get; set; }

    public bool IsOpen => _cover != null;

    public void RefreshShownValue()
    {
        var option = _value < _options.Count ? _options[_value] : new("");
        if (Caption != null)
            Caption.Text = option.Text;
        if (CaptionImage == null)
            return;
        CaptionImage.Sprite = option.Image;
        CaptionImage.Enabled = option.Image != null;
    }

    public void OnPointerClick(PointerEventData data)
    {
        if (IsOpen)
            Close();
        else if (IsInteractable)
            Open();
    }

    public void Open()
    {
        if (IsOpen || List == null || Row == null || _options.Count == 0)
            return;
        _cover = MakeCover();
        List.GameObject.SetActive(true);
        PutOnTop(List.GameObject, ListOrder + 1);
        PlaceList();
        Row.GameObject.SetActive(false);
        for (var i = 0; i < _options.Count; i++)
            _rows.Add(MakeRow(i));
        ShowOpen();
        if (Row.GameObject.GetComponentInParent<ScrollView>() is not { } scroll || _options.Count < 2)
            return;
        LayoutPass.RebuildNow(List);
        scroll.NormalizedPosition = new(0, 1 - (float)_value / (_options.Count - 1));
    }

    public void Close()
    {
        if (!IsOpen)
            return;
        Lifetime.Destroy(_cover);
        _cover = null;
        foreach (var row in _rows)
            Lifetime.Destroy(row);
        _rows.Clear();
        List!.GameObject.SetActive(false);
        ShowOpen();
    }

    protected override void OnEnabled()
    {
        base.OnEnabled();
        List?.GameObject.SetActive(false);
        RefreshShownValue();
        ShowOpen();
    }

    protected override void OnDisabled()
    {
        base.OnDisabled();
        Close();
    }

    /// <summary>Makes an unseen cover behind the open list: a press on it closes the list and does nothing else.</summary>
    private GameObject MakeCover()
    {
        var root = GameObject.GetComponentInParent<UiCanvas>()!.Root;
        var cover = new GameObject("Cover", root.GameObject);
        var area = cover.AddComponent<RectTransform>();
        area.AnchorMin = float2.Zero;
        area.AnchorMax = float2.One;
        area.SizeDelta = float2.Zero;
        PutOnTop(cover, ListOrder);
        cover.AddComponent<TouchArea>();
        cover.AddComponent<Button>().Clicked.Add(_ => Close());
        return cover;
    }

    private static void PutOnTop(GameObject thing, int order)
    {
        var canvas = thing.GetComponent<UiCanvas>() ?? thing.AddComponent<UiCanvas>();
        canvas.HasOwnSorting = true;
        canvas.IgnoresMasks = true;
        canvas.SortingOrder = order;
        if (thing.GetComponent<CanvasRaycaster>() == null)
            thing.AddComponent<CanvasRaycaster>();
    }

    private GameObject MakeRow(int number)
    {
        var row = Lifetime.Instantiate(Row!, Row!.Transform.Parent);
        row.GameObject.SetActive(true);
        row.IsOn = number == _value;
        var graphics = new List<Graphic>();
        row.GameObject.GetComponentsInChildren(graphics, includeInactive: true);
        if (graphics.Find(graphic => graphic is Label) is Label label)
            label.Text = _options[number].Text;
        if (_options[number].Image is { } picture && graphics.FindLast(graphic => graphic is Image) is Image image)
            image.Sprite = picture;
        row.ValueChanged.Add(_ =>
        {
            Close();
            Value = number;
        });
        return row.GameObject;
    }

    /// <summary>The list hangs below the control, or stands on it where there is no room.</summary>
    private void PlaceList()
    {
        if (float.IsNaN(_mostHeight))
        {
            _mostHeight = List!.Rect.Height;
            _gap = -List.AnchoredPosition.Y;
        }
        List!.SetSize(1, _mostHeight);
        var window = Row!.Transform.Parent?.Parent is RectTransform { Rect.Height: var seen } ? seen : _mostHeight;
        var height = MathF.Min(_mostHeight, _options.Count * Row.RectTransform.Rect.Height + _mostHeight - window);
        List.SetSize(1, height);
        var floor = ScreenSpace.ToScreen(RectTransform, new(0, RectTransform.Rect.Y - _gap - height)).Y;
        var stands = floor < 0;
        (List.AnchorMin, List.AnchorMax) = (List.AnchorMin with { Y = stands ? 1 : 0 }, List.AnchorMax with { Y = stands ? 1 : 0 });
        List.Pivot = List.Pivot with { Y = stands ? 0 : 1 };
        List.AnchoredPosition = List.AnchoredPosition with { Y = stands ? _gap : -_gap };
    }

    private void ShowOpen()
    {
        OpenState?.SetActive(IsOpen);
        ClosedState?.SetActive(!IsOpen);
    }
}
