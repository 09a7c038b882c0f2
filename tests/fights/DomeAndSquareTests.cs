/*
 * Checks how an enemy with a dome throws shots back, and how rankers keep their square on the way
 * to the bastion. The fights come from Fight.WithoutWaves, so the tests spawn the enemies
 * themselves, mostly at the gate, which they also hand to Spawn as the one to follow. They then
 * play in steps, heal whoever must not fall, and judge by the blows and places they read. The last
 * test plays one fight twice and compares hashes of the world.
 */
using Engine.Entities;
using Framework.World;
using Tests.Shared;

namespace Game.Tests;

/// <summary>The enemy who throws straight shots back, and those who march in a square.</summary>
public sealed unsafe class DomeAndSquareTests
{
    private const int BoltTower = 2001, MortarTower = 2002, Bastion = 3800, Deflector = 3013, Ranker = 3014;

    /// <summary>The distance between neighbours in a square.</summary>
    private const float Side = 0.92f;

    [Fact]
    public void Straight_shots_come_back_from_a_dome_to_the_tower_that_shot_them_and_stones_do_not()
    {
        using var fight = Fight.WithoutWaves("远征3", BoltTower, MortarTower);
        var gate = fight.Find<VertexPathComponent>();
        var start = fight.Get<Translation>(gate).Value;
        fight.Spawn(Deflector, start, gate);
        var bolt = fight.Build(BoltTower, new(13, 6));
        var mortar = fight.Build(MortarTower, new(14, 6));
        // Gathers the pairs over the whole wait, since the returned bolt and the mortar's hit need
        // not fall into the same step.
        var blows = new HashSet<(int, int)>();
        var back = 0f;
        fight.PlayUntil(() =>
        {
            blows.UnionWith(fight.Blows.Select(blow => (blow.From, blow.To)));
            // Find gives a blow with damage 0 when none has hit the tower, so the maximum keeps
            // the real one once it has been seen.
            back = Math.Max(back, fight.Blows.Find(blow => blow.To == BoltTower).Damage);
            return blows.Contains((Deflector, BoltTower)) && blows.Contains((MortarTower, Deflector));
        }, 8);
        // Exactly the two awaited pairs: no bolt has reached the Deflector, and nothing was thrown
        // back at the mortar.
        Assert.Equal(2, blows.Count);
        // The shot hurts the tower about as much as it would have hurt somebody else.
        Assert.InRange(back / fight.Get<EntityNumber>(bolt.Entity).Value.Attack, 0.8f, 1.1f);
        // The unit returned by Build still holds the hit points of that moment, which makes it the
        // value to compare the present ones with.
        Assert.Equal(mortar.Hp, fight.Get<EntityResources>(mortar.Entity).Hp);
        Assert.Empty(fight.Errors);
    }

    [Fact]
    public void The_bastion_shoots_through_a_dome_that_has_come_to_it()
    {
        using var fight = Fight.WithoutWaves("远征3");
        var bastion = fight.Units.Single(unit => unit.Kind == Bastion);
        fight.Spawn(Deflector, bastion.Place + new float3(0, 0, 7));
        fight.PlayUntil(() => fight.Blows.Any(blow => (blow.From, blow.To) == (Bastion, Deflector)), 5);
        Assert.Empty(fight.Errors);
    }

    [Fact]
    public void A_square_closes_when_one_falls_waits_for_whoever_is_held_and_comes_to_the_bastion()
    {
        using var fight = Fight.WithoutWaves("远征5");
        var gate = fight.Find<VertexPathComponent>();
        fight.Spawn(Ranker, fight.Get<Translation>(gate).Value, gate);
        // A single spawn brings the whole square, so four of them must appear.
        fight.PlayUntil(() => Rankers().Count == 4, 2);
        Play(2);
        AssertSquare(4);

        fight.SetHp(Rankers()[0], 0);
        // Uses fight.Play and not the local Play, which heals rankers and would work against the
        // fall. The time lets the other three close up.
        fight.Play(2.5f);
        AssertSquare(3);

        var held = fight.World.Values->Accessor.GetStatus(fight.World.Values->Nodes[Rankers()[1].Entity]);
        held->Add(ActorStatusType.CannotMove, 1);
        // The others may still move into their seats for a second; only after that are the places
        // taken that must stay the same for three more.
        Play(1);
        var stood = Rankers();
        Play(3);
        // Zip pairs the men by their order in the list, which works because none of them falls
        // between the two readings.
        Assert.All(stood.Zip(Rankers()), pair => Assert.InRange(float3.Distance(pair.First.Place, pair.Second.Place), 0, 0.1f));
        // Takes back the same state and amount that was added above; as long as he is held, the
        // square waits and would not reach the bastion.
        held->Remove(Ranker, ActorStatusType.CannotMove, 1);

        fight.PlayUntil(() =>
        {
            fight.Heal(Ranker, Bastion);
            return fight.Blows.Count(blow => (blow.From, blow.To) == (Ranker, Bastion)) > 1;
        }, 40);
        Assert.Empty(fight.Errors);

        // A fallen ranker can still be among the enemies, so those without hit points are left
        // out.
        List<Unit> Rankers() => fight.Enemies.FindAll(unit => unit.Kind == Ranker && unit.Hp > 0);

        void Play(float seconds)
        {
            for (var end = fight.Seconds + seconds; fight.Seconds < end; fight.Play(0.1f))
                fight.Heal(Ranker);
        }

        // Each seat lies beside the one before it.
        void AssertSquare(int count)
        {
            var places = Rankers().ConvertAll(unit => unit.Place);
            Assert.Equal(count, places.Count);
            // Neighbours in the list must be 0.72 to 1.12 apart, which relies on the list
            // following the seats.
            for (var i = 1; i < count; i++)
                Assert.Equal(Side, float3.Distance(places[i - 1], places[i]), 0.2f);
        }
    }

    [Fact]
    public void A_square_also_comes_to_the_bastion_behind_another_that_stands_there()
    {
        using var fight = Fight.WithoutWaves("远征7");
        var bastion = fight.Units.Single(unit => unit.Kind == Bastion).Place;
        var gate = fight.Find<VertexPathComponent>();
        for (var squares = 0; squares < 2; squares++)
        {
            fight.Spawn(Ranker, fight.Get<Translation>(gate).Value, gate);
            fight.Play(4);
        }
        fight.PlayUntil(() =>
        {
            fight.Heal(Ranker, Bastion);
            // Two squares of four make eight, and all of them must be within 6 of the bastion at
            // the same time. Healing both sides keeps the number from falling short.
            return fight.Enemies.Count(unit => unit.Kind == Ranker && float3.Distance(unit.Place, bastion) < 6) == 8;
        }, 40);
        Assert.Empty(fight.Errors);
    }

    [Fact]
    public void Domes_and_squares_fight_the_same_way_twice()
    {
        // The lists hold a hash for each half second over 20 seconds, so a difference also shows
        // when the two fights parted.
        Assert.Equal(Play(), Play());

        static List<string> Play()
        {
            using var fight = Fight.WithoutWaves("远征5", BoltTower);
            var gate = fight.Find<VertexPathComponent>();
            fight.Build(BoltTower, new(3, 7));
            fight.Build(BoltTower, new(5, 7));
            fight.Spawn(Ranker, fight.Get<Translation>(gate).Value, gate);
            var moments = new List<string>();
            for (var i = 0; i < 40; i++)
            {
                fight.Play(0.5f);
                moments.Add(WorldBytes.Hash(fight.World));
            }
            Assert.Empty(fight.Errors);
            return moments;
        }
    }
}
