namespace Framework.Ui;

/// <summary>Names the mount that a screen hangs on. A screen that hosts others names mounts of its own view.</summary>
public class UiLayer(string mount)
{
    public string Mount { get; } = mount;

    public static implicit operator string?(UiLayer? layer) => layer?.Mount;
}

/// <summary>The mounts of a window.</summary>
public class UiLayers : UiLayer
{
    public static readonly UiLayers Normal = new("Normal");
    public static readonly UiLayers Popup = new("Popup");
    public static readonly UiLayers Loading = new("Loading");
    public static readonly UiLayers Top = new("Top");

    private UiLayers(string mount) : base(mount) { }

    /// <summary>The order of a mount: those with a higher one cover those with a lower one.</summary>
    public static int GetUiLayersPriority(string? layer) => layer switch
    {
        "Top" => 1,
        "Popup" => 2,
        "Loading" => 3,
        _ => 0,
    };

    public static implicit operator UiLayers(string name) => name switch
    {
        "Normal" => Normal,
        "Popup" => Popup,
        "Loading" => Loading,
        "Top" => Top,
        _ => throw new Exception("layer error"),
    };
}
