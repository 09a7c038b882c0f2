using Game.Data;

namespace Game.Screens;

/// <summary>A building that can be built, with its price.</summary>
public class CanBuildItem
{
    /// <summary>The address of the building's picture.</summary>
    public string BuildIconPath = "";

    public int BuildCount;
    public List<ItemInfo> NeedResItems = [];
    public CityMainUIView? View;
}

public class CanBuildItemBusiness : CanBuildItemBusinessBase<CanBuildItem>
{
    protected override void OnRefresh()
    {
        base.OnRefresh();
        if (data == null)
            throw new Exception("空数据");
        m_BuildIcon.Asset = data.BuildIconPath;
        m_BuildCount.Text = $"X{data.BuildCount}";
        m_NeedResList.Datacontext =
            NeedResItemBusinessData.List(data.NeedResItems, Context!.Require<ItemDataManager>(), showCurrent: false);
    }
}
