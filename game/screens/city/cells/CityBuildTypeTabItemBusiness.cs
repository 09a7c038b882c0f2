/*
 * Draws one category tab of the building catalogue and passes a click on it to the
 * CityBuildPanelView that it gets as its extra. OnRefresh fills the icon, red dot and highlight
 * from the tab's category. Later changes of the selection arrive on the Name channel, which the
 * tab listens to between OnStart and OnEnd, and redraw just the highlight and title.
 */
using Engine.Canvas;
using Framework.Assets;
using Game.Data;
using Orvek.UIControls;

namespace Game.Screens;

/// <summary>A tab of the catalogue of buildings.</summary>
public class CityBuildTypeTabItemBusiness : CityBuildTypeTabItemBusinessBase<CityBuildType>
{
    /// <summary>The event channel for a change of the listed kind.</summary>
    public static readonly string Name = nameof(CityBuildTypeTabItemBusiness);

    private CityBuildPanelView Catalogue => GetExtra<CityBuildPanelView>() ?? throw new Exception("未设置额外变量");

    private string Title => data switch
    {
        CityBuildType.Resource => "资源",
        CityBuildType.Function => "功能",
        _ => throw new ArgumentOutOfRangeException(null, data, null),
    };

    protected override void OnStart()
    {
        base.OnStart();
        UIEventSystemExtend.AddListener(Name, ShowSelection);
    }

    protected override void OnEnd()
    {
        UIEventSystemExtend.RemoveListener(Name, ShowSelection);
        base.OnEnd();
    }

    protected override void OnRefresh()
    {
        base.OnRefresh();
        m_ClickIcon.Asset = Context!.Require<CommonResManger>().Get("CityBuildPanel", data.ToString());
        var buildings = new List<CityBuildingInfo>();
        Context.Require<CityBuildingDataManager>().Select(data, buildings);
        // One building with Unlock set and BuildCurNumOver clear is enough for the dot; an empty
        // selection leaves it off.
        m_RedDot.Active = buildings.Exists(building => building.Unlock && !building.BuildCurNumOver);
        ShowSelection();
    }

    protected override void OnMaskPointer(UiPointerEventType type, PointerEventData? pointer)
    {
        if (type == UiPointerEventType.Click)
            Catalogue.SetCurType(data);
    }

    private void ShowSelection()
    {
        // Has to be set before the title, which reads it back to choose the grey form.
        m_Bg.Active = data == Catalogue.CurType;
        m_TypeName.Text = m_Bg.Active ? $"<color=grey>{Title}</color>" : Title;
    }
}
