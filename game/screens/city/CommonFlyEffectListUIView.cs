using Framework.Assets;
using Framework.Base;
using Framework.Ui;
using Game.Data;

namespace Game.Screens;

/// <summary>Goods that the player receives, and the start and end of their flight over the screen.</summary>
public class CommonFlyEffectListUIData
{
    /// <summary>The start, in the local space of the city's screen.</summary>
    public float3 StartPosition;

    /// <summary>The position of the counter that shows the goods, in world space.</summary>
    public float3 EndPosition;

    public int ItemKey;
    public int Count;
}

/// <summary>Shows goods that fly from a building to the counter that shows them. Several instances can be open at once.</summary>
public class CommonFlyEffectListUIView : CommonFlyEffectListUIViewBase
{
    private const int MostIcons = 5;

    public override object MakeExample(RunnableNode context) => new CommonFlyEffectListUIData
    {
        EndPosition = UiRoot.Instance!.RootCanvas.RectTransform.Position,
        ItemKey = ItemIds.Steel,
        Count = 12,
    };

    public override void OnStart()
    {
        base.OnStart();
        if (Parameter is not CommonFlyEffectListUIData goods)
            throw new Exception("参数错误");
        var icon = Context.Require<ItemDataManager>().GetItemInfo(goods.ItemKey)?.Icon.AssetGuid() ?? "";
        var items = new List<CityEffectItemData>(MostIcons);
        for (var i = 0; i < Math.Min(goods.Count, MostIcons); i++)
            items.Add(new(goods.StartPosition, goods.EndPosition, icon, this));
        m_EffectList.Datacontext = items;
        m_Count.Text = $"+{goods.Count}";
        m_CountPos.Transform!.LocalPosition = goods.StartPosition;
    }

    public void Close() => Handle?.Close();
}
