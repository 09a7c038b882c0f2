/*
 * Three batch jobs advance the city's buildings by one frame per pass and gather what is displayed
 * over them. ConstructionState decides which of them acts: the first job moves it through
 * construction, the second runs timers only in the Normal and CompletionOfConstruction states, and
 * the third shows bubbles only in Normal. A timer counts frames in Birth up to End. What is to be
 * shown goes into buffers, keyed by the index of the building's entity. The first job also lends
 * its helpers for workers and rotation to the other two.
 */
using Engine.Entities;
using Engine.Jobs;
using Engine.Memory;
using Framework.Base;
using Framework.World;

namespace Game.Modes;

/// <summary>Advances buildings from the start of construction work until they are replaced by their next level.</summary>
public unsafe struct ConstructionCheckingJob : IBatchJob
{
    public WorldValues* World;
    public UnmanagedBuffer<MountData<ConstructionUIData>> Shown;

    public readonly void Execute(ChunkView batch, int index)
    {
        foreach (var entity in batch.Get(default(EntityHandle)))
            Check(World->Nodes[entity]);
    }

    /// <summary>Disconnects a workplace from its worker, who is free as soon as he has put his tools away.</summary>
    internal static void Release(WorldValues* world, EntityNode* workplace)
    {
        // The link is stored on both sides, in the workplace and in the worker. Without a worker
        // there is nothing to undo, so a second call does no harm.
        var worker = world->Accessor.Get<OccupyWorkEntity>(workplace, safety: true);
        if (worker == null || worker->Value == Entity.Null)
            return;
        // If the worker's node can't be found, only the workplace's side is cleared. That side is
        // cleared last because its value is needed for this lookup.
        if (world->Nodes.TryGet(worker->Value, out var node, EntityRequireLevel.NotNull))
        {
            *world->Accessor.Get<OccupyWorkEntity>(node) = default;
            world->Accessor.Get<RobotEntity>(node)->WorkState = CityWorkState.Worked;
        }
        *worker = default;
    }

    /// <summary>
    /// Every rotation other than Left counts as right.
    /// </summary>
    internal static bool IsRight(WorldValues* world, EntityNode* building) =>
        world->Accessor.GetRotation(building)->Value != CityBuildingRotation.Left;

    private readonly void Check(EntityNode* building)
    {
        var state = World->Accessor.Get<ConstructionState>(building);
        var timer = World->Accessor.Get<ConstructionTimer>(building);
        var status = World->Accessor.GetStatus(building);
        // Runs before the switch, so the cases see the state that this pass has reached. A state
        // that a case sets itself is handled in the next pass at the earliest.
        state->UpdateState(ref *timer);
        switch (state->StateType)
        {
            case ConstructionStateType.UnderConstruction:
                // Added anew in each pass while the work goes on, with the current timer values.
                Shown.Add(new MountData<ConstructionUIData>(
                    building->Entity.Index,
                    new(timer->Timer, timer->End, building->Entity, IsRight(World, building), state->WorkType)));
                status->Set(ActorStatusType.CompletionOfConstruction, false);
                status->Set(ActorStatusType.UnderConstruction, true);
                break;
            case ConstructionStateType.CompletionOfConstructionSkill:
                // The worker is released before the player confirms the building, so he doesn't
                // have to wait for that. The statuses for the finished work follow in the next
                // pass, under ToBeConfirmed.
                Release(World, building);
                state->Set(ConstructionStateType.ToBeConfirmed, ConstructionWorkType.None);
                break;
            // Sets no further state, so the same statuses are written again in each pass for as
            // long as this state lasts.
            case ConstructionStateType.ToBeConfirmed:
                status->Set(ActorStatusType.UnderConstruction, false);
                status->Set(ActorStatusType.CompletionOfConstruction, true);
                status->Set(ActorStatusType.Invisibility, true);
                status->Set(ActorStatusType.Angry, false);
                break;
            case ConstructionStateType.CompletionOfConstruction:
                Rise(building);
                status->Set(ActorStatusType.CompletionOfConstruction, false);
                status->Set(ActorStatusType.UnderConstruction, false);
                // Disposed has no case here, which keeps the next pass from launching the
                // evolution skill a second time. It is set even if Rise found no skill.
                state->Set(ConstructionStateType.Disposed, ConstructionWorkType.None);
                break;
        }
    }

    /// <summary>Launches the skill that replaces the building by its next level.</summary>
    private readonly void Rise(EntityNode* building)
    {
        var evolution = EntityNode.GetFirstFilterChild(building, CommonFilterUtil.EvolutionSkillFilter);
        // The launch is scheduled for the frame after the current one, with the building itself as
        // the launching node and no target.
        if (World->Nodes.TryGet(evolution, out var skill, EntityRequireLevel.NotDispose))
            World->Accessor.GetInput(skill)->Launch(building, World->Time.Frame + 1, default(float4), default(EntityAbbr));
        else
            Log.Error($"can't find upgrade launcher by key = {building->Id}");
    }
}

/// <summary>Advances the timers of buildings: productions, searches and studies.</summary>
public unsafe struct CityTimerCheckingJob : IBatchJob
{
    public WorldValues* World;
    /// <summary>
    /// Holds the produced resources until they are collected; Produce asks it for space before it
    /// counts on.
    /// </summary>
    public CityResourcesStorage Stock;

    /// <summary>Set to true when a production starts or ends.</summary>
    public bool* HasProduced;

    public readonly void Execute(ChunkView batch, int index)
    {
        foreach (var entity in batch.Get(default(EntityHandle)))
        {
            var building = World->Nodes[entity];
            // Buildings under construction or waiting for confirmation are skipped, so their
            // timers stand still meanwhile.
            if (World->Accessor.Get<ConstructionState>(building)->StateType
                is not (ConstructionStateType.Normal or ConstructionStateType.CompletionOfConstruction))
                continue;
            // Caught for each building separately, so that one failure is reported with the
            // building's id and the rest of the batch still runs.
            try { Check(building); }
            catch (Exception exception) { JobSystem.Report(exception, building->Id); }
        }
    }

    private readonly void Check(EntityNode* building)
    {
        var timer = World->Accessor.Get<CityTimer>(building);
        var status = World->Accessor.GetStatus(building);
        switch (timer->Type)
        {
            case CityTimerType.Development:
                Study(building, timer, status);
                break;
            case CityTimerType.Search:
                Search(building, timer, status);
                break;
            case CityTimerType.Produce:
                Produce(building, timer, status);
                break;
        }
    }

    /// <summary>
    /// Counts a study that was started elsewhere; nothing here starts its timer. With End at 300,
    /// the pass that raises Birth from 299 to 300 ends it: FrameCount becomes 300, BuildWorking is
    /// cleared and the state becomes Worked.
    /// </summary>
    private readonly void Study(EntityNode* building, CityTimer* timer, ActorStatusComponent* status)
    {
        var study = World->Accessor.Get<TechnologyTreeEntity>(building);
        if (!timer->Started || timer->IsPause)
        {
            // A finished study leaves its timer paused and comes through here until its state is
            // set back to Normal. Only then is the timer stopped.
            if (study->State == CityWorkState.Normal)
                timer->Stop();
            return;
        }
        if (study->State != CityWorkState.Working)
            return;
        timer->Birth++;
        // Copies the progress into the study, limited to End.
        study->FrameCount = Math.Min(timer->Birth, timer->End);
        status->Set(ActorStatusType.BuildWorking, timer->Birth < timer->End);
        if (timer->Birth < timer->End)
            return;
        timer->Pause();
        study->State = CityWorkState.Worked;
    }

    /// <summary>
    /// The timer follows the state of the debris: paused in PreWork, running in Working, and left
    /// alone otherwise.
    /// </summary>
    private readonly void Search(EntityNode* heap, CityTimer* timer, ActorStatusComponent* status)
    {
        var debris = World->Accessor.Get<DebrisPilesEntity>(heap);
        if (debris->State == CityWorkState.PreWork)
            timer->Pause();
        if (debris->State != CityWorkState.Working)
            return;
        // Called in each working pass, to resume a timer that PreWork has paused. A timer that
        // still isn't started afterwards doesn't count.
        timer->Play();
        if (!timer->Started)
            return;
        status->Set(ActorStatusType.BuildWorking, ++timer->Birth < timer->End);
        if (timer->Birth < timer->End)
            return;
        timer->Stop();
        debris->State = CityWorkState.Worked;
        // The search is over, so the worker is freed here in the same way as after construction.
        ConstructionCheckingJob.Release(World, heap);
    }

    private readonly void Produce(EntityNode* building, CityTimer* timer, ActorStatusComponent* status)
    {
        // Checked before anything else, so a full building neither counts nor starts a round. Once
        // there is space again, an AutoStart timer starts anew below.
        if (Stock.CheckTempResourcesBufferIsFull(building))
        {
            status->Set(ActorStatusType.BuildWorking, false);
            timer->Stop();
            return;
        }
        var production = World->Accessor.Get<ProductionEntity>(building);
        // Without AutoStart, a round begins only when other code starts the timer.
        if (timer->AutoStart && !timer->Started)
        {
            timer->Start(production->UnitTimer, 1);
            *HasProduced = true;
        }
        status->Set(ActorStatusType.BuildWorking, timer->Started);
        // The pass that starts a round already counts as its first frame.
        if (!timer->Started || ++timer->Birth < timer->End)
            return;
        Stock.SpawnTempWarehouseResources(building, production->UnitCount);
        // Stopping makes the next pass start another round if AutoStart is set and there is still
        // space.
        timer->Stop();
        *HasProduced = true;
    }
}

/// <summary>Collects what is shown over idle buildings.</summary>
public unsafe struct BubbleEffectCheckingJob : IBatchJob
{
    public WorldValues* World;
    /// <summary>
    /// Check fills at most one of these four buffers for a building, depending on its bubble type.
    /// </summary>
    public UnmanagedBuffer<MountData<SecondProductionUIData>> Stocks;
    public UnmanagedBuffer<MountData<ProductionTimeUIData>> Productions;
    public UnmanagedBuffer<MountData<TimerUIData>> Timers;
    public UnmanagedBuffer<MountData<WarehouseTipUIData>> FullWarehouses;

    public readonly void Execute(ChunkView batch, int index)
    {
        foreach (var entity in batch.Get(default(EntityHandle)))
        {
            var building = World->Nodes[entity];
            if (World->Accessor.Get<ConstructionState>(building)->StateType != ConstructionStateType.Normal)
                continue;
            // Get throws when a component is missing. The error is reported here, and only this
            // building goes without its bubble.
            try { Check(building); }
            catch (Exception exception) { JobSystem.Report(exception, building->Id); }
        }
    }

    private readonly void Check(EntityNode* building)
    {
        switch (World->Accessor.Get<CityBubbleEffect>(building)->Type)
        {
            case CityBubbleEffectType.ShowWarehouse:
                ShowStock(building, Get<WarehouseEntity>(building, "ID->{0} can not find WarehouseEntity component"));
                break;
            case CityBubbleEffectType.ShowProducing:
                const string missing = "ID->{0} can not find ProductionEntity or CityTimer component";
                ShowProduction(building, Get<ProductionEntity>(building, missing), Get<CityTimer>(building, missing));
                break;
            case CityBubbleEffectType.ShowTimer:
                ShowTimer(building, Get<CityTimer>(building, "ID->{0} can not find CityTimer component"));
                break;
            case CityBubbleEffectType.ShowWarehouseTip:
                var store = Get<WarehouseEntity>(building, "找不到仓库,ID->{0}");
                if (store->CurrentStorage >= store->MaxStorageCapacity)
                    FullWarehouses.Add(new MountData<WarehouseTipUIData>(building->Entity.Index, default));
                break;
        }
    }

    private readonly void ShowStock(EntityNode* building, WarehouseEntity* store)
    {
        if (store->CurrentStorage < 1)
            return;
        // An ItemKey of -1 means that the store names no item itself. The item then comes from the
        // building's production, whose component is required only in that case.
        Stocks.Add(new MountData<SecondProductionUIData>(building->Entity.Index, new()
        {
            ItemKey = store->ItemKey != -1
                ? store->ItemKey
                : Get<ProductionEntity>(building, "ID->{0} can not find ProductionEntity component")->ItemKey,
            IsFull = store->CurrentStorage >= store->MaxStorageCapacity,
            Entity = building,
        }));
    }

    /// <summary>
    /// The scale is the finished share: Birth 30 of End 120 gives 0.25. An End below 1 counts as
    /// complete, which also avoids a division by zero.
    /// </summary>
    private readonly void ShowProduction(EntityNode* building, ProductionEntity* production, CityTimer* timer) =>
        Productions.Add(new MountData<ProductionTimeUIData>(
            building->Entity.Index, new(timer->End < 1 ? 1 : (float)timer->Birth / timer->End, production->ItemKey)));

    private readonly void ShowTimer(EntityNode* building, CityTimer* timer)
    {
        if (!timer->Started)
            return;
        // Tells the two users of this bubble apart: a building without a study is shown as debris,
        // with -1 as its AssetId. Frame is the time left, for example 180 at Birth 120 of End 300.
        var study = World->Accessor.Get<TechnologyTreeEntity>(building, safety: true);
        Timers.Add(new MountData<TimerUIData>(building->Entity.Index, new()
        {
            IsRight = ConstructionCheckingJob.IsRight(World, building),
            Scale = timer->End < 1 ? 1 : (float)timer->Birth / timer->End,
            Frame = timer->End - timer->Birth,
            Entity = building,
            AssetId = study == null ? -1 : study->Id,
            Type = study == null ? TimerUIDataType.DebrisPilesEntity : TimerUIDataType.TechnologyEntity,
        }));
    }

    /// <param name="building">The building with the component.</param>
    /// <param name="missing">The error message if the component is missing.</param>
    private readonly T* Get<T>(EntityNode* building, string missing) where T : unmanaged
    {
        // The safe lookup gives null for a missing component, which becomes an error that names
        // the building's id.
        var component = World->Accessor.Get<T>(building, safety: true);
        return component != null ? component : throw new InvalidOperationException(string.Format(missing, building->Id));
    }
}
