/*
 * Fills a hero's screen from the TowerHeroInfo passed as its parameter and runs its tabs, its
 * skill list and its model. The skill items and the screen call each other: an item asks the
 * screen to select it, the screen switches the previous item off and the new one on, and the item
 * that is switched on hands its skill back to be described. The model is drawn by the shared
 * ShowModelUIComponent, which OnStart connects to the image and OnEnd empties again.
 */
using Engine.Canvas;
using Engine.Objects;
using Framework.Base;
using Framework.Ui;
using Game.Data;
using Orvek.UIControls;

namespace Game.Screens;

/// <summary>The tabs of a hero's screen.</summary>
public enum HeroDescTab { HeroInfo, HeroSkill, HeroBackGround }

/// <summary>Describes a hero, next to a model that the player can turn.</summary>
public class HeroDescriptionView : HeroDescriptionViewBase, IGetRawImage
{
    /// <summary>The size of the selected tab's button, compared with the others.</summary>
    private const float ChosenScale = 1.2f;

    /// <summary>The size of the model on the platform, compared with that in the world.</summary>
    private const float ModelScale = 1.35f;

    /// <summary>
    /// Tints the model's image while IsHave is false. OnStart sets the colour in both cases, so no
    /// tint is left from an earlier hero.
    /// </summary>
    private static readonly float4 MissingColour = new(0.5f, 0.5f, 0.5f, 1);

    private TowerHeroInfo _hero = null!;
    private HeroInfoDataManager _heroes = null!;
    private HeroInfoDBModelGen _rows = null!;
    private ShowModelUIComponent _platform = null!;
    /// <summary>
    /// The item that is switched on, kept so that the next selection can switch it off.
    /// </summary>
    private IUIItemSelector? _selectedSkill;
    private float2 _dragStart;

    /// <summary>
    /// The id of the described skill, or 0 if the hero has none. Items compare their own id with it
    /// on each refresh, which restores the mark when the list refreshes.
    /// </summary>
    public int CurSkillId { get; private set; }

    public TextureImage RawImage => m_HeroModel.Transform!.GetComponent<TextureImage>()!;

    public override object MakeExample(RunnableNode context)
    {
        HeroExample.Make(context);
        return context.Require<HeroInfoDataManager>()[HeroExample.Lancer]!;
    }

    public override void OnStart()
    {
        base.OnStart();
        _hero = Parameter as TowerHeroInfo ?? throw new Exception("没有英雄数据");
        var hero = _heroes.GetHeroInfo(_hero.Key)!;
        m_HeroName.Text = _hero.IsHave ? hero.Name : $"{hero.Name}(未拥有)";
        m_HeroHp.Text = Digits.Of(hero.Hp);
        m_HeroAttack.Text = Digits.Of(hero.Attack);
        m_HeroDefence.Text = Digits.Of(hero.Defence);
        m_HeroAttackRange.Text = hero.AttackType;
        m_HeroAttackSpeed.Text = hero.AttackSpeed;
        m_HeroRespawnTime.Text = Digits.Of(hero.RespawnTime);
        m_HeroBackground.Text = hero.HeroDesc;
        var skills = _rows.GetHeroSkillInfo(hero.Id);
        var firstSkill = skills.FirstOrDefault();
        CurSkillId = firstSkill?.Id ?? 0;
        m_SkillDesc.Text = firstSkill?.Des ?? "";
        _selectedSkill = null;
        // Items read Extra and CurSkillId when they refresh, so both are set before the list gets
        // its data.
        m_HeroSkillList.Extra = this;
        m_HeroSkillList.Datacontext = skills;
        TabButtonClick(HeroDescTab.HeroInfo);
        _platform.SetModelDisplayPlatform(this);
        _platform.ShowModel(hero.ModelAsset, HeroControl);
        RawImage.Colour = _hero.IsHave ? float4.One : MissingColour;
    }

    public override void OnEnd()
    {
        // Hiding also clears the set of chosen models, so one that is still loading stays hidden
        // when it arrives.
        _platform.HideAllModel();
        _platform.ReleaseRenderTexture();
        base.OnEnd();
    }

    public void TabButtonClick(HeroDescTab heroDescTab)
    {
        if (!Enum.IsDefined(heroDescTab))
            throw new ArgumentOutOfRangeException(nameof(heroDescTab));
        Show(HeroDescTab.HeroInfo, m_HeroInfoBtn, m_HeroInfoContainer);
        Show(HeroDescTab.HeroSkill, m_HeroSkillBtn, m_HeroSkillContainer);
        Show(HeroDescTab.HeroBackGround, m_HeroBackgroundBtn, m_HeroBackgroundContainer);

        // For HeroSkill the three buttons get the scales 1, 1.2 and 1, and only the second page is
        // active.
        void Show(HeroDescTab tab, IUiRect button, IUiRect page)
        {
            button.Transform!.LocalScale = new(tab == heroDescTab ? ChosenScale : 1);
            page.Active = tab == heroDescTab;
        }
    }

    public void SelectSkillItem(IUIItemSelector? skill)
    {
        if (skill == null)
            return;
        // The old item goes off before the new one goes on, so a second click on the same item
        // leaves it selected.
        _selectedSkill?.SetUISelect(false);
        _selectedSkill = skill;
        skill.SetUISelect(true);
    }

    public void SetSkillDesc(HeroSkillEntityGen skill)
    {
        m_SkillDesc.Text = skill.Des;
        CurSkillId = skill.Id;
    }

    protected override void OnInitialized()
    {
        base.OnInitialized();
        _heroes = Context.Require<HeroInfoDataManager>();
        _rows = Context.Require<HeroInfoDBModelGen>();
        _platform = Context.Require<ShowModelUIComponent>();
    }

    protected override void OnHeroInfoBtnClick() => TabButtonClick(HeroDescTab.HeroInfo);

    protected override void OnHeroSkillBtnClick() => TabButtonClick(HeroDescTab.HeroSkill);

    protected override void OnHeroBackgroundBtnClick() => TabButtonClick(HeroDescTab.HeroBackGround);

    protected override void OnCloseClick() => Handle!.Close(false);

    protected override void OnCloseMaskClick() => Handle!.Close(false);

    protected override void OnHeroModelMaskPointer(UiPointerEventType type, PointerEventData? data)
    {
        // Turns by the movement since the last event, so the position is stored only afterwards.
        // From x = 300 to 330 the platform gets -30, which at its default speed of 2 is a turn of
        // -30 * 2 / 60 = -1 degree.
        if (type == UiPointerEventType.Dragging)
            _platform.RotationHero(_dragStart.X - data!.Position.X);
        if (type is UiPointerEventType.BeginDrag or UiPointerEventType.Dragging)
            _dragStart = data!.Position;
    }

    /// <summary>
    /// Sets the scale outright instead of multiplying it, because a kept model comes through here
    /// each time it is shown.
    /// </summary>
    private static void HeroControl(GameObject model) => model.Transform.LocalScale = new(ModelScale);
}

/// <summary>A skill of the hero. The screen describes the selected one.</summary>
public class HeroSkillItemBusiness : HeroSkillItemBusinessBase<HeroSkillEntityGen>, IUIItemSelector
{
    private HeroDescriptionView _screen = null!;

    public void SetUISelect(bool select)
    {
        m_SkillSelect.Active = select;
        // Switching off leaves the description alone; the next selected item replaces it.
        if (select)
            _screen.SetSkillDesc(data!);
    }

    protected override void OnRefresh()
    {
        base.OnRefresh();
        _screen = GetExtra<HeroDescriptionView>()!;
        m_SkillIcon.Asset = data!.IconAssets;
        // The mark is cleared first, since the item may have carried it for earlier data.
        m_SkillSelect.Active = false;
        if (data.Id == _screen.CurSkillId)
            _screen.SelectSkillItem(this);
    }

    protected override void OnMaskClick() => _screen.SelectSkillItem(this);
}
