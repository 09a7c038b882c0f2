using Engine.Entities;
using Engine.Machine;
using Engine.Memory;
using Framework.App;
using Framework.Assets;
using Framework.Map;
using Framework.Presentation;
using Framework.Ui;
using Framework.World;
using Game.Data;

namespace Game.Modes;

public class CombatMapMainSystemWrapper : CombatSystemWrapper<CombatMapMainSystem>, ICombatRuntimeTypeFilter, ISingletonArchetypeBuilder
{
    public bool CanRun(CombatRuntimeType type) => type == CombatRuntimeType.Normal;

    public void BuildArchetype(List<ComponentType> types)
    {
        types.Attach<MainPlayerComponent>();
        types.Attach<CombatMapMainComponent>();
    }
}

/// <summary>
/// Controls a level from its preparation to its end: it spawns the creators of the waves, launches them when the fight starts, and decides
/// the result after the last wave. The screen starts the fight, and ends the level after the result.
/// </summary>
public unsafe partial class CombatMapMainSystem : HeroCommandSystem<CombatMapMainSystemWrapper>
{
    private const int MostCreators = 32;

    private UnmanagedBuffer<int> _creatorIds;
    private UnmanagedBuffer<Entity> _waves;
    private EntityQuery _bodies, _targeting, _creators;
    private bool _isRunning;
    private Defenders? _defenders;
    private Bonds? _bonds;
    private Standstill? _standstill;
    private BastionWounds? _wounds;

    /// <summary>The player's run through the breach, if the level is part of one.</summary>
    private RogueFight? _rogue;

    public CombatMapMain Configs { get; private set; } = null!;

    /// <summary>The authored entities of the map, including the creators of the waves.</summary>
    public MapStaticEntities? EntitiesConfigs { get; private set; }

    /// <summary>The player's entity; empty until it exists.</summary>
    public Entity MainPlayer { get; private set; }

    /// <summary>The status of the level at the start of this tick.</summary>
    public CombatStatus Status { get; private set; } = CombatStatus.Prepare;

    /// <summary>Whether the waves may start. The screen sets it when the player starts the fight.</summary>
    public bool AutoStartCombat { get; set; }

    public EntityFilterCombination PropRefreshFilter { get; private set; }
    public EntityFilterCombination MonsterFilter { get; private set; }
    public EntityFilterCombination BrokenFilter { get; private set; }

    /// <summary>Launches the waves of all creators.</summary>
    public void StartCombat()
    {
        if (_creatorIds.Count == 0)
            return;
        State.Dispatch(new StartCombatJob
        {
            Ids = _creatorIds,
            Kinds = State.GetComponentHandle<EntityId>(isReadOnly: true),
            Inputs = State.GetComponentHandle<LauncherInput>(),
            Frame = Time.Frame + 1,
        }, _creators).Complete();
    }

    /// <summary>Adds the creators to a list.</summary>
    public void GetWaveEntity(UnmanagedBuffer<Entity> list)
    {
        if (_creatorIds.Count == 0)
            return;
        State.Dispatch(new GetWaveEntityJob
        {
            Ids = _creatorIds,
            Kinds = State.GetComponentHandle<EntityId>(isReadOnly: true),
            Found = list,
        }, _creators).Complete();
    }

    /// <summary>Spawns the creators of a wave, which exist from the next tick on.</summary>
    public void GenerateCreator(int wave)
    {
        if (EntitiesConfigs?.Find("wave" + wave) is not { } batch)
            return;
        _creatorIds.Clear();
        EntitiesConfigs.Spawn(batch, kind => _creatorIds.Add(kind));
    }

    /// <summary>The range that a unit of the player will have, with what its card has won in the breach.</summary>
    public float GetRange(CardNumberEntityGen numbers) =>
        _rogue?.AddBuffs(UnitNumberIds.UnitOf(numbers.Id), numbers.Range) ?? numbers.Range;

    protected override void OnCreate()
    {
        Configs = World.FindComponent<CombatMapMain>(true) ?? throw new InvalidOperationException("The level's map has no settings.");
        EntitiesConfigs = World.FindComponent<MapStaticEntities>(true);
        _bodies = this.NotDispose(RO<EntityClassify>(), RO<MiniPhysicsBody>());
        _targeting = this.ActiveQuery(RW<EntityTarget>());
        _creators = this.ActiveQuery(RO<EntityId>(), RW<LauncherInput>());
        _activeBodies = this.ActiveQuery(RO<EntityClassify>(), RO<MiniPhysicsBody>());
        _classified = this.ActiveQuery(RO<EntityClassify>());
        Input = World.GetEcsSystem<OperationInputSystem>();
        PropSeed = (int)GameTime.Clock.UtcNow.Ticks;
        PropRefreshFilter = Read(Configs.data.PropRefreshFilter);
        MonsterFilter = Read(Configs.data.MonsterFilter);
        BrokenFilter = Read(Configs.data.BrokenFilter);
        _creatorIds = new(MostCreators, AllocatorKind.Persistent);
        _waves = new(MostCreators, AllocatorKind.Persistent);
        // No guide has to start a level that was won before.
        var isKnown = World.Require<LevelDataManger>().GetCurLevelPassInfo();
        AutoStartCombat = Configs.AutoStartCombat || isKnown;
        Configs.AutoRefresh |= isKnown;
        World.SetSingleton(new CombatMapMainComponent(CombatStatus.Prepare));
    }

    protected override void OnDestroy()
    {
        _creatorIds.Dispose();
        _waves.Dispose();
    }

    protected override void OnUpdate()
    {
        Status = World.GetSingleton<CombatMapMainComponent>().Status;
        if (MainPlayer == Entity.Null)
            FindPlayer();
        Hand?.Update();
        _rogue?.Update();
        _defenders?.Update();
        _bonds?.Update(_defenders!.Standing);
        RecordEnemyKinds();
        WatchBastion();
        if (Status == CombatStatus.Prepare)
            WaitForOpening();
        ShareStatus();
        if (Status == CombatStatus.Prepare && _creatorIds.Count == 0)
        {
            GenerateCreator(1);
            if (_creatorIds.Count == 0)
                return;
        }
        if (Status == CombatStatus.Combat && _creatorIds.Count != 0 && AutoStartCombat)
            Begin();
        if (_isRunning && Status == CombatStatus.Combat && !IsAnyWaveAlive()
            && (CountEnemies() == 0 || (_standstill ??= new(World, _bodies)).Lasts()))
            DecideResult();
        State.Dispatch(new DropTargetSetJob
        {
            Targets = State.GetComponentHandle<EntityTarget>(),
            Classifies = State.GetComponentHandle<EntityClassify>(isReadOnly: true),
            Lives = State.GetComponentHandle<EntityLived>(isReadOnly: true),
            Nodes = Nodes,
            LatestBirth = Time.Frame - Configs.data.AutoPickupDropTime * Tick.Rate,
        }, _targeting).Complete();
    }

    private static EntityFilterCombination Read(EntityFilterCombinationAssetReference? filter) =>
        ConfigsManager.Instance.Read<EntityFilterCombinationInfo>(filter?.GetKey() ?? 0)?.Data
        ?? throw new InvalidOperationException("The level's configuration lacks a filter.");

    /// <summary>Opens the level's screen when the player's entity exists.</summary>
    private void FindPlayer()
    {
        MainPlayer = World.GetSingleton<MainPlayerComponent>().Value;
        if (MainPlayer == Entity.Null)
            return;
        Hand = new(this);
        _defenders = new(this);
        _bonds = new(this);
        _wounds = new(this, _defenders);
        if (World.Require<LevelDataManger>().CurrentLevel is { IsRogue: true })
            _rogue = new(this);
        World.PlaySpeed = GameApp.SingleLevel?.Speed ?? 1;
        if (UIKey.GetKey(Configs.data.MainUI) is { } key)
            NeededScreen.Open(World, key, this);
    }

    /// <summary>Writes the status of the level to the world's blackboard, for skills and minds.</summary>
    private void ShareStatus()
    {
        var values = World.GetSingleton<EntityBlackboard>();
        values.SetProperty(EntityBlackboardDefine.WorldStatus, Status);
        values.SetProperty(BlackboardSlots.World.IsUnderWay, Status == CombatStatus.Combat && _begun > 0 ? 1 : 0);
        World.SetSingleton(values);
    }

    private void Begin()
    {
        StartCombat();
        World.Values->Events.Raise(SystemEventType.RoundBegin, World.Singleton);
        _waves.Clear();
        GetWaveEntity(_waves);
        _creatorIds.Clear();
        _isRunning = true;
        _begun = Time.Frame;
    }

    private void DecideResult()
    {
        _isRunning = false;
        World.Values->Events.Raise(SystemEventType.RoundEnd, World.Singleton);
        var isLost = World.EntityManager.Get<EntityResources>(MainPlayer).Hp <= 0 || HasBastionFallen;
        World.SetSingleton(new CombatMapMainComponent(isLost ? CombatStatus.Failed : CombatStatus.Succeed));
    }

    /// <summary>Lets no more enemies come: without minds, newcomers would only push each other out of the gate.</summary>
    private void CloseGates()
    {
        for (var i = 0; i < _waves.Count; i++)
        {
            if (Nodes.TryGet(*_waves[i], out var gate, EntityRequireLevel.NotDispose))
                gate->SetDispose();
        }
    }

    private bool IsAnyWaveAlive()
    {
        for (var i = 0; i < _waves.Count; i++)
        {
            if (Nodes.TryGet(*_waves[i], out _, EntityRequireLevel.NotDispose))
                return true;
        }
        return false;
    }

    private int CountEnemies()
    {
        var count = 0;
        var job = new CombatOverJob { Count = &count, Classifies = State.GetComponentHandle<EntityClassify>(isReadOnly: true) };
        State.Dispatch(job, _bodies).Complete();
        return count;
    }
}
