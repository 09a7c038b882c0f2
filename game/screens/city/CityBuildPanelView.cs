using System.Collections;
using Engine.Drawing;
using Engine.Objects;
using Framework.Base;
using Framework.Services;
using Game.Data;
using Orvek.UIControls;

namespace Game.Screens;

/// <summary>The catalogue of buildings. Choosing one closes it and begins the placement.</summary>
public class CityBuildPanelView : CityBuildPanelViewBase, IDataObserver<CityBuildingInfo>
{
    private const string ui_common_close_card = SoundEvents.CatalogueClosed;

    /// <summary>The delay and the duration in seconds of the scrolling to the building that a task asks for.</summary>
    private const float ScrollDelay = 0.5f, ScrollSeconds = 0.25f;

    private readonly List<CityBuildType> _buildTypes = [CityBuildType.Resource, CityBuildType.Function];
    private readonly List<CityBuildingInfo> _buildingInfos = [];

    private CityBuildingDataManager m_CityBuildingDataManager = null!;
    private ItemDataManager m_ItemDataManager = null!;

    /// <summary>The city's screen; null if the catalogue is shown alone.</summary>
    private CityMainUIView? _cityMainUIView;

    private Coroutine? _scrolling;

    /// <summary>The kind of buildings that is listed.</summary>
    public CityBuildType CurType { get; private set; }

    /// <summary>Some buildings are unlocked, but the player lacks items for some of them.</summary>
    public override object? MakeExample(RunnableNode context)
    {
        var buildings = context.Require<CityBuildingDataManager>();
        foreach (var type in (int[])[10010, 10020, 10030, 10050, 10080])
            buildings.UnlockBuild(type);
        if (buildings[10010] is { BuildNum: 0 })
            buildings.AddBuildNum(10010, 1);
        context.Require<ItemDataManager>().Update(new(ItemIds.Steel, 110), true);
        return null;
    }

    public override void OnStart()
    {
        base.OnStart();
        _cityMainUIView = Parameter as CityMainUIView;
        // The tip of a chosen building would stick out behind the catalogue.
        _cityMainUIView?.SetPointerEmpty();
        m_CityBuildingDataManager = Context.Require<CityBuildingDataManager>();
        m_CityBuildingDataManager.AddElementObserver(this);
        m_ItemDataManager = Context.Require<ItemDataManager>();
        m_ItemDataManager.AddChangedListen(OnItemChange);
        m_CityBuildList.Extra = m_CityBuildTypeTab.Extra = this;
        CurType = CityBuildType.Resource;
        var wanted = FindWantedType();
        if (wanted != null)
            CurType = (CityBuildType)wanted.Type;
        SetList(true);
        ShowBegin();
        if (wanted != null && _buildingInfos.FindIndex(info => info.Key == wanted.Id) is >= 0 and var index)
            _scrolling = RoutineManager.Instance.Start(ScrollViewToRect(index));
    }

    public override void OnEnd()
    {
        RoutineManager.Stop(ref _scrolling);
        m_CityBuildingDataManager.RemoveElementObserver(this);
        m_ItemDataManager.RemoveChangedListen(OnItemChange);
        base.OnEnd();
    }

    public void SetCurType(CityBuildType type)
    {
        if (type == CurType)
            return;
        RoutineManager.Stop(ref _scrolling);
        CurType = type;
        SetList(false);
        UIEventSystemExtend.Broadcast(CityBuildTypeTabItemBusiness.Name);
        ShowBegin();
        View!.DoTween("OtherKind", null);
    }

    public void SetList(bool withTabs)
    {
        m_CityBuildingDataManager.Select(CurType, _buildingInfos);
        m_CityBuildList.Datacontext = _buildingInfos;
        if (withTabs)
            m_CityBuildTypeTab.Datacontext = _buildTypes;
    }

    /// <summary>How many buildings of a type the city had from the beginning. They don't count towards its limit.</summary>
    public int CountFirst(CityBuildingInfo type) =>
        _cityMainUIView?.CityMainSystem is { } city ? Math.Max(city.CountBuildings(type.Key) - type.BuildNum, 0) : 0;

    /// <summary>Begins to place a new building. False if that isn't possible.</summary>
    public bool RequestPointer(int type) => _cityMainUIView?.RequestBuildCard(type, Display.Width / 2, Display.Height / 2) == true;

    public bool CanNotify(CityBuildingInfo data) => true;

    public void NofityDATA(CityBuildingInfo data) => SetList(false);

    protected override void OnBgClick()
    {
        AudioManager.Instance?.PlayUIByEvent(ui_common_close_card, 1);
        Handle!.Close(true);
    }

    protected override void OnCloseClick() => Handle!.Close(true);

    /// <summary>The building that a task has led the player to; null if there is none.</summary>
    private CityBuildBaseInfoEntityGen? FindWantedType()
    {
        var wanted = new List<object>();
        Context.Require<TaskDataManager>().GetGoto(TaskType.BuildCount, wanted, true);
        return wanted is [int type, ..] ? Context.Require<CityBuildBaseInfoDBModelGen>().GetData(type) : null;
    }

    /// <summary>Shows the prices anew. Boost time changes in each frame, and no building costs it.</summary>
    private void OnItemChange(int item)
    {
        if (item != ItemIds.BoostTime)
            m_CityBuildList.SetDirty();
    }

    private IEnumerator ScrollViewToRect(int index)
    {
        yield return new WaitForSeconds(ScrollDelay);
        m_CityBuildList.ScrollTo(index, ScrollSeconds);
    }

    private void ShowBegin()
    {
        if (m_CityBuildList.ScrollView is { } view)
            view.NormalizedPosition = new(0, 1);
    }
}
