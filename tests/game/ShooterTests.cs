/*
 * Plays a fight in which a spitter meets a tower, and checks the rhythm of its steps, then that a
 * blow from it to the tower is recorded.
 */
using Framework.World;

namespace Game.Tests;

public sealed class ShooterTests
{
    private const int Spitter = 3007, BoltTower = 2001, Bastion = 3800;

    [Fact]
    public void A_spitter_stops_for_each_shot_at_a_tower_and_walks_on_until_it_reaches_the_bastion()
    {
        using var fight = new Fight("2-2");
        fight.PlayUntil(() => fight.Enemies.Exists(enemy => enemy.Kind == Spitter), 40);
        Assert.Equal(CardPlay.Played, fight.Hand.Play(0, new(3, 5)));
        var spitter = fight.Enemies.Find(enemy => enemy.Kind == Spitter).Entity;
        var turns = "";
        while (!turns.EndsWith("stops walks stops walks "))
        {
            // Healing before each step keeps damage from ending the pattern early.
            fight.Heal(Spitter, BoltTower, Bastion);
            var before = fight.Get<Translation>(spitter).Value;
            fight.Play(0.2f);
            var turn = float3.Distance(before, fight.Get<Translation>(spitter).Value) < 0.05f ? "stops " : "walks ";
            // Equal turns in a row count once: stops, stops, walks gives "stops walks ".
            turns += turns.EndsWith(turn) ? "" : turn;
            Assert.True(fight.Seconds < 60, turns);
        }
        fight.PlayUntil(() => fight.Blows.Contains(fight.Blows.Find(blow => (blow.From, blow.To) == (Spitter, BoltTower))), 5);
    }
}
