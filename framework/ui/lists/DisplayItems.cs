/*
 * Fills an item's picture and texts from whichever display interfaces its record implements. A
 * wrapper's Create makes a DisplayItemBusiness and at once hands it the names of its elements;
 * OnInitialized looks these up, and OnRefresh writes each record into what was found. The keys
 * must therefore be set before the item is initialized, as later changes to them have no effect.
 */
namespace Framework.Ui;

// Items that need no code of their own: their records say what to show.

public interface IDisplayText { string DisplayText { get; } }

/// <summary>A record with a picture, of which this is the address.</summary>
public interface IDisplayIcon { string DisplayIcon { get; } }

public interface IDisplayDescription { string DisplayDescription { get; } }

/// <summary>Shows as much of its record as there are elements for.</summary>
public class DisplayItemBusiness : AbstractItemBusiness<object>
{
    private IUiImage? _icon;
    private IUiText? _text;
    private IUiText? _description;

    internal string? IconKey { get; set; }
    internal string? TextKey { get; set; }
    internal string? DescriptionKey { get; set; }

    protected override void OnInitialized()
    {
        _icon = Find<IUiImage>(IconKey);
        _text = Find<IUiText>(TextKey);
        _description = Find<IUiText>(DescriptionKey);
    }

    protected override void OnRefresh()
    {
        // Reads the record into data, so it has to come before the tests below.
        base.OnRefresh();
        // An element is written only if it was found and the record implements its interface;
        // otherwise it is left untouched.
        if (_icon != null && data is IDisplayIcon icon)
            _icon.Asset = icon.DisplayIcon;
        if (_text != null && data is IDisplayText text)
            _text.Text = text.DisplayText;
        if (_description != null && data is IDisplayDescription description)
            _description.Text = description.DisplayDescription;
    }

    /// <summary>
    /// A key that the wrapper didn't set skips the lookup, and OnRefresh then passes over that
    /// element.
    /// </summary>
    private T? Find<T>(string? key) where T : class, IUiProperty => key == null ? null : GetProperty<T>(key);
}

public class TextItemBusinessWrapper : UiListitemBusinessWrapper<DisplayItemBusiness>
{
    /// <summary>
    /// The default differs from the "Text" of IconTextItemBusinessWrapper, so templates can't be
    /// swapped between them unchanged.
    /// </summary>
    public string Key = "Title";

    protected override void Initialize(DisplayItemBusiness business) => business.TextKey = Key;
}

public class IconItemBusinessWrapper : UiListitemBusinessWrapper<DisplayItemBusiness>
{
    public string Key = "Icon";

    protected override void Initialize(DisplayItemBusiness business) => business.IconKey = Key;
}

public class IconTextItemBusinessWrapper : UiListitemBusinessWrapper<DisplayItemBusiness>
{
    public string Icon = "Icon";
    public string Text = "Text";

    protected override void Initialize(DisplayItemBusiness business) => (business.IconKey, business.TextKey) = (Icon, Text);
}

public class IconTextDescItemBusinessWrapper : IconTextItemBusinessWrapper
{
    public string Desc = "Desc";

    protected override void Initialize(DisplayItemBusiness business)
    {
        // Sets the icon and text keys; without it only the description would be filled.
        base.Initialize(business);
        business.DescriptionKey = Desc;
    }
}
