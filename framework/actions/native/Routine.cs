using Engine.Content;
using Engine.Memory;
using Engine.Objects;
using Framework.Base;
using Framework.World;

namespace Framework.Actions;

/// <summary>The authored form of a skill: tracks of actions that run side by side in a world.</summary>
public class Routine : SerializedIdentityData, IAssetCollector, INestedAssetCollector, IInitializable, IDestroyable
{
    public string Name = "";

    /// <summary>
    /// The priority of a solo routine; 0 for others. A master runs only one at a time, the one with the highest priority.
    /// </summary>
    public int SoloPriority;
    public int Priority;

    /// <summary>The number of instances that one launcher may run at once; below 1 there is no limit.</summary>
    public int MaxInstance;
    public RoutineOptions Options;

    /// <summary>Holds the tracks, each a <see cref="NativeActionSequence"/>.</summary>
    public ActionParallel Action = new();

    /// <summary>Appends the compiled actions to those of the world, and returns the routine with its tracks.</summary>
    public NativeRoutineData Compile(UnmanagedList<NativeAction> actions, CombatTick tick, CombatRuntimeType runtimeType)
    {
        var data = new NativeRoutineData
        {
            Policy = Action.Policy,
            SoloPriority = SoloPriority,
            MaxInstance = MaxInstance < 1 ? int.MaxValue : MaxInstance,
            Options = Options,
        };
        foreach (var action in Action.Actions ?? [])
        {
            if (action is not NativeActionSequence { Enabled: true } track)
                continue;
            var compiled = track.Compile(actions, tick, runtimeType);
            if (compiled.Nodes.Count > 0)
                data.Add(compiled);
        }
        return data;
    }

    public void CollectAssets(List<AssetReference> assets) => AssetCollectorHelper.CollectActionAssets(Action, assets);

    public void CollectNestedAsset(List<ScriptableAsset> assets) => AssetCollectorHelper.CollectActionNestedAssets(Action, assets);

    public void Initialize() => ActionHelper.InitializeAction(Action);

    public void Destroy() => ActionHelper.DestroyAction(Action);
}

public class RoutineAsset : ConfigAsset<Routine>;

public class RoutineAssetReference(string guid = "") : ConfigAssetReference<RoutineAsset>(guid);

/// <summary>A track of a routine. It ends if its entity no longer meets the requirement.</summary>
public class NativeActionSequence : ActionSequence
{
    private const int MostSlots = 0xFFF;

    /// <summary>The entity that the track runs on. For targets, each has a track of its own.</summary>
    public NativeTrackBelongType Apply2;
    public EntityRelation Relation;
    public EntityRequireLevel Require = EntityRequireLevel.NotDispose;

    public override IActionRuntime Runtime() => throw new NotSupportedException("It runs only in routines of the worlds.");

    internal NativeTrackStatic Compile(UnmanagedList<NativeAction> list, CombatTick tick, CombatRuntimeType runtimeType)
    {
        var first = list.Count;
        var conditions = 0;
        for (var i = 0; i < ActionCount; i++)
        {
            var action = Actions![i];
            if (action.Enabled && (action as ICombatRuntimeTypeFilter)?.CanRun(runtimeType) != false)
                NativeActionHelper.Append(list, NativeActionHelper.ToNative(action), tick, runtimeType);
            if (i < ConditionNodes)
                conditions = list.Count - first;
        }
        // Conditions without actions behind them are run as common actions. A track with only conditions would never end.
        if (conditions == list.Count - first)
            conditions = 0;
        if (conditions > byte.MaxValue || list.Count - first > MostSlots)
            throw new InvalidOperationException($"A track has at most {byte.MaxValue} slots for conditions and {MostSlots} in all.");
        return new(first, list.Count - first, conditions, Apply2, Relation, options, Require);
    }
}
