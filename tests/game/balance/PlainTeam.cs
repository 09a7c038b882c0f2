using Game.Data;

namespace Game.Tests;

/// <summary>A card with its level and those of its skills, in the order of their stars.</summary>
public sealed record TrainedCard(int Card, int Level, params int[] Skills)
{
    public override string ToString() => $"{Card}:{Level}({string.Join("", Skills)})";
}

/// <summary>What a plain player does with what he has won: he raises his six favourites, those who are behind first.</summary>
public sealed class PlainTeam(City city)
{
    /// <summary>The cards that a plain player likes best. He takes the first six of those that he has.</summary>
    public static readonly int[] Liked = [2001, 2002, 2005, 2011, 2003, 2014, 2012, 2004, 2010, 2007, 2009, 2008, 2015, 2013, 2016, 2006];

    /// <summary>The levels of the first chapter, behind which the breach opens.</summary>
    public const int FirstChapter = 6;

    private readonly CardDataManager _cards = city.Find<CardDataManager>();
    private readonly TaskDataManager _tasks = city.Find<TaskDataManager>();
    private readonly ChapterSectionLevelDBModelGen _rows = city.Find<ChapterSectionLevelDBModelGen>();

    public List<int> Members => [.. Owned.Take(CardDataManager.MAXSELECTED)];

    /// <summary>The best liked ones first.</summary>
    private List<int> Owned => [.. Liked.Where(card => _cards[card]!.PlayerData.HaveCard)];

    public List<TrainedCard> Now => Members.ConvertAll(member =>
    {
        var card = _cards[member]!;
        var skills = card.CardBaseInfo.Skills.Select(skill => card.PlayerData.SkillLevel[skill]);
        return new TrainedCard(member, card.PlayerData.CardLevel, [.. skills]);
    });

    /// <summary>
    /// Whom each level is meant for: a player who has won once all that pays less, and spent on his cards all that came of it. Behind the
    /// first chapter he goes to the breach until its first boss, and then once after each level; before the last level of the breach he
    /// wins all others again. In the first chapter he is a beginner, whose cards rise by victories alone. <c>tools/balance life</c> shows
    /// that players come with such cards.
    /// </summary>
    public Dictionary<int, PlainHand> Climb()
    {
        var hands = new Dictionary<int, PlainHand>();
        var won = _cards.GetSelectedFormationIds();
        var levels = _rows.Values.OrderBy(row => row.RewardExp).ThenBy(row => row.Id).ToLookup(row => row.IsRogue);
        foreach (var level in levels[false].Take(FirstChapter))
        {
            hands[level.Id] = new(Owned,
                [.. won.Take(CardDataManager.MAXSELECTED).Select(card => new TrainedCard(card, _cards[card]!.PlayerData.CardLevel))]);
            Win(level);
            won.AddRange(level.GetUnlockHeroIds());
        }
        var breach = new Queue<ChapterSectionLevelEntityGen>(levels[true]);
        while (breach.Peek().BossTimer.Length == 0)
            Meet(breach.Dequeue());
        foreach (var level in levels[false].Skip(FirstChapter))
        {
            Meet(level);
            if (!breach.TryDequeue(out var next))
                continue;
            Meet(next);
            if (breach.Count == 1)
                levels[false].TakeWhile(old => old != level).ToList().ForEach(Win);
        }
        return hands;

        void Meet(ChapterSectionLevelEntityGen level)
        {
            Train();
            hands[level.Id] = new(Owned, Now);
            Win(level);
        }

        void Win(ChapterSectionLevelEntityGen level)
        {
            city.Win(level.Id, [true, true, true], Members);
            City.Wait(1);
        }
    }

    /// <summary>Takes what his tasks give, and spends all that he can on the six. Tasks are paid only in the city.</summary>
    /// <param name="isSaving">Whether he keeps it for something else.</param>
    public void Train(bool isSaving = false)
    {
        var done = new List<TaskInfo>();
        _tasks.Select(null, null, done);
        done.FindAll(task => task.HasReward).ForEach(task => _tasks.CompleteTask(task.Key));
        if (isSaving)
            return;
        while (Members.OrderBy(card => _cards[card]!.PlayerData.CardLevel).Any(card => _cards.UpgradeCardWithPizza(card, 1) > 0))
        {
        }
        foreach (var card in Members)
        {
            foreach (var skill in _cards[card]!.CardBaseInfo.Skills)
            {
                while (_cards.UpgradeCardSkill(card, skill))
                {
                }
            }
        }
    }

    /// <summary>Brings the six that he has now.</summary>
    public void BringMembers()
    {
        _cards.GetSelectedFormationIds().ForEach(card => _cards.RemoveFromFormation(card));
        Members.ForEach(card => _cards.AddToFormation(card));
    }

    /// <summary>Brings these cards into the next fight, whatever the player has.</summary>
    public void Bring(IEnumerable<TrainedCard> team)
    {
        _cards.UnlockHeroAll();
        _cards.GetSelectedFormationIds().ForEach(card => _cards.RemoveFromFormation(card));
        foreach (var member in team)
        {
            var card = _cards[member.Card]!;
            card.PlayerData.CardLevel = member.Level;
            for (var i = 0; i < card.CardBaseInfo.Skills.Count; i++)
                card.PlayerData.SkillLevel[card.CardBaseInfo.Skills[i]] = Math.Max(member.Skills.ElementAtOrDefault(i), 1);
            _cards.Update(card, true);
            Assert.True(_cards.AddToFormation(member.Card));
        }
    }
}
