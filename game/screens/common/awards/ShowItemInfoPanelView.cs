/*
 * Fills a popup once, in OnStart, from the ItemInfo passed as its parameter: the key finds the row
 * that gives picture, frame and texts, and WonItem supplies the look. The three tap handlers only
 * close it.
 */
using System.Globalization;
using Framework.Base;
using Game.Data;

namespace Game.Screens;

/// <summary>Describes an item, and shows how many of it the player has.</summary>
public class ShowItemInfoPanelView : ShowItemInfoPanelViewBase
{
    public override object MakeExample(RunnableNode context) => new ItemInfo(10003, 4);

    public override void OnStart()
    {
        base.OnStart();
        // A parameter of another type and a key without a row fail alike.
        if (Parameter is not ItemInfo shown || Context.Require<ItemDataManager>().GetItemInfo(shown.Key) is not { } item)
            throw new Exception($"There is no item to show: {Parameter}");
        WonItem.ShowLook(item, m_ItemIcon, m_ItemPicture);
        m_ItemBg.Asset = WonItem.FindFrame(Context, item);
        // This is the number passed in with the item; the stock isn't read here.
        m_num.Text = shown.Num.ToString(CultureInfo.InvariantCulture);
        m_descibe.Text = item.Desc;
        m_name.Text = item.Name;
        // Without a row for its classification, the item gets an empty title.
        m_title.Text = Context.Require<ItemClassificationDBModelGen>().GetData(item.classification)?.Name ?? "";
    }

    protected override void OnXbtnClick() => Handle!.Close();

    protected override void OnButtonClick() => Handle!.Close();

    /// <summary>Called after a tap beside the box.</summary>
    protected override void OnBlackBgClick() => Handle!.Close();
}
