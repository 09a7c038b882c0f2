/*
 * Works out where the seats of each group's formation are, and keeps them clear of static bodies
 * and of each other. The wrapper bakes the authored offsets into a seat buffer. On each update,
 * FormationJob places seats and counts them, ObstacleJob compares the counters with those of the
 * last change and collects the static bodies again if needed, and FormationRearrangeJob then
 * shifts the seats. The jobs pass their results on through the shared counters and the exclusion
 * buffer, so they must run in this order.
 */
using System.Numerics;
using Engine.Content;
using Engine.Entities;
using Engine.Jobs;
using Engine.Maths;
using Engine.Memory;
using Framework.World;

namespace Framework.Combat;

/// <summary>Sets the positions of a group's seats.</summary>
public class CommonFormationWrapper : SettingsComponentWrapper<CommonFormation>
{
    /// <summary>
    /// With Local, the position and rotation below are relative to the group and the formation
    /// follows it. Otherwise they are used as they are, and the formation stays there.
    /// </summary>
    public FormationCoordinate Coordinate;

    /// <inheritdoc cref="CommonFormation.Position"/>
    public float3 Position;

    /// <summary>The rotation in degrees.</summary>
    public float3 Rotation;

    /// <summary>The positions of the seats in their order. A member with a seat beyond the list stays where it is.</summary>
    public List<FormationSeat> formations =
    [
        new() { Offset = new(0, 0, 0) },
        new() { Offset = new(1, 0, -1) },
        new() { Offset = new(-1, 0, -1) },
        new() { Offset = new(0, 0, -2) },
        new() { Offset = new(2, 0, -2) },
        new() { Offset = new(-2, 0, -2) },
    ];

    /// <summary>
    /// FormationJob reads the seat buffer of each entity without checking that it exists, so it has
    /// to be part of every archetype with this component.
    /// </summary>
    public override void BuildArchetypes(List<ComponentType> types)
    {
        base.BuildArchetypes(types);
        types.Attach<CommonFormationSeat>();
    }

    public override void BuildTemplate(EntityTemplateBuildEssential build)
    {
        base.BuildTemplate(build);
        // The index in the list becomes the index of the seat. Degrees are turned into quaternions
        // here, so the job doesn't have to convert them on each update.
        build.AddBuffer<CommonFormationSeat>(
            [.. formations.Select(seat => new CommonFormationSeat(seat.Offset, Mathematics.FromEuler(seat.Rotated)))]);
    }

    protected override CommonFormation Create(CombatTick tick) =>
        new() { Coordinate = Coordinate, Position = Position, Rotation = Mathematics.FromEuler(Rotation) };

    [Authored]
    public class FormationSeat
    {
        public float3 Offset;

        /// <summary>The rotation in degrees.</summary>
        public float3 Rotated;
    }
}

/// <summary>
/// ObstacleJob reads the static bodies of the collision collection, so this system has its place
/// behind the one that collects them.
/// </summary>
[RunsBehind(typeof(PhysicsCollectionSystemWrapper))]
public class CommonFormationSystemWrapper : UnmanagedCombatSystemWrapper<CommonFormationSystem>, ICombatRuntimeTypeFilter
{
    public bool CanRun(CombatRuntimeType type) => type == CombatRuntimeType.Normal;
}

/// <summary>Moves the seats of formations to their positions. Seats inside an obstacle, or too near to each other, are shifted.</summary>
public unsafe struct CommonFormationSystem : IUnmanagedSystem
{
    /// <summary>The indexes of the counters that the jobs share.</summary>
    private const int VersionIndex = 0, VersionHistory = 1, PhysicsVersion = 2, PhysicsCount = 3, IsRearranging = 4, Counters = 5;

    /// <summary>
    /// The radius grows by 1.5 per round from 1, so the last of the 8 rings lies at 1.5^7, about
    /// 17.1. That is the farthest a seat is shifted in one search. All rings together have fewer
    /// than 120 offsets, which fits the initial capacity of 256.
    /// </summary>
    private const int SearchRounds = 8;

    /// <summary>The offsets at which a seat searches for free room, the nearest first.</summary>
    public UnmanagedList<float3> Search;

    /// <summary>The occupied circles: a position, with the radius as w.</summary>
    public UnmanagedBuffer<float4> Exclusion;

    private UnmanagedArray<int> _counters;
    private EntityQuery _groups;
    private FormationJob _place;
    private ObstacleJob _collect;
    private FormationRearrangeJob _rearrange;

    public void OnCreate(ref SystemState state)
    {
        var collisions = state.GetSingleton<CollisionCollection>();
        Search = new(256, AllocatorKind.Persistent);
        // The zero offset must come first, so that a seat whose position is already free stays
        // there.
        Search.Add(float3.Zero);
        for (var round = 0; round < SearchRounds; round++)
            GenerateRoundSearch(round, 1.5f, 1.6f);
        // All bodies may be static, and each may also have a seat.
        Exclusion = new(2 * collisions.Bodies.Capacity, AllocatorKind.Persistent);
        _counters = new(Counters, AllocatorKind.Persistent);
        _groups = state.Begin().Active().All<CommonFormation, GroupFormationComponent>().Finish(state);
        _place = new(state, _counters);
        _collect = new(collisions, Exclusion, _counters);
        _rearrange = new(state, Search, Exclusion, _counters);
    }

    public void OnUpdate(ref SystemState state)
    {
        // The counters keep their values while there are no groups, so a change of the static
        // bodies in the meantime is still noticed later.
        if (_groups.IsEmpty)
            return;
        state.Dispatch(_place, _groups);
        state.Dispatch(_collect);
        // Runs on one worker, because each seat adds its own circle to the exclusion buffer, and
        // the next seats have to see it.
        state.Dispatch(_rearrange, _groups, parallel: false);
    }

    public void OnDestroy(ref SystemState state)
    {
        Search.Dispose();
        Exclusion.Dispose();
        _counters.Dispose();
    }

    /// <summary>Adds a ring of offsets to the list. Each ring is wider than the last one and has more offsets.</summary>
    public readonly void GenerateRoundSearch(int round, float radiusBase, float countBase)
    {
        // Round 2, for example, gives 1.6^3 = 4.096, so about 4 offsets at a radius of 1.5^2 =
        // 2.25. Rounds must be added in rising order, because the search takes the first free
        // offset and the list is never sorted.
        var count = Mathematics.ToInt(Mathematics.Pow(countBase, round + 1));
        var radius = Mathematics.Pow(radiusBase, round);
        for (var i = 0; i < count; i++)
        {
            var angle = 2 * MathF.PI * i / count;
            Search.Add(new float3(Mathematics.Sin(angle), 0, Mathematics.Cos(angle)) * radius);
        }
    }

    /// <summary>Moves formations with their groups, and positions the seats that are new or have moved.</summary>
    public readonly struct FormationJob(in SystemState state, UnmanagedArray<int> counters) : IBatchJob
    {
        /// <summary>The squared distance that a group must have moved before its formation follows.</summary>
        private const float MovedSq = 0.1f;

        private readonly ComponentHandle<GroupFormationComponent> _formations =
            state.GetComponentHandle<GroupFormationComponent>(isReadOnly: true);
        private readonly ComponentHandle<CommonFormation> _layouts = state.GetComponentHandle<CommonFormation>(isReadOnly: true);
        private readonly BufferHandle<CommonFormationSeat> _seats = state.GetBufferHandle<CommonFormationSeat>(isReadOnly: true);
        private readonly ComponentHandle<Translation> _translations = state.GetComponentHandle<Translation>(isReadOnly: true);
        private readonly ComponentHandle<Rotation> _rotations = state.GetComponentHandle<Rotation>(isReadOnly: true);
        private readonly ComponentHandle<Velocity> _velocities = state.GetComponentHandle<Velocity>(isReadOnly: true);

        public void Execute(ChunkView batch, int index)
        {
            var formations = batch.Get(_formations);
            var layouts = batch.Get(_layouts);
            var seats = batch.Get(_seats);
            var translations = batch.Get(_translations);
            var rotations = batch.Get(_rotations);
            var velocities = batch.Get(_velocities);
            for (var i = 0; i < formations.Length; i++)
            {
                var formation = formations[i].Formation;
                if (formation.IsNull)
                    continue;
                var layout = layouts[i];
                // A formation that isn't local keeps its version here, so Place only handles seats
                // whose version differs from it, and the others stay where they are.
                if (layout.Coordinate == FormationCoordinate.Local)
                {
                    Follow(formation, layout.Position + translations[i].Value, Mathematics.Multiply(rotations[i].Value, layout.Rotation));
                    // The velocity array is empty if the entities of the batch have no such
                    // component. FollowJob multiplies the speed of members by the W of this value.
                    formation.Velocity = velocities.IsEmpty ? default : velocities[i].Value;
                }
                else
                {
                    formation.Position = layout.Position;
                    formation.Rotation = layout.Rotation;
                    formation.Velocity = default;
                }
                Place(formation, seats[i].AsSpan());
            }
        }

        private static void Follow(GroupFormation formation, float3 position, Quaternion rotation)
        {
            // The distance is measured from where the formation last stood, so small steps add up
            // until they count. A drift of 0.3 (squared 0.09) is ignored, while 0.32 (squared
            // 0.1024) moves the formation. A turn without a move isn't followed.
            var way = formation.Position - position;
            // A new formation has no rotation yet.
            if (!(Mathematics.Dot(way, way) > MovedSq) && formation.Rotation != default)
                return;
            // The new version makes all seats outdated, and Place then positions the occupied ones
            // again.
            formation.IncreaseVersion();
            formation.Position = position;
            formation.Rotation = rotation;
        }

        private void Place(GroupFormation formation, Span<CommonFormationSeat> layout)
        {
            var placed = 0;
            for (var i = 0; i < Math.Min(formation.Max, layout.Length); i++)
            {
                ref var seat = ref formation.Array[i];
                // Empty seats are skipped, and so are those already placed for this version.
                // Placing the latter again would undo the shift by the rearrange job.
                if (seat.Occupier.IsNull || seat.Version == formation.Version)
                    continue;
                seat.Version = formation.Version;
                // An offset of (1, 0, -1) in an unrotated formation at (10, 0, 10) gives a seat at
                // (11, 0, 9).
                seat.Position = formation.Position + Mathematics.Rotate(formation.Rotation, layout[i].Offset);
                seat.Rotation = Mathematics.Multiply(layout[i].Rotated, formation.Rotation);
                placed++;
            }
            // Batches may run in parallel, so the shared counter is changed atomically, and once
            // per formation rather than per seat. Its amount has no meaning of its own:
            // ObstacleJob only checks whether it has changed.
            if (placed > 0)
                Interlocked.Add(ref *counters[VersionIndex], placed);
        }
    }

    /// <summary>Checks whether seats or static bodies have moved, and collects the bodies if so.</summary>
    private readonly struct ObstacleJob(
        CollisionCollection collisions, UnmanagedBuffer<float4> exclusion, UnmanagedArray<int> counters) : IJob
    {
        public void Execute()
        {
            var version = collisions.Versions[CollisionCollection.IndicesBufferIndex.Static];
            // The version doesn't always change when a body is added or removed.
            var count = collisions.StaticIndices.Count;
            // The flag is written in both cases, so that a 1 from the last run doesn't trigger
            // another search. The history is updated only after a change, so each change is
            // handled once.
            var hasMoved = *counters[VersionIndex] != *counters[VersionHistory]
                || *counters[PhysicsVersion] != version || *counters[PhysicsCount] != count;
            *counters[IsRearranging] = hasMoved ? 1 : 0;
            if (!hasMoved)
                return;
            *counters[VersionHistory] = *counters[VersionIndex];
            *counters[PhysicsVersion] = version;
            *counters[PhysicsCount] = count;
            _CollectObstacles();
        }

        private void _CollectObstacles()
        {
            // This also drops the circles that the seats added in the last search. Otherwise each
            // seat would collide with its own old circle and wander.
            exclusion.Clear();
            foreach (var place in collisions.StaticIndices.AsArray())
            {
                ref var body = ref collisions.Bodies[place]->Body;
                exclusion.Add(new float4(body.Position, body.Radius));
            }
        }
    }

    /// <summary>Shifts seats out of static bodies and away from each other.</summary>
    public readonly struct FormationRearrangeJob(
        in SystemState state, UnmanagedList<float3> search, UnmanagedBuffer<float4> exclusion, UnmanagedArray<int> counters) : IBatchJob
    {
        /// <summary>The gap between two seats.</summary>
        public const float CommGap = 0.5f;

        private readonly ComponentHandle<GroupFormationComponent> _formations =
            state.GetComponentHandle<GroupFormationComponent>(isReadOnly: true);

        public void Execute(ChunkView batch, int index)
        {
            // Without a change, the exclusion buffer still holds the seats of the last search, so
            // it must not be used again.
            if (*counters[IsRearranging] == 0)
                return;
            foreach (ref var component in batch.Get(_formations))
            {
                var formation = component.Formation;
                for (var i = 0; !formation.IsNull && i < formation.Max; i++)
                {
                    ref var seat = ref formation.Array[i];
                    if (!seat.IsPlaced)
                        continue;
                    // The search starts at the present position, which may already be shifted, so
                    // a seat that is still free doesn't move. Its own circle is added only
                    // afterwards. Earlier seats therefore take precedence over later ones, and
                    // earlier groups over later ones.
                    seat.Position = FindAvailable(seat.Position, seat.Radius);
                    exclusion.Add(new float4(seat.Position, seat.Radius));
                }
            }
        }

        /// <summary>The nearest free position, or the given one if there is none.</summary>
        public float3 FindAvailable(float3 position, float bodyRadius)
        {
            foreach (var offset in search.AsArray())
            {
                if (!HasIntersection(position + offset, bodyRadius))
                    return position + offset;
            }
            // The seat overlaps something in this case, but the caller still adds its circle, so
            // that later seats avoid it.
            return position;
        }

        public bool HasIntersection(float3 position, float bodyRadius)
        {
            foreach (var taken in exclusion.AsArray())
            {
                var offset = taken.AsVector3() - position;
                // The gap applies to static bodies as well as to seats. Two radii of 0.5 give a
                // reach of 1.5: a distance of 1.4 is too near, and exactly 1.5 is free. Height
                // counts too, so a body far above or below doesn't block a seat.
                var reach = taken.W + bodyRadius + CommGap;
                if (Mathematics.Dot(offset, offset) < reach * reach)
                    return true;
            }
            return false;
        }
    }
}
