using System.Globalization;
using Engine.Entities;
using Framework.Base;
using Framework.Services;
using Framework.World;
using Game.Data;

namespace Game.Modes;

// This part carries out what screens request for buildings and workers.
public unsafe partial class CityMainSystem
{
    /// <summary>The updates until a new building, or a confirmed one, is what was paid for. Before, the city can't be saved.</summary>
    private const int BuildTime = 4, ConfirmTime = 1;

    /// <summary>The nearest idle worker, or null.</summary>
    public EntityNode* FindRobotEntityNode(float3 position)
    {
        EntityNode* nearest = null;
        var least = float.PositiveInfinity;
        for (var i = 0; i < Robots.Count; i++)
        {
            var robot = Robots.Get(i);
            if (robot is not { Type: RobotType.Robot, Enable: true }
                || !Nodes.TryGet(robot.Entity, out var node, EntityRequireLevel.NotDispose)
                || !IsFree(node))
                continue;
            var distance = float3.Distance(Accessor.GetTranslation(node)->Value, position);
            if (distance >= least)
                continue;
            least = distance;
            nearest = node;
        }
        return nearest;
    }

    /// <summary>Whether nothing keeps the player from work on a building: it is idle, he can pay, and a worker is free.</summary>
    public bool CanBeginWork(EntityNode* building, List<ItemInfo> needs) =>
        !IsWorking(building) && _items.CheckItems(needs, true) && FindRobotEntityNode(default) != null;

    /// <summary>
    /// Pays for work on a building, and assigns the nearest worker. False if there is no worker, or if the price can't be paid.
    /// </summary>
    public bool UpgradeBuilding(EntityNode* building, List<ItemInfo> needs, ConstructionWorkType work)
    {
        var state = Accessor.Get<ConstructionState>(building, safety: true);
        if (state == null)
            return Lacks(building, nameof(ConstructionState));
        var timer = Accessor.Get<ConstructionTimer>(building, safety: true);
        if (timer == null)
            return Lacks(building, nameof(ConstructionTimer));
        // Work that has already started must not be paid again.
        if (state->StateType != ConstructionStateType.Normal || work == ConstructionWorkType.Upgrade && !_buildings.CanRaise(building->Id))
            return false;
        var worker = FindRobotEntityNode(Accessor.GetTranslation(building)->Value);
        if (worker == null || !UseCityResources(needs, 1))
            return false;
        Occupy(building, worker);
        state->Set(ConstructionStateType.UnderConstruction, work);
        CityDataSelectSystem.SetDirty(0);
        if (BuildingIds.IsRuin(building->Id))
            Tell(GAType.START_REPAIR_BUILDING, building->TypeId);
        else
            Tell(GAType.START_UPGRADE_BUILDING, building->Id);
        return true;
    }

    public bool RepairDestroyedBuild(EntityNode* building, List<ItemInfo> needs)
    {
        if (!_items.CheckItems(needs, true) || !UpgradeBuilding(building, needs, ConstructionWorkType.Repair))
            return false;
        for (var i = 0; i < DestroyedBuilds.Count; i++)
        {
            if (DestroyedBuilds[i]->Entity != building->Entity)
                continue;
            DestroyedBuilds[i]->Enable = false;
            return true;
        }
        return false;
    }

    /// <summary>Pays for a new building where the player sets it down, and assigns a worker.</summary>
    /// <param name="card">The card of the building.</param>
    /// <param name="setDown">Launches the card on its tiles. False if the building doesn't fit there.</param>
    public Outcome Build(EntityNode* card, Func<bool> setDown)
    {
        if (_buildings.CheckLimit(card->Id) is { IsDone: false } refusal)
            return refusal;
        var cost = _buildings.GetBuildNeedResData(card->Id)!;
        if (!CheckCityResources(cost, 1))
            return Outcome.Refuse();
        var worker = FindRobotEntityNode(default);
        if (worker == null)
            return Outcome.Refuse(TipIds.NoWorker);
        if (!setDown())
            return Outcome.Refuse();
        UseCityResources(cost, 1);
        _buildings.AddBuildNum(card->Id, 1);
        Accessor.GetBlackboard(card)->SetProperty(BlackboardSlots.LauncherProperty.Worker, new EntitySerialized(worker));
        // He sets out once the building is there, and has no other work until then.
        Accessor.Get<RobotEntity>(worker)->WorkState = CityWorkState.PreWork;
        CityDataSelectSystem.SetDirty(BuildTime);
        Tell(GAType.START_BUILD_BUILDING, card->Id);
        return Outcome.Done();
    }

    /// <summary>Completes a finished building when the player confirms it, once, and gives him the reward.</summary>
    public void BuildConstructionOver(EntityNode* building)
    {
        var state = Accessor.Get<ConstructionState>(building, safety: true);
        if (state == null || state->StateType != ConstructionStateType.ToBeConfirmed)
            return;
        var skill = EntityNode.GetFirstFilterChild(building, CommonFilterUtil.SkillInteractFilter);
        if (!Nodes.TryGet(skill, out var interact, EntityRequireLevel.NotDispose))
            return;
        var input = Accessor.GetInput(interact, safety: true);
        if (input == null || input->HasInput(Time.Frame + 1))
            return;
        input->Launch(building, Time.Frame + 1, default(float4), default(EntityAbbr));
        if (_buildings.GetBuildOverRewardList(building->Id) is { } rewards)
            _items.AddItems(rewards);
        CityDataSelectSystem.SetDirty(ConfirmTime);
        if (BuildingIds.IsRuin(building->Id))
            Tell(GAType.SUCCESS_REPAIR_BUILDING, building->TypeId);
        else
            Tell(GAType.SUCCESS_NEW_BUILDING, building->Id + 1);
    }

    /// <summary>Does nothing yet: how work is finished early is undecided.</summary>
    public void FinishConstruction(Entity entity) { }

    /// <inheritdoc cref="FinishConstruction"/>
    public void FinishStudy(Entity entity) { }

    /// <summary>Sends the nearest worker to search a pile of debris.</summary>
    public Outcome SearchDebrisPiles(EntityNode* pile)
    {
        var debris = Accessor.Get<DebrisPilesEntity>(pile, safety: true);
        var timer = Accessor.Get<CityTimer>(pile, safety: true);
        if (debris == null || timer == null)
        {
            Lacks(pile, debris == null ? nameof(DebrisPilesEntity) : nameof(CityTimer));
            return Outcome.Refuse();
        }
        if (debris->State != CityWorkState.Normal)
            return Outcome.Refuse();
        var worker = FindRobotEntityNode(Accessor.GetTranslation(pile)->Value);
        if (worker == null)
            return Outcome.Refuse(TipIds.NoWorker);
        Occupy(pile, worker);
        debris->State = CityWorkState.PreWork;
        timer->Start(debris->SearchTime, 1);
        PlayerDataManger.Instance.Event(GAType.START_GET_DEBRISPILE);
        return Outcome.Done();
    }

    /// <summary>Gives the player what was found in a searched pile of debris, and removes the pile.</summary>
    public Outcome TakeDebris(EntityNode* pile)
    {
        var debris = Accessor.Get<DebrisPilesEntity>(pile);
        if (debris->State != CityWorkState.Worked)
            return Outcome.Refuse();
        _buildings.GetDebrisPilesAward(debris->RewardIndex, out var award);
        if (award == ItemInfo.Null)
            return Outcome.Refuse();
        _items.Give([award]);
        debris->State = CityWorkState.Disposed;
        pile->SetDispose();
        PlayerDataManger.Instance.Event(GAType.SUCCESS_GET_DEBRISPILE);
        return Outcome.Done(award);
    }

    /// <summary>Whether a study can begin now.</summary>
    public Outcome CheckStudy(EntityNode* institute, int technology)
    {
        var row = _technologies.GetTechnologyTreeEntityGen(technology)!;
        if (_technologies.GetTechnologyPassInfo(technology))
            return Outcome.Refuse();
        if (BuildingIds.LevelOf(institute->Id) < row.InstituteLv)
            return Outcome.Refuse(TipIds.InstituteTooLow, row.InstituteLv);
        if (_technologies.FindMissing(technology) is { } missing)
            return Outcome.Refuse(TipIds.StudyBefore, missing.Name);
        if (!CheckCityResources(row.StudyUsedItem, 1))
            return Outcome.Refuse(TipIds.StudyCostMissing);
        return _technologies.CanStartStudy ? Outcome.Done() : Outcome.Refuse(TipIds.OtherStudy);
    }

    /// <summary>Pays for a study and starts it.</summary>
    public Outcome Study(EntityNode* institute, int technology)
    {
        var check = CheckStudy(institute, technology);
        if (!check.IsDone)
            return check;
        var row = _technologies.GetTechnologyTreeEntityGen(technology)!;
        UseCityResources(row.StudyUsedItem, 1);
        _technologies.StartStudyTechnology(technology);
        StartStudyTechnologyTree(institute, technology, row.StudyTime);
        return check;
    }

    /// <param name="building">The building that studies.</param>
    /// <param name="id">The technology.</param>
    /// <param name="targetSeconds">How long the whole study lasts.</param>
    /// <param name="studied">Seconds of it that are over.</param>
    public void StartStudyTechnologyTree(EntityNode* building, int id, int targetSeconds, int studied = 0)
    {
        var study = Accessor.Get<TechnologyTreeEntity>(building, safety: true);
        var timer = Accessor.Get<CityTimer>(building, safety: true);
        if (study == null || timer == null)
            return;
        timer->Start(Tick.Convert2Frame(targetSeconds), 1);
        timer->Birth = Tick.Convert2Frame(studied);
        timer->Play();
        *study = new(id, CityWorkState.Working, timer->Birth);
        CityDataSelectSystem.SetDirty(0);
        Tell(GAType.START_STUDY_TECH, id);
    }

    /// <summary>The technology that a building has finished, or -1.</summary>
    /// <param name="building">A building that can study.</param>
    /// <param name="setNormal">Whether to mark the result as seen, so that the building can start another study.</param>
    public int CheckTechnologyTree(EntityNode* building, bool setNormal)
    {
        var study = Accessor.Get<TechnologyTreeEntity>(building, safety: true);
        if (study == null || study->State != CityWorkState.Worked)
            return -1;
        if (setNormal)
        {
            study->State = CityWorkState.Normal;
            CityDataSelectSystem.SetDirty(0);
        }
        return study->Id;
    }

    /// <summary>Whether the player has the needed items, multiplied by a factor.</summary>
    public bool CheckCityResources(List<ItemInfo> needs, int mul) => _items.CheckItems(Multiply(needs, mul), true);

    /// <summary>Takes the needed items, multiplied by a factor. If some are missing, nothing is taken.</summary>
    public bool UseCityResources(List<ItemInfo>? needs, int mul)
    {
        if (needs == null || !CheckCityResources(needs, mul))
            return false;
        foreach (var need in Multiply(needs, mul))
        {
            if (!CityResources.UsePlayerResources(need.Key, need.Num))
                throw new InvalidOperationException("使用逻辑出现错误，判断足够但是扣除失败");
        }
        return true;
    }

    private static List<ItemInfo> Multiply(List<ItemInfo> needs, int mul) =>
        needs.ConvertAll(need => need with { Num = checked(need.Num * mul) });

    private static void Tell(GAType type, int value) =>
        PlayerDataManger.Instance.Event(type, [value.ToString(CultureInfo.InvariantCulture)]);

    private static bool Lacks(EntityNode* entity, string component)
    {
        Log.Error($"Entity do not have {component} component,id = {entity->Id}");
        return false;
    }

    /// <summary>Whether a worker is idle. One that already has a workplace is on his way there.</summary>
    private bool IsFree(EntityNode* worker) =>
        Accessor.Get<RobotEntity>(worker)->WorkState == CityWorkState.Normal
            && Accessor.Get<OccupyWorkEntity>(worker)->Value == Entity.Null;

    private void Occupy(EntityNode* workplace, EntityNode* worker)
    {
        *Accessor.Get<OccupyWorkEntity>(workplace) = new(worker->Entity);
        *Accessor.Get<OccupyWorkEntity>(worker) = new(workplace->Entity);
    }
}
