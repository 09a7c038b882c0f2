using System.Diagnostics;
using BenchmarkDotNet.Attributes;
using Benchmarks.World;
using Engine.Content;
using Engine.Entities;
using Engine.Jobs;
using Engine.Memory;
using Engine.Objects;
using Framework.Ai;
using Framework.Assets;
using Framework.Base;
using Framework.Combat;
using Framework.Map;
using Framework.World;
using Game.Modes;

namespace Benchmarks.Combat;

/// <summary>
/// A full fight in the game's own world, with its own kinds, as it is calculated without a screen. Enemies walk round the way of the first
/// level, past towers and the bastion. Nobody ever falls.
/// </summary>
public class FightBenchmarks
{
    private const int Enemies = 100, Towers = 19, Fighters = Enemies + Towers + 1, Shots = 60, Skills = 800;
    private const int BoltTower = 2001, Bastion = 3800, Ambush = 1, Buff = 2;

    /// <summary>Skills of a tower, so many that as many shots fly as are wanted.</summary>
    private const int TowerSkills = 3;

    /// <summary>In units per second.</summary>
    private const float EnemySpeed = 2;

    /// <summary>Ticks until as many shots begin as end.</summary>
    private const int Opening = 150;

    /// <summary>Ticks in a second of the fight: each attack comes about once in that time.</summary>
    private const int Second = 30;

    /// <summary>Ticks after which all attacks have come a whole number of times: towers shoot every 24.</summary>
    private const int Round = 4 * Second;

    private static readonly int[] EnemyKinds = [3001, 3002, 3003, 3004, 3005, 3006, 3007, 3008];

    private readonly List<MeasuredGroup> _systems = [];
    private readonly Dictionary<int, IIdentityData> _records = [];
    private BenchmarkWorld _fight = null!;
    private TimeSpan _shortest = TimeSpan.MaxValue;

    [Params(0, 3)]
    public int Workers { get; set; }

    [GlobalSetup]
    public void Fill()
    {
        JobSystem.WorkerCount = Workers;
        var gate = ReadContent();
        var way = Array.ConvertAll(gate.Read<VertexPathInternalComponentWrapper>()!.Items[0].Path!.Vertices, vertex => vertex.Position);
        Prepare(BoltTower, TowerSkills, 4, 2);
        Prepare(Bastion, TowerSkills, 3, 2);
        foreach (var kind in EnemyKinds)
        {
            Prepare(kind, 1, 3, 2);
            var patrol = Read(kind).Read<VertexPathPatrolWrapper>()!;
            patrol.Options = VertexPathPatrolOptions.Loopable;
            // So they never crowd together.
            patrol.Speed = EnemySpeed;
        }

        var authored = _records.Values.OfType<CombatWorldData>().Single(world => world.Name == "Combat");
        var data = new CombatWorldData { Name = authored.Name, TickRate = authored.TickRate };
        foreach (var system in authored.groups.SelectMany(group => group.Systems))
        {
            var measured = system is BehaviorSystemWrapper minds ? new MindsWrapper { Capacity = minds.Capacity } : system;
            data.groups.Add(new MeasuredGroupWrapper(_systems) { systems = { measured } });
        }
        _fight = new(_records.Values, data, CombatRuntimeType.Simulation);

        var owner = Spawn(gate.Key, way[0], EntityCamp.CampB);
        for (var i = 0; i < Enemies; i++)
            Spawn(EnemyKinds[i % EnemyKinds.Length], PlaceOn(way, (float)i / Enemies), EntityCamp.CampB, owner);
        for (var i = 0; i < Towers; i++)
            Spawn(BoltTower, PlaceOn(way, (float)i / Towers) + new float3(2, 0, 2), EntityCamp.CampA);
        Spawn(Bastion, way[^1] + new float3(0, 0, 4), EntityCamp.CampA);
        for (var i = 0; i < Opening; i++)
            _fight.Tick();
        CheckAll();
        foreach (var system in _systems)
            system.Garbage = 0;
    }

    [Benchmark(OperationsPerInvoke = Second), Bound("a tick of a full fight", Nanoseconds = 800_000)]
    public void Play()
    {
        foreach (var system in _systems)
            system.Begin();
        for (var i = 0; i < Second; i++)
            _fight.Tick();
        var elapsed = _systems.Aggregate(TimeSpan.Zero, (sum, system) => sum + system.Elapsed);
        if (elapsed >= _shortest)
            return;
        _shortest = elapsed;
        foreach (var system in _systems)
            system.Keep();
    }

    /// <summary>
    /// Prints what each system took of a tick in the shortest second, and what it has left to the garbage collector in all.
    /// </summary>
    [GlobalCleanup]
    public void Empty()
    {
        CheckAll();
        foreach (var system in _systems.OrderByDescending(system => system.Kept))
        {
            var garbage = system.Garbage == 0 ? "" : $"  {system.Garbage} BYTES OF GARBAGE";
            BoundTable.Output.WriteLine($"  {system.Name,-62}{system.Kept.TotalMicroseconds / Second,9:0.0} µs{garbage}");
        }
        _fight.Dispose();
        ConfigAssetIds.Find = null;
        JobSystem.WorkerCount = 0;
    }

    /// <summary>Reads all records of the packed game, and gives the kind that has the way.</summary>
    private EntityData ReadContent()
    {
        ContentAssembly.Register(typeof(CombatWorld).Assembly);
        ContentAssembly.Register(typeof(CombatMapMain).Assembly);
        var catalog = new LocalCatalog(Path.Combine(AppContext.BaseDirectory, "../../Client/release/content/catalog.json"));
        var ids = Load<IDAssetMapAsset>("ConfigsManifest").elements.ToDictionary(pair => pair.Key, pair => pair.Id);
        ConfigAssetIds.Find = guid => ids.TryGetValue(guid, out var id) ? id : int.Parse(guid);
        foreach (var (guid, id) in ids)
        {
            var record = Load<ConfigAsset>(guid).Data;
            record.SetKey(id);
            Add(record);
        }
        var listener = new LauncherEventListenerWrapper { Listen = EventSourcesType.Parent, Events = EntityEventMask.ON_KILL };
        _records.Add(Ambush, new EntityData
        {
            Id = Ambush,
            components = { new EntityStaticWrapper(), new LauncherWrapper { data = new() }, listener },
        });
        var armour = new AccessoryNumberAttachmentWrapper { data = new() { Property = EntityNumberTypes.Armor, Value = 1 } };
        _records.Add(Buff, new EntityData
        {
            Id = Buff,
            components = { new EntityStaticWrapper(), new AccessoryAttachmentWrapper { data = { armour } } },
        });
        return Load<EntityDataAsset>("level/1-1/gate1").data;

        // With those that are authored inside it.
        void Add(IIdentityData record)
        {
            _records.Add(record.Key, record);
            var nested = new List<ScriptableAsset>();
            (record as INestedAssetCollector)?.CollectNestedAsset(nested);
            foreach (var asset in nested.OfType<ConfigAsset>())
            {
                if (asset.Data.Key == 0)
                    asset.Data.SetKey(asset.InstanceId);
                Add(asset.Data);
            }
        }

        T Load<T>(string key) where T : EngineObject
        {
            var request = catalog.Load<T>(key);
            request.WaitForCompletion();
            return request.Result ?? throw new InvalidOperationException($"{key} can't be read. ./play packs the content.");
        }
    }

    private EntityData Read(int kind) => (EntityData)_records[kind];

    /// <summary>Gives a kind more hit points than anybody can take, its own skill so many times, and others that only wait.</summary>
    private void Prepare(int kind, int skills, int ambushes, int buffs)
    {
        var data = Read(kind);
        // The fight has no tiles.
        data.Remove<StandOnTilesWrapper>();
        data.components.Add(new StandOnTilesWrapper { enabled = false });
        var numbers = data.components.OfType<CombatRoleNumberWrapper>().FirstOrDefault();
        if (numbers == null)
        {
            // It has no tables either, from which a tower has its numbers.
            numbers = new() { data = new() { Attack = 20, Range = 11, AttackTime = 0.8f } };
            data.components.Add(numbers);
            if (kind == BoltTower)
                data.NestedChildren = [];
        }
        numbers.ReadExcel = false;
        numbers.data.MAX_HP = 1e9f;
        data.Children =
        [
            .. data.Children.Take(1).SelectMany(child => Enumerable.Repeat(child, skills)),
            .. Enumerable.Repeat(new EntityFixedSubData { Asset = new($"{Ambush:000}") }, ambushes),
            .. Enumerable.Repeat(new EntityFixedSubData { Asset = new($"{Buff:000}") }, buffs),
        ];
    }

    private int Spawn(int kind, float3 place, EntityCamp camp, int wayOwner = 0)
    {
        var spawner = _fight.World.EntitySystem.Spawner;
        var instance = spawner.TaskIdentityGetter.Get();
        using var writer = new EntitySnapWriter(EntitySnapWriter.IdealSize, AllocatorKind.Temporary, spawner.Serializer);
        writer.Spawn(kind, instance, default, default, new(camp));
        writer.Write(new Translation { Value = place });
        if (wayOwner != 0)
            writer.WriteRaw(new VertexPathRefComponent { RefEntity = new EntitySerialized(wayOwner) });
        spawner.AddSnap(writer.Snap, EntitySnapType.Create);
        return instance;
    }

    private static float3 PlaceOn(float3[] way, float part)
    {
        var left = part * way.Zip(way.Skip(1), float3.Distance).Sum();
        for (var i = 1; i < way.Length; i++)
        {
            var length = float3.Distance(way[i - 1], way[i]);
            if (left <= length)
                return float3.Lerp(way[i - 1], way[i], left / length);
            left -= length;
        }
        return way[^1];
    }

    /// <summary>Plays some seconds, in which there must be as much as belongs to a full fight.</summary>
    private void CheckAll()
    {
        var entities = _fight.World.EntityManager;
        var fighters = entities.GetQuery(new QueryDescription().All<EntityResources>());
        var shots = entities.GetQuery(new QueryDescription().All<TargetTrace>());
        var skills = entities.GetQuery(new QueryDescription().All<EntityNodeComponent>().None(ComponentType.ReadOnly<Translation>()));
        var flying = 0f;
        for (var i = 0; i < Round; i++)
        {
            _fight.Tick();
            flying += (float)shots.Count / Round;
        }
        if (fighters.Count != Fighters || skills.Count < Skills || MathF.Abs(flying - Shots) > 0.25f * Shots)
            throw new InvalidOperationException($"It has {fighters.Count} fighters, {flying} shots, {skills.Count} skills and buffs.");
    }

    /// <summary>The enemies' minds, which worlds without a screen leave out.</summary>
    private sealed class MindsWrapper : BehaviorSystemWrapper, ICombatRuntimeTypeFilter
    {
        bool ICombatRuntimeTypeFilter.CanRun(CombatRuntimeType type) => true;
    }

    /// <summary>Each system has a group of its own, which measures it.</summary>
    private sealed class MeasuredGroupWrapper(List<MeasuredGroup> groups) : CombatSystemGroupWrapper
    {
        public override CombatSystemGroup Create()
        {
            var group = new MeasuredGroup { data = this };
            groups.Add(group);
            return group;
        }
    }

    private sealed class MeasuredGroup : CombatSystemGroup
    {
        public string Name => data.Systems[0].GetType().Name.Replace("Wrapper", "", StringComparison.Ordinal);

        public TimeSpan Elapsed { get; private set; }

        public TimeSpan Kept { get; private set; }

        public long Garbage { get; set; }

        public void Begin() => Elapsed = default;

        public void Keep() => Kept = Elapsed;

        protected override void OnUpdate()
        {
            var garbage = GC.GetAllocatedBytesForCurrentThread();
            var start = Stopwatch.GetTimestamp();
            base.OnUpdate();
            Elapsed += Stopwatch.GetElapsedTime(start);
            Garbage += GC.GetAllocatedBytesForCurrentThread() - garbage;
        }
    }
}
