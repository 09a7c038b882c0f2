/*
 * Shows a formation's tab and lets the panel coordinate the choice. The tab whose index is the
 * saved formation selects itself on refresh; later, clicks select. Either way SelectUiItem unmarks
 * the previous tab through IUIItemSelector, stores the index, refills the card lists and marks the
 * new tab.
 */
using Engine.Canvas;
using Engine.Motion;
using Orvek.UIControls;

namespace Game.Screens;

/// <summary>An item of a list in which one item is selected.</summary>
public interface IUIItemSelector
{
    void SetUISelect(bool select);
}

/// <summary>The tab of a formation.</summary>
public class NewFormationSelectedItemBusiness : NewFormationSelectedItemBusinessBase<string>, IUIItemSelector
{
    private const string Chosen = "#3e3e3e", Others = "#8f8f8f";

    private NewCardFormationPanelView _cardFormationPanelView = null!;
    private PressAnimation _press = null!;
    /// <summary>
    /// Cleared only when this tab selects itself in OnRefresh, not by a click.
    /// </summary>
    private bool isFirstRefresh;

    public void SetUISelect(bool select)
    {
        m_Select.Active = select;
        m_UnSelect.Active = !select;
        m_Txt_FormationName.Text = $"<color={(select ? Chosen : Others)}>{data}</color>";
    }

    protected override void OnInitialized()
    {
        base.OnInitialized();
        _press = new(m_Panel.Transform!.GetComponent<Animator>()!);
    }

    protected override void OnStart()
    {
        base.OnStart();
        _cardFormationPanelView = GetExtra<NewCardFormationPanelView>() ?? throw new Exception("备选列表未设置Extra");
        isFirstRefresh = true;
    }

    protected override void OnRefresh()
    {
        base.OnRefresh();
        // Must precede SelectUiItem, which marks this tab as chosen.
        SetUISelect(false);
        if (!isFirstRefresh || Index != _cardFormationPanelView.CardDataManager.DefaultFormationId)
            return;
        isFirstRefresh = false;
        _cardFormationPanelView.SelectUiItem(Index, this, true);
    }

    protected override void OnUI_ClickPointer(UiPointerEventType type, PointerEventData? data)
    {
        _press.Follow(type);
        // SelectUiItem stores the index in DefaultFormationId, so clicking the current tab only
        // plays the press animation.
        if (type != UiPointerEventType.Click || Index == _cardFormationPanelView.CardDataManager.DefaultFormationId)
            return;
        // False makes the panel exchange the city's heroes too.
        _cardFormationPanelView.SelectUiItem(Index, this, false);
        _cardFormationPanelView.CallCloseMenuAction();
    }
}
