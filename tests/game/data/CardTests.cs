/*
 * Checks levels, skills, formations and bonds of cards against small tables built in memory. The
 * constructor points the preferences at a temporary folder, fills the tables, starts the item
 * manager and lastly a card manager, since upgrades pay out of the item manager's stock. Tests
 * then work on _cards and look at its answers, at the stock, or at the strings in
 * PlayerDataManger. To see what was kept, a test calls Start again: the new card manager shares
 * the tables, the stock and the saved strings with the first one, but has to read the cards anew.
 */
using Engine.Machine;
using Framework.Services;
using Game.Data;

namespace Game.Tests.Data;

/// <summary>Eight cards, numbered from 1; the first seven can join formations, the first three belong to the player.</summary>
public sealed class CardTests : IDisposable
{
    /// <summary>
    /// Coin and Experience reach the cards through their MoneyID and ExpID columns. No card row
    /// names SharedExperience, so its number has to agree with the one that UpgradeCardWithPizza
    /// draws on.
    /// </summary>
    private const int Coin = 7, Experience = 8, SharedExperience = 30006, Gear = 9;

    private readonly DirectoryInfo _folder = Directory.CreateTempSubdirectory("cards");
    private readonly TableNode _node = new();
    private readonly ItemDataManager _items;
    private readonly CardDataManager _cards;

    public CardTests()
    {
        Preferences.Current = new(Path.Combine(_folder.FullName, "preferences.json"));
        new PlayerDataManger().Initialize();
        _node.Add<ItemDBModelGen, ItemEntityGen>([.. new[] { Coin, Experience, SharedExperience, Gear }
            .Select(item => new ItemEntityGen { Id = item, MaxStackNum = 1000 })]);
        _node.Add<ItemSubClassificationDBModelGen, ItemSubClassificationEntityGen>();
        // Cost equals the id, so average costs can be worked out from the ids in a formation. Only
        // card 1 has skills, with an unreadable part between them that must not cost skill 12.
        // Cards 4 to 8 start out not owned, and card 8 stays out of formation counts because its
        // Formation is 0.
        _node.Add<CardBaseInfoDBModelGen, CardBaseInfoEntityGen>([.. Enumerable.Range(1, 8).Select(id => new CardBaseInfoEntityGen
        {
            Id = id,
            PropId = id * 10,
            MoneyID = Coin,
            ExpID = Experience,
            Cost = id,
            Quality = 2,
            Skills = id == 1 ? "11|x|12" : "",
            Childrens = id == 1 ? "91" : "",
            FettersIndex = id switch { 1 => "7|8", 2 => "7|9", 3 => "9|8", _ => "" },
            DefaultUnlock = id <= 3,
            Formation = id == 8 ? 0 : 2,
        })]);
        // Ids are card times 1000 plus level, and a row holds the price of reaching that level:
        // 1002 is what card 1 pays to go from 1 to 2. Card 2 has no rows and so counts as fully
        // raised. Card 3 has a gap at 3005, which must not stop a saved level 9 from being
        // accepted.
        _node.Add<CardNumberDBModelGen, CardNumberEntityGen>(
            [Number(1001), Number(1002, 4, 10), Number(1003, 4, 10), Number(1004, 5, 500), Number(91001), Number(91002),
            .. Enumerable.Range(3001, 9).Where(id => id != 3005).Select(id => Number(id))]);
        _node.Add<CardSkillDBModelGen, CardSkillEntityGen>(
            new CardSkillEntityGen { Id = 11, EntityID = "900|901", Des = "[2] {0} {1,3} [x]{y,1} [d1]" },
            new CardSkillEntityGen { Id = 12, EntityID = "900" });
        // Ids are skill times 100 plus skill level, so skill 11 ends at level 2 and skill 12 at
        // level 1.
        _node.Add<SkillNumberDBModelGen, SkillNumberEntityGen>(
            new SkillNumberEntityGen { Id = 1101, Number0 = 12.5f, Number1 = 1.5f, Number2 = 0.155f, Number3 = 20 },
            new SkillNumberEntityGen { Id = 1102, Number0 = 10, Number1 = 2, Number2 = 0.205f, Number3 = 20 },
            new SkillNumberEntityGen { Id = 1201, Number0 = 3, Number1 = -1, Number5 = 6 });
        // The price of raising skill 11 to level 2, open from card level 2 on. Gear is named twice
        // on purpose: the parts have to be added up to 3, and a check of each part alone would let
        // 2 pass.
        _node.Add<CommonSkillLevelNeedsDBModelGen, CommonSkillLevelNeedsEntityGen>(
            new CommonSkillLevelNeedsEntityGen { Id = 2102, Material = $"{Gear}-2|{Gear}-1", UnlockLevel = 2 });
        _node.Add<CardFeatureDBModelGen, CardFeatureEntityGen>();
        // Both levels unlock card 5. The later row wins, so GetUnlockChapterId gives 52 for card 5
        // and 51 for card 4.
        _node.Add<ChapterSectionLevelDBModelGen, ChapterSectionLevelEntityGen>(
            new ChapterSectionLevelEntityGen { Id = 51, UnlockHero = "4|5" },
            new ChapterSectionLevelEntityGen { Id = 52, UnlockHero = "5" });
        _node.Add<FettersDBModelGen, FettersEntityGen>(Bond(7, 1, 2), Bond(8, 1, 3), Bond(9, 2, 3, 4));
        // The item manager joins the node and is started before the first card manager is made.
        _items = (ItemDataManager)new ItemDataManagerWrapper().Create();
        _node.AddComponent(_items);
        _node.Initialize();
        _items.OnStart();
        _cards = Start();

        // The attack of 100 goes into the skill texts, where a factor of 1.5 gives 150.
        static CardNumberEntityGen Number(int id, int experience = 0, int coins = 0) =>
            new() { Id = id, ExpCount = experience, MoneyCount = coins, Attack_1 = 100 };

        static FettersEntityGen Bond(int id, params List<int> members) => new() { Id = id, ActiveListIds = members };
    }

    public void Dispose()
    {
        _items.Destroy();
        _folder.Delete(recursive: true);
    }

    /// <summary>
    /// Raises card 1, its skill 11 and card 3, whose level rows cost nothing, and then compares a
    /// second manager with what was done. Among the unlocked ids, 2 is owned already and 77 has no
    /// row; neither may disturb the unlocking of 5.
    /// </summary>
    [Fact]
    public void What_the_player_has_is_there_again_after_a_start()
    {
        _items.AddItems([new(Coin, 100), new(Experience, 4), new(Gear, 3)]);
        Assert.True(_cards.UpgradeCard(1));
        Assert.True(_cards.UpgradeCardSkill(1, 11));
        Assert.True(_cards.UpgradeCard(3));
        _cards.UnlockHero([5, 2, 77]);
        _cards.DefaultFormationId = 2;
        Assert.True(_cards.RemoveFromFormation(3));
        // Formation 2 is emptied while its ids are being enumerated, so GetFormationIds has to
        // give something that a removal leaves alone. RemoveFromFormation works on the formation
        // chosen by DefaultFormationId, which is why that is set first.
        foreach (var card in _cards.GetFormationIds(2))
            _cards.RemoveFromFormation(card);
        _cards.DefaultFormationId = 1;
        _cards.RemoveFromFormation(1);

        var again = Start();
        var first = again.GetCardInfo(1)!.PlayerData;
        Assert.True(first.HaveCard);
        Assert.Equal(2, first.CardLevel);
        Assert.Equal(2, first.SkillLevel[11]);
        Assert.Equal(1, first.SkillLevel[12]);
        Assert.Equal(2, again.GetCardInfo(3)!.PlayerData.CardLevel);
        Assert.Equal([1, 2, 3, 5], Enumerable.Range(1, 8).Where(card => again.GetCardInfo(card)!.PlayerData.HaveCard));
        // Formation 0 was not touched and still has the first six cards. An emptied formation
        // comes back empty and is not filled with those six again.
        Assert.Equal([[1, 2, 3, 4, 5, 6], [2, 3, 4, 5, 6], []], Enumerable.Range(0, 3).Select(again.GetFormationIds));
        Assert.Equal(1, again.DefaultFormationId);
        Assert.Equal("True-2", PlayerDataManger.Instance.GetString("key1"));
        Assert.Equal("l-2-3-4-5-6", PlayerDataManger.Instance.GetString("formationList1"));
        Assert.Equal(51, again.GetUnlockChapterId(4));
        Assert.Equal(52, again.GetUnlockChapterId(5));
        Assert.Equal(-1, again.GetUnlockChapterId(1));
    }

    /// <summary>
    /// Each damaged text is given to card 2, which is unlocked by default, and to card 4, which is
    /// not. Both must fall back to their table defaults at level 1: even a readable "True" doesn't
    /// unlock card 4 when the level behind it is missing, zero, negative or no number.
    /// </summary>
    [Theory]
    [InlineData("True")]
    [InlineData("Yes-2")]
    [InlineData("True-x")]
    [InlineData("True-0")]
    [InlineData("True--3")]
    public void A_damaged_record_costs_no_other(string saved)
    {
        PlayerDataManger.Instance.SetString("key2", saved);
        PlayerDataManger.Instance.SetString("key3", "True-9");
        // Levels that are too high are cut to the last row instead of being thrown away: card 1
        // ends at 4 and its skill 11 at 2.
        PlayerDataManger.Instance.SetString("key1", "True-2000000000");
        PlayerDataManger.Instance.SetInt("key1skill11", 50);
        PlayerDataManger.Instance.SetString("key4", saved);
        // An unreadable part or a repeated card discards the whole formation, which then gets the
        // first six cards. An unknown card such as 99 is merely left out, so the second list
        // becomes 7, 8.
        PlayerDataManger.Instance.SetString("formationList0", "l-7-x");
        PlayerDataManger.Instance.SetString("formationList1", "l-7-99-8");
        PlayerDataManger.Instance.SetString("formationList2", "l-7-8-7");
        // There are formations 0 to 2 only. With 5 saved, the selection still has to land on an
        // existing formation.
        PlayerDataManger.Instance.SetInt("DefaultFormationId", 5);
        var cards = Start();
        Assert.Equal([(true, 1), (true, 9), (false, 1)], new[] { 2, 3, 4 }.Select(card => cards.GetCardInfo(card)!.PlayerData)
            .Select(card => (card.HaveCard, card.CardLevel)));
        Assert.Equal(4, cards.GetCardInfo(1)!.PlayerData.CardLevel);
        Assert.Equal(2, cards.GetCardInfo(1)!.PlayerData.SkillLevel[11]);
        Assert.Equal([1, 2, 3, 4, 5, 6], cards.GetSelectedFormationIds());
        Assert.Equal([7, 8], cards.GetFormationIds(1));
        Assert.Equal([1, 2, 3, 4, 5, 6], cards.GetFormationIds(2));
    }

    /// <summary>
    /// Experience is handed over as an argument and not taken from the stock, so what is left of it
    /// afterwards turns up there. With 13 experience and 30 coins, two levels take 8 and 20; the
    /// third would need 500 coins, so 5 and 10 remain. Savings are coins that must not be touched:
    /// with 15 of them, a second level would leave only 10, so the card stops after one.
    /// </summary>
    [Theory]
    [InlineData(4, 10, 1, 0, 0)]
    [InlineData(8, 25, 2, 0, 5)]
    [InlineData(3, 99, 0, 3, 99)]
    [InlineData(9, 9, 0, 9, 9)]
    [InlineData(13, 30, 2, 5, 10)]
    [InlineData(13, 30, 1, 9, 20, 15)]
    public void A_card_rises_as_far_as_its_whole_price_can_be_paid(
        int experience, int coins, int levels, int experienceLeft, int coinsLeft, int savings = 0)
    {
        _items.AddItem(Coin, coins, true);
        _cards.UpgradeCardToMax(1, experience, out _, out _, out var risen, out _, savings);
        Assert.Equal(levels, risen);
        Assert.Equal(experienceLeft, _items.GetItemNum(Experience));
        Assert.Equal(coinsLeft, _items.GetItemNum(Coin));
        Assert.Equal(levels + 1, _cards.GetCardInfo(1)!.PlayerData.CardLevel);
    }

    /// <summary>From level 1 on, the next levels cost 4, 4 and 5 experience, and 10, 10 and 500 coins.</summary>
    [Theory]
    [InlineData(1, 20, 0, 99, 1, 16, 0, 89)]
    [InlineData(2, 20, 6, 99, 2, 18, 0, 79)]
    [InlineData(1, 20, 50, 99, 1, 20, 46, 89)]
    [InlineData(3, 20, 0, 99, 2, 12, 0, 79)]
    [InlineData(1, 3, 0, 99, 0, 3, 0, 99)]
    [InlineData(1, 20, 2, 9, 0, 20, 2, 9)]
    public void A_card_rises_by_the_chosen_levels_and_takes_the_price_of_those_alone(
        int levels, int shared, int own, int coins, int gained, int sharedLeft, int ownLeft, int coinsLeft)
    {
        _items.AddItems([new(SharedExperience, shared), new(Experience, own), new(Coin, coins)]);
        // The card's own experience is used up before the shared one. Two levels cost 8: with 6 of
        // its own, the card takes just 2 of the 20 shared. A level that can't be paid in both
        // experience and coins ends the rise, and nothing is taken for it.
        Assert.Equal(gained, _cards.UpgradeCardWithPizza(1, levels));
        Assert.Equal(gained + 1, _cards.GetCardInfo(1)!.PlayerData.CardLevel);
        Assert.Equal(sharedLeft, _items.GetItemNum(SharedExperience));
        Assert.Equal(ownLeft, _items.GetItemNum(Experience));
        Assert.Equal(coinsLeft, _items.GetItemNum(Coin));
    }

    [Fact]
    public void Experience_tells_how_far_a_card_could_rise()
    {
        _items.AddItems([new(Experience, 6), new(SharedExperience, 4)]);
        // Own and shared experience make 10, enough for 4 + 4 but not for 5 more. There are no
        // coins in stock, so this check looks at experience alone.
        Assert.Equal(new() { CanUpgrade = true, UpgradeCount = 2 }, _cards.CheckCardUpgradeWithPizza(1));
        // Only the card's own 6 count here. One level needs 4 - 6 = -2, a negative number meaning
        // a surplus; two need 8 - 6 = 2. A request for 99 levels stops at the last row: 13 - 6 =
        // 7.
        Assert.Equal(-2, _cards.GetUpgradeNeedExp(1, 1));
        Assert.Equal(2, _cards.GetUpgradeNeedExp(1, 2));
        Assert.Equal(7, _cards.GetUpgradeNeedExp(1, 99));
        // The share is 6 / 4 and is not cut at 1. A card without a next level gives 1, an unknown
        // card 0.
        Assert.Equal(1.5f, _cards.GetCurrentExpScale(1));
        Assert.Equal(1, _cards.GetCurrentExpScale(2));
        Assert.Equal(0, _cards.GetCurrentExpScale(99));
        Assert.Equal(new() { IsMax = true }, _cards.CheckCardUpgradeWithPizza(2));
        Assert.False(_cards.UpgradeCard(2));
        Assert.False(_cards.UpgradeCard(99));
    }

    /// <summary>
    /// Card 8 is unlocked and still missing from both counts, because its Formation is 0. FindNum
    /// with the default HaveCardFilter does count it, hence 8 against 7.
    /// </summary>
    [Fact]
    public void Only_cards_for_formations_are_counted()
    {
        _cards.UnlockHero([8]);
        _cards.GetHaveCardInfo(out var have, out var all);
        Assert.Equal(3, have);
        Assert.Equal(7, all);
        _cards.UnlockHeroAll();
        Assert.Equal(7, _cards.GetHaveCardCount());
        Assert.Equal(8, _cards.FindNum(default(HaveCardFilter)));
    }

    [Fact]
    public void A_formation_takes_each_card_once_and_no_more_than_there_is_room_for()
    {
        Assert.False(_cards.AddToFormation(7));
        // The first card takes the place of the second one. That is refused when the first is in
        // the formation already, or when the second isn't there to be replaced.
        Assert.True(_cards.SwapFormationListData(7, 2));
        Assert.False(_cards.SwapFormationListData(7, 1));
        Assert.False(_cards.SwapFormationListData(2, 99));
        Assert.Equal([1, 7, 3, 4, 5, 6], _cards.GetSelectedFormationIds());
        // Reads the saved formations again, to show that the swap was stored at once.
        Assert.Equal([1, 7, 3, 4, 5, 6], PlayerCardData.GetFormationList(null)[0]);
        foreach (var card in new[] { 7, 3, 5, 6 })
            Assert.True(_cards.RemoveFromFormation(card));
        Assert.False(_cards.RemoveFromFormation(7));
        Assert.False(_cards.AddToFormation(1));
        // With the formation down to 1 and 4 there is room, so the swap adds card 2 at the end and
        // leaves card 1 where it is.
        Assert.True(_cards.SwapFormationListData(2, 1));
        // The player has three cards.
        Assert.True(_cards.IsCurrentFormationListFull);
        Assert.False(_cards.AddToFormation(3));
        Assert.Equal([1, 4, 2], _cards.GetSelectedFormationIds());
        Assert.Equal([10, 40, 20], _cards.GetSelectFormationPropIds());
        // The result has six places, with null for the empty ones. The average is taken over the
        // three cards that are there: (1 + 4 + 2) / 3.
        var places = _cards.GetSelectedFormation(true, null, out var count, out var average);
        Assert.Equal([1, 4, 2, null, null, null], places.Select(place => place?.info!.Key));
        Assert.Equal(3, count);
        Assert.Equal(7 / 3f, average);
        Assert.Equal(7 / 3f, _cards.GetSelectedFormationAverageCost());
    }

    [Fact]
    public void A_bond_is_in_force_when_all_its_cards_are_there()
    {
        // Leaves cards 1, 2 and 3, which complete bonds 7 and 8. Bond 9 also wants card 4 and
        // stays inactive.
        foreach (var card in new[] { 4, 5, 6 })
            _cards.RemoveFromFormation(card);
        var bonds = new List<FettersInfo>();
        _cards.GetCurrentListFettersInfos(bonds);
        // The second card's bonds behind the one that is known already don't count; the third one's do.
        Assert.Equal([7, 8, 9], bonds.Select(bond => bond.Info.Key).Order());
        Assert.Equal([true, true, false], bonds.Select(bond => bond.IsActive));
        Assert.Equal([(2, true), (3, true), (4, false)], bonds[2].AciveMap.Select(member => (member.Key, member.Value)));

        // The list is filled afresh, without the entries of the call before. Bond 9 is not
        // expected here although card 3 names it, so don't count on both listing methods to choose
        // bonds alike.
        _cards.GetListFettersInfos([1, 3], bonds);
        Assert.Equal([(7, false), (8, true)], bonds.Select(bond => (bond.Info.Key, bond.IsActive)));
        Assert.Equal([7, 8], _cards.GetCardFettersInfos(1)!.Select(bond => bond.Info.Key));
        Assert.Null(_cards.GetCardFettersInfos(4));
        Assert.False(_cards.CheckCombatFettersActive([2, 3], 1, [2, 3], null));
    }

    [Fact]
    public void A_skill_rises_with_its_card_and_for_its_whole_price()
    {
        // Asks again on each call, for the state of skill 11 and for whether any skill can be
        // raised, so that both answers are compared at every stage.
        var raise = () => (_cards.GetUpgradeSkillState(1, 11, out _), _cards.CardSkillCanUpgrade());
        _items.AddItems([new(Coin, 10), new(Experience, 4), new(Gear, 2)]);
        Assert.Equal((UpgradeSkillState.None, false), raise());
        // Tells what the card's next level would open, before that level has been reached.
        var opened = _cards.GetCardLevelUpgradeUnlockSkill(1)!;
        Assert.Equal(11, opened.SkillEntity!.Id);
        Assert.Equal(2, opened.UnlockSkillLevel);
        _cards.UpgradeCard(1);
        Assert.Equal((UpgradeSkillState.MaterialNotEnough, false), raise());
        Assert.False(_cards.UpgradeCardSkill(1, 11));
        // A refused upgrade must leave the 2 Gear in stock and not take a part of the price.
        Assert.Equal(2, _items.GetItemNum(Gear));
        _items.AddItem(Gear, 1, true);
        Assert.Equal((UpgradeSkillState.CanUpgrade, true), raise());
        Assert.True(_cards.UpgradeCardSkill(1, 11));
        Assert.Equal((UpgradeSkillState.MaxLevel, false), raise());
        // Enough Gear for another upgrade, so the refusals that follow come from the top level and
        // from the unknown skill, and neither may take any.
        _items.AddItem(Gear, 3, true);
        Assert.False(_cards.UpgradeCardSkill(1, 11));
        Assert.False(_cards.UpgradeCardSkill(1, 99));
        Assert.Equal(3, _items.GetItemNum(Gear));
        Assert.Equal(2, _cards.GetCardInfo(1)!.PlayerData.SkillLevel[11]);
    }

    [Fact]
    public void Skills_tell_their_numbers()
    {
        // [2] shows Number2 as a percentage cut to whole numbers, 0.155 giving 15%. {0} shows
        // Number0 as it is. {1,3} is Number1 times the attack plus Number3: 1.5 * 100 + 20 = 170.
        // The unreadable [x]{y,1} vanishes and leaves two spaces, while [d1] stays in the text.
        Assert.Equal("15% 12.5 170  [d1]", _cards.GetSkillDescWithNumber(1, 11, false));
        Assert.Equal("20% 10 220  [d1]", _cards.GetSkillDescWithNumber(1, 11, true));
        Assert.Equal(
            "15%<color=#EC8E23>+5%</color> 12.5<color=#EC8E23>-2.5</color> 170<color=#EC8E23>+50</color>  [d1]",
            _cards.GetSkillNumberDesc(1, 11, true));
        // Level 2 is the last one, so there is no next level to compare with and the text has no
        // coloured differences.
        _cards.GetCardInfo(1)!.PlayerData.SkillLevel[11] = 2;
        Assert.Equal(_cards.GetSkillInfoList(1)[0]!.Des, _cards.GetSkillNumberDesc(1, 11, true));
        Assert.Equal(12, _cards.GetSkillInfoWithLevel(10, 2)!.Id);
        Assert.Null(_cards.GetSkillInfoWithLevel(10, 3));
    }

    /// <summary>
    /// Skills 11 and 12 both name entity 900. Numbers of the later skill replace earlier ones only
    /// when they are positive: 3 takes the place of 12.5 although it is smaller, -1 and 0 leave 1.5
    /// and 0.155 standing, and 6 is added. Entity 901 has skill 11 alone.
    /// </summary>
    [Fact]
    public void What_two_skills_give_one_entity_is_joined()
    {
        var numbers = _cards.GetSkillNumbersToList(1);
        Assert.Equal([900, 901], numbers.Select(entity => entity.EntityId));
        Assert.Equal([3, 1.5f, 0.155f, 20, 0, 6], numbers[0].Numbers[..6]);
        Assert.Equal([12.5f, 1.5f, 0.155f, 20, 0, 0], numbers[1].Numbers[..6]);
    }

    /// <summary>
    /// Stands for a new start of the game as far as cards go. The manager made before stays on the
    /// node; tables, stock and saved strings are shared with it.
    /// </summary>
    private CardDataManager Start()
    {
        var cards = (CardDataManager)new CardDataManagerWrapper().Create();
        _node.AddComponent(cards);
        cards.OnStart();
        return cards;
    }
}
