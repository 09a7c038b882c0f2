/*
 * Brings the members of formations to the seats that other systems have assigned and positioned.
 * For each member, FollowJob first confirms with the formation that the seat is still its own. It
 * then either copies the seat's position and rotation directly, or steers the member there at a
 * speed derived from that of the formation. It only reads the seats and never moves them.
 */
using Engine.Entities;
using Engine.Maths;
using Framework.World;

namespace Framework.Combat;

/// <summary>Lets a kind of entity follow its seat in a formation.</summary>
public class GroupFormationFollowerWrapper : SettingsComponentWrapper<GroupFormationFollower>
{
    /// <summary>
    /// Instant puts the member exactly on its seat on each update. Any other value uses steering,
    /// which leaves the rotation to other code.
    /// </summary>
    public FollowType Type;

    protected override GroupFormationFollower Create(CombatTick tick) => new(Type);
}

public class GroupFormationFollowSystemWrapper : UnmanagedCombatSystemWrapper<GroupFormationFollowSystem>;

/// <summary>Moves members to their seats: faster than the formation if they are behind, and slower if they are near.</summary>
public struct GroupFormationFollowSystem : IUnmanagedSystem
{
    private EntityQuery _followers;
    private FollowJob _job;

    public void OnCreate(ref SystemState state)
    {
        _followers = state.Begin().Active().All<GroupFormationFollower>().Finish(state);
        _job = new(state);
    }

    public void OnUpdate(ref SystemState state) => state.Dispatch(_job, _followers);

    public readonly unsafe struct FollowJob(in SystemState state) : IBatchJob
    {
        /// <summary>The squared distance to the seat below which a member stands still.</summary>
        private const float ArrivedSq = 0.1f;

        private readonly WorldValues* _world = WorldValues.Of(state);
        private readonly ComponentHandle<GroupFormationOccupier> _occupiers = state.GetComponentHandle<GroupFormationOccupier>();
        private readonly ComponentHandle<Translation> _translations = state.GetComponentHandle<Translation>();
        private readonly ComponentHandle<Rotation> _rotations = state.GetComponentHandle<Rotation>();
        private readonly ComponentHandle<MotionSteering> _steering = state.GetComponentHandle<MotionSteering>();
        private readonly ComponentHandle<GroupFormationFollower> _followers =
            state.GetComponentHandle<GroupFormationFollower>(isReadOnly: true);

        public void Execute(ChunkView batch, int index)
        {
            var entities = batch.Get(default(EntityHandle));
            var occupiers = batch.Get(_occupiers);
            var translations = batch.Get(_translations);
            var rotations = batch.Get(_rotations);
            var steering = batch.Get(_steering);
            var followers = batch.Get(_followers);
            // In a simulation there are no occupiers, and nothing to follow.
            for (var i = 0; i < occupiers.Length; i++)
            {
                ref var occupier = ref occupiers[i];
                if (occupier.Group.IsNull)
                    continue;
                // Another member may have taken the seat since the last update. The index is
                // passed by reference, so that Verify can correct it.
                if (!occupier.Group.Verify(ref occupier.Index, entities[i], out var seat))
                    occupier.Leave();
                // A seat can be occupied before it has been given a position. Until then the
                // member is left as it is.
                if (!seat.IsPlaced)
                    continue;
                if (followers[i].Type == FollowType.Instant)
                {
                    translations[i].Value = seat.Position;
                    rotations[i].Value = seat.Rotation;
                    continue;
                }
                Follow(seat.Position - translations[i].Value, occupier.Group.Velocity.W, ref steering[i]);
            }
        }

        private void Follow(float3 way, float speed, ref MotionSteering steering)
        {
            // Members are steered on the ground plane only, so a difference in height neither adds
            // distance nor keeps them from arriving.
            way.Y = 0;
            var distanceSq = Mathematics.Dot(way, way);
            if (!(distanceSq > ArrivedSq))
            {
                // An explicit speed of 0 replaces the last order, which would otherwise still
                // point to the seat.
                steering.Move(default, 0, _world->Time.Frame, MotionInstructor.Ai);
                return;
            }
            // The check above keeps the distance over 0.31, so the division below is never by
            // zero. At a distance of 1.5 the factor is 0.5 + 0.5 = 1, and the member keeps pace
            // with the formation.
            var distance = MathF.Sqrt(distanceSq);
            // The factor is 0.5 from a distance of 0.5 on, and 1.5 from 2 on.
            speed *= Smooth(distance - 1) + 0.5f * Smooth((distance - 0.1f) / 0.4f);
            steering.Move(way / distance, speed, _world->Time.Frame, MotionInstructor.Ai);
        }

        /// <summary>
        /// Rises from 0 to 1 and is flat at both ends, so the speed changes without jumps: 0.25
        /// gives about 0.16, and 0.5 gives 0.5.
        /// </summary>
        private static float Smooth(float x)
        {
            x = Mathematics.Clamp(x, 0, 1);
            return x * x * (3 - 2 * x);
        }
    }
}
