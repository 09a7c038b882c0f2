using Engine.Entities;
using Engine.Memory;
using Engine.Navigation;
using Engine.Objects;
using Framework.Base;
using Framework.World;

namespace Framework.Map;

/// <summary>Cuts a hole into the ground below the entities of a kind, so that units walk around them.</summary>
public class GroundHoleWrapper : SettingsComponentWrapper<GroundHole>
{
    public NavMeshObstacleShape Shape;

    /// <summary>The centre of the hole, relative to the entity.</summary>
    public float3 Center;
    public float3 Size = float3.One;

    protected override GroundHole Create(CombatTick tick) => new() { Shape = Shape, Center = Center, Size = Size };
}

[RunsBefore(typeof(MapMovementSystemWrapper))]
public class GroundHoleSystemWrapper : CombatSystemWrapper<GroundHoleSystem>
{
    /// <summary>The initial capacity for holes.</summary>
    public int Capacity = 128;
}

/// <summary>Cuts holes into the ground below new obstacles, and closes them when these are disposed.</summary>
public sealed class GroundHoleSystem : CombatSystem<GroundHoleSystemWrapper>
{
    /// <summary>The number of ticks in which a change is announced.</summary>
    private const int DirtyDuration = 2;

    private EntityQuery _spawnQuery;
    private EntityQuery _disposeQuery;
    private EntityQuery _standing;
    private SpawnJob _spawn;
    private DisposingJob _disposing;
    private ManagedPool<NavMeshObstacle> _obstacles = null!;
    private int iDirty;

    protected override void OnCreate()
    {
        _spawnQuery = this.SpawningQueryRO<GroundHole>();
        _disposeQuery = this.DisposingQueryRO<GroundHole>();
        _standing = this.ActiveQueryRO<GroundHole>();
        _spawn = new(State, this);
        _disposing = new(State, this);
        _obstacles = new(data.Capacity);
    }

    protected override void OnUpdate()
    {
        if (!_spawnQuery.IsEmpty)
            _spawnQuery.RunBatches(_spawn);
        if (!_disposeQuery.IsEmpty)
            _disposeQuery.RunBatches(_disposing);
        _standing.RunBatches(_spawn with { IsMoving = true });
        // The ground is updated at once, so that the same fight ends the same way with any frame rate.
        if (iDirty == DirtyDuration)
            NavigationWorld.Carve();
        if (iDirty-- >= 1)
            World.SetSingleton(new NavVersion(Time.Frame));
    }

    protected override void OnDestroy()
    {
        for (var i = 0; i < _obstacles.End; i++)
        {
            if (_obstacles.TryIterate(i, out _, out var obstacle))
                Lifetime.Destroy(obstacle!.GameObject);
        }
        _obstacles.Clear();
    }

    private VersionedIndex _Add(in GroundHole hole, float3 position, Quaternion rotation, float scale)
    {
        var place = new GameObject("Obstacles");
        place.Transform.LocalPosition = position;
        place.Transform.LocalRotation = rotation;
        place.Transform.LocalScale = new(scale);
        var obstacle = place.AddComponent<NavMeshObstacle>();
        obstacle.Shape = hole.Shape;
        obstacle.Center = hole.Center;
        obstacle.Size = hole.Size;
        iDirty = DirtyDuration;
        return _obstacles.Write(obstacle);
    }

    private void Remove(VersionedIndex hole)
    {
        // This closes the hole now, not only when the object is destroyed at the end of the frame.
        var place = _obstacles[hole].GameObject;
        _obstacles.RemoveAt(hole);
        place.SetActive(false);
        Lifetime.Destroy(place);
        iDirty = DirtyDuration;
    }

    /// <summary>Whether an obstacle still is as its entity says.</summary>
    private static bool Fits(NavMeshObstacle obstacle, in GroundHole hole, float3 position, Quaternion rotation, float scale)
    {
        var place = obstacle.Transform;
        return place.LocalPosition == position && place.LocalRotation == rotation && place.LocalScale.X == scale &&
            obstacle.Shape == hole.Shape && obstacle.Center == hole.Center && obstacle.Size == hole.Size;
    }

    /// <summary>Cuts the holes of new entities, or those of entities that have moved, turned, grown or got another shape.</summary>
    private readonly struct SpawnJob(in SystemState state, GroundHoleSystem system) : IBatchJob
    {
        private readonly ComponentHandle<GroundHole> _holes = state.GetComponentHandle<GroundHole>();
        private readonly PlacementHandles _placement = new(state);

        public bool IsMoving { get; init; }

        public void Execute(ChunkView batch, int index)
        {
            var holes = batch.Get(_holes);
            var placements = new Placements(batch, _placement);
            for (var i = 0; i < holes.Length; i++)
            {
                var (position, rotation, scale) = (placements.GetPosition(i), placements.GetRotation(i), placements.GetScale(i));
                if (IsMoving && Fits(system._obstacles[holes[i].Value], holes[i], position, rotation, scale))
                    continue;
                if (IsMoving)
                    system.Remove(holes[i].Value);
                holes[i].Value = system._Add(holes[i], position, rotation, scale);
            }
        }
    }

    private readonly struct DisposingJob(in SystemState state, GroundHoleSystem system) : IBatchJob
    {
        private readonly ComponentHandle<GroundHole> _holes = state.GetComponentHandle<GroundHole>(isReadOnly: true);

        public void Execute(ChunkView batch, int index)
        {
            foreach (ref readonly var hole in batch.Get(_holes))
                system.Remove(hole.Value);
        }
    }
}
