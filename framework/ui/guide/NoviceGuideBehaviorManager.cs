using Engine.Canvas;
using Engine.Content;
using Engine.Entities;
using Engine.Memory;
using Framework.Actions;
using Framework.Ai;
using Framework.Assets;
using Framework.Base;
using Framework.Map;
using Framework.Services;
using Framework.World;

namespace Framework.Ui;

/// <summary>A tree that begins when its guide comes to this step.</summary>
[Authored]
public class NoviceGuideStepConfig
{
    /// <summary>The guide that the step belongs to; below 0 the main one.</summary>
    public int GuideId = NoviceGuideBehaviorManager.MainGuide;

    public int Step;
    public BehaviourAssetReference? Behavior;
}

public class NoviceGuideBehaviorManagerWrapper : ConfigurableComponentWrapper<NoviceGuideBehaviorManager>
{
    /// <summary>The trees of the steps, which begin in this order where several are due.</summary>
    public NoviceGuideStepConfig[] Steps = [];

    /// <summary>Whether the game is played without a guide.</summary>
    public static bool DisableNoviceGuide => false;
}

/// <summary>
/// Leads a new player. Each guide is a number that is stored with the player: its step. Whenever a map begins, and whenever a step is set,
/// the trees of the steps that are reached begin. They end by themselves, or with the map.
/// </summary>
public unsafe class NoviceGuideBehaviorManager : ConfigurableComponent<NoviceGuideBehaviorManagerWrapper>, IUpdate, ITickOrdered
{
    public const int MainGuide = -1;

    /// <summary>Where the main guide's step is stored.</summary>
    public const string GuideStepKey = "GuideStep";

    private readonly SharedRunnableNode _runnableContext = new();

    /// <summary>The trees that were started in this map.</summary>
    private readonly List<VersionedIndex> _runnings = [];

    private ContentLoaderAsync? _trees;
    private MapNode? _map;
    private CombatWorld? _combat;

    /// <summary>What all trees see of the world. Null until they can begin.</summary>
    private SharedBehaviorEx? _global;

    private SharedBuildBehaviorContext _buildContext = new();

    public Entity MainPlayer { get; private set; }

    /// <summary>The frame in which somebody has talked last.</summary>
    public int TalkFrame { get; set; } = -1;

    /// <summary>Runs the trees.</summary>
    public BehaviorMonoRuntimeManager Manager { get; private set; } = null!;

    /// <summary>The first place among all that tick, so that the trees see the frame that they are ticked in.</summary>
    public int TickPriority => int.MinValue;

    /// <summary>Where the step of a side guide is stored.</summary>
    public static string GuideStepCursor(int id) => $"GuideStepCursor_{id}";

    /// <summary>Lets the player's touches reach the interface, or keeps them from it.</summary>
    public static void SetInputEnabled(bool enabled) => UiEventSystem.Enabled = enabled;

    /// <summary>Loads the trees beside the scene, which nobody wants to wait for longer.</summary>
    public override void OnAsyncLoad(IAsyncGroup group)
    {
        Manager = Context.FindComponent<BehaviorMonoRuntimeManager>(true)
            ?? throw new InvalidOperationException("The guide needs something that runs its trees.");
        _runnableContext.Context = Context;
        base.OnAsyncLoad(group);
        if (data.Steps.Length > 0)
        {
            _trees = new(Context.FindComponent<ConfigsManager>(true)!, Context.FindComponent<ResourcesCenter>(true)!, autoStart: true,
                Array.ConvertAll(data.Steps, step => (AssetReference)step.Behavior!));
        }
    }

    public override void OnAsyncUnload(IAsyncGroup group)
    {
        base.OnAsyncUnload(group);
        LeaveMap();
        _trees?.UnloadConfigs();
        _trees = null;
    }

    /// <summary>The step of a guide: 0 for one that has never begun.</summary>
    public int GetGuideStep(int id) => id < 0 ? GetGuide() : PlayerDataManger.Instance.GetInt(GuideStepCursor(id));

    public int GetGuide() => PlayerDataManger.Instance.GetInt(GuideStepKey);

    /// <summary>Sets the step of the main guide. Below 0 all guides are looked at anew.</summary>
    public void RecordGuide(int value)
    {
        PlayerDataManger.Instance.SetInt(GuideStepKey, value);
        RefreshBehavior(MainGuide, value);
    }

    /// <summary>Sets the step of a guide. Below 0 that of a side guide is the next one.</summary>
    public void RecordStep(int id, int value)
    {
        if (id < 0)
        {
            RecordGuide(value);
            return;
        }
        value = value < 0 ? GetGuideStep(id) + 1 : value;
        PlayerDataManger.Instance.SetInt(GuideStepCursor(id), value);
        RefreshBehavior(id, value);
    }

    /// <summary>Begins the trees for the step that a guide stands at; with a value below 0 those of all guides.</summary>
    public void RefreshBehavior(int id, int value)
    {
        // Before that nothing can begin, and everything that is due does so then.
        if (_global == null)
            return;
        foreach (var step in data.Steps)
        {
            if ((value < 0 || step.GuideId == id) && GetGuideStep(step.GuideId) == step.Step)
                Run(step.Behavior.GetAssetIdentity());
        }
    }

    /// <summary>Does nothing: a level that begins anew has a new map.</summary>
    public void Reset() { }

    public void Update()
    {
        if (_map != null && _map.Context == null)
            LeaveMap();
        if (_global != null)
            *_global.Data = new(_combat!.Values, MainPlayer);
        else if (_CheckEssential())
            RefreshBehavior(MainGuide, -1);
    }

    private void Run(int tree)
    {
        var handle = Manager.StartBehavior(tree);
        var run = Manager[handle];
        run.Master.SetMaster(MainPlayer);
        run.Tree.SetVariable(SharedBehaviorHelper.ContextKey, run.Master);
        run.Tree.SetVariable(SharedBehaviorHelper.ExKey, _global!);
        run.Tree.SetVariable(SharedBehaviorHelper.BuilderKey, _buildContext);
        run.Tree.SetVariable(SharedBehaviorHelper.SceneKey, _runnableContext);
        _runnings.Add(handle);
    }

    /// <summary>Whether there is a running world with a player in it, and the trees have come.</summary>
    private bool _CheckEssential()
    {
        _map ??= Context.FindComponent<MapNode>(true);
        _combat ??= _map?.FindComponent<CombatWorld>(true);
        if (_trees is not { IsCompleted: true } || _combat is not { runner.Started: true })
            return false;
        MainPlayer = _combat.GetSingleton<MainPlayerComponent>().Value;
        if (MainPlayer == Entity.Null || !_combat.Values->Nodes.TryGet(MainPlayer, out _, EntityRequireLevel.NotDispose))
            return false;
        _buildContext = new() { World = _combat };
        _global = new();
        *_global.Data = new(_combat.Values, MainPlayer);
        return true;
    }

    private void LeaveMap()
    {
        foreach (var run in _runnings)
            Manager.Stop(run);
        _runnings.Clear();
        _map = null;
        _combat = null;
        _global = null;
    }
}

/// <summary>Stands in older content, and makes nothing.</summary>
public class NoviceGuideManagerWrapper : ConfigurableComponentWrapper
{
    public override IConfigurableComponent Create() => null!;
}

/// <summary>Stands in the worlds of older content, which get no system from it.</summary>
public class NoviceGuideBehaviorSystemWrapper : CombatSystemWrapper, ICombatRuntimeTypeFilter
{
    public int Capacity = 512;

    public override CombatSystem? Create() => null;

    public bool CanRun(CombatRuntimeType type) => type == CombatRuntimeType.Normal;
}

/// <summary>Gives a kind trees of the guide. Nothing runs them; they travel with the template.</summary>
public class NoviceGuideEntityBehaviorWrapper : ComponentWrapper, IAssetCollector
{
    /// <summary>Seconds from the birth of an entity to the first update.</summary>
    public float Delay;

    /// <summary>Seconds from one update to the next.</summary>
    public float UpdateRate = 0.1f;

    public BehaviourAssetReference[]? Assets;

    public override void BuildArchetypes(List<ComponentType> types) => types.Attach<NoviceGuideEntityBehavior>();

    public override void BuildTemplate(EntityTemplateBuildEssential build)
    {
        if (Assets is not { Length: > 0 })
            return;
        build.AddBuffer(Array.ConvertAll(Assets, asset => new NoviceGuideEntityBehavior
        {
            Id = asset.GetAssetIdentity(),
            Frequency = build.Tick.Convert2Frame(UpdateRate),
            Delay = build.Tick.Convert2Frame(Delay),
        }));
    }

    public void CollectAssets(List<AssetReference> assets) => AssetCollectorHelper.Collect(assets, Assets);
}
