/*
 * Offers the present name for editing and shows the diamonds owned beside the price. A tap on the
 * button hands the trimmed name to PlayerCityDataManager.Rename, whose outcome decides what
 * follows: a refusal leaves the panel open for another try, a success shows a notice and closes
 * it.
 */
using Framework.Base;
using Game.Data;

namespace Game.Screens;

/// <summary>Lets the player change his name, which costs diamonds.</summary>
public class PlayerNameChangePanelView : PlayerNameChangePanelViewBase
{
    private PlayerCityDataManager cityDataManager = null!;
    private ItemDataManager itemDataManager = null!;
    private CommonTipManger commonTipManger = null!;

    public override object? MakeExample(RunnableNode context)
    {
        CardExample.Make(context);
        return null;
    }

    public override void OnStart()
    {
        base.OnStart();
        cityDataManager = Context.Require<PlayerCityDataManager>();
        itemDataManager = Context.Require<ItemDataManager>();
        commonTipManger = Context.Require<CommonTipManger>();
        m_nameTxt.Text = cityDataManager.PlayerName;
        var cost = cityDataManager.RenamePrice;
        var diamonds = itemDataManager.GetItemNum(ItemIds.Diamond);
        // Whoever has some, but too few, is told when he pays.
        m_priceTxt.Text = diamonds < 1 ? $"<color=#FF6A66>{diamonds}</color>/{cost}" : $"{diamonds}/{cost}";
    }

    protected override void OnXbtnClick() => Handle!.Close(false);

    protected override void OnButtonClick()
    {
        // Spaces at the ends would be invisible.
        var name = m_nameTxt.Text.Trim();
        // The trimmed name is compared, so adding only spaces counts as no change and ends before
        // Rename is called.
        if (name == cityDataManager.PlayerName)
        {
            Handle!.Close(false);
            return;
        }
        var renaming = cityDataManager.Rename(name);
        // This shows something only if the outcome carries a notice. It comes before the notice of
        // success, because a later notice replaces an earlier one.
        commonTipManger.ShowTip(renaming);
        if (!renaming.IsDone)
            return;
        commonTipManger.ShowTip(TipIds.Renamed);
        Handle!.Close(false);
    }
}
