using Engine.Entities;
using Engine.Memory;
using Framework.Base;
using Framework.World;
using Game.Data;

namespace Game.Modes;

public class CityDataSelectSystemWrapper : CombatSystemWrapper<CityDataSelectSystem>, ICombatRuntimeTypeFilter
{
    public bool CanRun(CombatRuntimeType type) => type is CombatRuntimeType.Normal or CombatRuntimeType.Presentation;
}

/// <summary>
/// Lists the buildings, ruins, workers, heroes and warehouses of the city. It also marks buildings that can be raised, reports the
/// progress of studies, and saves the city some updates after a change.
/// </summary>
public unsafe class CityDataSelectSystem : CombatSystem
{
    private const int MostBuildings = 512;

    private CityBuildingDataManager _buildings = null!;
    private TechnologyDataManager _technologies = null!;
    private TaskDataManager _tasks = null!;
    private CardDataManager _cards = null!;
    private PlayerCityDataManager _playerCity = null!;
    private CityMainSystem _city = null!;

    private EntityQuery _newWarehouses, _lostWarehouses;
    private EntityQuery _newRobots, _lostRobots, _robots;
    private EntityQuery _newBuildings, _lostBuildings, _builds;
    private UnmanagedBuffer<BuildDataSelect> _buildDataSelects;
    private UnmanagedBuffer<PlayerCityData> PlayerDatas;

    private bool _isDirty;
    private bool _isClosed;

    /// <summary>The number of updates until the city is saved.</summary>
    private int _timeDelay;

    /// <summary>The heroes in the city, by the ids of their configs.</summary>
    public Dictionary<int, Entity> HeroIdEntities { get; } = [];

    /// <summary>Requests a save after some updates, when what was started is finished.</summary>
    public void SetDirty(int frames)
    {
        _timeDelay = Math.Max(_timeDelay, frames);
        _isDirty = true;
    }

    /// <summary>Saves the current city. False while the city is still being restored, or while a change is unfinished.</summary>
    public bool TrySave() => _isClosed || TrySave(TimerTool.GetNowTimeStamp());

    /// <summary>Saves the city with a given time, and prevents further saves.</summary>
    public bool TryClose(long time) => _isClosed = TrySave(time);

    /// <summary>Saves the city for the last time. What was started is finished before, since it may already be paid.</summary>
    public void Finish()
    {
        for (var left = _isDirty && !_city.IsInit ? _timeDelay : 0; left > 0; left--)
            World._NewFrame();
        TrySave();
    }

    /// <summary>Adds the hero of a card to the city, or removes him.</summary>
    public void SetHeroActive(int cardId, bool active)
    {
        var key = _cards.GetHomeHeroId(cardId);
        if (key == -1 || active == HeroIdEntities.TryGetValue(key, out var hero))
            return;
        if (!active)
        {
            Nodes[hero]->SetDispose();
            return;
        }
        if (!CityMainSystem.Exists(key))
            return;
        using var writer = EntitySnapWriter.FastTemp();
        _city.SpawnHero(writer, key, clear: true);
    }

    protected override void OnCreate()
    {
        _buildings = World.Require<CityBuildingDataManager>();
        _technologies = World.Require<TechnologyDataManager>();
        _tasks = World.Require<TaskDataManager>();
        _cards = World.Require<CardDataManager>();
        _playerCity = World.Require<PlayerCityDataManager>();
        _city = World.GetEcsSystem<CityMainSystem>()!;
        _newWarehouses = this.SpawningQuery(RO<WarehouseEntity>());
        _lostWarehouses = this.DisposingQuery(RO<WarehouseEntity>());
        _newRobots = this.SpawningQuery(RO<RobotEntity>());
        _lostRobots = this.DisposingQuery(RO<RobotEntity>());
        _newBuildings = this.SpawningQuery(RO<CityBuildingSettings>());
        _lostBuildings = this.DisposingQuery(RO<CityBuildingSettings>());
        _robots = this.NotDispose(RO<RobotEntity>());
        _builds = this.NotDispose(RO<CityBuildingSettings>(), RO<TileOccupier>(), RO<ConstructionTimer>(), RO<ConstructionState>());
        _buildDataSelects = new(MostBuildings, AllocatorKind.Persistent);
        PlayerDatas = new(MostBuildings, AllocatorKind.Persistent);
    }

    protected override void OnDestroy()
    {
        _tasks.ForgetBuildings();
        _buildDataSelects.Dispose();
        PlayerDatas.Dispose();
    }

    protected override void OnUpdate()
    {
        if (_city.MainPlayer == Entity.Null)
            return;
        if (!_newWarehouses.IsEmpty || !_lostWarehouses.IsEmpty)
            _city.CityResources.SettleAll();
        if (!_newRobots.IsEmpty || !_lostRobots.IsEmpty)
            SelectRobots();
        if (!_newBuildings.IsEmpty || !_lostBuildings.IsEmpty)
            SelectBuildings();
        if (_isDirty && --_timeDelay < 0)
            TrySave();
        for (var i = 0; i < _buildDataSelects.Count; i++)
        {
            CheckBuildingUpgrade(_buildDataSelects[i]->Node);
            TellStudy(_buildDataSelects[i]->Node);
        }
    }

    private void SelectRobots()
    {
        _city.Robots.Clear();
        HeroIdEntities.Clear();
        var job = new RobotEntityJob { Nodes = Nodes, Robots = State.GetComponentHandle<RobotEntity>(true), Found = _city.Robots };
        State.Dispatch(job, _robots, false).Complete();
        // The robots are sorted by their age.
        _city.Robots.AsSpan().Sort((a, b) => a.Key.CompareTo(b.Key));
        foreach (var robot in _city.Robots.AsSpan())
        {
            if (robot.Type == RobotType.Hero)
                HeroIdEntities[Nodes[robot.Entity]->Id] = robot.Entity;
        }
    }

    private void SelectBuildings()
    {
        var ruins = _city.DestroyedBuilds.Count;
        _buildDataSelects.Clear();
        _city.DestroyedBuilds.Clear();
        State.Dispatch(new BuildSelectEntityJob { Nodes = Nodes, Found = _buildDataSelects }, _builds, false).Complete();
        _buildDataSelects.AsSpan().Sort((a, b) => a.Node->Instance.CompareTo(b.Node->Instance));
        foreach (var building in _buildDataSelects.AsSpan())
        {
            if (Accessor.Get<CityDestroyedBuild>(building.Node, safety: true) != null)
                _city.DestroyedBuilds.Add(
                    new DestroyedBuildSelect(building.Node->Entity, _city.GetState(building.Node) == ConstructionStateType.Normal));
        }
        _city.DestoryBuildDirty |= _city.DestroyedBuilds.Count > ruins;
        _tasks.SetBuildData(_buildDataSelects);
        SetDirty(0);
    }

    private bool TrySave(long time)
    {
        if (_city.IsInit || _isDirty && _timeDelay > 0)
            return false;
        SaveData(time);
        return true;
    }

    private void SaveData(long time)
    {
        PlayerDatas.Clear();
        State.Dispatch(new PlayerBuildUpdateJob { Nodes = Nodes, Accessor = Accessor, Found = PlayerDatas }, _builds, false).Complete();
        if (PlayerDatas.Count == 0)
            return;
        _playerCity.SetDirty();
        foreach (var building in PlayerDatas.AsSpan())
            _playerCity.Update(building, true);
        _playerCity.Save(new()
        {
            Builds = _playerCity.GetActiveList(),
            Time = time,
            Heros = [.. HeroIdEntities.Keys],
            IsStartBoost = _city.IsStartBoost,
        });
        _isDirty = false;
    }

    /// <summary>Marks a building that has a next level, on the side that it faces, whether or not the player can pay for it now.</summary>
    private void CheckBuildingUpgrade(EntityNode* building)
    {
        var status = Accessor.GetStatus(building, safety: true);
        // A mark that ends fades where it is. So one over a lifted building stays, even if the player turns that, and comes back with it.
        if (status == null || Accessor.Get<TileOccupier>(building)->Rect.IsEmpty)
            return;
        var canUpgrade = _buildings.CanRaise(building->Id) && _city.GetState(building) == ConstructionStateType.Normal;
        var isLeft = Accessor.GetRotation(building)->Value == CityBuildingRotation.Left;
        status->Set(ActorStatusType.BuildCanUpgrade1, canUpgrade && isLeft);
        status->Set(ActorStatusType.BuildCanUpgrade2, canUpgrade && !isLeft);
    }

    /// <summary>
    /// Reports the progress of a study in whole seconds. The frames are divided as integers, since a rounding error could keep a study
    /// from ever ending.
    /// </summary>
    private void TellStudy(EntityNode* building)
    {
        var study = Accessor.Get<TechnologyTreeEntity>(building, safety: true);
        if (study != null && study->State is CityWorkState.Working or CityWorkState.Worked)
            _technologies.SetStudyProgress(study->Id, study->FrameCount / Tick.Rate);
        else if (study != null && study->State == CityWorkState.Normal
            && !_technologies.CanStartStudy && !IsStudied(_technologies.NowTechnologyID))
            ResumeStudy(building);
    }

    /// <summary>Resumes a study whose building was lost. Otherwise it would block all other studies forever.</summary>
    private void ResumeStudy(EntityNode* building)
    {
        var id = _technologies.NowTechnologyID;
        if (_technologies.GetTechnologyTreeEntityGen(id) is { } technology && _city.GetState(building) == ConstructionStateType.Normal)
            _city.StartStudyTechnologyTree(building, id, technology.StudyTime, _technologies[id]!.Progress);
    }

    private bool IsStudied(int technology)
    {
        foreach (var building in _buildDataSelects.AsSpan())
        {
            var study = Accessor.Get<TechnologyTreeEntity>(building.Node, safety: true);
            if (study != null && study->Id == technology && study->State != CityWorkState.Normal)
                return true;
        }
        return false;
    }
}
