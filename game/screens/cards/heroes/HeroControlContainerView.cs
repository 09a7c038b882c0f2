using Framework.Base;
using Framework.Ui;
using Game.Data;

namespace Game.Screens;

/// <param name="Hero">The hero for whom the buttons are.</param>
/// <param name="Screen">The screen on which heroes are chosen; null if the buttons are shown alone.</param>
public record HeroControlContainerData(TowerHeroInfo Hero, HeroFomationView? Screen);

/// <summary>The buttons for one hero.</summary>
public class HeroControlContainerView : HeroControlContainerViewBase
{
    private TowerHeroInfo _data = null!;
    private HeroFomationView? _heroFomationView;

    public override object MakeExample(RunnableNode context) =>
        new HeroControlContainerData(context.Require<HeroInfoDataManager>()[HeroExample.Lancer]!, null);

    public override void OnStart()
    {
        base.OnStart();
        (_data, _heroFomationView) = Parameter as HeroControlContainerData ?? throw new Exception("没有英雄数据");
    }

    protected override void OnHeroInfoBtnClick() => UIHelper.Show(Context, UIDefines.HeroDescription, _data);

    protected override void OnHeroRemoveBtnClick() => _heroFomationView?.RemoveHero();

    protected override void OnHeroChooseBtnClick() => _heroFomationView?.ChooseHero(_data);
}
