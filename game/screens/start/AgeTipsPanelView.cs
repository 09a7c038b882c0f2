namespace Game.Screens;

/// <summary>For whom the game is made.</summary>
public class AgeTipsPanelView : AgeTipsPanelViewBase
{
    protected override void OnXbtnClick() => Handle!.Close();
}
