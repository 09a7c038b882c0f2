using Engine.Content;
using Framework.Assets;
using Framework.Base;
using Framework.World;

namespace Framework.Presentation;

public class PresentationRegisterWrapper : ConfigurableComponentWrapper<PresentationRegister>, ICombatRuntimeTypeFilter, IAssetCollector
{
    /// <summary>For how many steps there is room at first.</summary>
    public int Capacity = 256;

    /// <summary>Steps whose assets are loaded with the world.</summary>
    public RpActionList Actions = [];

    /// <summary>Simulations show nothing.</summary>
    public bool CanRun(CombatRuntimeType type) => type != CombatRuntimeType.Simulation;

    public void CollectAssets(List<AssetReference> assets) => PresentationData.CollectAssets(Actions, assets);
}

/// <summary>Numbers the steps that skills name, so that jobs can ask for them.</summary>
public class PresentationRegister : ConfigurableComponent<PresentationRegisterWrapper>, IInitializable, IDestroyable
{
    private readonly Dictionary<IRpAction, int> _indices = new(ReferenceEqualityComparer.Instance);

    /// <summary>The one that was initialised last; null where nothing is shown.</summary>
    public static PresentationRegister? Instance { get; private set; }

    public List<IRpAction> Actions { get; } = [];

    /// <summary>Null for a number that no step has.</summary>
    public IRpAction? this[int index] => (uint)index < (uint)Actions.Count ? Actions[index] : null;

    public void Initialize()
    {
        Instance = this;
        Actions.EnsureCapacity(data.Capacity);
        _indices.EnsureCapacity(data.Capacity);
    }

    /// <summary>The number of a step, which it keeps; -1 for none.</summary>
    public int GetIndex(IRpAction? step)
    {
        if (step == null)
            return -1;
        if (_indices.TryGetValue(step, out var index))
            return index;
        // Events hold the number in 16 bits, and below 0 they mean something else.
        if (Actions.Count > short.MaxValue)
        {
            Log.Error("There are more than {0} steps of presentations: {1} won't be seen", short.MaxValue, step);
            return -1;
        }
        _indices.Add(step, Actions.Count);
        Actions.Add(step);
        return Actions.Count - 1;
    }

    public void Destroy()
    {
        Actions.Clear();
        _indices.Clear();
        if (Instance == this)
            Instance = null;
    }
}

/// <summary>A presentation under its own number.</summary>
public class PresentationData : IdentityData, IInitializable, IAssetCollector
{
    public RpActionList Actions = [];

    public void Initialize()
    {
        foreach (var step in Actions)
            (step as IInitializable)?.Initialize();
    }

    public void CollectAssets(List<AssetReference> assets) => CollectAssets(Actions, assets);

    internal static void CollectAssets(RpActionList steps, List<AssetReference> assets)
    {
        foreach (var step in steps)
            (step as IAssetCollector)?.CollectAssets(assets);
    }
}

public class PresentationAsset : ConfigAsset<PresentationData>;

public class PresentationAssetReference(string guid = "") : ConfigAssetReference<PresentationAsset>(guid);

/// <summary>What is shown at each value of an enumeration.</summary>
public class IndexRpData<T> : IdentityData, IAssetCollector where T : struct, Enum
{
    private const int Capacity = 32;

    private RpActionList?[]? _actions;

    /// <summary>Of two for the same value the last one counts.</summary>
    public RpItem<T>[] Events = [];

    /// <summary>Null where nothing is shown.</summary>
    public RpActionList? GetActions(T index)
    {
        if (_actions == null)
        {
            _actions = new RpActionList?[Capacity];
            foreach (var item in Events)
            {
                if (ConfigsManager.Instance.Read<PresentationData>(item.Asset.GetAssetIdentity()) is { } presentation)
                    _actions[Convert(item.Index)] = presentation.Actions;
            }
        }
        return _actions[Convert(index)];
    }

    public void CollectAssets(List<AssetReference> assets)
    {
        foreach (var item in Events)
        {
            if (item.Asset.NotNull())
                assets.Add(item.Asset);
        }
    }

    private static int Convert(T value) => System.Runtime.CompilerServices.Unsafe.As<T, int>(ref value);
}

[Authored]
public class RpItem<T>
{
    public T Index = default!;
    public PresentationAssetReference? Asset;
}

/// <summary>What is shown when something happens to an entity.</summary>
public class EventRpData : IndexRpData<EntityEventType>;

/// <summary>What is shown as long as an entity has a status.</summary>
public class StatusRpData : IndexRpData<ActorStatusType>;

public class EventRpAsset : ConfigAsset<EventRpData>;

public class EventRpAssetReference(string guid = "") : ConfigAssetReference<EventRpAsset>(guid);

public class StatusRpAsset : ConfigAsset<StatusRpData>;

public class StatusRpAssetReference(string guid = "") : ConfigAssetReference<StatusRpAsset>(guid);
