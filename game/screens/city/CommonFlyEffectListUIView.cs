using Framework.Assets;
using Framework.Base;
using Framework.Ui;
using Game.Data;

namespace Game.Screens;

/// <summary>Goods that the player gets, and their way over the screen.</summary>
public class CommonFlyEffectListUIData
{
    /// <summary>In the space of the whole screen.</summary>
    public float3 StartPosition;

    /// <summary>Where their counter is, in the space of all screens.</summary>
    public float3 EndPosition;

    public int ItemKey;
    public int Count;
}

/// <summary>Lets goods fly from where they were to their counter. Several can be under way.</summary>
public class CommonFlyEffectListUIView : CommonFlyEffectListUIViewBase
{
    private const int MostIcons = 5;

    public override object MakeExample(RunnableNode context) =>
        new CommonFlyEffectListUIData { EndPosition = UiRoot.Instance!.RootCanvas.RectTransform.Position, ItemKey = ItemIds.Steel, Count = 12 };

    public override void OnStart()
    {
        base.OnStart();
        if (Parameter is not CommonFlyEffectListUIData goods)
            throw new Exception("参数错误");
        var icon = Context.FindComponent<ItemDataManager>(true)!.GetItemInfo(goods.ItemKey)?.Icon.AssetGuid() ?? "";
        var items = new List<CityEffectItemData>(MostIcons);
        for (var i = 0; i < Math.Min(goods.Count, MostIcons); i++)
            items.Add(new(goods.StartPosition, goods.EndPosition, icon, this));
        m_EffectList.Datacontext = items;
        m_Count.Text = $"+{goods.Count}";
        m_CountPos.Transform!.LocalPosition = goods.StartPosition;
    }

    public void Close() => Handle?.Close();
}
