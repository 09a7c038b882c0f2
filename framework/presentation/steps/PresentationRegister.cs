using System.Collections.Concurrent;
using Engine.Content;
using Framework.Assets;
using Framework.Base;
using Framework.World;

namespace Framework.Presentation;

public class PresentationRegisterWrapper : ConfigurableComponentWrapper<PresentationRegister>, ICombatRuntimeTypeFilter, IAssetCollector
{
    /// <summary>The initial capacity for steps.</summary>
    public int Capacity = 256;

    /// <summary>The steps whose assets are loaded with the world.</summary>
    public RpActionList Actions = [];

    /// <summary>Simulations have no presentations.</summary>
    public bool CanRun(CombatRuntimeType type) => type != CombatRuntimeType.Simulation;

    public void CollectAssets(List<AssetReference> assets) => PresentationData.CollectAssets(Actions, assets);
}

/// <summary>Gives numbers to the steps that skills use, so that jobs can refer to them.</summary>
public class PresentationRegister : ConfigurableComponent<PresentationRegisterWrapper>, IInitializable, IDestroyable
{
    private readonly Dictionary<IRpAction, int> _indices = new(ReferenceEqualityComparer.Instance);

    /// <summary>The steps that couldn't be shown, each with the id of the entity's or the body's kind.</summary>
    private readonly ConcurrentDictionary<(IRpAction? Step, int Kind), bool> _unseen = new();

    /// <summary>The register that was initialised last; null if nothing is shown.</summary>
    public static PresentationRegister? Instance { get; private set; }

    public List<IRpAction> Actions { get; } = [];

    /// <summary>The steps that were seen at least once.</summary>
    public HashSet<IRpAction> Seen { get; } = [];

    /// <summary>The step with this number, or null.</summary>
    public IRpAction? this[int index] => (uint)index < (uint)Actions.Count ? Actions[index] : null;

    public void Initialize()
    {
        Instance = this;
        Actions.EnsureCapacity(data.Capacity);
        _indices.EnsureCapacity(data.Capacity);
    }

    /// <summary>The number of a step, which never changes; -1 for none.</summary>
    public int GetIndex(IRpAction? step)
    {
        if (step == null)
            return -1;
        if (_indices.TryGetValue(step, out var index))
            return index;
        // Events store the number in 16 bits, in which negative values have another meaning.
        if (Actions.Count > short.MaxValue)
        {
            Log.Error("There are more than {0} steps of presentations: {1} won't be seen", short.MaxValue, step);
            return -1;
        }
        _indices.Add(step, Actions.Count);
        Actions.Add(step);
        return Actions.Count - 1;
    }

    /// <summary>Logs that a step can't be shown on a body, once for each kind.</summary>
    public void NoteUnseen(IRpAction step, ActorBody body, string reason)
    {
        if (_unseen.TryAdd((step, body.Info.Key), true))
            Log.Error("{0} isn't seen on {1}: {2}", step, body.Appearance?.Appearance?.Name ?? $"{body}", reason);
    }

    /// <summary>Logs that a skill shows a step on an entity without a body for that, once for each kind. Jobs may call this.</summary>
    public void NoteUnseen(int index, int kind)
    {
        if (!_unseen.TryAdd((this[index], kind), true))
            return;
        var name = ConfigsManager.Instance.Read<EntityData>(kind)?.Name;
        Log.Error("{0} isn't seen on {1}: it has no body that shows steps", this[index], name);
    }

    public void Destroy()
    {
        Actions.Clear();
        _indices.Clear();
        _unseen.Clear();
        Seen.Clear();
        if (Instance == this)
            Instance = null;
    }
}

/// <summary>A presentation that other records refer to.</summary>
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

/// <summary>The presentations for the values of an enumeration.</summary>
public class IndexRpData<T> : IdentityData, IAssetCollector where T : struct, Enum
{
    private const int Capacity = 32;

    private RpActionList?[]? _actions;

    /// <summary>The presentations. If a value occurs twice, the last one counts.</summary>
    public RpItem<T>[] Events = [];

    /// <summary>The steps for a value, or null.</summary>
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

/// <summary>The presentations for the events of an entity.</summary>
public class EventRpData : IndexRpData<EntityEventType>;

/// <summary>The presentations for the statuses of an entity.</summary>
public class StatusRpData : IndexRpData<ActorStatusType>;

public class EventRpAsset : ConfigAsset<EventRpData>;

public class EventRpAssetReference(string guid = "") : ConfigAssetReference<EventRpAsset>(guid);

public class StatusRpAsset : ConfigAsset<StatusRpData>;

public class StatusRpAssetReference(string guid = "") : ConfigAssetReference<StatusRpAsset>(guid);
