namespace Framework.Ui;

/// <summary>How a screen opens.</summary>
public enum EnumUiType
{
    /// <summary>On the window's top page, with which it is also hidden.</summary>
    Normal,
    /// <summary>As a new page, which hides the one below.</summary>
    Newpage,
    /// <summary>On top, one popup at a time; the others wait.</summary>
    Popup,
    /// <summary>Inside the screen that opens it.</summary>
    Subui,
    /// <summary>On the window, whatever pages come and go.</summary>
    Independent,
}

/// <summary>
/// Declares a screen. Keys are static values of a registry and live as long as the program.
/// </summary>
public class UIKey
{
    private static readonly Dictionary<string, UIKey> Keys = new(256);

    public UIKey(string name, IUiBusinessProvider? provider, EnumUiType type,
        UiLayer? layer = null, bool global = false, bool multinstance = false)
    {
        Name = View = name;
        BusinessProvider = provider;
        Type = type;
        Layer = layer ?? UiLayers.Normal;
        IsGlobal = global;
        IsMultinstance = multinstance;
        Keys.Add(name, this);
    }

    public string Name { get; }

    /// <summary>The address of its view: its name, unless it looks like another screen.</summary>
    public string View { get; init; }

    public EnumUiType Type { get; }

    /// <summary>The mount for the screen's view.</summary>
    public UiLayer Layer { get; }

    /// <summary>Whether the screen opens in the application's window, which outlives the scenes.</summary>
    public bool IsGlobal { get; }

    /// <summary>Whether the screen can be open several times.</summary>
    public bool IsMultinstance { get; }

    public IUiBusinessProvider? BusinessProvider { get; }

    public static IReadOnlyCollection<UIKey> All => Keys.Values;

    public static UIKey? GetKey(string? name) => name == null ? null : Keys.GetValueOrDefault(name);

    public static bool RemoveKey(string name) => Keys.Remove(name);

    public override string ToString() => Name;
}
