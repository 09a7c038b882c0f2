/*
 * Spends a given amount of one item on the experience of a card that the player picks. OnStart
 * lists the cards that have a next level and passes the screen to the list items as Extra, through
 * which a clicked item calls ShowConfirmPart. Choose then switches between the list and the
 * confirmation, and keeps the chosen key in _currentSelectedKey for OnOKClick, which pays and
 * closes the screen.
 */
using Engine.Input;
using Framework.Base;
using Game.Data;
using Game.Modes;

namespace Game.Screens;

/// <summary>The items that the player turns into the experience of a card.</summary>
public class CommonExpChangeData
{
    /// <summary>The item's id.</summary>
    public int Id;

    public int Count;
}

/// <summary>Passes all cards that have a next level.</summary>
public struct CardLevelMaxUnSelectedFilter : IDataFilter<PlayerCardInfo>
{
    /// <summary>
    /// Has to be set by whoever creates the filter, because Pass asks it about each card.
    /// </summary>
    public CardDataManager CardDataManager;

    /// <summary>
    /// A card at level 6 passes if level 7 has numbers.
    /// </summary>
    public readonly bool Pass(PlayerCardInfo data) => CardDataManager.GetCardNumber(data.Key, data.PlayerData.CardLevel + 1) != null;
}

/// <summary>Turns items into the experience of a card that the player chooses.</summary>
public class CommonExpChangePanelView : CommonExpChangePanelViewBase, IUpdate
{
    private const int NoCard = -1;
    private const int DebugGift = 100;

    private CommonExpChangeData _data = null!;
    private CardDataManager _cards = null!;
    private ItemDataManager _items = null!;
    /// <summary>
    /// NoCard while the list is shown, and again once the payment is done.
    /// </summary>
    private int _currentSelectedKey = NoCard;

    public override object MakeExample(RunnableNode context)
    {
        FormationExample.Make(context);
        return new CommonExpChangeData { Id = ItemIds.SharedExperience, Count = 60 };
    }

    public override void OnStart()
    {
        base.OnStart();
        _data = Parameter as CommonExpChangeData ?? throw new Exception("未获取到CommonExpChangeData参数");
        var cards = new List<PlayerCardInfo>(16);
        _cards.Select(new CardLevelMaxUnSelectedFilter { CardDataManager = _cards }, default(ByRarityDescendingCompare), cards);
        // Set before the data, because the items read Extra when they refresh and throw without
        // it.
        m_ExpChangeTargetList.Extra = this;
        m_ExpChangeTargetList.Datacontext = cards;
        m_CommonCount.Text = m_ToChangeCount.Text = $"x{_data.Count}";
        Choose(NoCard);
    }

    public void Update()
    {
        // Adds to the player's stock of the item; the amount to be turned in, _data.Count, stays
        // the same.
        if (DebugKeys.WasPressed(Key.C))
            _items.AddItem(_data.Id, DebugGift, true);
    }

    /// <summary>Asks the player to confirm that this card gets the experience.</summary>
    public void ShowConfirmPart(int cardId)
    {
        var card = _cards.GetCardInfo(cardId)!.CardBaseInfo;
        m_ConfirmIcon.Asset = card.SmallIconAssets;
        m_ConfirmQuality.Asset = CardFace.FindSmallFrame(Context, card.Quality);
        Choose(cardId);
    }

    protected override void OnInitialized()
    {
        base.OnInitialized();
        // OnStart already uses these managers, so they have to be fetched before it runs.
        _cards = Context.Require<CardDataManager>();
        _items = Context.Require<ItemDataManager>();
    }

    protected override void OnCloseClick() => Handle!.Close(false);

    protected override void OnCancelClick() => Choose(NoCard);

    protected override void OnOKClick()
    {
        if (_currentSelectedKey == NoCard)
            return;
        var change = _cards.TurnIntoExperience(_data.Id, _data.Count, _currentSelectedKey);
        Context.Require<CommonTipManger>().ShowTip(change);
        // After a failure the screen and the selection stay, so the player can try again or
        // cancel.
        if (!change.IsDone)
            return;
        // Another click in the same frame must not pay again.
        _currentSelectedKey = NoCard;
        Handle!.Close(false);
    }

    /// <summary>
    /// Sets the key and both parts together, so that exactly one part is visible and the
    /// confirmation is shown only with a card chosen.
    /// </summary>
    private void Choose(int cardId)
    {
        _currentSelectedKey = cardId;
        m_ChangeTargetPart.Active = cardId == NoCard;
        m_ConfirmPart.Active = cardId != NoCard;
    }
}

/// <summary>A card that can take the experience.</summary>
public class ExpChangeTargetItemBusiness : ExpChangeTargetItemBusinessBase<PlayerCardInfo>
{
    /// <summary>
    /// The widths of an empty and a full bar: half the needed experience gives 35 + 215 * 0.5 =
    /// 142.5.
    /// </summary>
    private static readonly float2 BarWidth = new(35, 250);

    private CommonExpChangePanelView _screen = null!;
    private CardFace _face = null!;

    protected override void OnInitialized()
    {
        base.OnInitialized();
        // Built once from the elements of this item; each refresh only passes it another card.
        _face = new(m_Image_Icon, m_Bg_Quality, m_Cost_Quality, m_Txt_Cost, m_Text_Cost2, m_Txt_Level, m_Name,
            new(m_Data, m_UpgradeData, m_ExpBar, m_ExpTip, BarWidth));
    }

    protected override void OnRefresh()
    {
        base.OnRefresh();
        _screen = GetExtra<CommonExpChangePanelView>() ?? throw new Exception("技能列表未设置Extra");
        _face.Show(Context!, data!);
    }

    protected override void OnBtn_ClickClick() => _screen.ShowConfirmPart(data!.Key);
}
