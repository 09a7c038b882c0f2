/*
 * Shows what awaits the player in a selected level: its enemies, its possible rewards and the
 * items of the next box. The three item classes look up the ChapterLevelMapPanelView through
 * LevelPreview.FindScreen when they start, so a list without that extra fails at once. Rewards and
 * box items share LevelPreview.ShowItem for frame, icon and count, and open the item's
 * introduction on a tap. Enemies also forward drags to the screen's scroll view.
 */
using Engine.Canvas;
using Engine.Motion;
using Framework.Assets;
using Framework.Ui;
using Game.Data;
using Orvek.UIControls;

namespace Game.Screens;

/// <summary>An enemy of the selected level. A tap opens the page about it, and a drag scrolls the list.</summary>
public class SectionEnemyItemBusiness : SectionEnemyItemBusinessBase<int>
{
    private static readonly int ShowTrigger = Animator.Id("Show");

    private ChapterLevelMapPanelView _screen = null!;
    private MonsterWikiEntityGen? _monster;
    private ClickFilter _clicks;

    protected override void OnStart()
    {
        base.OnStart();
        _screen = LevelPreview.FindScreen(this);
    }

    protected override void OnRefresh()
    {
        base.OnRefresh();
        // An enemy without a row keeps its place in the list, but has a blank icon, no boss corner
        // and no page to open.
        _monster = Context!.Require<MonsterWikiDBModelGen>().GetData(data);
        m_Icon.Asset = _monster?.IconAsset.AssetGuid() ?? "";
        m_BossCorner.Active = _monster is { IsBoss: true };
        // The screen decides whether the entrance animation plays, so a refresh while its flag is
        // off changes only the contents.
        if (_screen.EnemiesListAnimShow)
            m_Frame.Transform!.GetComponent<Animator>()?.SetTrigger(ShowTrigger);
    }

    protected override void OnMaskPointer(UiPointerEventType type, PointerEventData? pointer)
    {
        // IsClick stands first so that the filter receives every pointer event, even for an enemy
        // without a row. In the other order the short circuit would keep events from it.
        if (_clicks.IsClick(type) && _monster != null)
            UIHelper.Show(Context!, UIDefines.NewEnemyInfoPanel, _monster);
        // The item's mask receives the pointer events, so the drag has to be handed on for the
        // list to scroll.
        switch (type)
        {
            case UiPointerEventType.BeginDrag:
                _screen.EnemiesScrollView?.OnBeginDrag(pointer!);
                break;
            case UiPointerEventType.Dragging:
                _screen.EnemiesScrollView?.OnDrag(pointer!);
                break;
            case UiPointerEventType.EndDrag:
                _screen.EnemiesScrollView?.OnEndDrag(pointer!);
                break;
        }
    }
}

/// <summary>A possible reward of the selected level.</summary>
public class SectionRewardItemBusiness : SectionRewardItemBusinessBase<SectionRewardInfo>
{
    protected override void OnStart()
    {
        base.OnStart();
        // The result isn't needed; the call only checks that the extra is there.
        LevelPreview.FindScreen(this);
    }

    protected override void OnRefresh()
    {
        // The raw entry is checked before the base class refreshes, so a wrong list stops here.
        if (List.Datacontext?[Index] is not SectionRewardInfo)
            throw new Exception("Error Param");
        base.OnRefresh();
        LevelPreview.ShowItem(Context!, new(data!.ItemId, data.Num), m_Frame, m_Icon, m_Num);
        m_TipText.Text = data.Type switch
        {
            RewardType.None or RewardType.EveryTimes => "",
            RewardType.First => "首次",
            RewardType.Random => "概率",
            _ => throw new ArgumentOutOfRangeException(nameof(data), data.Type, null),
        };
        // The background follows the text: None and EveryTimes give an empty label, which hides
        // it, while First and Random show it.
        m_TipBg.Active = m_TipText.Text.Length > 0;
    }

    protected override void OnMaskClick() => CommonIntroducePanelView.ShowItem(Context!, m_Mask, data!.ItemId);
}

/// <summary>An item in the next box of the place.</summary>
public class StarAwardItemBusiness : StarAwardItemBusinessBase<ItemInfo>
{
    protected override void OnStart()
    {
        base.OnStart();
        LevelPreview.FindScreen(this);
    }

    protected override void OnRefresh()
    {
        base.OnRefresh();
        // An entry equal to the default value counts as missing.
        if (data == default)
            throw new Exception("Error Param");
        LevelPreview.ShowItem(Context!, data, m_Frame, m_Icon, m_Num);
    }

    protected override void OnMaskClick() => CommonIntroducePanelView.ShowItem(Context!, m_Mask, data.Key);
}

/// <summary>The common functions of the items that show a level's enemies and rewards.</summary>
internal static class LevelPreview
{
    public static ChapterLevelMapPanelView FindScreen(AbstractItemBusiness item) =>
        item.GetExtra<ChapterLevelMapPanelView>() ?? throw new Exception("SectionRewardItemList Don't Have Extra Parameter");

    /// <summary>Shows an item. A count of 0 is hidden.</summary>
    public static void ShowItem(Framework.Base.RunnableNode context, ItemInfo shown, IUiImage frame, IUiImage icon, IUiText count)
    {
        // An unknown key throws before any of the images has been changed.
        var item = context.Require<ItemDataManager>().GetItemInfo(shown.Key)
            ?? throw new KeyNotFoundException($"There is no item {shown.Key}.");
        frame.Asset = WonItem.FindFrame(context, item);
        icon.Asset = item.Icon.AssetGuid();
        count.Active = shown.Num > 0;
        count.Text = $"{shown.Num}";
    }
}
