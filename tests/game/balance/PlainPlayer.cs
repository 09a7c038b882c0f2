using Engine.Entities;
using Engine.Maths;
using Engine.Memory;
using Engine.Objects;
using Framework.World;
using Game.Modes;

namespace Game.Tests;

/// <summary>How a fight has ended.</summary>
/// <param name="Left">The share of the bastion that is left; 0 after a defeat.</param>
/// <param name="Seconds">How long it took.</param>
public readonly record struct FightEnd(float Left, float Seconds)
{
    public bool IsWon => Left > 0;
}

/// <summary>
/// Somebody who plays fights by a plain rule: every now and then he plays a card that he can pay. A careful one builds where most of the
/// way is in reach, a wary one there too, but one tile off the way, others anywhere at the way.
/// </summary>
public sealed record PlainPlayer(bool Builds = true, bool IsCareful = false, bool IsWary = false)
{
    public static readonly PlainPlayer Idle = new(Builds: false);
    public static readonly PlainPlayer Beginner = new();
    public static readonly PlainPlayer Careful = new(IsCareful: true);
    public static readonly PlainPlayer Wary = new(IsCareful: true, IsWary: true);

    /// <summary>In seconds.</summary>
    private const float Pause = 1.6f, Longest = 900;

    /// <summary>A frame is then as long as the world allows.</summary>
    private const float Speed = 6;

    /// <summary>So many tiles around a tower are in its reach, more or less.</summary>
    private const int Reach = 4;

    /// <summary>Plays a fight that has begun to its end.</summary>
    /// <param name="level">The fight.</param>
    /// <param name="run">Other runs have other luck.</param>
    public FightEnd Play(CombatMapMainSystem level, int run)
    {
        var places = FindPlaces(level.World, new Random(run));
        level.World.PlaySpeed = Speed;
        for (var next = level.FightTime; level.Status != CombatStatus.End; FrameLoop.Run())
        {
            if (level.FightTime > Longest)
                Assert.Fail($"The fight {run} never ends:{DescribeUnits(level.World)}");
            if (!Builds || level.FightTime < next)
                continue;
            PlayCard(level.Hand!, places);
            next += Pause;
        }
        var entities = level.World.EntityManager;
        var left = level.IsBastionStanding
            ? entities.Get<EntityResources>(level.Bastion).Hp / entities.Get<EntityNumber>(level.Bastion).Value.MAX_HP
            : 0;
        return new(left, level.FightTime);
    }

    private static void PlayCard(Hand hand, List<int2> places)
    {
        for (var slot = 0; slot < Hand.SlotCount; slot++)
        {
            if (hand.Check(slot) == CardPlay.Played && places.Exists(place => hand.Play(slot, place) == CardPlay.Played))
                return;
        }
    }

    private static string DescribeUnits(CombatWorld world)
    {
        var entities = world.EntityManager;
        var found = entities.GetQuery(new QueryDescription().All<EntityResources, Translation>()).ToArray(AllocatorKind.Temporary);
        var text = "";
        for (var i = 0; i < found.Count; i++)
        {
            var unit = found.Get(i);
            text += $"\n{entities.Get<EntityId>(unit).Value} of {entities.Get<EntityClassify>(unit).Camp}"
                + $" at {entities.Get<Translation>(unit).Value} with {entities.Get<EntityResources>(unit).Hp}";
        }
        found.Dispose();
        return text;
    }

    /// <summary>The way and the tiles beside it, the best ones first. Cards choose among them what suits them.</summary>
    private unsafe List<int2> FindPlaces(CombatWorld world, Random luck)
    {
        var maps = world.EntityManager.GetQuery(new QueryDescription().All<TiledMap>()).ToArray(AllocatorKind.Temporary);
        var ground = world.EntityManager.Get<TiledMap>(maps.Get(0)).Map;
        maps.Dispose();
        var tiles = Enumerable.Range(0, ground.Count).Select(i => new int2(i % ground.Cells.x, i / ground.Cells.x)).ToList();
        var way = tiles.FindAll(tile => ground[tile]->Layer == TileLayer.Path);
        int CountWay(int2 from, int reach) => way.Count(tile => Math.Abs(tile.x - from.x) <= reach && Math.Abs(tile.y - from.y) <= reach);
        var near = tiles.Where(tile => CountWay(tile, 1) > 0 != IsWary);
        return [.. IsCareful ? near.OrderByDescending(tile => CountWay(tile, Reach)) : near.OrderBy(_ => luck.Next())];
    }
}
