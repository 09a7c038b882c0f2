using Framework.Assets;
using Framework.Base;
using Framework.Ui;
using Game.Data;

namespace Game.Screens;

/// <summary>Shows on the institute's own upgrade page which technologies its next level opens.</summary>
public class TechnologyBuildUpgradeMountView : TechnologyBuildUpgradeMountViewBase
{
    public override object MakeExample(RunnableNode context) => new BuildingSelectedItem { BuildKey = 1014001 };

    public override void OnStart()
    {
        base.OnStart();
        var institute = Parameter as BuildingSelectedItem ?? throw new Exception("参数错误");
        var rows = new List<TechnologyTreeEntityGen>();
        var opened = new TechnologyTreeEntityGenFilter { Level = BuildingIds.LevelOf(institute.BuildKey) + 1 };
        Context.Require<TechnologyTreeDBModelGen>().Select(opened, null, rows);
        m_TechnologyList.Datacontext = rows;
    }
}

/// <summary>Selects the technologies that require exactly this level of the institute.</summary>
public struct TechnologyTreeEntityGenFilter : IDataFilter<TechnologyTreeEntityGen>
{
    public int Level;

    public readonly bool Pass(TechnologyTreeEntityGen data) => data.InstituteLv == Level;
}

/// <summary>A technology that the next level unlocks. A tap opens its description.</summary>
public class TechnologyBuildUpgradeItemBusiness : TechnologyBuildUpgradeItemBusinessBase<TechnologyTreeEntityGen>
{
    protected override void OnRefresh()
    {
        base.OnRefresh();
        m_Icon.Asset = data!.Icon.AssetGuid();
        m_Upgrade.Active = data.Upgrade;
        m_AddBuild.Active = data.NewHouse;
        m_AddPeople.Active = data.NewMember;
    }

    protected override void OnMaskClick() => UIHelper.Show(Context!, UIDefines.TechnologyInfo,
        new TechnologyInfoViewData { Info = new() { Key = data!.Id, State = TechnologyState.Studied } });
}
