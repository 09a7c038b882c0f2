/*
 * Ties the item counters, name, level, experience and task lines of the city's screen to the
 * player's data. InitializeReadouts builds the helpers and hands them the controls they write to.
 * OnStart then calls BeginReadouts, which registers this screen as listener and observer and shows
 * the first values, and OnEnd calls EndReadouts to take that back. In between, changed items,
 * tasks and buildings come in through OnItemChanged and the two NofityDATA methods, which pass
 * them to a helper or set a red dot.
 */
using Framework.Base;
using Framework.Ui;
using Game.Data;

namespace Game.Screens;

// What the screen shows of the player's items, level and tasks, and where something can be done.
public partial class CityMainUIView : IDataObserver<TaskInfo>, IDataObserver<CityBuildingInfo>
{
    private CardDataManager _cardDataManager = null!;
    private PlayerReadouts _readouts = null!;
    private TaskSummary _tasks = null!;

    /// <summary>What the player is told about his city.</summary>
    internal CityNews News { get; private set; } = null!;

    public bool CanNotify(TaskInfo data) => true;

    public void NofityDATA(TaskInfo data) => _tasks.Update(data);

    public bool CanNotify(CityBuildingInfo data) => true;

    public void NofityDATA(CityBuildingInfo data) => ShowBuildRedDot();

    /// <summary>Reloads the summary of the tasks.</summary>
    public void GetTaskInfo() => _tasks.Find();

    protected override void OnEnergyMaskClick() => Introduce(m_EnergyMask, ItemIds.Energy);

    protected override void OnCoinMaskClick() => Introduce(m_CoinMask, ItemIds.Coin);

    protected override void OnDiamondMaskClick() => Introduce(m_DiamondMask, ItemIds.Diamond);

    protected override void OnSteelMaskClick() => Introduce(m_SteelMask, ItemIds.Steel);

    protected override void OnStoneMaskClick() => Introduce(m_StoneMask, ItemIds.Stone);

    protected override void OnGoldMaskClick() => Introduce(m_GoldMask, ItemIds.GoldEnergy);

    private void Introduce(IUiRect chip, int item) => CommonIntroducePanelView.ShowItem(Context, chip, item);

    /// <summary>
    /// Runs from OnInitialized, after _itemDataManager and _cityBuildingDataManager are set.
    /// BeginReadouts needs the helpers built here.
    /// </summary>
    private void InitializeReadouts()
    {
        _cardDataManager = Context.Require<CardDataManager>();
        News = new(Context);
        // Boost time has no entry here because it is shown as a bar and a time by
        // SetBoostEnergyProcess.
        _readouts = new(Context)
        {
            Items = new()
            {
                [ItemIds.Coin] = m_Coin,
                [ItemIds.Diamond] = m_Diamond,
                [ItemIds.Energy] = m_Energy,
                [ItemIds.Steel] = m_SteelProducts,
                [ItemIds.Stone] = m_Stone,
                [ItemIds.GoldEnergy] = m_GoldEnergy,
                [ItemIds.Battery] = m_BoostEnergyNum,
            },
            Name = m_PlayerName,
            Level = m_CharacterLevel,
            Experience = m_ExpNumText,
            ExperienceBar = m_ExpProgress,
        };
        _tasks = new(Context)
        {
            Box = m_TaskContainerBg,
            RedDot = m_TaskRedDot,
            Lines = [(m_TaskShortTip1, m_Dot1), (m_TaskShortTip2, m_Dot2)],
        };
    }

    private void BeginReadouts()
    {
        _readouts.Begin();
        _itemDataManager.AddChangedListen(OnItemChanged);
        // Called directly so that the boost bar and the group's red dot are right at once, without
        // waiting for an item to change.
        SetBoostEnergyProcess();
        ShowGroupRedDot();
        Context.Require<TaskDataManager>().AddElementObserver(this);
        _cityBuildingDataManager.AddElementObserver(this);
        GetTaskInfo();
    }

    /// <summary>
    /// Mirrors BeginReadouts. A registration left behind could still call the screen after it has
    /// closed.
    /// </summary>
    private void EndReadouts()
    {
        Context.Require<TaskDataManager>().RemoveElementObserver(this);
        _cityBuildingDataManager.RemoveElementObserver(this);
        _itemDataManager.RemoveChangedListen(OnItemChanged);
        _readouts.End();
    }

    private void OnItemChanged(int item)
    {
        // Boost time changes in each tick, and no card costs it.
        if (item == ItemIds.BoostTime)
            SetBoostEnergyProcess();
        else
            ShowGroupRedDot();
    }

    private void ShowGroupRedDot() => m_GroupRedDot.Active = _cardDataManager.CardSkillCanUpgrade();

    /// <summary>
    /// Needs both the unlocked function and something to build. SetFunctionActive calls it too, so
    /// the dot is first set before BeginReadouts and follows each later unlocking.
    /// </summary>
    private void ShowBuildRedDot() =>
        m_BuildRedDot.Active = Has(CityOperationFunctionStatus.BuildFunction) && _cityBuildingDataManager.CanBuild();
}
