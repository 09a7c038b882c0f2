using Framework.Base;
using Game.Data;

namespace Game.Screens;

/// <summary>A material, and the levels that can bring it.</summary>
public class GetMaterialFromChapterData
{
    /// <summary>The item's id.</summary>
    public int ItemKey;

    public List<int> ChapterIds = [];
}

/// <summary>Tells where a material can be won, and leads there.</summary>
public class GetMaterialFromChapterPanelView : GetMaterialFromChapterPanelViewBase
{
    public override object MakeExample(RunnableNode context) => new GetMaterialFromChapterData
    {
        ItemKey = 30011,
        ChapterIds = context.FindComponent<ChapterSectionLevelDBModelGen>(true)!.GetChapterAwardList(30011) ?? [],
    };

    public override void OnStart()
    {
        base.OnStart();
        if (Parameter is not GetMaterialFromChapterData material)
            throw new Exception("GetMaterialFromChapterData数据为空");
        var item = Context.FindComponent<ItemDataManager>(true)!.GetItemInfo(material.ItemKey);
        m_ItemName.Text = item?.Name ?? "";
        m_Desc.Text = item?.Desc ?? "";
        m_GetFromChapterList.Datacontext = material.ChapterIds;
    }

    protected override void OnCloseClick() => Handle!.Close();

    protected override void OnClose2Click() => Handle!.Close();
}

/// <summary>A level that can bring the material.</summary>
public class MaterialFromChapterItemBusiness : MaterialFromChapterItemBusinessBase<int>
{
    protected override void OnRefresh()
    {
        base.OnRefresh();
        m_Name.Text = Context!.FindComponent<ChapterSectionLevelDBModelGen>(true)!.GetData(data)?.Name ?? "";
        m_Line.Active = Index + 1 < List.Datacontext!.Count;
        m_GoTo.Active = Context.FindComponent<LevelDataManger>(true)!.HasLevelMap;
    }

    protected override void OnGoToClick() => Context!.FindComponent<LevelDataManger>(true)!.OpenLevelMap();
}
