using Engine.Entities;
using Engine.Jobs;
using Engine.Maths;
using Engine.Memory;
using Framework.World;

namespace Framework.Map;

[RunsBehind(typeof(TiledMapInitializeSystemWrapper))]
public class TiledMapSelectionSystemWrapper : CombatSystemWrapper<TiledMapSelectionSystem>;

/// <summary>
/// Finds the place for a building or the aim of a skill under the player's pointer. Among all places under it where the pattern fits, the
/// one with the nearest centre is chosen. It runs in every frame.
/// </summary>
/// <example><code>
/// var request = selection.BeginSelector(ray, pattern, 1000, showCandidates: true);
/// selection.UpdateSelector(ray); // In each frame. After the next one request->Result.Rect is the place, or empty.
/// selection.EndSelector();
/// </code></example>
public unsafe class TiledMapSelectionSystem : CombatSystem<TiledMapSelectionSystemWrapper>, IInputUpdate
{
    /// <summary>The range in tiles around the pointer in which places are searched.</summary>
    public const int MagneticRange = 2;

    private const int MostCandidates = 1024;

    private EntityQuery _query;
    private ComponentHandle<TiledMap> _maps;
    private UnmanagedBuffer<TiledSelectionCandidate> _candidates;
    private TiledMapVersionComponent _version;
    private float3 _inputHistory;

    /// <summary>Whether places are currently marked on the maps.</summary>
    private bool _isMarked;

    public TiledSelectionRequest* Request { get; private set; }

    /// <summary>The version of all maps at the last search. 0 forces a new search.</summary>
    public int MapVersion { get; private set; }

    /// <summary>Starts a search. The result is written to the returned request, whose address never changes.</summary>
    /// <param name="ray">The ray from the camera through the pointer.</param>
    /// <param name="pattern">The pattern that must fit.</param>
    /// <param name="maxDistance">The greatest distance. Not used yet.</param>
    /// <param name="showCandidates">Whether to mark all places where the pattern fits.</param>
    public TiledSelectionRequest* BeginSelector(Ray ray, in TiledPattern pattern, float maxDistance, bool showCandidates)
    {
        Request->Status = SelectionRequestStatus.Checking;
        Request->Ray = ray;
        Request->Pattern = pattern;
        Request->MarkCandidate = showCandidates;
        Request->Result.Clear();
        MapVersion = 0;
        return Request;
    }

    /// <summary>Sets the ray of the pointer.</summary>
    public void UpdateSelector(Ray ray) => Request->SetRay(ray);

    public void EndSelector() => Request->Status = SelectionRequestStatus.Stopping;

    /// <summary>Searches once and at once. The result is the nearest place, even if it isn't under the pointer.</summary>
    public TiledSelectionRequest SelectorSync(Ray ray, in TiledPattern pattern, float maxDistance, bool resetFailPatten)
    {
        var request = new TiledSelectionRequest { Pattern = pattern };
        request.SetRay(ray);
        _query.RunBatches(new SyncSelectJob(_maps, &request, Nodes, Time.Frame));
        return request;
    }

    public void InputUpdate()
    {
        if (Request->Status == SelectionRequestStatus.None)
            return;
        if (Request->Status == SelectionRequestStatus.Stopping)
        {
            Request->Status = SelectionRequestStatus.None;
            MapVersion = 0;
            ClearMarks();
            return;
        }
        var moved = Request->RayHit - _inputHistory;
        if (MapVersion != _version.Version || (!Request->MarkCandidate && Mathematics.Dot(moved, moved) > 1))
            Collect();
        State.Dispatch(new SelectJob(_candidates, Request)).Complete();
    }

    protected override void OnCreate()
    {
        Request = NativeMemory.AllocateZeroed<TiledSelectionRequest>(1, AllocatorKind.Persistent);
        _candidates = new(MostCandidates, AllocatorKind.Persistent);
        _query = this.NotDispose(RO<TiledMap>());
        _maps = State.GetComponentHandle<TiledMap>(isReadOnly: true);
        _version = State.GetSingleton<TiledMapVersionComponent>();
    }

    protected override void OnUpdate() { }

    protected override void OnDestroy()
    {
        NativeMemory.Free(Request, AllocatorKind.Persistent);
        _candidates.Dispose();
    }

    private void Collect()
    {
        _inputHistory = Request->RayHit;
        MapVersion = _version.Version;
        _candidates.Clear();
        // The last result and the marked places may be occupied by now.
        Request->Result.Clear();
        ClearMarks();
        _isMarked = Request->MarkCandidate;
        State.Dispatch(new CandidateJob(_maps, _candidates, Request, Nodes, Time.Frame), _query).Complete();
    }

    private void ClearMarks()
    {
        if (_isMarked)
            State.Dispatch(new StoppingJob(_maps), _query);
        _isMarked = false;
    }
}

/// <summary>The search area on one map, as the tiles on which a pattern may begin.</summary>
internal readonly struct TileWindow
{
    public readonly int2 Min;
    public readonly int2 Max;

    /// <summary>The first tile of a pattern that is centred on the pointer.</summary>
    public readonly int2 Middle;

    /// <summary>The distance in tiles to the farthest edge of the area.</summary>
    public readonly int Range;

    public TileWindow(NativeTiledMap map, in TiledSelectionRequest request)
    {
        var pattern = request.Pattern.PatternSize;
        var hit = map.ToLocal(CombatUtility.RayHit(request.Ray, map.Position.Y));
        Middle = map.Local2Index(hit - map.TiledSize * pattern * 0.5f);
        if (request.MarkCandidate)
        {
            Max = map.Cells - new int2(1, 1);
            return;
        }
        // On rotated tiles the pattern extends to the other sides of its first tile.
        var range = TiledMapSelectionSystem.MagneticRange;
        Range = range + Math.Max(pattern.x, pattern.y) - 1;
        Min = new(Math.Max(Middle.x - range, 0), Math.Max(Middle.y - range, 0));
        Max = new(Math.Min(Middle.x + Range, map.Cells.x - 1), Math.Min(Middle.y + Range, map.Cells.y - 1));
    }

    public bool Has(int2 index) => index.x >= Min.x && index.y >= Min.y && index.x <= Max.x && index.y <= Max.y;
}

/// <summary>Collects the places where the pattern fits, near the pointer or on whole maps.</summary>
public readonly unsafe struct CandidateJob(ComponentHandle<TiledMap> maps, UnmanagedBuffer<TiledSelectionCandidate> candidates,
    TiledSelectionRequest* request, EntityNodeStorage nodes, int frame) : IBatchJob
{
    public void Execute(ChunkView batch, int index)
    {
        foreach (ref var component in batch.Get(maps))
        {
            if (component.Map.IsNull)
                continue;
            var map = component.Map;
            var window = new TileWindow(map, *request);
            for (var y = window.Min.y; y <= window.Max.y; y++)
            {
                for (var x = window.Min.x; x <= window.Max.x; x++)
                {
                    if (!map.Matching(request->Pattern, x, y, nodes, default, frame, out var rect))
                        continue;
                    candidates.Add(new TiledSelectionCandidate { Map = map, Rect = rect });
                    if (request->MarkCandidate)
                        Mark(map, rect);
                }
            }
        }
    }
    private static void Mark(NativeTiledMap map, TiledRect rect)
    {
        for (int y = rect.Min.y; y <= rect.Max.y; y++)
        {
            foreach (ref var tile in map.GetRow(rect, y))
                tile.SetStatus(TileStatus.Candidate, true);
        }
    }
}

/// <summary>Chooses the place under the pointer. If there is none, the result stays the same.</summary>
public readonly unsafe struct SelectJob(UnmanagedBuffer<TiledSelectionCandidate> candidates, TiledSelectionRequest* request) : IJob
{
    private const float Precision = 100_000;

    public void Execute()
    {
        var best = int.MaxValue;
        foreach (var candidate in candidates.AsArray())
        {
            var bound = candidate.Map.BoundRect(candidate.Rect);
            var away = float3.Abs(CombatUtility.RayHit(request->Ray, bound.Center.Y) - bound.Center);
            // The line between two tiles belongs to both. Otherwise no place would be found there.
            if (!(away.X <= bound.HalfSize.X && away.Z <= bound.HalfSize.Z))
                continue;
            var distance = Mathematics.ToInt((away.X * away.X + away.Z * away.Z) * Precision);
            if (distance >= best)
                continue;
            best = distance;
            request->Result = new() { Rect = candidate.Rect, Bound = bound };
        }
    }
}

/// <summary>Removes the marks from all tiles.</summary>
public readonly struct StoppingJob(ComponentHandle<TiledMap> maps) : IBatchJob
{
    public void Execute(ChunkView batch, int index)
    {
        foreach (var component in batch.Get(maps))
        {
            if (component.Map.IsNull)
                continue;
            foreach (ref var tile in component.Map.Tiles)
            {
                tile.SetStatus(TileStatus.Candidate, false);
                tile.SetStatus(TileStatus.Selected, false);
            }
        }
    }
}

/// <summary>Searches for the nearest place in rings around the pointer.</summary>
public readonly unsafe struct SyncSelectJob(
    ComponentHandle<TiledMap> maps, TiledSelectionRequest* request, EntityNodeStorage nodes, int frame) : IBatchJob
{
    private const float Precision = 10_000;

    public void Execute(ChunkView batch, int index)
    {
        foreach (var component in batch.Get(maps))
        {
            if (component.Map.IsNull)
                continue;
            var window = new TileWindow(component.Map, *request);
            Look(component.Map, window, window.Middle);
            for (var ring = 1; ring <= window.Range; ring++)
            {
                for (var i = 0; i < 8 * ring; i++)
                    Look(component.Map, window, window.Middle + OnRing(ring, i));
            }
        }
    }

    /// <summary>The offset of a step on a ring: up the left side, along the top, down the right side and back.</summary>
    private static int2 OnRing(int ring, int step)
    {
        var along = step % (2 * ring) - ring;
        return (step / (2 * ring)) switch
        {
            0 => new(-ring, along),
            1 => new(along, ring),
            2 => new(ring, -along),
            _ => new(-along, -ring),
        };
    }

    private void Look(NativeTiledMap map, in TileWindow window, int2 index)
    {
        if (!window.Has(index) || !map.Matching(request->Pattern, index.x, index.y, nodes, default, frame, out var rect))
            return;
        var bound = map.BoundRect(rect);
        var away = bound.Center - request->RayHit;
        var distance = Mathematics.ToInt(Mathematics.Dot(away, away) * Precision);
        if (distance < request->Result.Priority)
            request->Result = new() { Rect = rect, Bound = bound, Priority = distance };
    }
}
