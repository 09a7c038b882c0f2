using Engine.Entities;
using Engine.Maths;
using Engine.Memory;
using Engine.Objects;
using Framework.World;
using Game.Data;
using Game.Modes;

namespace Game.Tests;

/// <summary>How a fight has ended.</summary>
/// <param name="Left">The share of the bastion that is left; 0 after a defeat.</param>
/// <param name="Stars">What the victory is worth.</param>
/// <param name="Seconds">How long it took.</param>
/// <param name="LastCard">When the last card was played, in seconds.</param>
/// <param name="Full">For how many seconds the player had all the energy that he can hold, and cards left.</param>
public readonly record struct FightEnd(float Left, int Stars, float Seconds, float LastCard, float Full)
{
    public bool IsWon => Left > 0;
}

/// <summary>
/// Somebody who plays fights by a plain rule: every now and then he plays a card that he can pay. A careful one guards all ways that
/// arrows show, and spends the bastion's light as soon as somebody is near; a wary one too, but he builds at least a tile off the way. A
/// thoughtful one moreover brings the cards that suit the level, knows how far each of them reaches, and uses all that can be touched. A
/// narrow one puts all in one place: where a way ends, or, if he is careful, where most of the ways is in reach. Others build anywhere at
/// them. What doesn't attack they build where others stand. Some have raised other cards, which hold enemies.
/// </summary>
public sealed record PlainPlayer(
    bool Builds = true, bool IsCareful = false, bool IsWary = false, bool IsNarrow = false, bool IsThoughtful = false,
    bool HoldsEnemies = false)
{
    public static readonly PlainPlayer Idle = new(Builds: false);
    public static readonly PlainPlayer Beginner = new();

    /// <summary>Whoever has understood the game, and doesn't think about the level: so people play as long as they win.</summary>
    public static readonly PlainPlayer Careful = new(IsCareful: true);
    public static readonly PlainPlayer Thoughtful = new(IsCareful: true, IsThoughtful: true);
    public static readonly PlainPlayer Wary = new(IsCareful: true, IsWary: true);
    public static readonly PlainPlayer Narrow = new(IsNarrow: true);
    public static readonly PlainPlayer Central = new(IsCareful: true, IsNarrow: true);

    /// <summary>In seconds.</summary>
    private const float Pause = 1.6f, Longest = 900;

    /// <summary>At 6 a frame is as long as the world allows.</summary>
    public float Speed { get; init; } = 6;

    /// <summary>How far towers reach, more or less.</summary>
    private const float Reach = 8;

    /// <summary>What one more tower is worth where there is one already.</summary>
    private const float Again = 0.7f;

    private const float TileSize = 2;

    private const int PlatedBoss = 3102;

    /// <summary>Plays a fight that has begun to its end.</summary>
    /// <param name="level">The fight.</param>
    /// <param name="run">Other runs have other luck.</param>
    public FightEnd Play(CombatMapMainSystem level, int run)
    {
        var places = FindPlaces(level.World, new Random(run));
        var taken = new List<int2>();
        var touches = new PlainTouches(level);
        level.World.PlaySpeed = Speed;
        var start = level.FightTime;
        var next = start;
        var now = start;
        var lastCard = start;
        var full = 0f;
        for (; level.Status != CombatStatus.End; FrameLoop.Run())
        {
            if (level.FightTime > Longest)
            {
                Console.WriteLine($"The fight {run} never ends:{DescribeUnits(level.World)}");
                return new(0, 0, Longest, lastCard, full);
            }
            if (level.Hand is { EnergyProgress: 1, IsUsedUp: false })
                full += level.FightTime - now;
            now = level.FightTime;
            if (!Builds || now < next)
                continue;
            next += Pause;
            if (IsCareful && touches.Touch(IsThoughtful))
                continue;
            if (PlayCard(level, places, taken))
                lastCard = now;
        }
        var entities = level.World.EntityManager;
        var left = level.IsBastionStanding
            ? entities.Get<EntityResources>(level.Bastion).Hp / entities.Get<EntityNumber>(level.Bastion).Value.MAX_HP
            : 0;
        return new(left, level.JudgeStars().Count(isMet => isMet), level.FightTime, lastCard, full);
    }

    private bool PlayCard(CombatMapMainSystem level, List<int2> places, List<int2> taken)
    {
        var hand = level.Hand!;
        for (var slot = 0; slot < Hand.SlotCount; slot++)
        {
            if (hand.Check(slot) != CardPlay.Played)
                continue;
            var card = hand.Slots[slot]!;
            if (card.Upgrade
                ? hand.Play(slot, default) == CardPlay.Played
                : Place(level, slot, CardPartIds.CardOf(card.Id), places, taken))
                return true;
        }
        return false;
    }

    private bool Place(CombatMapMainSystem level, int slot, int card, List<int2> places, List<int2> taken)
    {
        var numbers = level.World.Require<CardDataManager>().GetCardNumber(card, 1)!;
        var attacks = numbers.Attack_1 > 0;
        if (!attacks && taken.Count == 0)
            return false;
        List<int2> sorted = !attacks ? [.. places.OrderByDescending(place => taken.Count(other => IsNear(place, other)))]
            : IsThoughtful ? SortByReach(level.World, places, taken, numbers.Range) : places;
        var hand = level.Hand!;
        if (sorted.FindIndex(IsFree) is not (>= 0 and var best) || hand.Play(slot, sorted[best]) != CardPlay.Played)
            return false;
        taken.Add(sorted[best]);
        return true;

        bool IsFree(int2 place)
        {
            // Heroes could share a tile, but people spread them.
            var centre = hand.Ground.IndexCenter(place);
            return !taken.Contains(place) && hand.FindPlace(slot, centre, other => other == centre) != null;
        }
    }

    /// <summary>
    /// Sorts places by the steps of enemies that a unit with this reach guards there, and that few others guard. Against the boss with
    /// plates all stay together.
    /// </summary>
    private static List<int2> SortByReach(CombatWorld world, List<int2> places, List<int2> taken, float reach)
    {
        if (world.Require<LevelDataManger>().CurrentLevel is { } level
            && level.GetMonsterBaseInfoIDList().Contains(PlatedBoss))
            return places;
        var ground = world.GetEcsSystem<CombatMapMainSystem>()!.Hand!.Ground;
        var steps = world.Context!.GetComponent<EnemyWays>()!.data.Ways.SelectMany(way => way.Walk()).Select(step =>
            (Step: step, Worth: MathF.Pow(Again, taken.Count(other => float3.Distance(ground.IndexCenter(other), step) < Reach)))).ToList();
        return [.. places.OrderByDescending(place =>
            steps.Sum(one => float3.Distance(ground.IndexCenter(place), one.Step) < reach ? one.Worth : 0))];
    }

    private static bool IsNear(int2 place, int2 other) =>
        float2.Distance(new(place.x, place.y), new(other.x, other.y)) < Reach / TileSize;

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
        var ground = world.GetEcsSystem<CombatMapMainSystem>()!.Hand!.Ground;
        var tiles = Enumerable.Range(0, ground.Count).Select(i => new int2(i % ground.Cells.x, i / ground.Cells.x)).ToList();
        var ways = world.Context!.GetComponent<EnemyWays>()!.data.Ways;
        // Enemies don't take bridges that are only for heroes.
        var way = tiles.FindAll(tile =>
            ground[tile]->Layer == TileLayer.Path && ways.Exists(one => LeadsOver(one, ground.IndexCenter(tile))));
        var near = tiles.FindAll(tile =>
            way.Exists(other => Math.Abs(tile.x - other.x) <= 1 && Math.Abs(tile.y - other.y) <= 1) != IsWary);
        if (!IsCareful && !IsNarrow)
            return [.. near.OrderBy(_ => luck.Next())];
        var steps = ways.SelectMany(way => way.Walk()).ToList();
        var guarded = near.ToDictionary(tile => tile, tile =>
            Enumerable.Range(0, steps.Count).Where(step => float3.Distance(ground.IndexCenter(tile), steps[step]) < Reach).ToList());
        if (!IsNarrow)
            return Spread(guarded);
        var spot = IsCareful ? ground.IndexCenter(near.MaxBy(tile => guarded[tile].Count)) : ways[luck.Next(ways.Count)].Corners[^1];
        return [.. near.OrderBy(tile => float3.Distance(ground.IndexCenter(tile), spot))];
    }

    private static bool LeadsOver(EnemyWay way, float3 place) => way.Corners.Zip(way.Corners.Skip(1)).Any(part =>
    {
        var (from, to) = part;
        place.Y = from.Y;
        return float3.Distance(from, place) + float3.Distance(place, to) - float3.Distance(from, to) < 0.01f;
    });

    /// <summary>Sorts tiles by the steps of enemies that they guard. So the best is where ways meet, and no way stays bare.</summary>
    private static List<int2> Spread(Dictionary<int2, List<int>> guarded)
    {
        var sorted = new List<int2>();
        var worth = guarded.Values.SelectMany(steps => steps).Distinct().ToDictionary(step => step, _ => 1f);
        while (guarded.Count > 0)
        {
            var (tile, steps) = guarded.MaxBy(one => one.Value.Sum(step => worth[step]));
            steps.ForEach(step => worth[step] *= Again);
            guarded.Remove(tile);
            sorted.Add(tile);
        }
        return sorted;
    }
}
