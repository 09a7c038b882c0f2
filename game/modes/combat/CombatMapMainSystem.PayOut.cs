using Framework.World;
using Game.Data;

namespace Game.Modes;

// This part ends a won level.
public partial class CombatMapMainSystem
{
    /// <summary>Gives the player everything that his victory brings.</summary>
    public Victory PayOut()
    {
        var levels = World.Require<LevelDataManger>();
        var cards = World.Require<CardDataManager>();
        var level = levels.NowChapterLevelID;
        var fresh = levels.GetUnlockkHeroIds(level)!.FindAll(card => cards[card] is { PlayerData.HaveCard: false });
        var isSecond = level == levels.GetNextChapterSection(LevelDataManger.FirstLevel) && !levels.GetLevelPassInfo(level);
        var victory = levels.Win(level, JudgeStars(), cards.GetSelectedFormationIds(), GuideMarks.CountNeededCoins(World));
        // A new card comes along at once if there is room. The first one waits for the guide, which shows by it how cards are chosen:
        // whoever goes on without that gets it with the next one.
        if (level == LevelDataManger.FirstLevel && !GuideMarks.KnowsCity(World))
            fresh = [];
        else if (isSecond && !GuideMarks.KnowsCity(World))
            fresh = [.. levels.GetUnlockkHeroIds(LevelDataManger.FirstLevel)!, .. fresh];
        fresh.ForEach(card => cards.AddToFormation(card));
        _rogue?.Save();
        return victory;
    }

    /// <summary>Whether each condition for a star is met.</summary>
    public List<bool> JudgeStars()
    {
        var stars = new List<bool>();
        if (!IsBastionStanding)
            return stars;
        var level = World.Require<LevelDataManger>().NowChapterLevelID;
        var hp = World.EntityManager.Get<EntityResources>(Bastion).Hp;
        var most = World.EntityManager.Get<EntityNumber>(Bastion).Value.MAX_HP;
        foreach (var condition in World.Require<ChapterSectionLevelDBModelGen>().GetChapterConditions(level))
        {
            var kind = ConditionDBModelGen.GetConditionType(condition.Type);
            if (kind == ConditionDBModelGen.ConditionType.BaseHpGreaterOrEqual)
                stars.Add(hp >= condition.Value);
            else if (kind == ConditionDBModelGen.ConditionType.BaseHpPercentageGreater)
                stars.Add(hp / most * 100 > condition.Value);
        }
        return stars;
    }
}
