/*
 * Shows the heroes in a list with the card of one of them, and keeps at most one item's menu open.
 * Items find this screen through the list's Extra and call it to be selected, chosen or removed,
 * while the data manager holds the chosen hero.
 */
using Framework.Base;
using Game.Data;

namespace Game.Screens;

/// <summary>Lets the player choose the hero who accompanies him.</summary>
public class HeroFomationView : HeroFomationViewBase
{
    private HeroInfoDataManager m_HeroInfoDataManager = null!;
    private IUIItemSelector? _curSelector;

    public List<TowerHeroInfo> TowerHeroInfos { get; } = [];

    public override object? MakeExample(RunnableNode context)
    {
        HeroExample.Make(context);
        return null;
    }

    public override void OnStart()
    {
        base.OnStart();
        m_HeroInfoDataManager = Context.Require<HeroInfoDataManager>();
        // Cleared before the list gets its data, because refreshing items may select themselves.
        _curSelector = null;
        m_HeroInfoDataManager.Select(null, null, TowerHeroInfos);
        m_HeroItemList.Extra = this;
        m_HeroItemList.Datacontext = TowerHeroInfos;
        var shown = m_HeroInfoDataManager.CurHero;
        // If CurHero is negative, the first hero's card is shown, matching the item that opens its
        // menu in that case.
        ShowCard(shown < 0 && TowerHeroInfos is [var first, ..] ? first.Key : shown);
    }

    public void ChooseHero(TowerHeroInfo hero)
    {
        // Comes before the list is set again, as items compare themselves with CurHero.
        m_HeroInfoDataManager.SelectHero(hero.Key);
        ShowCard(hero.Key);
        // The hero who was chosen before must change, too.
        m_HeroItemList.Datacontext = TowerHeroInfos;
    }

    /// <summary>
    /// Leaves card and list as they are; the calling item updates its own marks.
    /// </summary>
    public void RemoveHero() => m_HeroInfoDataManager.RemoveHero();

    /// <summary>Opens the menu of a hero, who then no longer counts as new.</summary>
    public void SelectHeroItem(IUIItemSelector? selector, HeroInfoEntityGen hero)
    {
        if (selector == null)
            return;
        _curSelector?.SetUISelect(false);
        _curSelector = selector;
        selector.SetUISelect(true);
        ShowCard(hero.Id);
        m_HeroInfoDataManager.HeroNewClear(hero.Id);
    }

    protected override void OnBackClick() => Handle!.Close(false);

    protected override void OnBgMaskClick()
    {
        _curSelector?.SetUISelect(false);
        _curSelector = null;
    }

    private void ShowCard(int hero) => m_HeroCard.Asset = m_HeroInfoDataManager.GetHeroInfo(hero)?.HeroIconAsset ?? "";
}
