/*
 * Lists, for an element of a screen, the texts that the game's tables could write there, so that
 * ScreenTests can try each one in the label and see whether it is cut. The caller passes the
 * screen and the element's key to Of, which picks a table and shapes its rows into the strings to
 * be measured. The tables are components found through the given scene, so that scene must be
 * running and have them. Most results are queries that read their rows only while the caller goes
 * through them.
 */
using Framework.Base;
using Game.Data;

namespace Gallery.Tests.Screens;

/// <summary>Everything that the tables can put into an element of a screen.</summary>
internal sealed class TableTexts(RunnableNode scene)
{
    /// <summary>
    /// These properties look their table up at each use and not when the object is made. Creating a
    /// TableTexts therefore needs no table, and a screen asks only for those that its own arm
    /// names.
    /// </summary>
    private IEnumerable<CardBaseInfoEntityGen> Cards => Find<CardBaseInfoDBModelGen>().Values;
    private IEnumerable<MonsterWikiEntityGen> Enemies => Find<MonsterWikiDBModelGen>().Values;
    private IEnumerable<CityBuildingConfigEntityGen> Buildings => Find<CityBuildingConfigDBModelGen>().Values;
    private IEnumerable<TechnologyTreeEntityGen> Studies => Find<TechnologyTreeDBModelGen>().Values;
    private IEnumerable<ItemEntityGen> Items => Find<ItemDBModelGen>().Values;
    private IEnumerable<ChapterSectionLevelEntityGen> Levels => Find<ChapterSectionLevelDBModelGen>().Values;
    private IEnumerable<BuffSkillInfoEntityGen> Marks => Find<BuffSkillInfoDBModelGen>().Values;

    /// <summary>
    /// Alternatives on both sides of a pair combine: "CityBuildInfoMount" or "CityBuildItem" with
    /// "BuildingDesc" or "BuildDesc" matches four pairs. A pair without an arm gives nothing, and
    /// then the caller measures only the text already shown, so a new element that a table fills
    /// needs an arm here. Arms also add what stands around a table's text, such as "  10/10" after
    /// a short task, since it takes room as well. For BossWords the first advantage is left out: a,
    /// b, c becomes "b，c".
    /// </summary>
    public IEnumerable<string> Of(string screen, string key) => (screen, key) switch
    {
        ("FettersDetailItem", "Name" or "Name_UnActive") => Find<FettersDBModelGen>().Values.Select(bond => bond.Name),
        ("FettersDetailItem", "Condition" or "Condition_UnActive") => Find<FettersDBModelGen>().Values.Select(bond => bond.Condition),
        ("FettersDetailItem", "Desc" or "Desc_UnActive") => Find<FettersDBModelGen>().Values.Select(bond => bond.GetDesc(true)),
        ("NewEnemyInfoPanel", "MonsterName") or ("MainCombatUI", "BossName") => Enemies.Select(enemy => enemy.Name),
        ("NewEnemyInfoPanel", "MonsterDesc") => Enemies.Select(enemy => enemy.Desc),
        ("NewEnemyInfoPanel", "AddvantageDesc") => Enemies.SelectMany(enemy => enemy.Advantages),
        ("MainCombatUI", "NewMonsterTip") =>
            Enemies.Where(enemy => !enemy.IsBoss).Select(enemy => $"{enemy.Name}：{string.Join('、', enemy.Advantages)}"),
        ("MainCombatUI", "BossWords") => Enemies.Where(enemy => enemy.IsBoss).Select(enemy => string.Join('，', enemy.Advantages.Skip(1))),
        ("CardDescriptionPanel" or "NewAllCardFormationItem", "Name") or ("CombatComplete", "NewCardName") =>
            Cards.Select(card => card.Name),
        ("CardDescriptionPanel", "Desc") or ("CombatComplete", "NewCardUse") => Cards.Select(card => card.RoleDesc),
        ("SkillDetailDescriptionMount", "SourceText") => DescribeSkills(isNext: false),
        ("SkillDetailDescriptionMount", "UpgradeText") => DescribeSkills(isNext: true).Select(skill => $"[下一级]\n{skill}"),
        ("HeroDescription", "SkillDesc") => Find<HeroSkillDBModelGen>().Values.Select(skill => skill.Des),
        ("HeroDescription", "HeroBackground") => Find<HeroInfoDBModelGen>().Values.Select(hero => hero.HeroDesc),
        ("CityBuildInfoMount", "BuildingName2") => Buildings.Select(building => building.Name),
        ("CityBuildInfoMount" or "CityBuildItem", "BuildingDesc" or "BuildDesc") => Buildings.Select(building => building.Desc),
        ("CityBuildItem", "BuildName" or "Name_Lock") => Find<CityBuildBaseInfoDBModelGen>().Values.Select(type => type.Name),
        ("TechnologyInfo", "TechnologyName") or ("TechnologyItem" or "UnlockTechnologyTip", "Name") => Studies.Select(study => study.Name),
        ("TechnologyInfo", "TechnonlogyDesc" or "TechnologyDescStudied") or ("UnlockTechnologyTip", "Desc") =>
            Studies.Select(study => study.Desc),
        ("TaskInfoItem", "Desc") => Find<TaskMainDBModelGen>().Values.Select(task => task.Des),
        ("CityMainUI", "TaskShortTip1" or "TaskShortTip2") => Find<TaskMainDBModelGen>().Values.Select(task => $"{task.DesShort}  10/10"),
        ("ShowItemInfoPanel", "name") or ("GetMaterialFromChapterPanel", "ItemName") => Items.Select(item => item.Name),
        ("ShowItemInfoPanel", "descibe") or ("GetMaterialFromChapterPanel", "Desc") => Items.Select(item => item.Desc),
        ("ChapterLevelMapPanel", "SectionLevelName") or ("LevelSelectPanel" or "Rogue", "LevelName") => Levels.Select(level => level.Name),
        ("ChapterLevelMapPanel", "UnlockTipsText") => Levels.Select(level => $"通过“普通{level.Name}”后开放"),
        ("CombatComplete", "FoeAdvice") => Enemies.Select(enemy => enemy.GetCounter(Find<CardBaseInfoDBModelGen>(), _ => true)),
        ("CombatComplete", "LevelName") or ("GetMaterialFromChapterPanel", "Name") => Levels.Select(level => $"{level.Name} · 普通"),
        ("DialogPanel", "TalkText") => Find<TalkDBModelGen>().Values.Select(talk => talk.TalkText),
        ("CombatLoading", "CombatTip") => Find<LoadingTipDBModelGen>().Values.Select(tip => tip.Content),
        ("CombatTipInfoPanel", "Tip" or "SuccessText") =>
            Find<CommonTipDBModelGen>().Values.Select(tip => string.Format(tip.Content, "远征1 缆桩街", "金币×3000、电池×3、通用心得×600")),
        ("ShopPanel", "GoodsName") => Find<ShopDBModelGen>().Values.Select(goods => goods.Name),
        ("RogueBuffChoose", "Title") or ("RoleAddBuff" or "RogueGroupState", "BuffName") => Marks.Select(mark => mark.Name),
        ("RogueBuffChoose" or "RogueGroupState", "Desc") or ("RoleAddBuff", "BuffDesc") => Marks.Select(mark => mark.Des),
        _ => [],
    };

    /// <summary>
    /// Gives one text for each skill of each card, so a skill that two cards share comes twice,
    /// written for either card. The switch above puts a heading line before the texts for the next
    /// level. A card of the table that the manager doesn't know fails here while the texts are
    /// read, not when this is called.
    /// </summary>
    private IEnumerable<string> DescribeSkills(bool isNext)
    {
        // Fetched once and kept by the query, which would otherwise search the scene again for
        // each card and skill.
        var cards = Find<CardDataManager>();
        return from card in Cards
               from skill in cards.GetCardInfo(card.Id)!.CardBaseInfo.Skills
               select cards.GetSkillDescWithNumber(card.Id, skill, isNext);
    }

    /// <summary>
    /// The exclamation mark only quiets the compiler: if the scene has no such component, the
    /// caller gets null and fails at its first use, such as reading Values.
    /// </summary>
    private T Find<T>() where T : class => scene.FindComponent<T>(true)!;
}
