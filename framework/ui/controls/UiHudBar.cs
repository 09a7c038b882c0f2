using Engine.Canvas;
using Engine.Drawing;
using Engine.Machine;
using Engine.Objects;
using Framework.Ui;

namespace Orvek.UIControls;

/// <summary>Hangs over a unit in the world and shows its health, with the part that it lost last, energy, experience and level.</summary>
public class UiHudBar : UiBehaviour
{
    private const float SmallestDifference = 0.00001f;

    /// <summary>From the unit's place to the bar, in the world.</summary>
    public float3 offset;

    public Image? bloodProgress;

    /// <summary>The part of the health that was lost last, which shrinks a moment later.</summary>
    public Image? bloodProgress2;

    public Image? energyProgress;
    public Image? expProgress;
    public Label? txtExp;
    public Label? txtLevel;
    public Label? txtBlood;

    /// <summary>The marks on the bar, which become more with the greatest health.</summary>
    public RectTransform? scales;

    [NonSerialized]
    private Camera? _main;

    [NonSerialized]
    private float _blood01, _blood01_2;

    [NonSerialized]
    private int _exp, _level;

    public void SetWorldPosition(float3 position, Camera? camera = null)
    {
        _main = camera ?? (Lifetime.IsMissing(_main) ? Camera.Main : _main);
        if (_main == null)
            return;
        var screen = _main.WorldToScreen(position + offset);
        ScreenSpace.Move(RectTransform, new(screen.X, screen.Y), UiRoot.Instance?.UiCamera);
    }

    public void SetBlood(float health, float maximum)
    {
        _blood01 = Part(health, maximum);
        _blood01_2 = MathF.Max(_blood01, _blood01_2);
        ShowBlood();
        if (txtBlood != null)
            txtBlood.Text = string.Format("{0:F1}/{1:F1}", health, maximum);
    }

    public void SetBloodMax(float maximum, float baseMaximum)
    {
        if (maximum > 0 && baseMaximum > 0 && scales != null)
            scales.LocalScale = new(maximum / baseMaximum, 1, 1);
    }

    public void SetEnergy(float value, float maximum) => Fill(energyProgress, Part(value, maximum));

    public void SetExp(int experience, int maximum)
    {
        if (experience == _exp)
            return;
        _exp = experience;
        if (txtExp != null)
            txtExp.Text = experience.ToString();
        Fill(expProgress, Part(experience, maximum));
    }

    public void SetLevel(int level)
    {
        if (level == _level)
            return;
        _level = level;
        if (txtLevel != null)
            txtLevel.Text = level.ToString();
    }

    protected override void OnFrame()
    {
        if (MathF.Abs(_blood01 - _blood01_2) <= SmallestDifference)
            return;
        _blood01_2 = Math.Clamp(_blood01_2 - GameTime.Delta, _blood01, MathF.Max(_blood01, 1));
        ShowBlood();
    }

    /// <summary>The value as a part of the maximum; 0 if there is no maximum.</summary>
    private static float Part(float value, float maximum) => maximum > 0 ? value / maximum : 0;

    private static void Fill(Image? bar, float part)
    {
        if (bar != null)
            bar.FillAmount = part;
    }

    private void ShowBlood()
    {
        Fill(bloodProgress, _blood01);
        Fill(bloodProgress2, _blood01_2);
    }
}
