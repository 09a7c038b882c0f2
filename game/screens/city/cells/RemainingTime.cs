using Framework.Base;
using Framework.Ui;

namespace Game.Screens;

/// <summary>Shows a remaining time. The text only changes once a second.</summary>
internal sealed class RemainingTime(IUiText text, int unitSize = RemainingTime.UnitSize)
{
    /// <summary>The font size of the units of time.</summary>
    private const int UnitSize = 20;

    private float _shown = -1;

    public void Show(int frames, int rate) => Show((float)frames / rate);

    public void Show(float seconds)
    {
        var whole = MathF.Ceiling(seconds);
        if (whole == _shown)
            return;
        _shown = whole;
        text.Text = TimerTool.GetTimeDesc(whole, unitSize);
    }

    /// <summary>Shows another text until the next time.</summary>
    public void Show(string words)
    {
        _shown = -1;
        text.Text = words;
    }
}
