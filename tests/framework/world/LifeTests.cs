/*
 * Follows entities from birth to disposal under LifeSystem. Fixed cases list the state after each
 * tick, and others kill, call back or stack an entity and look at its abilities and count. The
 * random test keeps a Being for each entity: both get the same treatment, the stage ticks, Live
 * does the same step on the plain object, and then states, timers, counts and links are compared.
 * Spawn gives the entities of all tests their components.
 */
using Engine.Entities;
using Engine.Maths;
using Framework.World;

namespace Framework.Tests.World;

public unsafe class LifeTests
{
    /// <summary>The states of an entity in the ticks after the one that made it.</summary>
    [Theory]
    [InlineData(5, 3, 0, 0, "Born Alive Alive Alive Dying Dead Dead Disposing")]
    [InlineData(1, 0, 0, 0, "Born Dying Disposing")]
    [InlineData(2, 2, 0, 0, "Born Dying Dead Disposing")]
    [InlineData(3, 9, 2, EntityOptions.Resuscitable, "Born Alive Dying Dead Resurgence Alive Alive Dying Dead Resurgence")]
    public void A_life_runs_its_course(int life, int delay, int resurgence, EntityOptions options, string states)
    {
        // A life of 5 with a delay of 3: the timer falls to 4, 3, 2, 1 and at 0 the entity is
        // dying, with 3 left. It is dead at 2 and 1 and disposed of at 0. With a life of 1 and no
        // delay, Dead is passed within a single tick and never seen.
        using var stage = new WorldStage(new LifeSystemWrapper());
        var entity = Spawn(stage, options, new(life, delay, resurgence));
        // The second entity says that it goes, which the first doesn't.
        Spawn(stage, options | EntityOptions.RaiseDisposingSystemEvent, new(life, delay, resurgence));
        var seen = new List<EntityLiveState>();
        foreach (var _ in states.Split(' '))
        {
            stage.Tick();
            seen.Add(stage.Node(entity)->LiveState);
        }
        Assert.Equal(states, string.Join(' ', seen));

        var isOver = seen[^1] == EntityLiveState.Disposing;
        // The disposed entity has lost its EntityLived but exists for one more tick. Only the
        // second entity raises the event, hence a count of one.
        Assert.Equal(!isOver, stage.Entities.Has<EntityLived>(entity));
        Assert.Equal(isOver ? 1 : 0, stage.World.Values->Events[SystemEventType.EntityDispose].Count);
        stage.Tick();
        Assert.Equal(!isOver, stage.Entities.Exists(entity));
    }

    /// <summary>
    /// The entity isn't resuscitable, so only the call to Resurgence can bring it back.
    /// </summary>
    [Fact]
    public void The_dead_can_be_called_back_and_the_living_killed()
    {
        using var stage = new WorldStage(new LifeSystemWrapper());
        var entity = Spawn(stage, EntityOptions.RaiseResurgenceSystemEvent, new(1000, 50, 0));
        stage.Set(entity, default(ActorStatusComponent));
        stage.Tick(3);
        // Kill(1) leaves one tick, so the next one finds the entity dying. Sensor is lost with
        // life, while Movement stays.
        Assert.Equal(EntitySwitchableAbility.Movement, Do((ref EntityLived lived) => lived.Kill(1)));
        Assert.Equal(EntityLiveState.Dying, stage.Get<EntityLived>(entity).State);
        Assert.True(stage.Get<ActorStatusComponent>(entity).HasStatus(ActorStatusType.Dead));
        stage.Tick();
        // A second kill does nothing to one already dead, and the delay of 50 keeps it from being
        // disposed of meanwhile.
        Assert.Equal(EntitySwitchableAbility.Movement, Do((ref EntityLived lived) => lived.Kill(1)));
        Assert.Equal(EntityLiveState.Dead, stage.Get<EntityLived>(entity).State);
        Assert.Equal(EntitySwitchableAbility.Movement | EntitySwitchableAbility.Sensor, Do((ref EntityLived lived) => lived.Resurgence()));
        Assert.Equal(EntityLiveState.Resurgence, stage.Get<EntityLived>(entity).State);
        Assert.Equal(1000, stage.Get<EntityLived>(entity).Timer);
        Assert.False(stage.Get<ActorStatusComponent>(entity).HasStatus(ActorStatusType.Dead));
        Assert.Equal((EntityAbbr)entity, stage.World.Values->Events[SystemEventType.EntityResurgence].Get(0).Entity);

        // Works on a copy, which has to be written back before the tick. Returns the abilities
        // that are on after it.
        EntitySwitchableAbility Do(Change change)
        {
            var lived = stage.Get<EntityLived>(entity);
            change(ref lived);
            stage.Set(entity, lived);
            stage.Tick();
            return stage.Get<EntityAbilitySwitch>(entity).Value;
        }
    }

    /// <summary>A stack is one entity that stands for several. One of them is gone: the rest can do what it could.</summary>
    [Fact]
    public void A_stack_loses_one_and_begins_anew()
    {
        using var stage = new WorldStage(new LifeSystemWrapper());
        var owner = Spawn(stage, 0, new(1000, 0, 0));
        var stack = Spawn(stage, EntityOptions.MinusAndResetTime, new(2, 0, 0), owner);
        stage.Set(stack, new EntityCount(2));
        // Born, then dying when the life of 2 is over, then due for disposal. Instead the count
        // falls from 2 to 1 and the stack is born again in the same tick.
        stage.Tick(3);
        Assert.Equal(1, stage.Get<EntityCount>(stack).Value);
        Assert.Equal(EntityLiveState.Born, stage.Get<EntityLived>(stack).State);
        Assert.True(stage.Get<EntityAbilitySwitch>(stack).RequireAbility(EntitySwitchableAbility.Sensor));

        // A stack of nine still goes as a whole when its owner is disposed of: the count only
        // helps against its own end.
        stage.Set(stack, new EntityCount(9));
        stage.Node(owner)->SetDispose();
        stage.Tick();
        Assert.True(stage.Node(stack)->Disposed);
        stage.Tick();
        Assert.False(stage.Entities.Exists(stack));
    }

    /// <summary>
    /// Entities come with parents and groups, are killed, called back, reset and disposed of, and die by themselves. Plain objects live
    /// the same lives.
    /// </summary>
    [Theory]
    [InlineData(1, 0)]
    [InlineData(2, 8)]
    [InlineData(3, 0)]
    public void Random_lives_agree_with_plain_objects(uint seed, int workers)
    {
        using var stage = new WorldStage(new LifeSystemWrapper()) { Workers = workers };
        // Everything random is drawn from this one generator, so a seed gives the same run with
        // any number of workers.
        var random = new XorShift(seed);
        var system = stage.World.GetEcsSystem<LifeSystem>()!;
        var beings = new List<Being>();
        var disposed = new List<Being>();
        for (var tick = 0; tick < 400; tick++)
        {
            // Up to five arrive in each tick while there are fewer than 700.
            for (var i = random.Next(0, 6); i > 0 && beings.Count < 700; i--)
                beings.Add(Being.Spawn(stage, ref random, beings));
            for (var i = random.Next(0, 8); i > 0 && beings.Count > 0; i--)
                beings[random.Next(0, beings.Count)].Suffer(stage, ref random);

            stage.Tick();
            // The system unlinks the disposed at the start of the tick after, so the plain objects
            // stay in their lists for just as long.
            foreach (var being in disposed)
                being.Leave();
            Assert.DoesNotContain(disposed, being => stage.Entities.Exists(being.Entity));

            // Live changes the being and has to run exactly once for each in a tick. ToList sees
            // to that, since a lazy query would run it again.
            var goes = beings.Where(being => being.Live()).ToList();
            // Who goes takes children and members along. One can be reached through both its
            // parent and its group, hence Distinct.
            disposed = [.. goes.SelectMany(being => being.Followers()).Distinct()];
            beings.RemoveAll(disposed.Contains);

            Assert.Equal(Sorted(disposed), system.Disposed.OrderBy(entity => entity.Index));
            // The job may list a reset for one that is disposed of in the same tick. Such a reset
            // doesn't count.
            var resets = system.Resets.Except(system.Disposed).OrderBy(entity => entity.Index);
            Assert.Equal(Sorted(beings.Where(being => being.WasReset)), resets);
            foreach (var being in beings)
                being.Compare(stage);
        }
        // Makes sure that the run got crowded enough to mean something and stayed within 1024
        // places.
        Assert.InRange(stage.World.Values->Nodes.Max, 700, 1024);

        static IEnumerable<Entity> Sorted(IEnumerable<Being> all) => all.Select(being => being.Entity).OrderBy(entity => entity.Index);
    }

    /// <summary>
    /// The node has to get its options apart from EntitySetting, because LifeSystem asks the node
    /// for them. The first ability is the one lost in death, the second is kept.
    /// </summary>
    private static Entity Spawn(
        WorldStage stage, EntityOptions options, EntityTimeData time, Entity parent = default, Entity group = default)
    {
        var entity = stage.Create(0, parent, group);
        var lived = default(EntityLived);
        lived.Initialize(stage.World.Time.Frame, time.Life);
        stage.Set(entity, lived);
        stage.Set(entity, time);
        stage.Set(entity, new EntitySetting(options, EntityExclusion.Independent, -1, 0));
        stage.Set(entity, new EntityAbilitySwitch(EntitySwitchableAbility.Sensor, EntitySwitchableAbility.Movement));
        stage.Node(entity)->Options = options;
        return entity;
    }

    /// <summary>
    /// Needed because Action can't take its argument by reference.
    /// </summary>
    private delegate void Change(ref EntityLived lived);

    /// <summary>
    /// The plain object that an entity is measured against. It keeps its own state and timer and
    /// never reads them from the stage, or the comparison would prove nothing.
    /// </summary>
    private sealed class Being
    {
        private const EntityOptions Tried = EntityOptions.MinusAndResetTime | EntityOptions.Resuscitable | EntityOptions.Resetable;

        private readonly List<Being> _children = [];
        private readonly List<Being> _members = [];
        private Being? _parent;
        private Being? _group;
        private EntityOptions _options;
        private EntityTimeData _time;
        private EntityLiveState _state;
        /// <summary>
        /// Ticks left in the present state. It falls in each tick and may go below zero; -100 marks
        /// a call to come back.
        /// </summary>
        private int _left;
        private int _count = 1;
        /// <summary>
        /// Requests since the last tick. Live answers and clears them.
        /// </summary>
        private bool _isToGo;
        private bool _isToReset;

        public Entity Entity { get; private set; }
        public bool WasReset { get; private set; }

        public static Being Spawn(WorldStage stage, ref XorShift random, List<Being> others)
        {
            // The initializers run in the order written, each drawing from the generator. Another
            // order gives other runs for the same seed.
            var being = new Being
            {
                _time = new(random.Next(1, 60), random.Next(0, 5), random.Next(0, 5)),
                _options = (EntityOptions)random.Next() & Tried,
                _parent = Pick(ref random),
                _group = Pick(ref random),
                _count = random.Next(1, 4),
            };
            being._left = being._time.Life;
            // The newest goes first, as in the walk over a node's children and members.
            being._parent?._children.Insert(0, being);
            being._group?._members.Insert(0, being);
            var parent = being._parent?.Entity ?? default;
            being.Entity = LifeTests.Spawn(stage, being._options, being._time, parent, being._group?.Entity ?? default);
            stage.Set(being.Entity, new EntityCount(being._count));
            return being;

            // One in three gets a parent or group, picked from those already there. Links
            // therefore only lead to older beings and can't form a circle.
            Being? Pick(ref XorShift random) => others.Count > 0 && random.Next(3) == 0 ? others[random.Next(0, others.Count)] : null;
        }

        public void Suffer(WorldStage stage, ref XorShift random)
        {
            var lived = stage.Get<EntityLived>(Entity);
            switch (random.Next(4))
            {
                case 0:
                    lived.Kill(2);
                    // A kill only shortens the time: one with a single tick left keeps it. States
                    // after Alive ignore it.
                    if (_state <= EntityLiveState.Alive)
                        _left = Math.Min(_left, 2);
                    break;
                case 1:
                    lived.Resurgence();
                    // The next Live makes it -101, below the limit of -99 that tells a call from a
                    // timer that ran out. The dead return; one who is alive has no time left and
                    // starts to die.
                    _left = -100;
                    break;
                case 2:
                    // One to eleven resets in a tick count as one.
                    for (var i = random.Next(1, 12); i > 0; i--)
                        stage.Node(Entity)->SetReset();
                    _isToReset = true;
                    break;
                default:
                    // Only one in sixteen treatments disposes, a quarter of a quarter, so that the
                    // crowd can grow.
                    if (random.Next(4) != 0)
                        break;
                    stage.Node(Entity)->SetDispose();
                    _isToGo = true;
                    break;
            }
            stage.Set(Entity, lived);
        }

        /// <summary>Whether it disposes of itself in this tick.</summary>
        public bool Live()
        {
            var canReturn = _options.HasFlag(EntityOptions.Resuscitable);
            // The state moves on before the timer is looked at, so a dying one is dead in the next
            // tick and can leave that state in the same call. The increment relies on Born
            // following Uninitialized and Dead following Dying.
            if (_state is EntityLiveState.Uninitialized or EntityLiveState.Dying)
                _state++;
            else if (_state is EntityLiveState.Born or EntityLiveState.Resurgence)
                _state = EntityLiveState.Alive;
            var isCalled = --_left < -99;
            if (_left <= 0 && _state == EntityLiveState.Alive)
            {
                _state = EntityLiveState.Dying;
                // One that can return waits for its resurgence time, the others for their delay.
                _left = canReturn ? _time.Resurgence : _time.DelayDispose;
            }
            else if (_left <= 0 && _state == EntityLiveState.Dead)
            {
                _state = canReturn || isCalled ? EntityLiveState.Resurgence : EntityLiveState.Disposing;
                _left = _time.Life;
            }

            var goes = _isToGo || _state == EntityLiveState.Disposing;
            // Whoever goes isn't reset, even if the stack survives the loss of one.
            WasReset = _isToReset && !goes && _options.HasFlag(EntityOptions.Resetable);
            _isToGo = _isToReset = false;
            // A stack of more than one loses one and starts over. The count begins at 1 to 3 and
            // never falls below 1.
            if (!goes || !_options.HasFlag(EntityOptions.MinusAndResetTime) || _count == 1)
                return goes;
            _count--;
            _state = EntityLiveState.Born;
            _left = _time.Life;
            return false;
        }

        /// <summary>
        /// This being, then all below it through children and members, level after level. The same
        /// one may appear twice.
        /// </summary>
        public IEnumerable<Being> Followers() => _children.Concat(_members).SelectMany(being => being.Followers()).Prepend(this);

        public void Leave()
        {
            // Its own followers need no unlinking, since they were disposed of together with it.
            _parent?._children.Remove(this);
            _group?._members.Remove(this);
        }

        public void Compare(WorldStage stage)
        {
            var lived = stage.Get<EntityLived>(Entity);
            Assert.Equal(_state, lived.State);
            Assert.Equal(_left, lived.Timer);
            Assert.Equal(_count, stage.Get<EntityCount>(Entity).Value);
            var node = stage.Node(Entity);
            Assert.Equal(_parent?.Entity ?? default(EntityAbbr), node->Parent);
            Compare(_children, node->Children);
            Compare(_members, node->Members);
        }

        private static void Compare(List<Being> expected, EntityNodeWalk walk)
        {
            // Order counts as well as content. A node too many runs past the end of the list and
            // throws, and one too few shows in the last check.
            var i = 0;
            foreach (EntityNode* node in walk)
                Assert.Equal(expected[i++].Entity, node->Entity);
            Assert.Equal(expected.Count, i);
        }
    }
}
