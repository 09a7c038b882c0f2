/*
 * Goes through the hero screens by touch and compares what they show with the hero data: two owned
 * heroes are chosen in turn, one is removed, and one who isn't owned is read about. Tap touches a
 * key in a hero's row and lets the screen run on before the next check. IndexOf finds that row by
 * the hero's place in TowerHeroInfos, and Shown lists the heroes whose row shows a key.
 */
using Framework.Ui;
using Game.Data;
using Game.Screens;

namespace Game.Tests;

/// <summary>The heroes that go with the player.</summary>
public sealed class HeroScreenTests : ScreenJourney
{
    private const int Lancer = 2101, Mason = 2102, Colossus = 2106;

    private static HeroInfoDataManager Heroes => Scene.FindComponent<HeroInfoDataManager>(true)!;

    [Fact]
    public void The_player_chooses_one_of_his_heroes()
    {
        Heroes.GetNewHero(Lancer);
        Heroes.GetNewHero(Mason);
        var screen = Open<HeroFomationView>(UIDefines.HeroFomation);
        Assert.Equal([Lancer], Shown("HeroSelect"));
        Assert.Equal([Mason], Shown("HeroNew"));

        Tap(Mason, "HeroSelectMask");
        Tap(Mason, "HeroChoose");
        Assert.Equal(Mason, Heroes.CurHero);
        Assert.False(Heroes[Mason]!.IsNew);
        Tap(Lancer, "HeroSelectMask");
        Tap(Lancer, "HeroChoose");
        Assert.Equal(Lancer, Heroes.CurHero);
        Assert.Equal([Lancer], Shown("HeroChoosed"));
        Assert.Equal([Lancer], Shown("HeroRemove"));
        Tap(Lancer, "HeroRemove");
        // -1 stands for no hero chosen.
        Assert.Equal(-1, Heroes.CurHero);
        Assert.Empty(Shown("HeroChoosed"));

        // He was not given to the player above, so his row offers information but no key to choose
        // him.
        Tap(Colossus, "HeroSelectMask");
        Assert.Empty(Shown("HeroChoose"));
        Tap(Colossus, "HeroInfo");
        var about = WaitForScreen<HeroDescriptionView>(UIDefines.HeroDescription);
        Assert.Equal("基石巨像(未拥有)", Text(about, "HeroName"));
        Assert.Equal(0.5f, about.RawImage.Colour.X);
        about.OnClicked("HeroSkillBtn");
        Assert.Equal(1.2f, Find(about, "HeroSkillBtn").LocalScale.X);
        Assert.Equal(1, Find(about, "HeroInfoBtn").LocalScale.X);
        Run(2);
        Touch(ScreenOf(Find(Find(about, "HeroSkillList"), 2, "Mask")).Center);
        Assert.Equal(21063, about.CurSkillId);
        Assert.Equal("星星变金时双击它：对周围敌人造成攻击的250%加100点伤害，震晕2秒。", Text(about, "SkillDesc"));
        Assert.Empty(Errors);

        void Tap(int hero, string key)
        {
            Touch(ScreenOf(Find(Find(screen, "HeroItemList"), IndexOf(hero), key)).Center);
            Run(20);
        }

        int IndexOf(int hero) => screen.TowerHeroInfos.FindIndex(info => info.Key == hero);

        // A key inside a hidden parent counts as hidden. The query runs when it is compared, so it
        // sees the screen as it is then.
        IEnumerable<int> Shown(string key) => screen.TowerHeroInfos.Select(info => info.Key)
            .Where(hero => Find(Find(screen, "HeroItemList"), IndexOf(hero), key).GameObject.IsActiveInHierarchy);
    }
}
