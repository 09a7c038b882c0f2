using System.Collections;
using System.Globalization;
using Engine.Canvas;
using Engine.Objects;
using Framework.App;
using Framework.Assets;
using Framework.Base;
using Framework.Ui;
using Game.Data;

namespace Game.Screens;

/// <summary>
/// The levels of a place on the world map. The player selects a level, sees its enemies and rewards, and starts it. Its price is only paid
/// after a victory.
/// </summary>
public partial class ChapterLevelMapPanelView : ChapterLevelMapPanelViewBase
{
    /// <summary>The seconds after which the list of enemies has settled. Enemies that scroll into view later are animated.</summary>
    private const float SettleTime = 0.3f;

    /// <summary>Up to two rows of enemies are shown whole, and more of them scroll.</summary>
    private const int EnemiesInRow = 8;

    private const float EnemyRowHeight = 69;

    private ChapterSectionEntityGen _section = null!;
    private Dictionary<int, List<LevelInfo>> _levelsByDifficulty = [];

    private LevelDataManger _levels = null!;
    private CardDataManager _cards = null!;
    private ItemDataManager? _items;
    private AwardDBModelGen _awards = null!;
    private CommonTipManger _tips = null!;
    private ChapterSectionAwardDataManager _boxes = null!;
    private MonsterBaseInfoDBModelGen _monsters = null!;
    private ChapterSectionLevelDBModelGen _rows = null!;

    /// <summary>The world map behind this screen; null if the screen was opened elsewhere.</summary>
    private MapMainUIView? _worldMap;

    /// <summary>The right edge of the levels while the chosen one is described beside them.</summary>
    private float _edgeOfLevels;

    private Coroutine? _settling;

    private int _stars, _allStars;

    /// <summary>Whether another scene is already loading. Further taps don't count.</summary>
    private bool _isLeaving;

    /// <summary>The selected level; 0 if there is none.</summary>
    public int CurLevelId { get; private set; }

    public LevelDifficulty CurDifficulty { get; private set; }

    /// <summary>Whether enemies that scroll into view are animated.</summary>
    public bool EnemiesListAnimShow { get; private set; }

    public ScrollView? EnemiesScrollView => m_EnemiesList.ScrollView;

    private List<LevelInfo> ShownLevels => _levelsByDifficulty.GetValueOrDefault((int)CurDifficulty) ?? [];

    public override object? MakeExample(RunnableNode context)
    {
        CardExample.Make(context);
        return context.Require<ChapterSectionDBModelGen>().GetData(101);
    }

    public override void OnStart()
    {
        base.OnStart();
        _section = Parameter as ChapterSectionEntityGen ?? throw new Exception("No Parameter to ChapterLevelMapPanelView");
        _levels = Context.Require<LevelDataManger>();
        _cards = Context.Require<CardDataManager>();
        _items = Context.Require<ItemDataManager>();
        _awards = Context.Require<AwardDBModelGen>();
        _tips = Context.Require<CommonTipManger>();
        _boxes = Context.Require<ChapterSectionAwardDataManager>();
        _monsters = Context.Require<MonsterBaseInfoDBModelGen>();
        _rows = Context.Require<ChapterSectionLevelDBModelGen>();
        _worldMap = FindWorldMap();
        _isLeaving = false;
        CurLevelId = 0;

        m_ChapterSectionList.Extra = m_EnemiesList.Extra = m_AwardList.Extra = this;
        m_StarAwardsList.Extra = m_LevelDifficultyTabList.Extra = m_SelectionCardFormationList.Extra = this;
        Describe(false);
        m_StarAwardsCloseMask.Active = false;
        m_WorldBtn.Active = _worldMap != null;
        m_EditorGroupBtn.Active = FormationQuestion.CanEdit;
        m_SectionName.Text = _section.Name;
        m_MiniMapHeightPic.Asset = _section.MiniMapHeightPicAssset.AssetGuid();
        m_MiniLevelPath.Asset = _section.PathMiniIconAsset.AssetGuid();
        foreach (var item in (ReadOnlySpan<int>)[ItemIds.Coin, ItemIds.Energy, ItemIds.Diamond])
            ResourcesUpdate(item);
        _items.AddChangedListen(ResourcesUpdate);

        _levelsByDifficulty = _levels.SelectChapterSectionLevel(_section.Id, null);
        var level = FindFirstChoice();
        CountStars();
        m_LevelDifficultyTabList.Datacontext = _levelsByDifficulty.Keys.Select(difficulty => (LevelDifficulty)difficulty).ToList();
        if (level != null)
            SelectLevel(level.Key);
        else
        {
            Log.Error("Can't find Unlock Level Or Pass Level");
            m_ChapterSectionList.Datacontext = ShownLevels;
        }
        RefreshStarBox();
        ShowFormation();
    }

    public override void OnEnd()
    {
        _items?.RemoveChangedListen(ResourcesUpdate);
        RoutineManager.Stop(ref _settling);
        base.OnEnd();
    }

    protected override void OnInitialized()
    {
        base.OnInitialized();
        _edgeOfLevels = m_Levels.Transform!.OffsetMax.X;
    }

    /// <summary>Selects a level, and shows its enemies, its rewards and its price.</summary>
    public void SelectLevel(int levelId)
    {
        if (_rows.GetData(levelId) is not { } row || _levels.GetLevelInfo(levelId) is not { } level)
            return;
        CurLevelId = levelId;
        var wasDescribed = m_SectionPanelBg.Active;
        Describe(true);
        m_SectionLevelName.Text = row.Name;

        RoutineManager.Stop(ref _settling);
        _settling = RoutineManager.Instance.Start(SetShow());
        var enemies = FindEnemies(row);
        m_EnemiesList.Datacontext = enemies;
        var sight = m_SectionEnemyItemScrollView.Transform!.GetComponent<LayoutElement>()!;
        sight.Min = sight.Preferred = new(-1, enemies.Count > EnemiesInRow ? 2 * EnemyRowHeight : EnemyRowHeight);
        m_AwardList.Datacontext = _awards.GetData(row.AwardId)?.GetAllAwardNumList()
            .FindAll(award => !level.IsPass || award.Type != RewardType.First) ?? [];

        var cost = row.GetNeedResource();
        m_ResourceIcon.Asset = _items!.GetItemInfo(cost.Key)?.Icon.AssetGuid() ?? "";
        m_ResourceNum.Text = $"<color={(_items.GetItemNum(cost.Key) < cost.Num ? "#ff6a66" : "white")}>{cost.Num}</color>";
        m_ChapterSectionList.Datacontext = ShownLevels;
        // Otherwise the description could cover the level itself.
        if (!wasDescribed)
            ScrollToLevel();

        m_LevelUnlockContainer.Active = level.IsUnlock;
        m_LevelLockContainer.Active = !level.IsUnlock;
        GrayEffect.Set(GetProperty<IUiRect>("BattleBtn")!, !level.IsUnlock);
        if (!level.IsUnlock)
            m_UnlockTipsText.Text = _rows.GetFrontLevel(levelId) is { } front
                ? string.Format(m_UnlockTipsText.Format, ChapterSectionLevelEntityGen.GetDifficulty(front.LevelDifficulty) + front.Name)
                : _tips.Get(TipIds.LevelLocked);
    }

    /// <summary>Shows the levels of another difficulty, if at least one of them is unlocked.</summary>
    public void SetCurDifficulty(LevelDifficulty difficulty)
    {
        if (FindNewest(difficulty) is not { } level)
        {
            if (difficulty > LevelDifficulty.Easy)
                _tips.ShowTip(TipIds.DifficultyLocked, [ChapterSectionLevelEntityGen.GetDifficulty((int)difficulty - 1)]);
            else
                _tips.ShowTip(TipIds.LevelLocked);
            return;
        }
        CurDifficulty = difficulty;
        CountStars();
        SelectLevel(level.Key);
        m_LevelDifficultyTabList.SetDirty();
        RefreshStarBox();
    }

    protected override void OnBackBtnClick() => OnHomeBtnClick();

    protected override void OnHomeBtnClick()
    {
        if (_isLeaving)
            return;
        _isLeaving = true;
        _levels.OpenCity();
    }

    protected override void OnWorldBtnClick()
    {
        if (_isLeaving || _worldMap == null)
            return;
        _worldMap.ChapterLevelBack = true;
        _levels.NowChapterLevelID = CurLevelId;
        if (FindBoxElsewhere() is { } box)
            _tips.ShowTip(TipIds.BoxEarned, [box.Place.Name, ChapterSectionLevelEntityGen.GetDifficulty((int)box.Difficulty)]);
        Handle!.Close();
    }

    protected override void OnCloseClick()
    {
        CurLevelId = 0;
        Describe(false);
        m_ChapterSectionList.SetDirty();
    }

    protected override void OnOilBtnClick() => CommonIntroducePanelView.ShowItem(Context, m_OilBtn, ItemIds.Energy);

    protected override void OnCoinBtnClick() => CommonIntroducePanelView.ShowItem(Context, m_CoinBtn, ItemIds.Coin);

    protected override void OnDiamondBtnClick() => CommonIntroducePanelView.ShowItem(Context, m_DiamondBtn, ItemIds.Diamond);

    /// <summary>
    /// Shows or hides what waits in the chosen level. Without that, the levels have the whole width, unless all of them are seen anyway.
    /// </summary>
    private void Describe(bool isShown)
    {
        m_SectionPanelBg.Active = m_CardSelectedPanel.Active = isShown;
        var levels = m_Levels.Transform!;
        var room = ((RectTransform)levels.Parent!).Rect.Width + _edgeOfLevels;
        var isBeside = isShown || m_ChapterSectionList.ScrollView!.Content!.Rect.Width <= room;
        levels.OffsetMax = new(isBeside ? _edgeOfLevels : 0, levels.OffsetMax.Y);
    }

    /// <summary>The level from which the player comes back, or else the newest easy one.</summary>
    private LevelInfo? FindFirstChoice()
    {
        var comesBack = _levels.CombatExit || _worldMap is { ChapterLevelBack: true };
        _levels.CombatExit = false;
        if (_worldMap != null)
            _worldMap.ChapterLevelBack = false;
        CurDifficulty = LevelDifficulty.Easy;
        // The player may come back from a level of another place.
        if (!comesBack || _rows.GetData(_levels.NowChapterLevelID) is not { } left || left.ChapterId != _section.Id)
            return FindNewest(LevelDifficulty.Easy);
        CurDifficulty = (LevelDifficulty)left.LevelDifficulty;
        return _levels.GetLevelInfo(left.Id);
    }

    private LevelInfo? FindNewest(LevelDifficulty difficulty) =>
        _levelsByDifficulty.GetValueOrDefault((int)difficulty)?.FindLast(level => level.IsUnlock || level.IsPass);

    private List<int> FindEnemies(ChapterSectionLevelEntityGen row)
    {
        var pages = row.GetMonsterBaseInfoIDList()
            .ConvertAll(monster => _monsters.GetData(monster)?.WikiId ?? 0).FindAll(page => page > 0);
        // Enemies that occur several times are listed only at their last position.
        return [.. pages.Where((page, index) => pages.LastIndexOf(page) == index)];
    }

    private IEnumerator SetShow()
    {
        EnemiesListAnimShow = false;
        yield return new WaitForSeconds(SettleTime);
        EnemiesListAnimShow = true;
    }

    /// <summary>Scrolls to the selected level, since narrow windows show only a part of the levels.</summary>
    private void ScrollToLevel()
    {
        if (m_ChapterSectionList.ScrollView is not { Content: { } content } view || _rows.GetData(CurLevelId) is not { } row)
            return;
        var seen = view.RectTransform.Rect.Width;
        var all = content.Rect.Width;
        var place = ChapterSectionItemBusiness.FirstPlace + row.UIPos.X;
        view.NormalizedPosition = new(all > seen ? Math.Clamp((place - seen / 2) / (all - seen), 0, 1) : 0, 1);
    }

    private void ShowFormation()
    {
        m_SelectionCardFormationList.Datacontext = _cards.GetSelectedFormation();
        m_AverageCost.Text = _cards.GetSelectedFormationAverageCost().ToString("0.0", CultureInfo.InvariantCulture);
    }

    private void ResourcesUpdate(int item)
    {
        switch (item)
        {
            case ItemIds.Coin:
                m_CoinNum.Text = StockText.OfMoney(_items!.GetItemNum(item));
                break;
            case ItemIds.Energy:
                m_OilNum.Text = StockText.Of(_items!, item);
                break;
            case ItemIds.Diamond:
                m_DiamondNum.Text = StockText.OfMoney(_items!.GetItemNum(item));
                break;
        }
    }

    /// <summary>Finds the screen of the world map, which is a page of the scene's window, or lies inside one.</summary>
    private static MapMainUIView? FindWorldMap()
    {
        var nodes = new List<UiNode>();
        SceneManager.Instance?.FocusScene?.UI?.GetComponents(nodes);
        for (var i = 0; i < nodes.Count; i++)
        {
            if (nodes[i].Name == UIDefines.MapMainUI.Name)
                return nodes[i].VM as MapMainUIView;
            var inner = new List<UiNode>();
            nodes[i].GetComponents(inner);
            nodes.AddRange(inner);
        }
        return null;
    }
}
