using Engine.Content;
using Engine.Entities;
using Engine.Jobs;
using Engine.Memory;
using Framework.Base;
using Framework.World;

namespace Framework.Map;

/// <summary>Launches a skill wherever its pattern appears on a map.</summary>
public class TiledPatternWrapper : SettingsComponentWrapper<TiledPattern>, IAssetCollector
{
    public TiledPatternData data = new();

    public override void BuildArchetypes(List<ComponentType> types)
    {
        base.BuildArchetypes(types);
        types.Attach<LauncherInput>();
    }

    public void CollectAssets(List<AssetReference> assets) => data.CollectAssets(assets);

    protected override TiledPattern Create(CombatTick tick) => data.GetPattern();
}

[RunsBehind(typeof(TiledMapInitializeSystemWrapper))]
public class TiledPatternMatchingSystemWrapper : UnmanagedCombatSystemWrapper<TiledPatternMatchingSystem>, ISingletonArchetypeBuilder
{
    public void BuildArchetype(List<ComponentType> types) => types.Attach<MainPlayerComponent>();
}

/// <summary>A match of a skill's pattern on a map.</summary>
public record struct TiledPatternMatched(EntityAbbr PatternEntity, int Priority, TiledRect Rect);

/// <summary>
/// Searches all maps for the patterns of all skills whenever tiles were occupied or freed, and launches the matching skills for the main
/// player. Among overlapping matches only the best counts.
/// </summary>
public unsafe struct TiledPatternMatchingSystem : IUnmanagedSystem
{
    private const int MostMatches = 1024;

    /// <summary>The number of parts into which the tiles of a map are divided for the workers, and the fewest tiles in a part.</summary>
    private const int Runs = 8, ShortestRun = 8;

    /// <summary>The version of all maps at the last search.</summary>
    public int MapUniVersion;
    public UnmanagedBuffer<TiledPatternMatched> Outputs;

    /// <summary>The status of each match; below 0 if a better one overlaps it.</summary>
    public UnmanagedArray<int> Status;
    private WorldValues* _world;
    private TiledMapVersionComponent _version;
    private EntityQuery _patternQuery;
    private EntityQuery _tiledMapQuery;

    public void OnCreate(ref SystemState state)
    {
        _world = WorldValues.Of(state);
        Outputs = new(MostMatches, AllocatorKind.Persistent);
        Status = new(MostMatches, AllocatorKind.Persistent);
        _version = state.GetSingleton<TiledMapVersionComponent>();
        _patternQuery = state.Begin().Active().All<TiledPattern>().Finish(state);
        _tiledMapQuery = state.Begin().Active().All<TiledMap>().Finish(state);
    }

    public void OnUpdate(ref SystemState state)
    {
        // Earlier systems may still be changing tiles in this tick.
        state.Dependency.Complete();
        if (MapUniVersion == _version.Version || _patternQuery.IsEmpty || _tiledMapQuery.IsEmpty)
            return;
        var player = state.GetSingleton<MainPlayerComponent>().Value;
        if (!_world->Nodes.TryGet(player, out _, EntityRequireLevel.NotDispose))
            return;
        MapUniVersion = _version.Version;
        Outputs.Clear();
        FindMatches(ref state);
        if (Outputs.Count == 0)
            return;
        state.Dispatch(new OverlapJob(Outputs, Status));
        state.Dispatch(new ApplyJob(Outputs, Status, _world, player)).Complete();
    }

    public void OnDestroy(ref SystemState state)
    {
        Outputs.Dispose();
        Status.Dispose();
    }

    private readonly void FindMatches(ref SystemState state)
    {
        var patterns = _patternQuery.ToArray(AllocatorKind.TemporaryJob);
        var maps = _tiledMapQuery.ToArray(AllocatorKind.TemporaryJob);
        for (var i = 0; i < maps.Count; i++)
        {
            if (!_world->Accessor.TryGetTiledMap(_world->Nodes, maps.Get(i), out var map))
                continue;
            var run = Math.Max(map.Count / Runs, ShortestRun);
            state.Dispatch(new MatchingJob(map, patterns, Outputs, _world), map.Count, run).Complete();
        }
        patterns.Dispose();
        maps.Dispose();
    }
}

/// <summary>Tests all patterns on one tile of a map.</summary>
public readonly unsafe struct MatchingJob(
    NativeTiledMap map, UnmanagedArray<Entity> patterns, UnmanagedBuffer<TiledPatternMatched> outputs, WorldValues* world) : IJobFor
{
    public void Execute(int index)
    {
        for (var i = 0; i < patterns.Count; i++)
        {
            var entity = patterns.Get(i);
            var pattern = world->Accessor.Get<TiledPattern>(world->Nodes[entity]);
            if (map.Matching(*pattern, index % map.Cells.x, index / map.Cells.x, world->Nodes, default, world->Time.Frame, out var rect))
                outputs.Add(new TiledPatternMatched(entity, pattern->Priority, rect));
        }
    }
}

/// <summary>
/// Removes overlapping matches. The one with the higher priority remains, then the one nearer to the first tile of the map, then the
/// earlier one. A removed match doesn't affect others any more.
/// </summary>
public readonly unsafe struct OverlapJob(UnmanagedBuffer<TiledPatternMatched> outputs, UnmanagedArray<int> status) : IJob
{
    private const int Covered = -1;

    public void Execute()
    {
        for (var i = 0; i < outputs.Count; i++)
            *status[i] = 0;
        for (var i = 0; i < outputs.Count; i++)
        {
            for (var j = outputs.Count - 1; j > i && status.Get(i) != Covered; j--)
            {
                if (status.Get(j) != Covered && Overlap(outputs[i]->Rect, outputs[j]->Rect))
                    *status[IsBetter(*outputs[i], *outputs[j]) ? j : i] = Covered;
            }
        }
    }

    private static bool Overlap(TiledRect a, TiledRect b) =>
        a.Map == b.Map && a.Min.x <= b.Max.x && b.Min.x <= a.Max.x && a.Min.y <= b.Max.y && b.Min.y <= a.Max.y;

    private static bool IsBetter(in TiledPatternMatched earlier, in TiledPatternMatched later) => earlier.Priority != later.Priority
        ? earlier.Priority > later.Priority
        : earlier.Rect.Min.x + earlier.Rect.Min.y <= later.Rect.Min.x + later.Rect.Min.y;
}

/// <summary>Launches the skills of the remaining matches. Each skill is launched once in a tick, at its first match row by row.</summary>
public readonly unsafe struct ApplyJob(
    UnmanagedBuffer<TiledPatternMatched> outputs, UnmanagedArray<int> status, WorldValues* world, EntityAbbr player) : IJob
{
    public void Execute()
    {
        for (var i = 0; i < outputs.Count; i++)
        {
            if (status.Get(i) < 0 || !IsFirst(i))
                continue;
            var match = outputs.Get(i);
            world->Accessor.GetInput(world->Nodes[match.PatternEntity])->Launch(player, world->Time.Frame, match.Rect, []);
        }
    }

    private bool IsFirst(int index)
    {
        var match = outputs.Get(index);
        for (var i = 0; i < outputs.Count; i++)
        {
            if (status.Get(i) >= 0 && outputs[i]->PatternEntity == match.PatternEntity && Compare(outputs[i]->Rect, match.Rect) < 0)
                return false;
        }
        return true;
    }

    private static int Compare(TiledRect a, TiledRect b) => a.Min.y != b.Min.y ? a.Min.y - b.Min.y : a.Min.x - b.Min.x;
}
