using Engine.Canvas;
using Framework.Ui;
using Game.Data;

namespace Game.Screens;

/// <summary>Lets the player change the introduction in his profile.</summary>
public class SelfIntroduceChangePanelView : SelfIntroduceChangePanelViewBase
{
    private PlayerCityDataManager cityDataManager = null!;

    /// <summary>The largest number of characters.</summary>
    private int maxIntroduce;

    public override void OnStart()
    {
        base.OnStart();
        cityDataManager = Context.Require<PlayerCityDataManager>();
        maxIntroduce = Context.Require<ConstSettingArgDBModelGen>().Values[0].MaxIntroduce;
        GetProperty<IUiRect>("describTxt")!.Transform!.GetComponent<InputField>()!.CharacterLimit = maxIntroduce;
        var introduction = cityDataManager.PlayerIntroduce;
        // Otherwise the field would still contain the text that was last written, even if it wasn't saved.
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
