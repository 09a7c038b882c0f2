namespace Game.Screens;

/// <summary>Shows the recommended age of players.</summary>
public class AgeTipsPanelView : AgeTipsPanelViewBase
{
    protected override void OnXbtnClick() => Handle!.Close();

    protected override void OnBesideClick() => Handle!.Close();
}
