using Engine.Content;
using Engine.Memory;
using Engine.Objects;
using Framework.Base;
using Framework.World;

namespace Framework.Actions;

/// <summary>What a skill does: tracks that run side by side in a world.</summary>
public class Routine : SerializedIdentityData, IAssetCollector, INestedAssetCollector, IInitializable, IDestroyable
{
    public string Name = "";

    /// <summary>Above 0 its master runs only one such routine at a time, the one with the highest.</summary>
    public int SoloPriority;
    public int Priority;

    /// <summary>How many of it one launcher may run at once; below 1 any number.</summary>
    public int MaxInstance;
    public RoutineOptions Options;

    /// <summary>Holds the tracks, each a <see cref="NativeActionSequence"/>.</summary>
    public ActionParallel Action = new();

    /// <summary>Appends the actions to those of the world, and tells which track has which.</summary>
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

/// <summary>A track of a routine. It ends when its entity isn't there as it should be.</summary>
public class NativeActionSequence : ActionSequence
{
    private const int MostSlots = 0xFFF;

    /// <summary>On whom it runs; with targets there is a track for each.</summary>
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
        // Conditions that nothing follows are actions like any others: a track that had only conditions would never end.
        if (conditions == list.Count - first)
            conditions = 0;
        if (conditions > byte.MaxValue || list.Count - first > MostSlots)
            throw new InvalidOperationException($"A track has at most {byte.MaxValue} slots for conditions and {MostSlots} in all.");
        return new(first, list.Count - first, conditions, Apply2, Relation, options, Require);
    }
}
