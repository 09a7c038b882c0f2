/*
 * Checks the rows of the card tables against each other and against the configs of the units and
 * skills that they number. Check is the entry: it goes through cards, skills, steps, bonds, heroes
 * and marks, and hands the first two and the bonds to methods of their own. Problems are collected
 * in the TableRows that is passed along, so one bad row doesn't stop the rest. CheckSkill needs
 * FindReads to tell which numbers a skill uses, and gives up early where that can't be told.
 */
using System.Text.RegularExpressions;
using Engine.Drawing;
using Engine.Objects;
using Framework.Actions;
using Framework.Assets;
using Framework.Combat;
using Framework.World;
using Game.Data;
using Game.Modes;
using Bond = Game.Data.FettersEntityGen;
using Card = Game.Data.CardBaseInfoEntityGen;
using CardLevel = Game.Data.CardNumberEntityGen;
using Hero = Game.Data.HeroInfoEntityGen;
using Level = Game.Data.ChapterSectionLevelEntityGen;
using Mark = Game.Data.BuffSkillInfoEntityGen;
using Skill = Game.Data.CardSkillEntityGen;
using SkillLevel = Game.Data.SkillNumberEntityGen;
using SkillStep = Game.Data.CommonSkillLevelNeedsEntityGen;

namespace Tools;

/// <summary>Cards, their levels, skills and bonds, and the heroes that walk in the city.</summary>
internal static partial class CardRules
{
    public static void Check(TableRows tables)
    {
        foreach (var card in tables.All<Card>())
            CheckCard(tables, card);
        foreach (var skill in tables.All<Skill>())
            CheckSkill(tables, skill);
        foreach (var need in tables.All<SkillStep>())
            tables.Hold(tables.ReferDashed(need, need.Material).Count > 0, need, need.Material, "a step costs something");
        foreach (var bond in tables.All<Bond>())
            CheckBond(tables, bond);
        foreach (var hero in tables.All<Hero>())
        {
            tables.ReferAll<HeroSkillEntityGen>(hero, hero.SkillIds);
            // Exactly one is asked for: with none the hero would have no source for its name and
            // numbers, and with two it would be unclear which one counts.
            var cards = tables.All<Card>().Count(card => card.HomeHeroId == hero.Id);
            tables.Hold(cards == 1, hero, hero.Id, $"{cards} cards have this HomeHeroId, but the hero takes name and numbers from one");
            tables.ReferAsset<Sprite>(hero, hero.HeroIconAsset);
            tables.ReferAsset<GameObject>(hero, hero.ModelAsset);
            tables.ReferAsset<EntityDataAsset>(hero, hero.RoleAsset);
        }
        foreach (var skill in tables.All<HeroSkillEntityGen>())
            tables.ReferAsset<Sprite>(skill, skill.CardAsset);
        var marks = tables.All<Mark>().ToList();
        foreach (var mark in marks)
        {
            tables.ReferConfig(mark, mark.Id);
            // The count is the same for all marks, so if there are fewer than Offers of type 1,
            // each mark is reported, whatever its own type.
            var isChoice = marks.Count(other => other.SkillType == 1) >= RogueDataManager.Offers;
            tables.Hold(isChoice, mark, mark.SkillType, "there are too few marks of type 1 to choose from");
        }
    }

    /// <summary>
    /// Follows one card through all that hangs on its number: config, prop, items, bonds, levels,
    /// formation and skills. Several tests pass on purpose where a config or row is missing, since
    /// the reference itself is checked separately.
    /// </summary>
    private static void CheckCard(TableRows tables, Card card)
    {
        tables.ReferConfig(card, card.Id);
        tables.ReferConfig(card, card.PropId);
        tables.Hold(card.PropId == CardPartIds.PropOf(card.Id), card, card.PropId, "the prop has the card's number and one digit more");
        // Without a config or a static component the card's own number stands in, so the
        // comparison below passes.
        var type = tables.FindConfig<EntityData>(card.Id)?.Read<EntityStaticWrapper>()?.TypeId ?? card.Id;
        tables.Hold(type == card.Id, card, card.Id, $"the TypeId of {card.Id} is {type}");
        tables.Hold(card.Cost > 0, card, card.Cost, "a card costs some energy");
        tables.ReferModel(card, nameof(card.ModelAssets), card.Id);
        tables.Refer<ItemEntityGen>(card, card.MoneyID);
        tables.Refer<ItemEntityGen>(card, card.ExpID);
        // The shared experience is refused here too, as is an item that a second card names. The
        // name of the item is only compared once it belongs to this card alone.
        var isItsOwn = card.ExpID != ItemIds.SharedExperience && tables.All<Card>().Count(other => other.ExpID == card.ExpID) == 1;
        tables.Hold(isItsOwn, card, card.ExpID, "each card has an experience of its own");
        if (isItsOwn && tables.Find<ItemEntityGen>(card.ExpID) is { } experience)
            tables.Hold(experience.Name.Contains(card.Name), experience, experience.Name, $"this is the experience of {card.Name}");
        tables.Refer<CardFeatureEntityGen>(card, card.Feature);
        tables.ReferAll<Bond>(card, card.FettersIndex);
        foreach (var bond in tables.FindAll<Bond>(card.FettersIndex))
        {
            // The list is split before the search, so that card 12 isn't found inside 112.
            var isMember = bond.ActiveList.Split('|').Contains($"{card.Id}");
            tables.Hold(isMember, card, card.FettersIndex, $"the ActiveList of the bond {bond.Id} doesn't name this card");
        }
        tables.ReferAll<Card>(card, card.Childrens);
        var levels = tables.All<CardLevel>().Where(level => UnitNumberIds.UnitOf(level.Id) == card.Id).ToList();
        foreach (var level in levels)
        {
            // The smallest of the three values stands for all: one value of 0 is enough to refuse
            // the level.
            var lives = float.Min(level.MAX_HP_1, float.Min(level.MAX_HP_2, level.MAX_HP_3)) > 0;
            tables.Hold(lives, level, level.MAX_HP_1, "nobody lives without hit points");
            var least = float.Min(level.Attack_1, float.Min(level.Attack_2, level.Attack_3));
            tables.Hold(least >= 0, level, level.Attack_1, "no damage is below 0");
            // The largest value tells whether the unit strikes at all. Only a unit with no attack
            // in any of the three may have an AttackTime of 0.
            var strikes = float.Max(level.Attack_1, float.Max(level.Attack_2, level.Attack_3)) > 0;
            tables.Hold(level.AttackTime > 0 || !strikes, level, level.AttackTime, "nobody strikes without a pause");
        }
        // The rows are only counted, and that many levels are expected from 1 on. With rows for
        // the levels 1, 2 and 4, the numbers of 1, 2 and 3 are asked for, so the gap at 3 shows. A
        // card without rows still needs level 1.
        var levelIds = Enumerable.Range(1, Math.Max(levels.Count, 1)).Select(level => UnitNumberIds.At(card.Id, level));
        tables.ReferSeries<CardLevel>(card, levelIds, nameof(card.Id));
        // Cards among the Childrens of another come into play through it, so they need neither a
        // formation nor a way to gain stars.
        var isBrought = tables.All<Card>().Any(other => other.Childrens.Split('|').Contains($"{card.Id}"));
        tables.Hold(card.Formation is 1 or 2 || isBrought, card, card.Formation,
            "1 lets players choose the card for their formations, and 2 puts it into the first one, too");
        var canStandThere = card.Formation != 2 || card.DefaultUnlock;
        tables.Hold(canStandThere, card, card.DefaultUnlock, "a card of the first formation is owned from the start");
        // Only the cards before this one in the table are counted, so those that fit pass and just
        // the ones beyond MAXSELECTED are refused.
        var isFull = card.Formation == 2 && tables.All<Card>().TakeWhile(other => other != card).Count(other => other.Formation == 2)
            >= CardDataManager.MAXSELECTED;
        tables.Hold(!isFull, card, card.Formation, $"the first formation has room for {CardDataManager.MAXSELECTED} cards");
        // A unit without a config passes here. Otherwise one of its direct Children has to match
        // the evolution filter.
        var canRise = isBrought || tables.FindConfig<EntityData>(card.Id) is not { } unit
            || unit.Children.Any(child => TableRows.Is(child.Id, CommonFilterUtil.EvolutionSkillFilter));
        tables.Hold(canRise, card, card.Id, "nobody could give this unit another star: skill/evolution belongs among its Children");
        // A card comes to the player in one of two ways: owned from the start, or as the unlock of
        // some level.
        var isGiven = card.DefaultUnlock || tables.All<Level>().Any(level => level.GetUnlockHeroIds().Contains(card.Id));
        tables.Hold(isGiven, card, card.DefaultUnlock, "no level gives this card as its UnlockHero, so it must be owned from the start");
        if (card.HomeHeroId != -1)
        {
            tables.ReferConfig(card, card.HomeHeroId);
            tables.Refer<Hero>(card, card.HomeHeroId);
        }
        var skills = tables.ReferAll<Skill>(card, card.Skills);
        for (var place = 0; place < skills.Count; place++)
        {
            var isItsSkill = CardPartIds.CardOf(skills[place]) == card.Id;
            tables.Hold(isItsSkill, card, card.Skills, "a skill has the card's number and one digit more");
            // This is a lazy search of the levels 1 to 99, and the next line stops it at the first
            // gap.
            var numbers = Enumerable.Range(1, 99).Select(level => tables.Find<SkillLevel>(SkillNumberIds.At(skills[place], level)));
            var steps = numbers.TakeWhile(level => level != null).Count();
            // Level 1 costs nothing, so a skill with 4 levels needs steps to 2, 3 and 4, and one
            // with a single level needs none. The step depends on the card's quality and the
            // skill's place in the list, counted from 1.
            var needs = Enumerable.Range(2, Math.Max(steps - 1, 0)).Select(level => SkillStepIds.At(card.Quality, place + 1, level));
            tables.ReferSeries<SkillStep>(card, needs, nameof(card.Quality));
        }
    }

    /// <summary>
    /// Checks the levels of a skill first, and then its text and numbers against what its entities
    /// really read.
    /// </summary>
    private static void CheckSkill(TableRows tables, Skill skill)
    {
        tables.Hold(skill.UnlockStar is 1 or 2 or 3, skill, skill.UnlockStar, "units have 1, 2 or 3 stars");
        var levels = tables.All<SkillLevel>().Where(level => SkillNumberIds.SkillOf(level.Id) == skill.Id).ToList();
        // Levels of a skill are numbered without gaps from the first, so a plain range over their
        // count gives the expected numbers.
        var levelIds = Enumerable.Range(SkillNumberIds.At(skill.Id, 1), Math.Max(levels.Count, 1));
        tables.ReferSeries<SkillLevel>(skill, levelIds, nameof(skill.Id));
        // What is read is only known of the right skill.
        if (FindReads(tables, skill) is not { } read)
            return;
        // Where the skill consists of several entities, the one that opens last decides.
        var star = skill.GetEntityIds().Max(FindStar);
        tables.Hold(skill.UnlockStar == star, skill, skill.UnlockStar, $"{skill.EntityID} opens with star {star}");
        var unread = $"neither {skill.EntityID} nor what that spawns with its numbers reads";
        // A slot can hold several places: "{0,2}" shows the numbers 0 and 2, and "[1]" shows
        // number 1.
        var shown = Slot().Matches(skill.Des)
            .SelectMany(slot => slot.Value.Trim('{', '}', '[', ']').Split(',')).Select(int.Parse).ToHashSet();
        foreach (var place in shown)
        {
            // A place beyond the last number counts as 0, so it is refused like a real 0. A single
            // level with 0 is enough.
            var isThere = levels.TrueForAll(level => level.GetNumbers().ElementAtOrDefault(place) != 0);
            tables.Hold(isThere && read.Contains(place), skill, skill.Des,
                $"the text shows the number {place}, which {(isThere ? unread : "is 0")}");
        }
        // An empty row is made just to learn how many numbers a level has.
        for (var place = 0; place < new SkillLevel().GetNumbers().Length; place++)
        {
            // The first level is only touched inside the search, so a skill without levels passes
            // here without an error.
            var changed = levels.Find(level => level.GetNumbers()[place] != levels[0].GetNumbers()[place]);
            if (changed != null && !read.Contains(place) && !shown.Contains(place))
                tables.Refuse(changed, $"Number{place}", $"it differs from level 1, but {unread} it");
        }
        foreach (Match share in Share().Matches(skill.Des))
        {
            var place = int.Parse(share.Groups[1].Value);
            var percents = levels.ConvertAll(level => 100 * level.GetNumbers().ElementAtOrDefault(place));
            // Rounding to two digits forgives the error of floats. A value of 0.07 gives 7 both
            // ways and passes, while 0.125 gives 12 against 12.5 and is refused.
            var isWhole = percents.TrueForAll(percent => MathF.Round(percent) == MathF.Round(percent, 2));
            tables.Hold(isWhole, skill, skill.Des, $"number {place} isn't shown whole, but without parts of a per cent");
        }
    }

    /// <summary>The star with which a skill opens: the first, or what its condition asks for.</summary>
    private static int FindStar(int skill)
    {
        // This reads from the shared ConfigsManager instead of the tables, so the configs have to
        // be loaded there before.
        var kind = ConfigsManager.Instance.Read<EntityData>(skill);
        var shared = kind?.Read<LauncherConditionRefWrapper>()?.Asset.GetAssetIdentity() ?? 0;
        // A condition written into the skill itself goes before one that it shares by reference.
        var condition = kind?.Read<LauncherConditionWrapper>()?.data ?? ConfigsManager.Instance.Read<LauncherConditionData>(shared);
        var steps = condition?.Action.Actions?.SkipWhile(step => step is not SkillGetEntityLevelAction) ?? [];
        // The first comparison after the step that gets the entity's level decides. Comparing with
        // 1 gives star 2, and a skill without such a condition opens with star 1.
        return 1 + (steps.OfType<SkillIntegerCompareAction>().FirstOrDefault()?.B.Value ?? 0);
    }

    /// <summary>The places of the numbers that a skill reads; null where it isn't a skill of its card.</summary>
    private static HashSet<int>? FindReads(TableRows tables, Skill skill)
    {
        // The card is worked out from the number of the skill. Without its config nothing can be
        // said about reads, so the result is null.
        if (tables.FindConfig<EntityData>(CardPartIds.CardOf(skill.Id)) is not { } unit)
            return null;
        // Nested children count as well, not just direct ones. Numbers of 0 or less are left out.
        var own = unit.NestedChildren.Select(child => child.Id).Where(id => id > 0).ToList();
        var named = tables.ReadLists(skill, skill.EntityID, "|", ' ', 1).ConvertAll(entity => entity[0]);
        foreach (var stranger in named.Except(own))
            tables.Refuse(skill, nameof(skill.EntityID), $"{unit.Name} has no skill {stranger}, but {string.Join(", ", own)}");
        var twin = tables.All<Skill>().FirstOrDefault(other => other != skill && other.EntityID == skill.EntityID);
        tables.Hold(twin == null, skill, skill.EntityID, $"{twin?.Id} has the same");
        // Null tells CheckSkill to stop: with a foreign or doubled entity, its remarks about star
        // and numbers would be about the wrong skill. Otherwise the reads of all named entities
        // are put together.
        return twin != null || named.Except(own).Any() ? null : [.. named.SelectMany(tables.FindReads)];
    }

    /// <summary>
    /// Checks that a bond and its cards name each other, and that its effects and text fit its list
    /// of members.
    /// </summary>
    private static void CheckBond(TableRows tables, Bond bond)
    {
        var isNamedFirst = false;
        foreach (var member in tables.ReferAll<Card>(bond, bond.ActiveList))
        {
            // ReferAll has looked at this reference already, so a missing card is just passed
            // over.
            if (tables.Find<Card>(member) is not { } card)
                continue;
            tables.Hold(card.GetFetters().Contains(bond.Id), bond, bond.ActiveList, $"the card {member} doesn't name this bond");
            tables.Hold(bond.Condition.Contains(card.Name), bond, bond.Condition, $"the card {member} is called {card.Name}");
            // One member that has this bond as the first of its own list is enough for the whole
            // bond.
            isNamedFirst |= card.GetFetters().FirstOrDefault() == bond.Id;
        }
        tables.Hold(isNamedFirst, bond, bond.Id, "no card names this bond first: the search for bonds in force would miss it");
        var effects = tables.ReadLists(bond, bond.Effects, "|", ' ', 1);
        tables.Hold(effects.Count == bond.ActiveList.Split('|').Length, bond, bond.Effects, "each card of the bond has an effect, or 0");
        foreach (var effect in effects.Where(effect => effect[0] != 0))
            tables.ReferConfig(bond, effect[0], nameof(bond.Effects));
        // The places have to run from 0 without gaps, as many as ColorTip has parts. For two
        // parts, a text with {0} and {1} passes, but {0} and {2} doesn't. Repeated places count
        // once.
        var places = Slot().Matches(bond.Desc).Select(slot => int.Parse(slot.Value.Trim('{', '}'))).Distinct().Order();
        var areFilled = places.SequenceEqual(Enumerable.Range(0, bond.ColorTip.Split('|').Length));
        tables.Hold(areFilled, bond, bond.ColorTip, "the text has other places than these fill");
    }

    /// <summary>The places of a text where numbers of its skill are filled in.</summary>
    [GeneratedRegex(@"\{[\d,]+\}|\[\d+\]")]
    private static partial Regex Slot();

    /// <summary>The places where a number is filled in as a percentage.</summary>
    [GeneratedRegex(@"\[(\d+)\]")]
    private static partial Regex Share();
}
