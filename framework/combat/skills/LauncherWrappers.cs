using Engine.Content;
using Engine.Entities;
using Engine.Objects;
using Framework.Actions;
using Framework.Assets;
using Framework.Base;
using Framework.World;

namespace Framework.Combat;

/// <summary>Makes a kind of entity a skill, which launches a routine on request or after an event.</summary>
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

/// <summary>Makes a kind of entity a skill with a routine of its own.</summary>
public class LauncherWrapper : RoutineLauncherWrapper, INestedAssetCollector, IInitializable, IDestroyable
{
    public Routine? data;

    protected override Routine? Routine => data;

    public override void CollectAssets(List<AssetReference> assets) => data?.CollectAssets(assets);

    public void CollectNestedAsset(List<ScriptableAsset> assets) => data?.CollectNestedAsset(assets);

    public void Initialize() => data?.Initialize();

    public void Destroy() => data?.Destroy();
}

/// <summary>Makes a kind of entity a skill with a routine that several kinds share.</summary>
public class LauncherRefWrapper : RoutineLauncherWrapper
{
    public RoutineAssetReference? Asset;

    protected override Routine? Routine => ConfigsManager.Instance.Read<Routine>(Asset.GetAssetIdentity());

    public override void CollectAssets(List<AssetReference> assets) => AssetCollectorHelper.Collect(assets, [Asset]);
}

/// <summary>Lets a skill be launched only while all its conditions are met.</summary>
public abstract class ConditionWrapper : EmptyComponentWrapper<LauncherCondition>, IAssetCollector
{
    /// <summary>The entity to which "My" and "Master" refer in the conditions.</summary>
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

/// <summary>Gives a skill conditions that several kinds share.</summary>
public class LauncherConditionRefWrapper : ConditionWrapper
{
    public LauncherConditionDataAssetReference? Asset;

    protected override LauncherConditionData? Conditions =>
        ConfigsManager.Instance.Read<LauncherConditionData>(Asset.GetAssetIdentity());

    public override void CollectAssets(List<AssetReference> assets) => AssetCollectorHelper.Collect(assets, [Asset]);
}

/// <summary>The conditions for launching a skill, as actions that must all succeed.</summary>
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

/// <summary>Launches a skill after certain events.</summary>
public class LauncherEventListenerWrapper : SettingsComponentWrapper<EntityEventListener>, IAssetCollector
{
    /// <summary>The entity whose events count.</summary>
    public EventSourcesType Listen = EventSourcesType.Self;

    /// <summary>The entity that acts.</summary>
    public EventExecutorType Operator = EventExecutorType.Parent;

    /// <summary>The entity events that launch the skill.</summary>
    public EntityEventMask Events;

    /// <summary>The system events that launch the skill, if it listens to the system.</summary>
    public SystemEventMask SystemEvents;

    /// <summary>The interval of repeated events in seconds.</summary>
    public float Timer;

    /// <summary>The probability in percent that an event counts.</summary>
    public float Probability = 100;

    /// <summary>The filter for the entities of system events.</summary>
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
