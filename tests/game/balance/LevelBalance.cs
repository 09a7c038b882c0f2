using Game.Data;

namespace Game.Tests;

/// <summary>
/// Plays fights in a few plain ways, and prints how they end. It judges nothing: <c>tools/balance</c> is for those who change numbers
/// and waves.
/// </summary>
public sealed class LevelBalance : IDisposable
{
    private const int ThreatRuns = 3, MostThreat = 36, LongStep = 3, MostTries = 4, LeastUpwards = 3;

    private const float FarFromGoal = 0.25f;

    private static readonly int Runs = BalanceTable.Read("RUNS", 3), Hands = BalanceTable.Read("HANDS", 600);

    /// <summary>The cards that all players bring instead of their own, if there are any.</summary>
    private static readonly int[] Team =
        [.. (Environment.GetEnvironmentVariable("TEAM") ?? "").Split(' ', StringSplitOptions.RemoveEmptyEntries).Select(int.Parse)];

    /// <summary>Whom <c>PLAYERS</c> can name, in the order of the columns.</summary>
    private static readonly (string Name, PlainPlayer Player)[] Players =
    [
        ("idle", PlainPlayer.Idle),
        ("beginner", PlainPlayer.Beginner),
        ("careful", PlainPlayer.Careful),
        ("careful-wall", PlainPlayer.Careful with { HoldsEnemies = true }),
        ("thoughtful", PlainPlayer.Thoughtful),
        ("thoughtful-wall", PlainPlayer.Thoughtful with { HoldsEnemies = true }),
        ("end", PlainPlayer.Narrow),
        ("spot", PlainPlayer.Central),
    ];

    /// <summary>Ways to meet the bosses: the level, what the player does, how he places which cards, and their extra levels.</summary>
    private static readonly (string Level, string What, PlainPlayer Player, int[] Cards, int More)[] Bosses =
    [
        ("1-6/1", "walls and lances to chew on", PlainPlayer.Beginner, [2001, 2002, 2005, 2011, 2006, 2003], 0),
        ("1-6/1", "rivets, current and rails out of his reach", PlainPlayer.Wary, [2001, 2003, 2005, 2008, 2009, 2010], 3),
        ("2-6/1", "current, light and fire", PlainPlayer.Beginner, [2002, 2003, 2004, 2005, 2011, 2014], 0),
        ("2-6/1", "rivets, rails and lances", PlainPlayer.Beginner, [2001, 2006, 2010, 2011, 2012, 2014], 3),
        ("2-6/1", "rivets, rails and a pulse that loosens his plates", PlainPlayer.Beginner, [2001, 2005, 2010, 2011, 2012, 2014], 0),
        ("3-6/1", "whoever reaches far", PlainPlayer.Beginner, [2001, 2002, 2004, 2005, 2010, 2014], 0),
        ("3-6/1", "whoever must come near", PlainPlayer.Beginner, [2003, 2006, 2007, 2011, 2012, 2016], 3),
    ];

    private readonly PlainFights _fights = new();

    public void Dispose() => _fights.Dispose();

    [Fact(Explicit = true)]
    public void PrintLevels()
    {
        var asked = Environment.GetEnvironmentVariable("PLAYERS")?.Split(' ');
        if (asked?.FirstOrDefault(name => !Players.Any(player => player.Name == name)) is { } unknown)
            throw new KeyNotFoundException($"Nobody is called {unknown}.");
        foreach (var level in BalanceTable.TakeShare(_fights.Asked))
        {
            var cards = _fights.ChooseCards(level, PlainPlayer.Beginner);
            var line = $"{PlainFights.Describe(level)}{cards.Average(card => card.Level),7:0.0}";
            var played = new List<FightEnd>();
            foreach (var (name, player) in Players)
            {
                var ends = asked?.Contains(name) != false ? Play(level, player, player.Builds ? Runs : 1, ChooseTeam(level)) : [];
                line += $"{(ends.Count > 0 ? Describe(ends) : "–"),15}";
                played.AddRange(player.Builds ? ends : []);
            }
            if (played.Count > 0)
                line += $"{played.Average(end => end.Seconds),9:0}{played.Average(end => 1 - end.LastCard / end.Seconds),10:0%}"
                    + $"{played.Average(end => end.Full / end.Seconds),7:0%}";
            BalanceTable.Write($"{line}   {string.Join(" ", cards)}");
        }
    }

    /// <summary>
    /// Searches for the threat of the enemies at which careful players keep as much of the bastion as they should, and says how a
    /// thoughtful one does there.
    /// </summary>
    [Fact(Explicit = true)]
    public void PrintThreats()
    {
        var holding = PlainPlayer.Careful with { HoldsEnemies = true };
        foreach (var level in BalanceTable.TakeShare(_fights.Asked))
        {
            var numbers = level.GetMonsterNumberIndexList();
            var now = UnitNumberIds.LevelOf(numbers[0]);
            var goal = FindGoal(level);
            var tried = new SortedDictionary<int, (float Left, string Text)>();
            for (var threat = now; !tried.ContainsKey(threat) && threat is > 0 and <= MostThreat;)
            {
                SetThreat(threat);
                var ends = (Play(level, PlainPlayer.Careful, ThreatRuns), Play(level, holding, ThreatRuns));
                var left = ends.Item1.Concat(ends.Item2).Average(end => end.Left);
                tried[threat] = (left, $"{Describe(ends.Item1)}, {Describe(ends.Item2)}");
                var step = MathF.Abs(left - goal) > FarFromGoal ? LongStep : 1;
                while (step > 1 && tried.ContainsKey(threat + (left > goal ? step : -step)))
                    step--;
                threat += left > goal ? step : -step;
            }
            var best = tried.MinBy(one => MathF.Abs(one.Value.Left - goal)).Key;
            SetThreat(best);
            var results = tried.Select(one => $"{one.Key}: {one.Value.Text}");
            BalanceTable.Write($"{PlainFights.Describe(level)} now {now}, better {best}, where thought keeps"
                + $" {Describe(Play(level, PlainPlayer.Thoughtful, ThreatRuns))}   {string.Join("   ", results)}");

            // The last number is the bastion's, which rises steadily through a chapter.
            void SetThreat(int threat) => level.MonsterNumberIndex = string.Join('|', numbers.SkipLast(1).Select(number => UnitNumberIds.At(
                UnitNumberIds.UnitOf(number), Math.Clamp(UnitNumberIds.LevelOf(number) + threat - now, 1, MostThreat))).Append(numbers[^1]));
        }
    }

    /// <summary>
    /// Lets a careful player fight with hands drawn by lot out of all cards, and prints for each fight whether he has won, what was left of
    /// the bastion, and his cards. Hands that hardly reach flyers are drawn again: they lose, whatever else is in them.
    /// </summary>
    [Fact(Explicit = true)]
    public void PrintHands()
    {
        var levels = _fights.Asked;
        foreach (var run in BalanceTable.TakeShare(Enumerable.Range(0, Hands)))
        {
            var level = levels[run % levels.Count];
            var all = PlainTeam.Liked.ToArray();
            var luck = new Random(run);
            do
                luck.Shuffle(all);
            while (all.Take(CardDataManager.MAXSELECTED).Count(_fights.Upwards.Contains) < LeastUpwards);
            var like = _fights.ChooseCards(level, PlainPlayer.Careful)[0];
            var cards = all.Take(CardDataManager.MAXSELECTED).Select(card => like with { Card = card }).ToList();
            var left = _fights.Play(level, PlainPlayer.Careful, run, cards).Left;
            var hand = string.Join(" ", cards.Select(card => card.Card));
            BalanceTable.Write($"{Math.Sign(left)} {left:0.00} {hand} {PlainFights.Describe(level)}");
        }
    }

    /// <summary>What each boss falls to, and what doesn't help against him even with stronger cards.</summary>
    [Fact(Explicit = true)]
    public void PrintBosses()
    {
        foreach (var (name, what, player, cards, more) in BalanceTable.TakeShare(Bosses))
        {
            var level = _fights.Find(name);
            var like = _fights.ChooseCards(level, player)[0];
            var ends = Play(level, player, Runs, [.. cards.Select(card => like with { Card = card, Level = like.Level + more })]);
            BalanceTable.Write($"{name}  cards of level {like.Level + more,2}{Describe(ends),15}   {what}");
        }
    }

    /// <summary>A run through the breach. After each victory one of the marks on the table goes to the next card.</summary>
    [Fact(Explicit = true)]
    public void PrintBreach()
    {
        _fights.Marks.SaveData = BalanceTable.Read("KEEP", 0) > 0;
        foreach (var (i, level) in _fights.Levels.Where(level => level.IsRogue).Index())
        {
            var cards = _fights.ChooseCards(level, PlainPlayer.Careful);
            var ends = new List<FightEnd>();
            while (ends.Count < MostTries && !ends.Exists(end => end.IsWon))
                ends.Add(_fights.Play(level, PlainPlayer.Careful, MostTries * BalanceTable.Share + ends.Count));
            var cardLevel = cards.Average(card => card.Level);
            BalanceTable.Write($"run {BalanceTable.Share + 1}  {level.Name,-8}{cardLevel,6:0.0}{Describe(ends),15}"
                + $"{ends.Average(end => 1 - end.LastCard / end.Seconds),6:0%} without cards");
            if (_fights.Marks is { OfferedBuffs: [var mark, ..] } marks)
                marks.Choose(mark, [marks.GetOrCreateRogueInfo(cards[i % cards.Count].Card)!]);
        }
    }

    /// <summary>The share of the bastion that careful players should keep on average, with a defeat as nothing.</summary>
    private static float FindGoal(ChapterSectionLevelEntityGen level) =>
        (level.LevelDifficulty, level.Id - LevelDataManger.FirstLevel) switch
        {
            (1, < 3) => 0.95f,
            (1, < 6) => 0.8f,
            (1, < 12) or (2, _) => 0.5f,
            _ => 0.35f,
        };

    /// <summary>The team that was asked for, as well trained as the player's best card.</summary>
    private List<TrainedCard>? ChooseTeam(ChapterSectionLevelEntityGen level)
    {
        var like = _fights.ChooseCards(level, PlainPlayer.Careful)[0];
        return Team.Length > 0 ? [.. Team.Select(card => like with { Card = card })] : null;
    }

    /// <summary>The victories, and the stars and how much of the bastion was left on average.</summary>
    private static string Describe(List<FightEnd> ends) =>
        $"{ends.Count(end => end.IsWon)}/{ends.Count} {ends.Average(end => end.Stars):0.0}★{ends.Average(end => end.Left),5:0%}";

    private List<FightEnd> Play(ChapterSectionLevelEntityGen level, PlainPlayer player, int runs, List<TrainedCard>? cards = null) =>
        [.. Enumerable.Range(0, runs).Select(run => _fights.Play(level, player, run, cards))];
}
