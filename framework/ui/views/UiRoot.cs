using Engine.Canvas;
using Engine.Drawing;
using Engine.Objects;

namespace Framework.Ui;

/// <summary>What all screens hang on: the interface's camera and canvas, and the pictures behind everything, one at a time.</summary>
public class UiRoot : Behaviour
{
    private const int NoBackground = -1;

    private int _background = NoBackground;

    public static UiRoot? Instance { get; private set; }

    public UiMount RootMount = null!;
    public GameObject[] Backgrounds = [];
    public int DefaultBackground;
    public Camera UiCamera = null!;
    public UiCanvas RootCanvas = null!;

    /// <summary>Half the height of what the camera sees, for each pixel of the canvas's width.</summary>
    public float UiScale { get; private set; }

    /// <summary>The smaller side of the canvas, in pixels.</summary>
    public float UiStandard => Math.Min(RootCanvas.PixelWidth, RootCanvas.PixelHeight);

    /// <summary>Shows one of the pictures, even if they were hidden. An index outside the list chooses the default.</summary>
    public void SetBackground(int index)
    {
        Show(_background, false);
        _background = index >= 0 && index < Backgrounds.Length ? index : DefaultBackground;
        Show(_background, true);
    }

    public void SetBackgroundVisible(bool visible)
    {
        if (visible)
            SetBackground(_background);
        else
            HideBackgrounds();
    }

    protected override void OnCreated()
    {
        Instance = this;
        HideBackgrounds();
        SetBackground(NoBackground);
        UiScale = UiCamera.OrthographicSize / RootCanvas.PixelWidth;
        Graphic.WarmUp();
        ModelCamera.WarmUp();
    }

    protected override void OnDestroyed()
    {
        base.OnDestroyed();
        if (Instance == this)
            Instance = null;
    }

    private void Show(int index, bool shown)
    {
        if (index >= 0 && index < Backgrounds.Length)
            Backgrounds[index].SetActive(shown);
    }

    private void HideBackgrounds()
    {
        foreach (var background in Backgrounds)
            background.SetActive(false);
    }
}
