using Game.Data;

namespace Game.Tests;

/// <summary>
/// Plays two weeks of a player's whole life, and prints what each day has brought. He looks after his city, raises his cards, and fights
/// whatever is new to him; where he lacks the strength for that, he wins old levels again. In the second week he comes once a day, when
/// most has piled up.
/// </summary>
public sealed class LifeBalance
{
    /// <summary>The breach is counted like a difficulty behind the others.</summary>
    private const int Breach = 4;

    private const int Book = 202;

    /// <summary>The simplest drawing, and the buildings that make and print drawings.</summary>
    private const int Drawing = 10002, DataCentre = 10110, Printer = 10100;

    /// <summary>Between two fights, in seconds: he looks at what he has won, and chooses the next one.</summary>
    private const float Break = 35;

    /// <summary>How much stronger the player's team must have grown before he tries a lost level again.</summary>
    private const float Progress = 1.03f;

    /// <summary>The minutes of each time at the game.</summary>
    private static readonly int[] Evening = [60], FirstWeek = [15, 30];

    [Fact(Explicit = true)]
    public void PrintLife()
    {
        using var city = new City();
        BalanceTable.Write("day  普通 困难 地狱 裂口   won lost  cards  institute studies prints   coins energy  steel  stone  stood still for want of");
        var life = new Life(city);
        life.Begin();
        for (var day = 1; day <= BalanceTable.Read("DAYS", 14); day++)
        {
            var isLate = day > 7;
            var sessions = day == 1 || isLate ? Evening : FirstWeek;
            foreach (var minutes in sessions)
            {
                life.Play(minutes, looksToTell: day == 1 ? int.MaxValue : isLate ? 1 : 0);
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
        private int _wins, _losses, _run, _prints;

        private LevelDataManger Levels => city.Find<LevelDataManger>();

        /// <summary>Whoever comes to the city has won the first level.</summary>
        public void Begin() => city.Win(LevelDataManger.FirstLevel, [true, true, true], []);

        /// <param name="minutes">For so long he plays.</param>
        /// <param name="looksToTell">How many of his looks at the city are printed, from the first one on.</param>
        public void Play(float minutes, int looksToTell)
        {
            for (var left = 60 * minutes; left > 0;)
            {
                PlainMayor.DoAllThatIsPossible(city);
                city.Play(30);
                PlainMayor.DoAllThatIsPossible(city);
                Look(minutes - left / 60, looksToTell-- > 0);
                city.Play(30);
                left -= 60;
                Print();
                var team = new PlainTeam(city);
                // Whoever has won everything can wait for stronger cards.
                var isSaving = IsShortOfCoins && Rows.All(row => Levels.GetLevelPassInfo(row.Id));
                if (!isSaving)
                    Shop();
                team.Train(isSaving);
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
                city.LeaveFight(end.Seconds + Break);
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
                + $"  {PlainMayor.LevelOf(city, (int)BuildTypeId.Institute),9} {studies,7} {_prints,6}"
                + $"{DescribeStock()}  {string.Join(", ", _lacks.Select(lack => $"{lack.Key} {lack.Value}×"))}";
            _lacks.Clear();
            return text;
        }

        /// <summary>Notes what stands still in the city, though he has done all that he could.</summary>
        private void Look(float minute, bool tells)
        {
            var lacks = PlainMayor.FindLacks(city);
            lacks.AddRange(new[] { ItemIds.Steel, ItemIds.Stone }.Where(item => city.Items.GetItemNum(item) >= city.Items.GetMax(item))
                .Select(item => $"room for {city.Items.GetItemInfo(item)!.Name}"));
            lacks.ForEach(Lack);
            if (!tells)
                return;
            var study = city.Find<TechnologyDataManager>() is { CanStartStudy: false } technologies
                ? technologies.GetTechnologyTreeEntityGen(technologies.NowTechnologyID)!.Name : "nothing";
            BalanceTable.Write($"{minute,49:0}'{DescribeStock(),47}  "
                + $"{city.IdleWorkers} of {city.Workers} workers idle, studies {study}; {string.Join(", ", lacks)}");
        }

        private static string DescribeTeam(List<TrainedCard> team) =>
            $"{team.Average(card => card.Level),5:0.0}   {string.Join(" ", team)}";

        private string DescribeStock() =>
            string.Concat(new[] { ItemIds.Coin, ItemIds.Energy, ItemIds.Steel, ItemIds.Stone }
                .Select(item => $"{city.Items.GetItemNum(item),7}"));

        /// <summary>Whether a worker or the institute waits for coins.</summary>
        private bool IsShortOfCoins =>
            PlainMayor.FindLacks(city).Exists(lack => lack.Contains(city.Items.GetItemInfo(ItemIds.Coin)!.Name));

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

        /// <summary>Turns goods for which he has no more room into drawings, and prints them.</summary>
        private void Print()
        {
            if (PlainMayor.LevelOf(city, DataCentre) == 0 || PlainMayor.LevelOf(city, Printer) == 0)
                return;
            while (IsFull(ItemIds.Steel) && IsFull(ItemIds.Stone) && city.Items.MakeDrawings(Drawing, 1).IsDone)
                _prints++;
            while (city.Items.Print(Drawing).IsDone)
            {
            }

            bool IsFull(int item) => city.Items.GetItemNum(item) > 0.9f * city.Items.GetMax(item);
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
