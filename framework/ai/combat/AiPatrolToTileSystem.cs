using Engine.Entities;
using Engine.Maths;
using Engine.Memory;
using Engine.Navigation;
using Framework.Map;
using Framework.World;

namespace Framework.Ai;

/// <summary>Lets a kind of entity wander about in the state Wander, and walk from one free tile to another in the state Patrol.</summary>
public class AiPatrolToTileComponentWrapper : WanderingWrapper<AiTilePatrolComponent>
{
    /// <summary>The speed between tiles in units per second.</summary>
    public float PatrolSpeed = 4;

    // The seconds of a rest at the end of a way, and by how much it may be longer or shorter.
    public float MoveRest = 10;
    public float RestVariate = 4;
    public TileLayerMask PeriodTileLayerMask = TileLayerMask.Field;

    /// <summary>The accepted distance from a tile's centre.</summary>
    public float AllowError = 0.5f;

    public override void BuildArchetypes(List<ComponentType> types)
    {
        base.BuildArchetypes(types);
        types.Attach<AiStateComponent>();
        types.Attach<TilePatrolPathIndex>();
    }

    public override void BuildTemplate(EntityTemplateBuildEssential build)
    {
        base.BuildTemplate(build);
        var way = new TilePatrolPathIndex[TilePatrolPathIndex.Count];
        Array.Fill(way, TilePatrolPathIndex.None);
        build.AddBuffer<TilePatrolPathIndex>(way);
    }

    protected override AiTilePatrolComponent Create(CombatTick tick) => new()
    {
        PatrolSpeed = PatrolSpeed,
        WanderRadius = WanderRadius,
        WanderSpeed = WanderSpeed,
        WanderDistance = WanderDistance,
        WanderJitter = WanderJitter,
        AllowError = AllowError,
        Period = new(tick.Convert2Frame(MoveRest), tick.Convert2Frame(RestVariate), PeriodTileLayerMask),
    };
}

[RunsBehind(typeof(TiledMapInitializeSystemWrapper), typeof(BehaviorSystemWrapper))]
[RunsBefore(typeof(PathFindingSystemWrapper))]
public class AiPatrolToTileSystemWrapper : CombatSystemWrapper<AiPatrolToTileSystem>;

/// <summary>Moves units that have no other task over the tiles of the world's first map. Without a map they stand still.</summary>
public sealed unsafe class AiPatrolToTileSystem : CombatSystem
{
    private EntityQuery _query;
    private EntityQuery _mapQuery;
    private UnmanagedList<TiledMap> _maps;
    private UnmanagedList<UnitOnTile> _heroNextIndexes;
    private GetPatrolMapsJob _findMaps;
    private FindUnitsJob _findUnits;
    private AiPatrolToTileJob _patrol;
    private int _mapVersion;

    protected override void OnCreate()
    {
        _query = this.ActiveQueryRO<AiTilePatrolComponent>();
        _mapQuery = this.ActiveQueryRO<TiledMap>();
        _maps = new(1, AllocatorKind.Persistent);
        _heroNextIndexes = new(8, AllocatorKind.Persistent);
        _findMaps = new(State, _maps);
        _findUnits = new(State, _heroNextIndexes);
        _patrol = new(State, _heroNextIndexes);
    }

    protected override void OnUpdate()
    {
        _maps.Clear();
        State.Dispatch(_findMaps, _mapQuery, parallel: false).Complete();
        if (_maps.Count == 0)
            return;
        _patrol.Map = _maps.Get(0).Map;
        if (_patrol.Map.IsNull)
            throw new InvalidOperationException("Map Is Null");
        _patrol.HasMapChanged = _patrol.Map.Version != _mapVersion;
        _mapVersion = _patrol.Map.Version;
        // The query for the ground is created by a later system.
        _patrol.Nav ??= State.EntityManager.GetManaged<NavMeshQueryComponent>(World.Singleton)?.Value
            ?? throw new InvalidOperationException($"Who walks over tiles needs the ground of a {nameof(MapMovementSystemWrapper)}.");
        _heroNextIndexes.Clear();
        _findUnits.Map = _patrol.Map;
        State.Dispatch(_findUnits, _query, parallel: false);
        State.Dispatch(_patrol, _query);
    }

    protected override void OnDestroy()
    {
        _maps.Dispose();
        _heroNextIndexes.Dispose();
    }

    /// <summary>The tile on which a unit stands.</summary>
    public record struct UnitOnTile(int Instance, int2 Tile);

    public readonly unsafe struct GetPatrolMapsJob(in SystemState state, UnmanagedList<TiledMap> maps) : IBatchJob
    {
        private readonly ComponentHandle<TiledMap> _maps = state.GetComponentHandle<TiledMap>(isReadOnly: true);

        public void Execute(ChunkView batch, int index)
        {
            foreach (var map in batch.Get(_maps))
                maps.Add(map);
        }
    }

    /// <summary>Notes the tile of each unit, so that two don't choose the same one.</summary>
    public struct FindUnitsJob(in SystemState state, UnmanagedList<UnitOnTile> units) : IBatchJob
    {
        private readonly ComponentHandle<NavigationAgent> _agents = state.GetComponentHandle<NavigationAgent>(isReadOnly: true);
        private readonly ComponentHandle<EntityInstanceId> _instances = state.GetComponentHandle<EntityInstanceId>(isReadOnly: true);

        public NativeTiledMap Map;

        public readonly void Execute(ChunkView batch, int index)
        {
            var agents = batch.Get(_agents);
            var instances = batch.Get(_instances);
            for (var i = 0; i < agents.Length; i++)
                units.Add(new UnitOnTile(instances[i].Value, Map.Local2Index(Map.ToLocal(agents[i].Location.Position))));
        }
    }

    /// <summary>Moves the units of a chunk.</summary>
    public struct AiPatrolToTileJob(in SystemState state, UnmanagedList<UnitOnTile> heroNextIndex) : IBatchJob
    {
        private const float Standing = 0.01f;

        /// <summary>The offset along both axes below which a unit stands at a tile's centre.</summary>
        private const float SamePlace = 0.0001f;

        /// <summary>
        /// A tile counts as passed when the way to it, projected on the way between the tiles and multiplied by its length, is shorter. In
        /// square units.
        /// </summary>
        private const float Passed = 0.1f;

        /// <summary>The distance at which a tile counts as reached.</summary>
        private const float Reached = 0.5f;

        /// <summary>The squared distance up to which a straight walk may miss the tile. Beyond it the unit needs a path.</summary>
        private const float StraightSq = 0.1f;

        private readonly WorldValues* _world = WorldValues.Of(state);
        private readonly ComponentHandle<AiTilePatrolComponent> _patrols = state.GetComponentHandle<AiTilePatrolComponent>();
        private readonly ComponentHandle<PathFindingComponent> _paths = state.GetComponentHandle<PathFindingComponent>();
        private readonly ComponentHandle<MotionSteering> _steering = state.GetComponentHandle<MotionSteering>();
        private readonly BufferHandle<TilePatrolPathIndex> _ways = state.GetBufferHandle<TilePatrolPathIndex>();
        private readonly ComponentHandle<AiStateComponent> _states = state.GetComponentHandle<AiStateComponent>(isReadOnly: true);
        private readonly ComponentHandle<NavigationAgent> _agents = state.GetComponentHandle<NavigationAgent>(isReadOnly: true);
        private readonly ComponentHandle<EntityAbilitySwitch> _switches = state.GetComponentHandle<EntityAbilitySwitch>(isReadOnly: true);
        private readonly ComponentHandle<Rotation> _rotations = state.GetComponentHandle<Rotation>(isReadOnly: true);
        private readonly ComponentHandle<EntityLived> _lived = state.GetComponentHandle<EntityLived>(isReadOnly: true);
        private readonly ComponentHandle<EntityInstanceId> _instances = state.GetComponentHandle<EntityInstanceId>(isReadOnly: true);

        public NavMeshQuery? Nav;
        public NativeTiledMap Map;

        /// <summary>Whether tiles were occupied or freed since the last tick.</summary>
        public bool HasMapChanged;

        public readonly void Execute(ChunkView batch, int index)
        {
            var patrols = batch.Get(_patrols);
            var paths = batch.Get(_paths);
            var steering = batch.Get(_steering);
            var ways = batch.Get(_ways);
            var states = batch.Get(_states);
            var agents = batch.Get(_agents);
            var switches = batch.Get(_switches);
            var rotations = batch.Get(_rotations);
            var lived = batch.Get(_lived);
            var instances = batch.Get(_instances);
            var frame = _world->Time.Frame;
            // The time comes from the world's clock, so that the same fight ends the same way with any frame rate.
            var second = frame / _world->Tick.Rate;
            for (var i = 0; i < patrols.Length; i++)
            {
                ref var patrol = ref patrols[i];
                var way = ways[i].AsSpan();
                var state = states[i].State;
                if (state is AiStateType.Idle or AiStateType.Fighting || !switches[i].RequireAbility(EntitySwitchableAbility.Movement))
                {
                    patrol.Period.Reset();
                    if (way[0] != TilePatrolPathIndex.None)
                        way.Fill(TilePatrolPathIndex.None);
                    paths[i].Stop(ref patrol.PathFinding);
                    continue;
                }
                var age = frame - lived[i].Birth;
                if (state == AiStateType.Wander)
                {
                    var random = DeterministicRandom.Create(frame, instances[i].Value, second);
                    var forward = Mathematics.Rotate(rotations[i].Value, new(0, 0, 1));
                    var direction = Wandering.Steer(
                        ref patrol.WanderTarget, forward, patrol.WanderRadius, patrol.WanderDistance, patrol.WanderJitter, ref random);
                    steering[i].Move(direction, patrol.Period.Update(age) * patrol.WanderSpeed, frame, MotionInstructor.Ai);
                }
                else if (state == AiStateType.Patrol && MathF.Abs(patrol.PatrolSpeed) >= Standing)
                {
                    var random = DeterministicRandom.Create(frame, instances[i].Value, i + second);
                    if (!Patrol(ref patrol, way, ref paths[i], ref steering[i], agents[i], instances[i].Value, age, ref random))
                        patrol.Period.StartRest(age, ref random);
                }
            }
        }

        /// <summary>Moves a unit to its next tile. Returns whether there is one.</summary>
        private readonly bool Patrol(ref AiTilePatrolComponent patrol, Span<TilePatrolPathIndex> way, ref PathFindingComponent path,
            ref MotionSteering steering, in NavigationAgent agent, int instance, int age, ref XorShift random)
        {
            var position = agent.Location.Position;
            var speed = patrol.Period.Update(age) * MathF.Abs(patrol.PatrolSpeed);
            var target = default(float3);
            if (HasMapChanged && IsBlocked(patrol.Period, way))
            {
                path.Stop(ref patrol.PathFinding);
                patrol.Period.Reset();
            }
            if (patrol.Period.IsEnd)
            {
                if (speed == 0)
                    return true;
                if (!GetPath(ref patrol, way, Map.Local2Index(Map.ToLocal(position)), instance, ref random))
                    return false;
                target = Map.IndexCenter(way[1].Index);
                if (MathF.Abs(target.X - position.X) < SamePlace && MathF.Abs(target.Z - position.Z) < SamePlace &&
                    !_Next(ref patrol.Period, way, position, agent, out target))
                    return false;
            }
            else if (path.IsMoving(patrol.PathFinding))
            {
                // A resting unit keeps the path that was found.
                path.SetSpeed(speed);
                return true;
            }
            else if (!_Next(ref patrol.Period, way, position, agent, out target))
            {
                return false;
            }

            if (speed == 0)
                return true;
            var straight = Nav!.MoveLocation(agent.Location, target, agent.AreaMask);
            var missed = straight.Position - target;
            if (Nav.IsValid(straight) && Mathematics.Dot(missed, missed) <= StraightSq)
            {
                var forward = new float3(target.X - position.X, 0, target.Z - position.Z);
                steering.Move(Mathematics.Normalise(forward), speed, _world->Time.Frame, MotionInstructor.Ai);
            }
            else
            {
                patrol.PathFinding = path.FindPath(new(target, patrol.AllowError), speed, new(float.NaN));
            }
            return true;
        }

        /// <summary>Whether something stands on the rest of the way.</summary>
        private readonly bool IsBlocked(in AiTilePeriod period, Span<TilePatrolPathIndex> way)
        {
            for (var i = period.CurIndex + 1; i <= period.EndIndex; i++)
            {
                if (!Map[way[i].Index]->IsFree(_world->Time.Frame))
                    return true;
            }
            return false;
        }

        /// <summary>Plans a way to a random free tile. False if there is none.</summary>
        private readonly bool GetPath(
            ref AiTilePatrolComponent patrol, Span<TilePatrolPathIndex> way, int2 start, int instance, ref XorShift random)
        {
            patrol.Period.Reset();
            var frame = _world->Time.Frame;
            var mask = patrol.Period.PeriodTileLayerMask;
            var free = new UnmanagedList<int2>(Map.Count, AllocatorKind.Temporary);
            for (var y = 0; y < Map.Cells.y; y++)
            {
                for (var x = 0; x < Map.Cells.x; x++)
                {
                    var tile = new int2(x, y);
                    if (tile != start && Map[tile]->IsFree(frame) && mask.Has(Map[tile]->Layer) && !ContainsTarget(instance, tile))
                        free.Add(tile);
                }
            }
            if (free.Count == 0)
                return false;
            var path = new UnmanagedList<int2>(TilePatrolPathIndex.Count, AllocatorKind.Temporary);
            Map.AStarPathFind(start, free.Get(random.Next(0, free.Count)), ref path, frame, mask);
            for (var i = 0; i < path.Count; i++)
                way[i] = new(path.Get(i));
            patrol.Period.EndIndex = path.Count - 1;
            return !patrol.Period.IsEnd;
        }

        /// <summary>Whether another unit stands on the tile.</summary>
        private readonly bool ContainsTarget(int instance, int2 tile)
        {
            foreach (var unit in heroNextIndex.AsArray())
            {
                if (unit.Tile == tile && unit.Instance != instance)
                    return true;
            }
            return false;
        }

        /// <summary>
        /// Finds the centre of the next tile that the unit hasn't reached yet and can reach. False at the end of the way.
        /// </summary>
        private readonly bool _Next(
            ref AiTilePeriod period, Span<TilePatrolPathIndex> way, float3 position, in NavigationAgent agent, out float3 target)
        {
            for (; !period.IsEnd; period.ToNext())
            {
                target = Map.IndexCenter(way[period.CurIndex + 1].Index);
                var offset = target - position;
                var between = target - Map.IndexCenter(way[Math.Max(period.CurIndex - 1, 0)].Index);
                if (offset.X * between.X + offset.Z * between.Z >= Passed && Mathematics.Length(offset) >= Reached &&
                    Nav!.IsValid(Nav.MapLocation(target, new(0.1f, 10, 0.1f), agent.AgentType, agent.AreaMask)))
                    return true;
            }
            target = default;
            return false;
        }
    }
}
