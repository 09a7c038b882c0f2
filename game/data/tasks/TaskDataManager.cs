using System.Globalization;
using Engine.Memory;
using Framework.Base;
using Framework.Services;
using Framework.World;

namespace Game.Data;

public class TaskDataManagerWrapper : ConfigurableComponentWrapper<TaskDataManager>;

/// <summary>
/// Manages the player's tasks, unlocks them in their order, and updates their progress. It must start after the managers that it observes.
/// </summary>
public unsafe class TaskDataManager() : SavedDataManager<TaskInfo, TaskDataManager>(LocalSaveName),
    IDataObserver<PlayerCardInfo>, IDataObserver<LevelInfo>, IDataObserver<TechnologyInfo>
{
    private const string LocalSaveName = nameof(TaskDataManager);

    private readonly TaskNotUnlockFilter _locked = new();
    private readonly TaskUnCompleteFilter _open = new();

    /// <summary>The buildings of the running city.</summary>
    private readonly List<BuildDataSelect> _buildDataSelects = [];

    private TaskMainDBModelGen _rows = null!;
    private TaskTypeFilter _ofTypes = null!;
    private CityBuildingDataManager _buildings = null!;
    private LevelDataManger _levels = null!;
    private PlayerCityDataManager _player = null!;
    private TechnologyDataManager _technologies = null!;

    public CardDataManager CardDataManager { get; private set; } = null!;

    /// <summary>The data that the task screen passes to the screens it leads to, by the type of task.</summary>
    public Dictionary<TaskType, List<object>> TaskGoto { get; } = [];

    public override void OnStart()
    {
        base.OnStart();
        TaskGoto.Clear();
        _rows = Context.Require<TaskMainDBModelGen>();
        _ofTypes = new(_rows);
        _buildings = Context.Require<CityBuildingDataManager>();
        CardDataManager = Context.Require<CardDataManager>();
        _levels = Context.Require<LevelDataManger>();
        _player = Context.Require<PlayerCityDataManager>();
        _technologies = Context.Require<TechnologyDataManager>();
        CardDataManager.AddElementObserver(this);
        _technologies.AddElementObserver(this);
        _levels.AddElementObserver(this);
        _player.OnPlayerLevelChange += NofityDATA;
        GetLocalData();
    }

    public override void OnEnd()
    {
        base.OnEnd();
        CardDataManager.RemoveElementObserver(this);
        _technologies.RemoveElementObserver(this);
        _levels.RemoveElementObserver(this);
        _player.OnPlayerLevelChange -= NofityDATA;
        _buildDataSelects.Clear();
    }

    /// <summary>Unlocks the tasks whose predecessors are all completed.</summary>
    public void CheckUnlock()
    {
        foreach (var task in Select(_locked))
        {
            if (!Row(task.Key).GetUnlockNeedIds().TrueForAll(id => this[id] is { IsComplete: true }))
                continue;
            task.Unlock = true;
            Update(task, true);
            CheckDone(task.Key);
        }
    }

    public void CheckAllDone() => Select(_open).ForEach(task => CheckDone(task.Key));

    /// <summary>Whether a task that the player has still to do asks for exactly this.</summary>
    public bool Asks(TaskType type, params int[] parameters) => Select(_open).Exists(task =>
        Row(task.Key) is var row && row.TaskType == (int)type && row.GetTaskParam().SequenceEqual(parameters));

    /// <summary>Whether a reward waits for the player that holds an item.</summary>
    public bool HasReward(int item) => Select(_open).Exists(task =>
        task.HasReward && Row(task.Key).GetRewardList().Exists(reward => reward.Key == item));

    /// <summary>Updates the progress of a task.</summary>
    public void CheckDone(int key)
    {
        var row = Row(key);
        var task = this[key]!;
        var type = (TaskType)row.TaskType;
        var parameters = row.GetTaskParam();
        task.IsDone = false;
        task.Current = 0;
        task.Target = int.MaxValue;
        if (Measure(type, parameters) is { } value)
        {
            task.Target = parameters[^1];
            task.Current = type == TaskType.BaseCardLevel ? value : Math.Min(value, task.Target);
            task.IsDone = value >= task.Target;
        }
        Update(task, true);
    }

    /// <summary>Takes over the buildings of the city.</summary>
    public void SetBuildData(UnmanagedBuffer<BuildDataSelect> selects)
    {
        ForgetBuildings();
        foreach (var building in selects.AsSpan())
        {
            if (building.Enable)
                _buildDataSelects.Add(building);
        }
        Check(TaskType.BuildCount, TaskType.BuildUpgradeLevel, TaskType.BuildUpgradeLevelWithCount);
    }

    /// <summary>Removes the buildings when their city ends. Reached goals stay reached.</summary>
    public void ForgetBuildings() => _buildDataSelects.Clear();

    /// <summary>
    /// Gives the player the reward of a task, once, and unlocks the next tasks. Without a running city, its warehouses take the reward
    /// later.
    /// </summary>
    public bool CompleteTask(int id)
    {
        if (_rows.GetData(id) is not { } row || this[id] is not { IsComplete: false } task)
            return false;
        Context.Require<ItemDataManager>().Give(row.GetRewardList());
        task.IsComplete = true;
        Update(task, true);
        CheckUnlock();
        PlayerDataManger.Instance.Event(GAType.MISSION_COMPLETE, [id.ToString(CultureInfo.InvariantCulture)]);
        return true;
    }

    public bool CanNotify(PlayerCardInfo data) => true;

    public void NofityDATA(PlayerCardInfo data) => Check(TaskType.CardUpgradeLevel, TaskType.CardUpgradeLevelWithCount,
        TaskType.UnlockCardCount, TaskType.UnlockCardCountWithQuality, TaskType.CardSkillLevelWithCount);

    public bool CanNotify(LevelInfo data) => data.IsPass;

    public void NofityDATA(LevelInfo data) => Check(TaskType.PassGateWithId, TaskType.PassGateCount);

    public bool CanNotify(TechnologyInfo data) => data.IsStudied;

    public void NofityDATA(TechnologyInfo data) => Check(TaskType.StudyTechnologyWithId, TaskType.StudyTechnologyCount);

    /// <summary>Called when the player has reached another level.</summary>
    public void NofityDATA(int level) => Check(TaskType.BaseCardLevel);

    /// <summary>Passes data to the screen that a task leads to.</summary>
    public void AddGoto(TaskType type, params List<object> data) => TaskGoto[type] = data;

    /// <summary>Adds the data that were passed for a type of task to the list. False if there are none.</summary>
    public bool GetGoto(TaskType type, List<object> found, bool isRemove)
    {
        if (!TaskGoto.TryGetValue(type, out var handed))
            return false;
        found.AddRange(handed);
        if (isRemove)
            TaskGoto.Remove(type);
        return true;
    }

    /// <summary>The building of a type with the highest level; null if there is none, or if it has reached the given level.</summary>
    public EntityNode* FindBuildToLevel(int buildId, int level)
    {
        var highest = GetBuildMaxLevel(buildId, out var building);
        return highest < level ? building : null;
    }

    /// <summary>The building of a type with the highest level, or null.</summary>
    public EntityNode* FindBuildWithId(int buildId)
    {
        GetBuildMaxLevel(buildId, out var building);
        return building;
    }

    /// <summary>The building whose level is closest below the given one, or null.</summary>
    public EntityNode* FindBuildNealyLevel(int level)
    {
        GetCountFromBuildLevel(level, out var building);
        return building;
    }

    /// <summary>
    /// The skill whose level is closest below the given one. Among equal ones the card with the higher level is preferred. Both ids are -1
    /// if there is none.
    /// </summary>
    public void FindSkillNearlyLevel(int level, out int cardId, out int skillId)
    {
        cardId = -1;
        skillId = -1;
        var least = int.MaxValue;
        var cardLevel = 0;
        foreach (var card in GetCards(new HaveCardFilter()))
        {
            foreach (var (skill, skillLevel) in card.PlayerData.SkillLevel)
            {
                var gap = level - skillLevel;
                if (gap <= 0 || gap > least || gap == least && card.PlayerData.CardLevel <= cardLevel)
                    continue;
                least = gap;
                cardLevel = card.PlayerData.CardLevel;
                cardId = card.Key;
                skillId = skill;
            }
        }
    }

    private void GetLocalData()
    {
        Clear(false);
        foreach (var row in _rows.Values)
            Update(Load(row.Id) ?? new() { Key = row.Id }, true);
        CheckUnlock();
        CheckAllDone();
    }

    private void Check(params ReadOnlySpan<TaskType> types)
    {
        _ofTypes.Ids.Clear();
        _ofTypes.Ids.AddRange(types);
        Select(_ofTypes).ForEach(task => CheckDone(task.Key));
    }

    /// <summary>The current value for a type of task. The last parameter of the task is the goal.</summary>
    private int? Measure(TaskType type, List<int> parameters)
    {
        var need = type is TaskType.UnlockCardCount or TaskType.PassGateCount or TaskType.StudyTechnologyCount or TaskType.BaseCardLevel
            ? 1 : 2;
        if (!Enum.IsDefined(type))
            return null;
        if (parameters.Count != need)
            throw new InvalidOperationException($"TaskType={(int)type} do not have {need} param");
        var which = parameters[0];
        switch (type)
        {
            case TaskType.BuildUpgradeLevel:
                return GetBuildMaxLevel(which, out _);
            case TaskType.BuildUpgradeLevelWithCount:
                return GetCountFromBuildLevel(which, out _);
            case TaskType.BuildCount:
                return GetCountFromBuildId(which);
            case TaskType.CardUpgradeLevel:
                return CardDataManager[which]?.PlayerData.CardLevel ?? 0;
            case TaskType.CardUpgradeLevelWithCount:
                return CardDataManager.FindNum(new CardUpgradeLevelWithCountFilter { targetLevel = which });
            case TaskType.UnlockCardCount:
                CardDataManager.GetHaveCardInfo(out var have, out _);
                return have;
            case TaskType.UnlockCardCountWithQuality:
                return CardDataManager.FindNum(new UnlockCardCountWithQualityFilter { targetQuality = which });
            case TaskType.CardSkillLevelWithCount:
                return GetCards(new HaveCardFilter()).Sum(card => card.PlayerData.SkillLevel.Values.Count(level => level >= which));
            case TaskType.PassGateWithId:
                return _levels.GetLevelPassInfo(which) ? 1 : 0;
            case TaskType.PassGateCount:
                var levels = new List<LevelInfo>();
                _levels.Select(new LevelPassFilter(), null, levels);
                return levels.Sum(level => level.PassCount);
            case TaskType.StudyTechnologyWithId:
                return _technologies.GetTechnologyPassInfo(which) ? 1 : 0;
            case TaskType.StudyTechnologyCount:
                return _technologies.FindNum(new TechnologyStudiedFilter());
            default:
                return _player.PlayerLevel;
        }
    }

    private int GetBuildMaxLevel(int type, out EntityNode* highest)
    {
        highest = null;
        var most = 0;
        foreach (var building in _buildDataSelects)
        {
            if (!Counts(building) || BuildingIds.TypeOf(building.Node->Id) != type
                || highest != null && BuildingIds.LevelOf(building.Node->Id) <= most)
                continue;
            highest = building.Node;
            most = BuildingIds.LevelOf(highest->Id);
        }
        return most;
    }

    private int GetCountFromBuildId(int buildId) =>
        _buildDataSelects.Count(building => Counts(building)
            && BuildingIds.TypeOf(building.Node->Id) == buildId && BuildingIds.LevelOf(building.Node->Id) > 0);

    private int GetCountFromBuildLevel(int level, out EntityNode* nearest)
    {
        nearest = null;
        var count = 0;
        var least = int.MaxValue;
        foreach (var building in _buildDataSelects)
        {
            if (!Counts(building))
                continue;
            var gap = level - BuildingIds.LevelOf(building.Node->Id);
            count += gap <= 0 ? 1 : 0;
            if (gap <= 0 || gap >= least)
                continue;
            nearest = building.Node;
            least = gap;
        }
        return count;
    }

    /// <summary>Whether a building counts for tasks. Ruins don't.</summary>
    private bool Counts(BuildDataSelect building) =>
        !BuildingIds.IsRuin(building.Node->Id) && _buildings.Have(BuildingIds.TypeOf(building.Node->Id));

    private List<TaskInfo> Select(IDataFilter<TaskInfo> filter)
    {
        var found = new List<TaskInfo>();
        Select(filter, null, found);
        return found;
    }

    private List<PlayerCardInfo> GetCards(IDataFilter<PlayerCardInfo> filter)
    {
        var found = new List<PlayerCardInfo>();
        CardDataManager.Select(filter, null, found);
        return found;
    }

    private TaskMainEntityGen Row(int key) => _rows.GetData(key) ?? throw new KeyNotFoundException($"There is no task {key}.");
}
