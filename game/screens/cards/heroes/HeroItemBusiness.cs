/*
 * Draws one hero of the list and passes clicks on to the screen. Selection goes through the
 * screen, which calls SetUISelect back on the old and the new item, so the menu isn't opened here
 * directly.
 */
using Framework.Ui;
using Game.Data;

namespace Game.Screens;

/// <summary>A hero in the list, with a menu while he is selected.</summary>
public class HeroItemBusiness : HeroItemBusinessBase<TowerHeroInfo>, IUIItemSelector
{
    private HeroInfoDataManager _heroes = null!;
    private HeroFomationView _screen = null!;
    private HeroInfoEntityGen _hero = null!;

    private bool IsChosen => _heroes.CurHero == data!.Key;

    /// <summary>
    /// Shows or hides the menu. Of the remove and choose buttons one is active for an owned hero
    /// and neither for a missing one.
    /// </summary>
    public void SetUISelect(bool select)
    {
        if (select)
            m_HeroNew.Active = false;
        m_HeroSelect.Active = m_HeroControlContainer.Active = select;
        m_HeroRemove.Active = data!.IsHave && IsChosen;
        m_HeroChoose.Active = data.IsHave && !IsChosen;
    }

    protected override void OnInitialized()
    {
        base.OnInitialized();
        _heroes = Context!.Require<HeroInfoDataManager>();
    }

    protected override void OnRefresh()
    {
        base.OnRefresh();
        if (data == null)
            throw new Exception("英雄数据为空");
        _hero = _heroes.GetHeroInfo(data.Key)!;
        _screen = GetExtra<HeroFomationView>()!;
        m_HeroIcon.Asset = _hero.HeroIconAsset;
        m_HeroName.Text = _hero.Name;
        m_HeroNew.Active = data.IsNew;
        m_HeroDisableMask.Active = !data.IsHave;
        m_HeroChoosed.Active = IsChosen;
        // Without a chosen hero the first item opens its menu. The new mark is set above, because
        // selection hides it.
        if (IsChosen || _heroes.CurHero < 0 && Index == 0)
            _screen.SelectHeroItem(this, _hero);
        else
            SetUISelect(false);
    }

    protected override void OnHeroSelectMaskClick() => _screen.SelectHeroItem(this, _hero);

    protected override void OnHeroInfoClick() => UIHelper.Show(Context!, UIDefines.HeroDescription, data);

    protected override void OnHeroRemoveClick()
    {
        _screen.RemoveHero();
        m_HeroChoosed.Active = false;
        // Runs after the removal so that IsChosen is read again and the buttons follow it.
        SetUISelect(true);
    }

    protected override void OnHeroChooseClick() => _screen.ChooseHero(data!);
}
