using Engine.Maths;
using Framework.World;
using Game.Data;
using Game.Modes;

namespace Game.Tests;

/// <summary>
/// Plays the first chapter in a few plain ways, and prints how the fights end. Nobody learns anything between them but the cards that
/// the levels give. It judges nothing: <c>tools/balance</c> is for those who change numbers and waves.
/// </summary>
public sealed class LevelBalance
{
    private const int Levels = 6, Runs = 3, Bastion = 3800;

    /// <summary>Luck with the drawn cards matters more than a single card: three fights would say nothing about that.</summary>
    private const int CardRuns = 9;

    /// <summary>In seconds.</summary>
    private const float Pause = 1.6f;

    /// <summary>So many tiles around a tower are in its reach, more or less.</summary>
    private const int Reach = 4;

    /// <summary>A careful player builds where most of the way is in reach, others anywhere beside it.</summary>
    private sealed record Player(string Name, bool Builds = true, bool IsCareful = false, int? OnlyCard = null);

    private static readonly Player[] Players =
    [
        new("nothing", Builds: false),
        new("beginner"),
        new("careful", IsCareful: true),
        new("only bolts", IsCareful: true, OnlyCard: 2001),
        new("only mortars", IsCareful: true, OnlyCard: 2002),
    ];

    [Fact(Explicit = true)]
    public void Print()
    {
        var chosen = Environment.GetEnvironmentVariable("LEVELS") ?? "";
        Console.Error.WriteLine($"Victories in {Runs} fights, and how much of the bastion was left on average");
        Console.Error.WriteLine($"{"",-5}{string.Concat(Players.Select(player => $"{player.Name,15}"))}");
        var cards = FindCards();
        for (var i = 0; i < Levels; i++)
        {
            var level = $"1-{i + 1}";
            if (chosen.Length > 0 && !chosen.Split(' ').Contains(level))
                continue;
            Console.Error.Write($"{level,-5}");
            foreach (var player in Players)
            {
                var ends = Enumerable.Range(0, player.Builds ? Runs : 1).Select(run => Play(level, cards[i], player, run)).ToArray();
                Console.Error.Write($"{$"{ends.Count(left => left > 0)}/{ends.Length} {ends.Average(),5:0%}",15}");
            }
            Console.Error.WriteLine();
        }
    }

    /// <summary>What each card is worth beside four others, in 1-5 or in the levels that are named.</summary>
    [Fact(Explicit = true)]
    public void PrintCards()
    {
        var chosen = (Environment.GetEnvironmentVariable("LEVELS") ?? "").Split(' ', StringSplitOptions.RemoveEmptyEntries);
        var levels = chosen.Where(word => word.Contains('-')).DefaultIfEmpty("1-5").ToArray();
        var cards = chosen.Where(word => !word.Contains('-')).Select(int.Parse).ToArray();
        Console.Error.WriteLine($"{"",-5}{string.Concat(levels.Select(level => $"{level,10}"))}   what a beginner keeps of the bastion");
        foreach (var card in cards.Length > 0 ? cards : [.. Enumerable.Range(2001, 16)])
        {
            int[] others = [2001, 2005, 2003, 2011, 2002];
            int[] formation = [card, .. others.Where(other => other != card).Take(4)];
            var ends = levels.Select(level => Enumerable.Range(0, CardRuns).Average(run => Play(level, formation, Players[1], run)));
            Console.Error.WriteLine($"{card,-5}{string.Concat(ends.Select(left => $"{left,10:0%}"))}");
        }
    }

    /// <summary>The six cards that a new player fights with in each level: those he won first, since later ones ask him to choose.</summary>
    private static int[][] FindCards()
    {
        using var fight = new Fight("1-1");
        var cards = fight.World.FindComponent<CardDataManager>(true)!.GetSelectedFormationIds().ToList();
        var all = new int[Levels][];
        for (var i = 0; i < Levels; i++)
        {
            all[i] = [.. cards.Take(CardDataManager.MAXSELECTED)];
            cards.AddRange(fight.Levels.GetUnlockkHeroIds(LevelDataManger.FirstLevel + i) ?? []);
        }
        return all;
    }

    /// <summary>The share of the bastion that is left; 0 after a defeat.</summary>
    private static float Play(string level, int[] cards, Player player, int run)
    {
        using var fight = new Fight(level, player.OnlyCard is { } only ? [only] : cards);
        fight.World.GetEcsSystem<CombatMapMainSystem>()!.PropSeed = run;
        fight.PlayUntil(() => fight.Status == CombatStatus.Combat, 10);
        var places = FindPlaces(fight.Ground, player.IsCareful, new Random(run));
        for (var next = fight.Seconds; fight.Status != CombatStatus.End; fight.Play(0.1f))
        {
            if (!player.Builds || fight.Seconds < next)
                continue;
            PlayCard(fight.Hand, places);
            next += Pause;
        }
        var bastion = fight.Units.Find(unit => unit.Kind == Bastion);
        return bastion.Hp > 0 ? bastion.Hp / fight.Get<EntityNumber>(bastion.Entity).Value.MAX_HP : 0;
    }

    private static void PlayCard(Hand hand, List<int2> places)
    {
        for (var slot = 0; slot < Hand.SlotCount; slot++)
        {
            if (hand.Check(slot) == CardPlay.Played && places.Exists(place => hand.Play(slot, place) == CardPlay.Played))
                return;
        }
    }

    /// <summary>The way and the tiles beside it, the best ones first. Cards choose among them what suits them.</summary>
    private static unsafe List<int2> FindPlaces(NativeTiledMap ground, bool isCareful, Random luck)
    {
        var tiles = Enumerable.Range(0, ground.Count).Select(i => new int2(i % ground.Cells.x, i / ground.Cells.x)).ToList();
        var way = tiles.FindAll(tile => ground[tile]->Layer == TileLayer.Path);
        int CountWay(int2 from, int reach) => way.Count(tile => Math.Abs(tile.x - from.x) <= reach && Math.Abs(tile.y - from.y) <= reach);
        var near = tiles.Where(tile => CountWay(tile, 1) > 0);
        return [.. isCareful ? near.OrderByDescending(tile => CountWay(tile, Reach)) : near.OrderBy(_ => luck.Next())];
    }
}
