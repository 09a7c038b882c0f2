/*
 * Follows a spitter in running fights by sampling its Translation after short steps of play. The
 * first test turns the samples into a string of walks and stops until the spitter's target is the
 * bastion, then counts its shots there. The second lets a crowd pass it and measures how far it
 * gets off its line. Both heal the fighters before each step, so that no death cuts the
 * observation short.
 */
using Engine.Entities;
using Framework.World;
using Game.Modes;

namespace Game.Tests;

public sealed class ShooterTests
{
    private const int Spitter = 3007, Deflector = 3013, BoltTower = 2001, Lancer = 2011, Bastion = 3800;

    [Fact]
    public void A_spitter_stops_for_each_shot_at_a_tower_and_for_good_before_the_bastion()
    {
        using var fight = new Fight("2-2", BoltTower);
        fight.PlayUntil(() => fight.Enemies.Exists(enemy => enemy.Kind == Spitter), 40);
        Assert.Equal(CardPlay.Played, fight.Hand.Play(0, new(4, 5)));
        var spitter = fight.Enemies.Find(enemy => enemy.Kind == Spitter).Entity;
        var turns = "";
        // The target is read anew in each round. The limit of 90 seconds ends a fight in which the
        // bastion never becomes the target, and shows the turns so far.
        while (Target() != Bastion)
        {
            var before = fight.Get<Translation>(spitter).Value;
            Play(0.2f);
            // Less than 0.05 in 0.2 seconds, or 0.25 units a second, counts as standing.
            var turn = float3.Distance(before, fight.Get<Translation>(spitter).Value) < 0.05f ? "stops " : "walks ";
            // Only a change is added, so the samples walks, walks, stops give "walks stops ".
            turns += turns.EndsWith(turn) ? "" : turn;
            Assert.True(fight.Seconds < 90, turns);
        }
        Assert.StartsWith("walks stops walks stops walks stops ", turns);

        Play(0.5f);
        var end = fight.Get<Translation>(spitter).Value;
        var shots = 0;
        // 300 steps of 1/30 make 10 seconds. A step counts once, however many blows it holds.
        for (var i = 0; i < 300; i++)
        {
            Play(1 / 30f);
            shots += fight.Blows.Exists(blow => (blow.From, blow.To) == (Spitter, Bastion)) ? 1 : 0;
        }
        // Other enemies push the shooter a little.
        Assert.InRange(float3.Distance(end, fight.Get<Translation>(spitter).Value), 0, 3);
        Assert.InRange(shots, 4, 60);
        Assert.Empty(fight.Errors);

        void Play(float seconds)
        {
            fight.Heal(Spitter, BoltTower, Bastion);
            fight.Play(seconds);
        }

        int Target() => fight.Units.Find(unit => unit.Entity == fight.Get<EntityTarget>(spitter).Value).Kind;
    }

    /// <summary>From beside its way it would go on shooting, where few can reach it.</summary>
    [Fact]
    public void A_spitter_that_stands_to_shoot_is_not_pushed_off_its_way_by_all_who_pass()
    {
        using var fight = Fight.WithoutWaves("3-3", Lancer, BoltTower);
        var gate = fight.Find<VertexPathComponent>();
        var start = fight.Get<Translation>(gate).Value;
        fight.PlayCard(Lancer, new(8, 4));
        fight.Build(BoltTower, new(8, 3));
        var spitter = fight.Spawn(Spitter, start + new float3(8, 0, 0), gate).Entity;
        // The others start 0 to 7 along x and the spitter at 8, so all of them come from behind it
        // on the same line.
        for (var others = 0; others < 8; others++)
            fight.Spawn(Deflector, start + new float3(others, 0, 0), gate);
        var farthest = 0f;
        for (var end = fight.Seconds + 20; fight.Seconds < end; fight.Play(0.1f))
        {
            fight.Heal(Spitter, Deflector, BoltTower, Lancer);
            // Keeps the greatest distance of all samples, so a push that is undone later still
            // counts.
            farthest = Math.Max(farthest, MathF.Abs(fight.Get<Translation>(spitter).Value.Z - start.Z));
        }
        Assert.InRange(farthest, 0, 0.5f);
        Assert.Empty(fight.Errors);
    }
}
