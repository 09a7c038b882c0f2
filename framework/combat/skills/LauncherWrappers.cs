using Engine.Content;
using Engine.Entities;
using Engine.Objects;
using Framework.Actions;
using Framework.Assets;
using Framework.Base;
using Framework.World;
using Routine = Framework.Actions.Routine;

namespace Framework.Combat;

/// <summary>Makes a kind a skill: its entities launch a routine, by request or when they hear an event.</summary>
public abstract class RoutineLauncherWrapper : ComponentWrapper, IAssetCollector
{
    protected abstract Routine? Routine { get; }

    public override void BuildArchetypes(List<ComponentType> types)
    {
        types.Attach<RoutineLauncher>();
        types.Attach<LaunchedRoutine>();
        types.Attach<LauncherInput>();
        types.Attach<LauncherCondition>();
    }

    public override void BuildTemplate(EntityTemplateBuildEssential build)
    {
        var routine = Routine;
        var template = build.State.GetSingleton<SkillTemplateManager>().GetTemplate(routine, build.State);
        build.AddComponent(new RoutineLauncher
        {
            Priority = routine!.Priority,
            SoloPriority = routine.SoloPriority,
            RoutineIndex = template.Index,
        });
    }

    public abstract void CollectAssets(List<AssetReference> assets);
}

/// <summary>A skill whose routine nobody else needs.</summary>
public class LauncherWrapper : RoutineLauncherWrapper, INestedAssetCollector, IInitializable, IDestroyable
{
    public Routine? data;

    protected override Routine? Routine => data;

    public override void CollectAssets(List<AssetReference> assets) => data?.CollectAssets(assets);

    public void CollectNestedAsset(List<ScriptableAsset> assets) => data?.CollectNestedAsset(assets);

    public void Initialize() => data?.Initialize();

    public void Destroy() => data?.Destroy();
}

/// <summary>A skill whose routine several kinds share.</summary>
public class LauncherRefWrapper : RoutineLauncherWrapper
{
    public RoutineAssetReference? Asset;

    protected override Routine? Routine => ConfigsManager.Instance.Read<Routine>(Asset.GetAssetIdentity());

    public override void CollectAssets(List<AssetReference> assets) => AssetCollectorHelper.Collect(assets, [Asset]);
}

/// <summary>Lets a skill be launched only while all its conditions hold.</summary>
public abstract class ConditionWrapper : EmptyComponentWrapper<LauncherCondition>, IAssetCollector
{
    /// <summary>Whose entity is "my" and "master" to the conditions.</summary>
    public EventExecutorType Executor = EventExecutorType.Parent;

    protected abstract LauncherConditionData? Conditions { get; }

    public override void BuildTemplate(EntityTemplateBuildEssential build)
    {
        var skills = build.State.GetSingleton<SkillTemplateManager>();
        build.AddComponent(new LauncherCondition(Executor, skills.GetConditionIndexScope(Conditions, build.State)));
    }

    public abstract void CollectAssets(List<AssetReference> assets);
}

public class LauncherConditionWrapper : ConditionWrapper, INestedAssetCollector, IInitializable, IDestroyable
{
    public LauncherConditionData? data;

    protected override LauncherConditionData? Conditions => data;

    public override void CollectAssets(List<AssetReference> assets) => data?.CollectAssets(assets);

    public void CollectNestedAsset(List<ScriptableAsset> assets) => data?.CollectNestedAsset(assets);

    public void Initialize() => data?.Initialize();

    public void Destroy() => data?.Destroy();
}

/// <summary>The same with conditions that several kinds share.</summary>
public class LauncherConditionRefWrapper : ConditionWrapper
{
    public LauncherConditionDataAssetReference? Asset;

    protected override LauncherConditionData? Conditions =>
        ConfigsManager.Instance.Read<LauncherConditionData>(Asset.GetAssetIdentity());

    public override void CollectAssets(List<AssetReference> assets) => AssetCollectorHelper.Collect(assets, [Asset]);
}

/// <summary>The conditions of launching a skill, as actions that must all succeed.</summary>
public class LauncherConditionData : SerializedIdentityData, IAssetCollector, INestedAssetCollector, IInitializable, IDestroyable
{
    public ActionSequence Action = new();

    public void CollectAssets(List<AssetReference> assets) => AssetCollectorHelper.CollectActionAssets(Action, assets);

    public void CollectNestedAsset(List<ScriptableAsset> assets) => AssetCollectorHelper.CollectActionNestedAssets(Action, assets);

    public void Initialize() => ActionHelper.InitializeAction(Action);

    public void Destroy() => ActionHelper.DestroyAction(Action);
}

public class LauncherConditionDataAsset : ConfigAsset<LauncherConditionData>;

public class LauncherConditionDataAssetReference(string guid = "") : ConfigAssetReference<LauncherConditionDataAsset>(guid);

/// <summary>Lets a skill be launched by what happens.</summary>
public class LauncherEventListenerWrapper : SettingsComponentWrapper<EntityEventListener>, IAssetCollector
{
    /// <summary>Whose events count.</summary>
    public EventSourcesType Listen = EventSourcesType.Self;

    /// <summary>Who then acts.</summary>
    public EventExecutorType Operator = EventExecutorType.Parent;

    /// <summary>What it hears of an entity.</summary>
    public EntityEventMask Events;

    /// <summary>What it hears of the system, if it listens to that.</summary>
    public SystemEventMask SystemEvents;

    /// <summary>Seconds from one event to the next, for those that come again and again.</summary>
    public float Timer;

    /// <summary>The chance of each event to count, in percent.</summary>
    public float Probability = 100;

    /// <summary>Which entities count, of events of the system.</summary>
    public EntityFilterCombinationAssetReference? Filter;

    public void CollectAssets(List<AssetReference> assets) => AssetCollectorHelper.Collect(assets, [Filter]);

    protected override EntityEventListener Create(CombatTick tick)
    {
        var timer = tick.Convert2Frame(Timer);
        if (timer is < 0 or > ushort.MaxValue)
            throw new ArgumentException($"A listener's timer goes from 0 to {ushort.MaxValue / tick.Rate} s, not to {Timer}.");
        if (Probability is not (>= 0 and <= 100))
            throw new ArgumentException($"A probability goes from 0 to 100 percent, not to {Probability}.");
        return new(
            Listen,
            Operator,
            Listen == EventSourcesType.System ? (EntityEventMask)SystemEvents : Events,
            timer,
            Probability,
            EntityFilterCombinationAssetHelper.Get(ConfigsManager.Instance.Read<EntityFilterCombinationInfo>(Filter.GetAssetIdentity())));
    }
}
