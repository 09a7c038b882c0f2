using Game.Data;

namespace Game.Tests;

/// <summary>
/// Plays two weeks of a player's whole life, and prints what each day has brought. He looks after his city, raises his cards, and fights
/// whatever is new to him; where he lacks the strength for that, he wins old levels again.
/// </summary>
public sealed class LifeBalance
{
    /// <summary>The breach is counted like a difficulty behind the others.</summary>
    private const int Breach = 4;

    private const int Book = 202;

    /// <summary>Between two fights, in seconds: he looks at what he has won, and chooses the next one.</summary>
    private const float Break = 35;

    /// <summary>How much stronger the player's team must have grown before he tries a lost level again.</summary>
    private const float Progress = 1.03f;

    /// <summary>The minutes of each time at the game; the first evening is longer.</summary>
    private static readonly int[] FirstDay = [60], OtherDays = [15, 30];

    [Fact(Explicit = true)]
    public void PrintLife()
    {
        using var city = new City();
        BalanceTable.Write("day  普通 困难 地狱 裂口   won lost  cards  institute studies   coins energy  steel  stone  stood still for want of");
        var life = new Life(city);
        life.Begin();
        for (var day = 1; day <= BalanceTable.Read("DAYS", 14); day++)
        {
            var sessions = day == 1 ? FirstDay : OtherDays;
            foreach (var minutes in sessions)
            {
                life.Play(minutes, tellsAll: day == 1);
                city.ComeBack(TimeSpan.FromHours(24f / sessions.Length));
            }
            BalanceTable.Write($"{day,3}  {life.Describe()}");
        }
        Assert.Empty(city.Errors);
    }

    private sealed class Life(City city)
    {
        /// <summary>How strong the team was when it last lost a level.</summary>
        private readonly Dictionary<int, float> _lost = [];

        private readonly SortedDictionary<string, int> _lacks = [];
        private readonly HashSet<int> _met = [];
        private int _wins, _losses, _run;

        private LevelDataManger Levels => city.Find<LevelDataManger>();

        /// <summary>Whoever comes to the city has won the first level.</summary>
        public void Begin() => city.Win(LevelDataManger.FirstLevel, [true, true, true], []);

        /// <param name="minutes">For so long he plays.</param>
        /// <param name="tellsAll">Whether each of his visits to the city is printed.</param>
        public void Play(float minutes, bool tellsAll)
        {
            for (var left = 60 * minutes; left > 0;)
            {
                PlainMayor.DoAllThatIsPossible(city);
                city.Play(30);
                PlainMayor.DoAllThatIsPossible(city);
                Look(minutes - left / 60, tellsAll);
                city.Play(30);
                left -= 60;
                Shop();
                var team = new PlainTeam(city);
                team.Train();
                OpenBoxes();
                team.BringMembers();
                var strength = team.Now.Sum(card => card.Level + card.Skills.Sum() / 4f);
                if (Choose(strength) is not { } level)
                {
                    Lack("energy");
                    return;
                }
                if (_met.Add(level.Id))
                    BalanceTable.Write($"meets {PlainFights.Describe(level),-6}{DescribeTeam(team.Now)}");
                var end = PlainPlayer.Careful.Play(city.EnterFight(level.Id, ++_run), _run);
                left -= end.Seconds + Break;
                if (end.IsWon)
                    _wins++;
                else
                {
                    _losses++;
                    _lost[level.Id] = strength;
                }
                city.LeaveFight();
                if (end.IsWon && level.IsRogue)
                    Mark(team.Members);
            }
        }

        public string Describe()
        {
            var won = Rows.Where(row => Levels.GetLevelPassInfo(row.Id)).ToLookup(row => row.IsRogue ? Breach : row.LevelDifficulty);
            var studies = city.Find<TechnologyDataManager>().FindNum(new TechnologyStudiedFilter());
            var text = string.Concat(Enumerable.Range(1, Breach).Select(kind => $"{won[kind].Count(),5}"))
                + $"  {_wins,4} {_losses,4}  {new PlainTeam(city).Now.Average(card => card.Level),5:0.0}"
                + $"  {PlainMayor.LevelOf(city, (int)BuildTypeId.Institute),9} {studies,7}"
                + $"{DescribeStock()}  {string.Join(", ", _lacks.Select(lack => $"{lack.Key} {lack.Value}×"))}";
            _lacks.Clear();
            return text;
        }

        /// <summary>Notes what stands still in the city, though he has done all that he could.</summary>
        private void Look(float minute, bool tells)
        {
            var lacks = PlainMayor.FindLacks(city);
            lacks.ForEach(Lack);
            if (tells)
                BalanceTable.Write($"{minute,42:0}'{DescribeStock(),47}  {string.Join(", ", lacks)}");
        }

        private static string DescribeTeam(List<TrainedCard> team) =>
            $"{team.Average(card => card.Level),5:0.0}   {string.Join(" ", team)}";

        private string DescribeStock() =>
            string.Concat(new[] { ItemIds.Coin, ItemIds.Energy, ItemIds.Steel, ItemIds.Stone }
                .Select(item => $"{city.Items.GetItemNum(item),7}"));

        private IEnumerable<ChapterSectionLevelEntityGen> Rows => city.Find<ChapterSectionLevelDBModelGen>().Values;

        /// <summary>The easiest new level that he hasn't lost with this team, or else the old one that pays best.</summary>
        private ChapterSectionLevelEntityGen? Choose(float strength)
        {
            var open = Rows.Where(row => Levels.GetLevelInfo(row.Id) is { IsUnlock: true }).OrderBy(row => row.RewardExp).ToList();
            var fresh = open.FindAll(row => !Levels.GetLevelPassInfo(row.Id));
            var able = fresh.FindAll(row => strength > Progress * _lost.GetValueOrDefault(row.Id));
            if (fresh.Count > 0 && able.Count == 0)
                Lack($"strength for {PlainFights.Describe(fresh[0])}");
            if (able.Find(CanPay) is { } next)
                return next;
            if (able.Count > 0)
                Lack("energy");
            return open.FindLast(row => Levels.GetLevelPassInfo(row.Id) && CanPay(row));
        }

        private bool CanPay(ChapterSectionLevelEntityGen level) => Levels.CheckEntry(level.Id).IsDone;

        private void Lack(string what) => _lacks[what] = _lacks.GetValueOrDefault(what) + 1;

        /// <summary>Turns coins that he has left over into experience for his cards.</summary>
        private void Shop()
        {
            var book = city.Find<ShopDBModelGen>().GetData(Book)!;
            while (city.Items.GetItemNum(ItemIds.Coin) > 2 * book.BuyItemCount && city.Items.Buy(book).IsDone)
            {
            }
        }

        private void OpenBoxes()
        {
            foreach (var section in city.Find<ChapterSectionDBModelGen>().Values)
            {
                foreach (var (difficulty, levels) in Levels.SelectChapterSectionLevel(section.Id, null))
                {
                    var stars = levels.Sum(level => level.Stars);
                    city.Find<ChapterSectionAwardDataManager>().ReceiveAward(section.Id, stars, difficulty);
                }
            }
        }

        /// <summary>Takes the first mark that lies on the table, for one of his cards after the other.</summary>
        private void Mark(List<int> cards)
        {
            var run = city.Find<RogueDataManager>();
            run.Choose(run.OfferedBuffs[0], [run.GetOrCreateRogueInfo(cards[_run % cards.Count])!]);
        }
    }
}
