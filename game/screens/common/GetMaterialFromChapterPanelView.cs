using Framework.Base;
using Game.Data;

namespace Game.Screens;

/// <summary>A material, with the levels in which it can be won.</summary>
public class GetMaterialFromChapterData
{
    /// <summary>The id of the material.</summary>
    public int ItemKey;

    public List<int> ChapterIds = [];
}

/// <summary>Lists the levels in which a material can be won, and leads to them.</summary>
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

/// <summary>A level in which the material can be won.</summary>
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
