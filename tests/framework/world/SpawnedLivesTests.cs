/*
 * Checks a world's spawning and life times against a model that plays the same rules with plain
 * objects. Each frame gives both the same random spawns and disposals, ticks the stage and then
 * the model, and compares the refusals and the beings that the model lists. The two meet through
 * instance ids: the model draws its own in the spawner's order, so a request must be mirrored at
 * once. Requests wait until the model's Tick answers them, and a disposed being stays listed until
 * the next Tick unlinks it.
 */
using Engine.Entities;
using Framework.World;

namespace Framework.Tests.World;

/// <summary>Random lives in a small, crowded world, beside the same lives as plain objects.</summary>
public sealed unsafe class SpawnedLivesTests
{
    private const int MaxCount = 64;

    /// <summary>
    /// Life and delay are in frames, and int.MaxValue is a life without end. The children must not
    /// form a ring, since CountWithChildren follows them down. 1002 names 1005 twice, so that the
    /// second one meets the first under the same parent in the very tick of its birth.
    /// </summary>
    private static readonly Dictionary<int, Kind> Kinds = new()
    {
        [1001] = new(15, 3, EntityExclusion.Independent, [1002, 1003]),
        [1002] = new(int.MaxValue, 0, EntityExclusion.Independent, [1003, 1005, 1005]),
        [1003] = new(9, 0, EntityExclusion.Independent, []),
        [1004] = new(30, 0, EntityExclusion.Replace, [1003]),
        [1005] = new(30, 6, EntityExclusion.ResetTime, []),
        [1006] = new(12, 0, EntityExclusion.AdditionTime, []),
        [1007] = new(21, 0, EntityExclusion.Exclude, [1003]),
    };

    [Theory]
    [InlineData(0, 1)]
    [InlineData(0, 2)]
    [InlineData(4, 3)]
    public void They_are_the_same(int workers, int seed)
    {
        using var kinds = new EntityKinds();
        foreach (var (id, kind) in Kinds)
        {
            // The id goes into Hp, so that Compare can tell whether a being got the resources of
            // its own kind. 1001 names 1002 before that kind is added, so the reference has to be
            // made from the id alone.
            kinds.Add(id, kind.Wrapper, new EntityResourcesWrapper { data = new() { Hp = id } }).Children =
                [.. kind.Children.Select(child => new EntityFixedSubData { Asset = EntityKinds.Reference(child) })];
        }
        using var stage = new WorldStage(new EntityTemplateSystemWrapper(), new CombatSpawnSystemWrapper { MaxCount = MaxCount })
        {
            Workers = workers,
        };
        var spawner = stage.World.EntitySystem.Spawner;
        var nodes = stage.World.EntitySystem.Nodes;
        var model = new Model();
        var random = new Random(seed);
        var refusals = 0;
        for (var frame = 1; frame < 2000; frame++)
        {
            for (var i = random.Next(5); i > 0; i--)
            {
                // The choice may fall on a being that was disposed in the last tick, because the
                // list keeps those until the next one. Such a request has to be dropped without an
                // error on both sides.
                var parent = model.Choose(random, 0.8);
                var group = model.Choose(random, 0.2);
                var kind = 1001 + random.Next(Kinds.Count);
                var asked = new Being(kind, spawner.TaskIdentityGetter.Get(), parent, group) { Level = random.Next() };
                // An id that only one side draws would shift all that follow, so this also checks
                // the ids that the last tick gave to children.
                Assert.Equal(model.DrawId(), asked.Instance);
                model.Requests.Add(asked);
                var request = spawner.Spawn(asked.Id, asked.Instance, Reference(nodes, parent), Reference(nodes, group));
                request.Writer.Write(new EntityLevel(asked.Level));
                request.Finish();
            }
            if (model.Choose(random, 0.3) is { IsDisposed: false } victim)
            {
                nodes[Find(nodes, victim)]->SetDispose();
                victim.MustGo = true;
            }

            stage.Tick();
            model.Tick(frame);

            Assert.Equal(model.Refusals, stage.Errors.Count);
            Assert.All(stage.Errors, error => Assert.Contains("There is no room for it and its children", error));
            refusals += model.Refusals;
            stage.Errors.Clear();
            Assert.Equal(model.Beings.Count, stage.Entities.GetQuery(new QueryDescription().All<EntityNodeComponent>()).Count);
            foreach (var being in model.Beings)
                Compare(stage, being);
        }
        Assert.InRange(refusals, 10, 10000);
    }

    private static void Compare(WorldStage stage, Being being)
    {
        var nodes = stage.World.EntitySystem.Nodes;
        var entity = Find(nodes, being);
        var node = nodes[entity];
        Assert.Equal(being.Id, node->Id);
        Assert.Equal(being.Parent?.Instance, Instance(nodes, node->Parent));
        Assert.Equal(being.Group?.Instance, Instance(nodes, node->Group));
        Assert.Equal(being.Level, stage.Get<EntityLevel>(entity).Value);
        Assert.Equal(being.Id, stage.Get<EntityResources>(entity).Hp);
        Assert.Equal(being.IsDisposed, node->Disposed);
        Assert.Equal(!being.IsDisposed, stage.Entities.Has<EntityLived>(entity));
        if (!being.IsDisposed)
            Assert.Equal(being.Life, stage.Get<EntityLived>(entity));
        Assert.Equal(being.Level, stage.World.EntitySystem.Accessor.GetLevel(node)->Value);
        var children = new List<int>();
        foreach (EntityNode* child in node->Children)
            children.Add(child->Instance);
        // The order counts: the newest child comes first, as the model inserts at the front.
        Assert.Equal(being.Children.Select(child => child.Instance), children);
    }

    private static Entity Find(EntityNodeStorage nodes, Being being) =>
        nodes.TryGet(new EntitySerialized(being.Instance), out var node, EntityRequireLevel.NotNull) ? node->Entity : default;

    private static EntitySerialized Reference(EntityNodeStorage nodes, Being? being) => being == null ? default : Find(nodes, being);

    private static int? Instance(EntityNodeStorage nodes, EntityAbbr entity) => entity.IsNull ? null : nodes[entity]->Instance;

    private sealed record Kind(int Life, int Delay, EntityExclusion Exclusion, int[] Children)
    {
        /// <summary>
        /// Frames in a second: a life of 15 is given as 15.5 / 30, about 0.517 seconds, and has to
        /// come back as 15 frames.
        /// </summary>
        private const float Rate = 30;

        public EntityTimeData Times => new(Life, Delay, 0);

        /// <summary>Half a frame more keeps the seconds from being rounded to the frame before.</summary>
        public EntityStaticWrapper Wrapper => new()
        {
            Exclusion = Exclusion,
            LifeTime = Life == int.MaxValue ? 0 : (Life + 0.5f) / Rate,
            Delay = Delay == 0 ? 0 : (Delay + 0.5f) / Rate,
        };

        /// <summary>
        /// Counts the whole tree below a kind: 1002 takes 1 + 1 + 1 + 1 = 4 places and 1001 takes 1
        /// + 4 + 1 = 6. Children that an exclusion will turn away are counted too.
        /// </summary>
        public int CountWithChildren() => 1 + Children.Sum(child => Kinds[child].CountWithChildren());
    }

    private sealed class Being(int id, int instance, Being? parent, Being? group)
    {
        public readonly int Id = id;
        public readonly int Instance = instance;
        public readonly Being? Parent = parent;
        public readonly Being? Group = group;
        public readonly List<Being> Children = [];
        public readonly List<Being> Members = [];
        public EntityLived Life;
        public int Level;
        public bool MustGo;
        public bool IsDisposed;

        public void Dispose()
        {
            if (IsDisposed)
                return;
            IsDisposed = true;
            // The lists stay whole, since List.ForEach throws when its list changes; the next Tick
            // takes the dead out of them.
            Children.ForEach(child => child.Dispose());
            Members.ForEach(member => member.Dispose());
        }
    }

    private sealed class Model
    {
        private int _lastId = 10001;

        public List<Being> Beings { get; } = [];
        public List<Being> Requests { get; } = [];
        public int Refusals { get; private set; }

        public int DrawId() => _lastId += 32;

        public Being? Choose(Random random, double chance) =>
            Beings.Count > 0 && random.NextDouble() < chance ? Beings[random.Next(Beings.Count)] : null;

        public void Tick(int frame)
        {
            foreach (var being in Beings.Where(being => being.IsDisposed))
            {
                being.Parent?.Children.Remove(being);
                being.Group?.Members.Remove(being);
            }
            Beings.RemoveAll(being => being.IsDisposed);
            foreach (var being in Beings)
            {
                being.Life.UpdateState(false, Kinds[being.Id].Times);
                being.MustGo |= being.Life.State == EntityLiveState.Disposing;
            }
            // FindAll copies the marked ones before any is disposed. Those disposed here stay in
            // Beings, so they still fill a place when Answer counts the room.
            Beings.FindAll(being => being.MustGo).ForEach(being => being.Dispose());
            Answer(frame);
        }

        private void Answer(int frame)
        {
            Refusals = 0;
            var free = MaxCount - 1 - Beings.Count;
            // Requests from this index on are children, added while the loop runs. Their room was
            // set aside with the request that brought them, so they are neither checked nor
            // subtracted again.
            var asked = Requests.Count;
            var born = new List<Being>();
            // The list grows while it is walked, which a foreach would not allow. All that was
            // asked comes before the first child, and this order decides the ids.
            for (var i = 0; i < Requests.Count; i++)
            {
                var request = Requests[i];
                var kind = Kinds[request.Id];
                if (IsGone(request.Parent) || IsGone(request.Group))
                    continue;
                if (kind.Exclusion != EntityExclusion.Independent && request.Parent == null)
                    continue;
                var existing = kind.Exclusion == EntityExclusion.Independent ? null
                    : request.Parent!.Children.Find(child => child.Id == request.Id && !child.IsDisposed);
                // An existing one past Alive no longer stands in the way, except for Exclude,
                // where it blocks the newcomer until it is disposed. With no existing one the
                // comparison with null is false.
                var isEnding = existing?.Life.State > EntityLiveState.Alive && kind.Exclusion != EntityExclusion.Exclude;
                if (existing != null && kind.Exclusion != EntityExclusion.Replace && !isEnding)
                {
                    if (kind.Exclusion == EntityExclusion.ResetTime)
                        existing.Life.ResetTimer(kind.Life);
                    else if (kind.Exclusion == EntityExclusion.AdditionTime)
                        existing.Life.PlusTimer(kind.Life);
                    continue;
                }
                if (i < asked && kind.CountWithChildren() > free)
                {
                    Refusals++;
                    continue;
                }
                free -= i < asked ? kind.CountWithChildren() : 0;
                // The old one goes in the next Tick, so for one frame both hang below the parent.
                if (existing != null)
                    existing.MustGo = true;
                request.Parent?.Children.Insert(0, request);
                request.Group?.Members.Insert(0, request);
                born.Add(request);
                Requests.AddRange(kind.Children.Select(child => new Being(child, DrawId(), request, null)));
            }
            // Whoever met them in this very tick has changed nothing.
            born.ForEach(being => being.Life.Initialize(frame, Kinds[being.Id].Life));
            Beings.AddRange(born);
            Requests.Clear();
        }

        /// <summary>One that has gone for good isn't in the list any more, and was disposed before.</summary>
        private static bool IsGone(Being? being) => being is { IsDisposed: true };
    }
}
