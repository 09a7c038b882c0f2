/*
 * Plays a crowded random fight from a seed and compares hashes of the whole world, so that the
 * same seed must give the same bytes and another seed different ones.
 */
using Engine.Entities;
using Framework.Combat;
using Framework.World;
using Tests.Shared;

namespace Framework.Tests.Combat;

public class SameFightTests
{
    private const int Ticks = 10_000;

    /// <summary>Movers with a short life, homing shots after them, and who avoids them all.</summary>
    [Fact]
    public void The_same_fight_twice_ends_the_same()
    {
        var first = Play(5);
        Assert.Equal(first, Play(5));
        Assert.NotEqual(first, Play(6));
    }

    /// <summary>
    /// Both ways of spawning tick the stage once themselves, so each turn of the loop is exactly
    /// one tick.
    /// </summary>
    private static string Play(int seed)
    {
        using var range = new ShootingRange();
        var random = new Random(seed);
        var walkers = range.Add(
            new EntityStaticWrapper { LifeTime = 4 }, ShootingRange.Mover(), new PhysicsBodyCylinderWrapper { Height = 2 });
        var shots = range.Add(
            new EntityStaticWrapper { LifeTime = 3 }, ShootingRange.Mover(speed: 9), new TargetTraceWrapper(), new TargetTriggerWrapper());
        // Shots follow the walker spawned four ticks before. If it no longer lives, the turn is a
        // plain tick and draws no random numbers.
        var last = Entity.Null;
        for (var tick = 0; tick < Ticks; tick++)
        {
            if (tick % 8 == 0)
                last = range.Spawn(walkers, Place(), new(1, 0, 0, random.NextSingle() * 5));
            else if (tick % 8 == 4 && range.Lives(last))
                range.Spawn(shots, Place(), target: last);
            else
                range.Stage.Tick();
        }
        return WorldBytes.Hash(range.Stage.World);

        float3 Place() => new(random.NextSingle() * 20, 0, random.NextSingle() * 20);
    }
}
