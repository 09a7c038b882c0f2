using Framework.Base;
using Framework.Ui;

namespace Game.Screens;

/// <summary>Shows a remaining time. Its text is made anew once a second.</summary>
internal sealed class RemainingTime(IUiText text, int unitSize = RemainingTime.UnitSize)
{
    /// <summary>How large the signs of hours and minutes are beside their numbers.</summary>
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

    /// <summary>Shows something else until there is a time again.</summary>
    public void Show(string words)
    {
        _shown = -1;
        text.Text = words;
    }
}
