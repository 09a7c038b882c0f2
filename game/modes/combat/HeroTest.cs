/*
 * Runs a world of type RoleTest from the settings found in its map. On creation the system looks
 * up those settings and builds the query for its units. Each update then looks for the main player
 * until there is one; the update that finds him also opens the screen and spawns the configured
 * builds and props under him. After that step every update runs a job that chooses a skill for
 * idle units. The screen is given the system itself, so the public properties are what it can
 * read.
 */
using Engine.Content;
using Engine.Entities;
using Framework.Actions;
using Framework.Assets;
using Framework.Base;
using Framework.Map;
using Framework.Ui;
using Framework.World;

namespace Game.Modes;

[ConfigurableComponent("Combat", "HeroTest", ConfigurableComponentUsage.Scene, "")]
public class HeroTestConfigWrapper : ConfigurableComponentWrapper<HeroTestConfig>, ICombatRuntimeTypeFilter, IAssetCollector
{
    /// <summary>The name of the test's screen. Without such a screen none is opened.</summary>
    public string MainUI = "HeroTest";

    /// <summary>The heroes that the screen offers.</summary>
    public List<EntityDataAssetReference> RoleAssetReferences = [];

    /// <summary>
    /// Spawned once under the main player, after all of the builds. A kind that is listed twice is
    /// spawned twice.
    /// </summary>
    public List<EntityDataAssetReference> PropAssetReferences = [];
    public List<EntityDataAssetReference> BuildAssetReferences = [];

    public bool CanRun(CombatRuntimeType type) => type == CombatRuntimeType.RoleTest;

    /// <summary>
    /// The heroes are collected too, although the system spawns only builds and props.
    /// </summary>
    public void CollectAssets(List<AssetReference> assets) =>
        AssetCollectorHelper.Collect(assets, [.. RoleAssetReferences, .. PropAssetReferences, .. BuildAssetReferences]);
}

/// <summary>Holds the settings of a map for testing heroes: its screen, the heroes, and what is spawned with them.</summary>
public class HeroTestConfig : ConfigurableComponent<HeroTestConfigWrapper>;

public class HeroTestConfigSystemWrapper : CombatSystemWrapper<HeroTestConfigSystem>, ICombatRuntimeTypeFilter, ISingletonArchetypeBuilder
{
    public bool CanRun(CombatRuntimeType type) => type == CombatRuntimeType.RoleTest;

    /// <summary>
    /// Puts the component on the singleton entity, where FindPlayer reads it.
    /// </summary>
    public void BuildArchetype(List<ComponentType> types) => types.Attach<MainPlayerComponent>();
}

/// <summary>
/// Runs a world for testing heroes. It opens the test's screen, and lets each unit use the ready skill with the highest priority.
/// </summary>
public class HeroTestConfigSystem : CombatSystem<HeroTestConfigSystemWrapper>
{
    private EntityQuery _units;

    public HeroTestConfig Configs { get; private set; } = null!;
    public MapStaticEntities? EntitiesConfigs { get; private set; }

    /// <summary>The main player; null until it is spawned.</summary>
    public Entity MainPlayer { get; private set; }

    protected override void OnCreate()
    {
        // Without settings nothing here can work, so creation fails at once. The static entities
        // below are optional and may stay null.
        Configs = World.FindComponent<HeroTestConfig>(true)
            ?? throw new InvalidOperationException("The map doesn't say who is to be tried out.");
        EntitiesConfigs = World.FindComponent<MapStaticEntities>(true);
        // The launch component is requested for writing because the job stores its choice there.
        // Entities with GroundHole are left out.
        _units = State.Begin().Active().All(RO<EntityClassify>(), RW<AiLaunchComponent>()).None(RO<GroundHole>()).Finish(State);
    }

    protected override void OnUpdate()
    {
        if (MainPlayer == Entity.Null)
            FindPlayer();
        // Waiting here means that the choices are written before the update returns, and that no
        // job is still running when a later update spawns something.
        State.Dispatch(new AutoLaunchJob(State), _units).Complete();
    }

    private void FindPlayer()
    {
        // Setting the property ends the search: OnUpdate doesn't call this again once it holds an
        // entity, so the screen and the spawns come only once.
        MainPlayer = World.GetSingleton<MainPlayerComponent>().Value;
        if (MainPlayer == Entity.Null)
            return;
        if (UIKey.GetKey(Configs.data.MainUI) is { } key)
            UIHelper.Show(World.Context!, key, this);
        SpawnAll(Configs.data.BuildAssetReferences);
        SpawnAll(Configs.data.PropAssetReferences);
    }

    private unsafe void SpawnAll(List<EntityDataAssetReference> kinds)
    {
        foreach (var kind in kinds)
            World.EntitySystem.Spawner.Spawn(kind.GetAssetIdentity(), Nodes[MainPlayer]).Finish();
    }

    /// <summary>Gives units without a plan the ready skill with the highest priority.</summary>
    private readonly unsafe struct AutoLaunchJob(SystemState state) : IBatchJob
    {
        private readonly WorldValues* _world = WorldValues.Of(state);
        private readonly ComponentHandle<AiLaunchComponent> _launches = state.GetComponentHandle<AiLaunchComponent>();

        public void Execute(ChunkView batch, int index)
        {
            var entities = batch.Get(default(EntityHandle));
            var launches = batch.Get(_launches);
            for (var i = 0; i < entities.Length; i++)
            {
                // A unit that already has an intent keeps it until that is cleared; entities whose
                // node can't be had are passed over.
                if (!launches[i].Intent.IsNull || !_world->Nodes.TryGet(entities[i], out var unit, EntityRequireLevel.NotDispose))
                    continue;
                var skill = FindBest(unit);
                if (!skill.IsNull)
                    launches[i].Dispatch(skill);
            }
        }

        private EntityAbbr FindBest(EntityNode* unit)
        {
            var best = default(EntityAbbr);
            var highest = long.MinValue;
            foreach (EntityNode* skill in unit->Children)
            {
                var launcher = _world->Accessor.GetLauncher(skill, safety: true);
                // The strict comparison lets the first of equals win: of priorities 3, 5, 5 the
                // second child is taken. A skill that isn't operational doesn't raise the mark, so
                // with 9 not operational and 4 ready, 4 is chosen.
                if (launcher == null || !launcher->Active || launcher->Priority <= highest
                    || _world->Accessor.GetOperational(skill, safety: true) == null)
                    continue;
                highest = launcher->Priority;
                best = skill;
            }
            // Stays null if no child qualifies, and Execute then leaves the unit without an
            // intent.
            return best;
        }
    }
}
