using Game.Data;

namespace Game.Tests;

/// <summary>Fights one after the other, each with the cards of whom its level is meant for, or with others.</summary>
public sealed class PlainFights : IDisposable
{
    /// <summary>An attack mode of cards.</summary>
    internal const int GroundAndAir = 3;

    private readonly City _city = new();
    private readonly PlainTeam _team;
    private readonly PlainChoice _choice;
    private readonly Dictionary<int, PlainHand> _hands;

    public PlainFights()
    {
        _team = new(_city);
        Levels = [.. _city.Find<ChapterSectionLevelDBModelGen>().Values];
        Marks = _city.Find<RogueDataManager>();
        var cards = _city.Find<CardDataManager>();
        Upwards = [.. PlainTeam.Liked.Where(card => cards.GetCardNumber(card, 1)!.Attackmode == GroundAndAir)];
        _city.WaitForTomorrow();
        _choice = new(cards);
        _hands = _team.Climb();
    }

    public List<ChapterSectionLevelEntityGen> Levels { get; }

    /// <summary>The levels whose names begin as the command says; all of them if it names none.</summary>
    public List<ChapterSectionLevelEntityGen> Asked
    {
        get
        {
            var names = (Environment.GetEnvironmentVariable("LEVELS") ?? "").Split(' ');
            var asked = Levels.FindAll(level => names.Any(name => Describe(level).StartsWith(name, StringComparison.Ordinal)));
            return asked.Count > 0 ? asked : throw new KeyNotFoundException($"No level is called {string.Join(" or ", names)}.");
        }
    }

    /// <summary>The cards that strike flyers, too.</summary>
    public HashSet<int> Upwards { get; }

    /// <summary>What the player has brought from the breach.</summary>
    public RogueDataManager Marks { get; }

    /// <summary>A short name: 1-1/2 is the second difficulty of 1-1.</summary>
    public static string Describe(ChapterSectionLevelEntityGen level) => $"{level.Name.Split(' ')[0]}/{level.LevelDifficulty}";

    public ChapterSectionLevelEntityGen Find(string name) =>
        Levels.Find(level => Describe(level) == name) ?? throw new KeyNotFoundException(name);

    public void Dispose() => _city.Dispose();

    /// <summary>What somebody brings for whom the level is meant.</summary>
    public List<TrainedCard> ChooseCards(ChapterSectionLevelEntityGen level, PlainPlayer player)
    {
        var hand = player.HoldsEnemies ? _hands[level.Id].Hold() : _hands[level.Id];
        return player.IsThoughtful ? _choice.Choose(level, hand) : hand.Trained;
    }

    /// <param name="level">The level.</param>
    /// <param name="player">Who plays it.</param>
    /// <param name="run">Other runs have other luck.</param>
    /// <param name="cards">What he brings, if it isn't what the level is meant for.</param>
    public FightEnd Play(ChapterSectionLevelEntityGen level, PlainPlayer player, int run, List<TrainedCard>? cards = null)
    {
        _team.Bring(cards ?? ChooseCards(level, player));
        return player.Play(_city.EnterFight(level.Id, run), run);
    }
}
