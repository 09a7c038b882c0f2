using Engine.Entities;
using Engine.Input;
using Engine.Jobs;
using Engine.Maths;
using Engine.Memory;
using Engine.Motion;
using Engine.Objects;
using Framework.Assets;
using Framework.Combat;
using Framework.Presentation;
using Framework.Ui;
using Framework.World;
using Game.Data;

namespace Game.Modes;

/// <summary>Worlds have this system only where the installation allows to debug.</summary>
public class PMSystemSystemWrapper : CombatSystemWrapper<PMSystem>, ICombatRuntimeTypeFilter
{
    public bool CanRun(CombatRuntimeType type) => type == CombatRuntimeType.Normal && DebugKeys.AreAllowed;
}

/// <summary>A number triple for all entities of a kind.</summary>
public record struct PMData(int id, float3 data);

/// <summary>Runs debug commands at the start of a tick, and handles the keys of the debug views.</summary>
public unsafe class PMSystem : CombatSystem<PMSystemSystemWrapper>, IInputUpdate
{
    /// <summary>The keys that show the shapes of bodies and triggers, and that switch the free camera.</summary>
    private const Key ShapesKey = Key.F3, CameraKey = Key.F4;

    /// <summary>The speed of the free camera, and the largest distance from the origin to which the wheel moves it.</summary>
    private const float CameraSpeed = 30, CameraReach = 500;

    /// <summary>How many kinds can be resized in one go.</summary>
    private const int MostSizes = 32;

    private const float LargestBody = 100, SlowestSpeed = 0.1f, FastestSpeed = 100;

    private const int Supplies = 500_000;

    /// <summary>What a city lives on, and at the end what skills are upgraded with.</summary>
    private static readonly int[] SuppliedItems =
        [ItemIds.Coin, ItemIds.Diamond, ItemIds.Steel, ItemIds.Stone, ItemIds.GoldEnergy, ItemIds.Energy, ItemIds.Gear, 30012];

    private PMCommondManger _commands = null!;
    private ItemDataManager _items = null!;
    private EntityQuery _bodies, _paths;
    private UnmanagedBuffer<PMData> idDataMap;
    private FreeCameraX? _freeCamera;

    private CombatMapMainSystem? Level => World.FindSystem<CombatMapMainSystem>();

    /// <summary>Opens or closes the panel on which commands are typed.</summary>
    public void ShowPMUI(bool show)
    {
        if (UIKey.GetKey("PMPanel") is not { } panel)
            return;
        if (show)
            UIHelper.Show(World.Context!, panel, this);
        else
            UIHelper.Hide(World.Context!, panel);
    }

    /// <summary>Asks for a command in the next tick. A later one for the same id takes its place.</summary>
    public void AddCommond(PMType type, int id, float3 value)
    {
        if (!_commands.PMCommond.TryGetValue(type, out var item))
            _commands.PMCommond.Add(type, item = new());
        item.Datas[id] = value;
    }

    /// <summary>Says why a command can't be carried out now; null if it can.</summary>
    public string? FindFault(PMType type, int id, float3 value) => type switch
    {
        PMType.ChangeGameRes or PMType.UnLimitMP or PMType.CreateMonster when Level is not { Status: CombatStatus.Combat } =>
            "现在没有进行中的战斗",
        PMType.ChangeCollision when value.X is < 0 or > LargestBody || value.Y is < 0 or > LargestBody => $"大小必须在0到{LargestBody}之间",
        PMType.ChangePlayerSpeed when value.X is < SlowestSpeed or > FastestSpeed => $"速度必须在{SlowestSpeed}到{FastestSpeed}之间",
        PMType.ChangedResources => FindItemFault(id, value.X),
        PMType.CreateMonster => FindMonsterFault(id, (int)value.X),
        _ => null,
    };

    /// <summary>Sends a monster along the level's first path.</summary>
    public void CreateMonster(int id, int level)
    {
        if (FindMonsterFault(id, level) is { } fault)
            throw new InvalidOperationException(fault);
        var numbers = World.Require<LevelDataManger>().CurrentLevel!.GetChapterMonsterNumber(FindNumbers(id, level));
        World.Require<OriginalNumberManager>().UpdateNumber(id, 0, numbers);

        var owner = FindPathOwner();
        var request = World.EntitySystem.Spawner.Spawn(id);
        request.Writer.Write(new EntityClassify(EntityCamp.CampB));
        request.Writer.Write(new Translation { Value = Accessor.GetBuffer<VertexPathComponent>(Nodes[owner])[0]->Value.GetPoint(0) });
        request.Writer.WriteRaw(new VertexPathRefComponent { RefEntity = owner });
        request.Finish();
    }

    public void InputUpdate()
    {
        if (DebugKeys.WasPressed(ShapesKey) && World.GetEcsSystem<CombatVisualDebugSystem>()?._gui is { } shapes)
            shapes.bEnableDebug = !shapes.bEnableDebug;
        if (DebugKeys.WasPressed(CameraKey))
            SetFreeCamera(_freeCamera == null);
    }

    protected override void OnCreate()
    {
        _commands = World.Require<PMCommondManger>();
        _items = World.Require<ItemDataManager>();
        _bodies = this.ActiveQuery(RO<EntityId>(), RW<MiniPhysicsBody>());
        _paths = this.ActiveQuery(RO<VertexPathComponent>());
        idDataMap = new(MostSizes, AllocatorKind.Persistent);
    }

    protected override void OnDestroy()
    {
        SetFreeCamera(false);
        idDataMap.Dispose();
    }

    protected override void OnUpdate()
    {
        // A city has no stores before its saved state has come back.
        if (_commands.PMCommond.Count == 0 || CityMainSystem.Instance is { IsInit: true })
            return;
        // Systems before this one may still be at work on what changes here.
        JobSystem.CompleteAll();
        if (Take(PMType.ChangeCollision) is { } sizes)
            Resize(sizes);
        if (Take(PMType.ChangePlayerSpeed) is { } speeds)
            World.PlaySpeed = speeds.Values.First().X;
        if (Take(PMType.ChangeGameRes) is { } results && Level is { Status: CombatStatus.Combat })
            World.SetSingleton(new CombatMapMainComponent(results.Values.First().X >= 0 ? CombatStatus.Succeed : CombatStatus.Failed));
        if (_commands.PMCommond.ContainsKey(PMType.UnLimitMP))
            FillMana();
        if (Take(PMType.UnLimitCityResource) != null)
            Array.ForEach(SuppliedItems, item => ChangeItem(item, Supplies));
        foreach (var (item, count) in Take(PMType.ChangedResources) ?? [])
            ChangeItem(item, (int)count.X);
        foreach (var (monster, level) in Take(PMType.CreateMonster) ?? [])
            CreateMonster(monster, (int)level.X);
    }

    /// <summary>Lets the developer move the main camera instead of the game, or ends that.</summary>
    private void SetFreeCamera(bool isFree)
    {
        if (isFree == (_freeCamera != null) || CameraManager.Instance is not { } manager)
            return;
        manager.AllowChange = !isFree;
        manager.GetComponent<CameraRig>()!.Enabled = !isFree;
        if (!isFree)
        {
            Lifetime.DestroyNow(_freeCamera);
            _freeCamera = null;
            return;
        }
        _freeCamera = manager.GameObject.AddComponent<FreeCameraX>();
        _freeCamera._resetTrans = manager.Transform.LocalPosition;
        _freeCamera._resetAngles = Mathematics.ToEuler(manager.Transform.LocalRotation);
        _freeCamera.m_speed = CameraSpeed;
        _freeCamera.m_sSpeed = CameraSpeed;
        _freeCamera.m_mSpeed = CameraSpeed;
        _freeCamera.m_maxDistance = CameraReach;
    }

    private Dictionary<int, float3>? Take(PMType type) => _commands.PMCommond.Remove(type, out var item) ? item.Datas : null;

    private void Resize(Dictionary<int, float3> sizes)
    {
        foreach (var some in sizes.Chunk(MostSizes))
        {
            idDataMap.Clear();
            foreach (var (id, size) in some)
                idDataMap.Add(new PMData(id, size));
            State.Dispatch(new ResizeJob(State, idDataMap), _bodies).Complete();
        }
    }

    private void FillMana()
    {
        if (!Nodes.TryGet(World.GetSingleton<MainPlayerComponent>().Value, out var player, EntityRequireLevel.MustAlive))
            return;
        var resources = Accessor.GetResources(player, safety: true);
        if (resources != null)
            resources->Mp = (int)Accessor.GetNumber(player)->Value.MAX_MP;
    }

    private void ChangeItem(int id, int count)
    {
        if (count > 0)
            _items.Give([new(id, count)]);
        else if (CityMainSystem.Instance is { } city)
            city.CityResources.UsePlayerResources(id, -count);
        else
            _items.RemoveItem(id, -count);
    }

    private string? FindItemFault(int id, float count)
    {
        if (_items.GetItemInfo(id) is not { } item)
            return $"没有编号为{id}的物品";
        if (count > _items.GetRoom(id))
            return $"{item.Name}最多还能增加{_items.GetRoom(id)}";
        return -count > _items.GetItemNum(id) ? $"{item.Name}只有{_items.GetItemNum(id)}" : null;
    }

    private string? FindMonsterFault(int id, int level)
    {
        if (FindNumbers(id, level) == null)
            return $"没有编号为{id}的{level}级怪物";
        if (!ConfigsManager.Instance.Have(id))
            return "这一关没有准备这种怪物";
        return FindPathOwner() == Entity.Null ? "这一关没有路" : null;
    }

    private MonsterNumberEntityGen? FindNumbers(int id, int level) =>
        id is > 0 and < int.MaxValue / UnitNumberIds.Levels && level is >= 0 and < UnitNumberIds.Levels
            ? World.Require<MonsterNumberDBModelGen>().GetData(UnitNumberIds.At(id, level)) : null;

    private Entity FindPathOwner()
    {
        foreach (var owner in new FoundEntities(_paths))
            return owner;
        return Entity.Null;
    }

    /// <summary>Gives bodies another width and height, and no weight.</summary>
    private readonly struct ResizeJob(in SystemState state, UnmanagedBuffer<PMData> sizes) : IBatchJob
    {
        private readonly ComponentHandle<EntityId> _ids = state.GetComponentHandle<EntityId>(isReadOnly: true);
        private readonly ComponentHandle<MiniPhysicsBody> _bodies = state.GetComponentHandle<MiniPhysicsBody>();

        public void Execute(ChunkView batch, int index)
        {
            var ids = batch.Get(_ids);
            var bodies = batch.Get(_bodies);
            for (var i = 0; i < ids.Length; i++)
            {
                foreach (var (id, size) in sizes.AsSpan())
                {
                    if (id != ids[i].Value)
                        continue;
                    bodies[i].Shape.Values = new(size.X, size.Y, size.X);
                    bodies[i].Weight = 0;
                    break;
                }
            }
        }
    }
}
