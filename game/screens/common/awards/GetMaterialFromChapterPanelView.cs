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
        ItemKey = ItemIds.Gear,
        ChapterIds = context.Require<ChapterSectionLevelDBModelGen>().GetChapterAwardList(ItemIds.Gear) ?? [],
    };

    public override void OnStart()
    {
        base.OnStart();
        if (Parameter is not GetMaterialFromChapterData material)
            throw new Exception("GetMaterialFromChapterData数据为空");
        var item = Context.Require<ItemDataManager>().GetItemInfo(material.ItemKey);
        m_ItemName.Text = item?.Name ?? "";
        m_Desc.Text = item?.Desc ?? "";
        // Those that the player can't enter yet come last.
        var levels = Context.Require<LevelDataManger>();
        m_GetFromChapterList.Datacontext = material.ChapterIds.OrderBy(id => levels.GetLevelInfo(id) is not { IsUnlock: true }).ToList();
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
        var level = Context!.Require<ChapterSectionLevelDBModelGen>().GetData(data)!;
        m_Name.Text = $"{level.Name} · {level.Kind}";
        m_Line.Active = Index + 1 < List.Datacontext!.Count;
        var levels = Context.Require<LevelDataManger>();
        m_GoTo.Active = levels.HasLevelMap && levels.GetLevelInfo(data) is { IsUnlock: true };
    }

    protected override void OnGoToClick() => Context!.Require<LevelDataManger>().OpenLevelMap(data);
}
