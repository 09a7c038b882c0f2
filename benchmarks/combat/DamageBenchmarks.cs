/*
 * Sets up a combat world with 120 fighters and measures how a batch of 250 hits is settled. Fill
 * initializes the world, creates the fighters with their modifiers and prepares the accessor
 * through which their hits are reached. Settle then writes new hits and has SettlingSystem run its
 * two jobs over the fighters. The world isn't ticked in between: the system's own update is empty,
 * so settling happens just when the benchmark asks for it.
 */
using BenchmarkDotNet.Attributes;
using Engine.Content;
using Engine.Entities;
using Engine.Memory;
using Framework.Base;
using Framework.Combat;
using Framework.World;

namespace Benchmarks.Combat;

/// <summary>The worst tick of a fight: as many hits as there may be, on fighters with shields and other modifiers.</summary>
public unsafe class DamageBenchmarks
{
    private const int Fighters = 120;
    private const int Hits = 250;

    private readonly List<Entity> _fighters = [];
    private CombatWorld _world = null!;
    private SettlingSystem _settling = null!;
    private UnmanagedBuffer<Hit> _hits;

    [GlobalSetup]
    public void Fill()
    {
        ContentAssembly.Register(typeof(CombatWorld).Assembly);
        var group = new CombatSimulationGroupWrapper { systems = { new DamageSystemWrapper(), new SettlingSystemWrapper() } };
        _world = new(1, new() { Name = "Benchmark", groups = { group } }, CombatRuntimeType.Normal);
        // The world hangs below a root and is initialized with it, before its values and its
        // system are used below.
        var root = new Root();
        root.AddComponent(_world);
        root.Initialize();
        _world.Values->Nodes = new(1024);
        _world.Values->Accessor = new(128);
        _settling = _world.GetEcsSystem<SettlingSystem>()!;
        _hits = _world.Values->Hits.GetHits(0);

        var types = new List<ComponentType>();
        types.Attach<EntityNodeComponent>();
        types.Attach<EntityInstanceId>();
        types.Attach<EntityLived>();
        types.Attach<ActorStatusComponent>();
        new CombatRoleNumberWrapper().BuildArchetypes(types);
        var archetype = _world.EntityManager.CreateArchetype([.. types]);
        // Each fighter gets its node here, before the accessor job below is given the nodes.
        for (var i = 0; i < Fighters; i++)
            Add(_world.EntityManager.Create(archetype));

        // Needed just for the one job that follows, and disposed of by hand after it.
        var accessed = new UnmanagedArray<int>((int)FastAccessorIndex.MAX_NONE, AllocatorKind.Persistent);
        FastAccessorIndexInitializer.InitFastAccessorIndexArray(accessed);
        // Runs once, after the fighters exist: Settle asks the accessor for the hits of each
        // attacker.
        _settling.Fighters.RunBatches(
            new RandomAccessorJob { TypeIndices = accessed, Accessor = _world.Values->Accessor, Nodes = _world.Values->Nodes });
        accessed.Dispose();
    }

    [Benchmark, Bound("settle 250 hits among 120 fighters", Nanoseconds = 50_000)]
    public void Settle()
    {
        // Each run adds its 250 hits again, so those of the run before must go first.
        _hits.Clear();
        var blow = new HitResult(HitClassify.Physics, 0, HitFunctionType.MinusResources, EntityResourceType.Hp, 0, 3);
        for (var i = 0; i < Hits; i++)
        {
            // Attackers take turns: 250 hits are two rounds of 120 and ten more, so the first ten
            // fighters strike three times and the others twice.
            var from = _world.Values->Nodes[_fighters[i % Fighters]];
            // Since 7 and 120 have no common factor, 120 hits in a row reach each fighter once.
            // Hit 1 goes from fighter 1 to 7, hit 20 from fighter 20 to itself, as 140 % 120 is
            // 20.
            var to = _world.Values->Nodes[_fighters[i * 7 % Fighters]];
            // The hit goes into the common buffer, and what Add returns into the attacker's own
            // list.
            _world.Values->Accessor.GetHit(from)->Write.Add(_hits.Add(new Hit { From = from, To = to, Result = blow }));
        }
        _settling.Settle();
    }

    private void Add(Entity fighter)
    {
        var manager = _world.EntityManager;
        _fighters.Add(fighter);
        // One more than the index, so the first fighter doesn't get 0.
        _world.Values->Nodes.Create(fighter, 0, fighter.Index + 1, null, null, null);
        manager.Set(fighter, new EntityNumber(new() { MAX_HP = 1000 }));
        // Far above the maximum of 1,000, so that the health lasts through very many runs.
        manager.Set(fighter, new EntityResources { Hp = int.MaxValue });
        const HitClassifyFilter all = HitClassifyFilter.Damages;
        manager.GetBuffer<HitModifer>(fighter).Add(new(1, 0, HitModiferType.Times, all, 1.5f, int.MaxValue));
        manager.GetBuffer<HurtModifer>(fighter).Add(new(2, 0, HurtModiferType.Plus, all, -1, int.MaxValue));
        // So large a shield isn't used up by blows of 3, and later runs find the same work as the
        // first.
        manager.GetBuffer<HurtModifer>(fighter).Add(new(3, 0, HurtModiferType.Absorb, all, float.MaxValue, int.MaxValue));
    }

    private sealed class Root : RunnableNode, IRootNode;

    private sealed class SettlingSystemWrapper : CombatSystemWrapper<SettlingSystem>;

    /// <summary>Does what the damage system does in a tick, when it is asked to.</summary>
    private sealed class SettlingSystem : CombatSystem
    {
        /// <summary>
        /// A job, unlike the field of the same name in the outer class, which is the buffer of
        /// hits.
        /// </summary>
        private HitJob _hits;
        private HurtJob _hurts;

        public EntityQuery Fighters { get; private set; }

        public void Settle()
        {
            // Both jobs go over the same fighters, the one for hits before the one for hurts.
            Fighters.RunBatches(_hits);
            Fighters.RunBatches(_hurts);
        }

        protected override void OnCreate()
        {
            // Fill uses this query too, so it has to be there once the world is initialized.
            Fighters = this.ActiveQueryRO<EntityNumber, ActorHit>();
            _hits = new(State, 150);
            _hurts = new(State, 150);
        }

        protected override void OnUpdate() { }
    }
}
