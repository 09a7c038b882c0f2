using Engine.Canvas;
using Framework.Ui;
using Game.Data;

namespace Game.Screens;

/// <summary>Lets the player write about himself.</summary>
public class SelfIntroduceChangePanelView : SelfIntroduceChangePanelViewBase
{
    private PlayerCityDataManager cityDataManager = null!;

    /// <summary>The letters that fit.</summary>
    private int maxIntroduce;

    public override void OnStart()
    {
        base.OnStart();
        cityDataManager = Context.FindComponent<PlayerCityDataManager>(true)!;
        maxIntroduce = Context.FindComponent<ConstSettingArgDBModelGen>(true)!.Values[0].MaxIntroduce;
        GetProperty<IUiRect>("describTxt")!.Transform!.GetComponent<InputField>()!.CharacterLimit = maxIntroduce;
        var introduction = cityDataManager.PlayerIntroduce;
        // Else the field still holds what was written last, and not kept.
        m_describTxt.Text = string.IsNullOrWhiteSpace(introduction) ? "" : introduction;
        OnDescribTxtChanged(m_describTxt.Text);
    }

    protected override void OnDescribTxtChanged(string value) => m_numTxt.Text = $"{value.Length}/{maxIntroduce}";

    protected override void OnXbtnClick() => Handle!.Close(false);

    protected override void OnButtonClick()
    {
        cityDataManager.PlayerIntroduce = m_describTxt.Text;
        Handle!.Close(false);
    }
}
