/*
 * Checks that TableRules names a mistake in the game's tables at the right place and without a
 * flood of other messages. The content folder is read once into the static Content, which the
 * tests share. FindProblems swaps the bytes of one table for a changed copy, runs the rules over
 * the whole content, and puts the old bytes back. Since most tests expect few or no other
 * problems, they also depend on the tables on disk being in order, and on each test leaving
 * Content as it found it.
 */
using System.Text;
using Engine.Content;
using Engine.Objects;
using Framework.App;
using Framework.World;
using Game.Data;
using Game.Start;

namespace Tools.Tests;

/// <summary>The game's own tables, each time with one cell that is wrong.</summary>
public sealed class TableRulesTests
{
    /// <summary>What follows from a fault would hide it.</summary>
    private const int MostLines = 3;

    /// <summary>
    /// Read once, because making the units is much work for each row of the theory. The tests
    /// change it in place, which works only as long as they run one after another, as xUnit does
    /// within a class, and each one undoes its change.
    /// </summary>
    private static readonly ContentFolder Content = ReadContent();

    /// <summary>
    /// A row names the table, the row's key, the column, and the text to put there. The last two
    /// values are for problems that show elsewhere than in the changed cell. Many messages hold
    /// derived numbers: 10010|50 leads to the key 1001050, and 18 characters of 24 make a text 432
    /// wide where 300 fit. The keys and the other numbers come from the tables on disk, so a change
    /// of the game's content can call for a change here.
    /// </summary>
    [Theory]
    [InlineData("Item", 4001, "Id", "30002", "there is another row with the key 30002", "Id")]
    [InlineData("Item", 4001, "classification", "9", "there is no ItemClassification 9")]
    [InlineData("Item", 4001, "subClassification", "21", "this one belongs to another class")]
    [InlineData("Item", 4001, "ItemType", "9", "energy, steel, stone and gold energy are of type 9, and nothing else")]
    [InlineData("Item", 10002, "Synthesis", "30003,250", "'30003,250' isn't 2 whole numbers with - between")]
    [InlineData("Item", 4001, "Desc", "很好 用", "there is a stray blank: 很好 用")]
    [InlineData("Item", 4001, "Desc", "好,用", "Chinese texts have marks of their own: 好,用")]
    [InlineData("Item", 4001, "Name", "城里通用的钱城里通用的钱城里通用的钱", "the text is 432 wide, and its place 300: 城里通用的钱城里通用的钱城里通用的钱")]
    [InlineData("Item", 4001, "Name", "", "this text is missing")]
    [InlineData("CardBaseInfo", 2001, "Skills", "20011|7", "there is no CardSkill 7")]
    [InlineData("CardBaseInfo", 2001, "Skills", "20021", "a skill has the card's number and one digit more")]
    [InlineData("CardBaseInfo", 2001, "PropId", "30000", "the prop has the card's number and one digit more")]
    [InlineData("CardBaseInfo", 2001, "Cost", "0", "a card costs some energy")]
    [InlineData("CardBaseInfo", 2001, "ModelAssets", "tower_lens", "the model of 2001 is tower_bolt")]
    [InlineData("CardBaseInfo", 2001, "PropScale", "0", "nobody would see a model of this size")]
    [InlineData("CardBaseInfo", 2001, "ExpID", "30006", "each card has an experience of its own")]
    [InlineData("Item", 31001, "Name", "钉枪塔心得", "this is the experience of 铆弩塔")]
    [InlineData("CardBaseInfo", 2001, "DefaultUnlock", "false", "a card of the first formation is owned from the start")]
    [InlineData("CardBaseInfo", 2001, "Quality", "7", "there is no CommonSkillLevelNeeds 7102")]
    [InlineData("CardBaseInfo", 2001, "Formation", "0",
        "1 lets players choose the card for their formations, and 2 puts it into the first one, too")]
    [InlineData("CardBaseInfo", 2001, "FettersIndex", "3", "the ActiveList of the bond 3 doesn't name this card")]
    [InlineData("CardSkill", 20011, "EntityID", "21099", "铆弩塔 has no skill 21099, but 21011, 21012, 21013")]
    [InlineData("CardSkill", 20011, "EntityID", "21012", "20012 has the same")]
    [InlineData("CardSkill", 20011, "UnlockStar", "4", "units have 1, 2 or 3 stars")]
    [InlineData("CardSkill", 20113, "UnlockStar", "2", "21113 opens with star 3")]
    [InlineData("BuffSkillInfo", 95001, "Id", "95099",
        "entities/marks/steel.json: no table names its number 95001, as BuffSkillInfo does with 95002")]
    [InlineData("CardNumber", 2001004, "Id", "2001044", "there is no CardNumber 2001004", "Id", "CardBaseInfo")]
    [InlineData("CardNumber", 2001004, "Attack_2", "-42", "no damage is below 0", "Attack_1")]
    [InlineData("CardNumber", 2001004, "AttackTime", "0", "nobody strikes without a pause")]
    [InlineData("CardNumber", 2001004, "MAX_HP_2", "0", "nobody lives without hit points", "MAX_HP_1")]
    [InlineData("MonsterNumber", 3001001, "MAX_HP", "0", "nobody lives without hit points")]
    [InlineData("MonsterNumber", 3001001, "Speed", "0", "an enemy that stays at its gate would never let a fight end")]
    [InlineData("MonsterNumber", 3001001, "AttackTime", "0", "nobody strikes without a pause")]
    [InlineData("MonsterWiki", 1, "Name", "快刃", "this page is about 奔刃")]
    [InlineData("MonsterWiki", 1, "IsBoss", "true", "奔刃 is no boss")]
    [InlineData("MonsterWiki", 1, "Counter", "用{2099}。", "there is no CardBaseInfo 2099")]
    [InlineData("MonsterWiki", 1, "Counter", "用脉冲塔。", "{2005} stands for 脉冲塔")]
    [InlineData("MonsterWiki", 1, "ModelAsset", "enemy_brute", "the model of 3001 is enemy_runner")]
    [InlineData("CardSkill", 20011, "Des", "造成{66}点伤害。", "the text shows the number 66, which is 0")]
    [InlineData("CityBuildingConfig", 1004000, "Id", "1004050", "there is no CityBuildingConfig 1004000", "Id", "CityBuildBaseInfo")]
    [InlineData("CityBuildingConfig", 1004003, "Id", "1004050", "there is no CityBuildingConfig 1004003", "Id", "CityBuildBaseInfo")]
    [InlineData("CardBaseInfo", 2011, "HomeHeroId", "-1",
        "0 cards have this HomeHeroId, but the hero takes name and numbers from one", "Id", "HeroInfo")]
    [InlineData("HeroInfo", 2101, "ModelAsset", "nobody", "there is no asset nobody")]
    [InlineData("CardSkill", 20011, "Des", "造成{13}点伤害。", "the text shows the number 13, which is 0")]
    [InlineData("SkillNumber", 2001302, "Number11", "0.925",
        "number 11 isn't shown whole, but without parts of a per cent", "Des", "CardSkill")]
    [InlineData("SkillNumber", 2001302, "Number5", "3",
        "it differs from level 1, but neither 21013 nor what that spawns with its numbers reads it")]
    [InlineData("CardSkill", 20011, "Des", "连射{8}枚铆钉。",
        "the text shows the number 8, which neither 21011 nor what that spawns with its numbers reads")]
    [InlineData("CommonSkillLevelNeeds", 1102, "Material", "", "a step costs something")]
    [InlineData("Fetters", 1, "ActiveList", "2005|2001", "the card 2001 doesn't name this bond")]
    [InlineData("Fetters", 1, "ColorTip", "12%|5", "the text has other places than these fill")]
    [InlineData("Fetters", 1, "ColorTip", "15%", "the text says 15%, but no number of 22010 does")]
    [InlineData("Fetters", 1, "Condition", "同时在场：脉冲塔、电塔", "the card 2003 is called 电弧塔")]
    [InlineData("ChapterSectionLevel", 50000000, "NeedResource", "", "entering costs one item; 30000-0 is free")]
    [InlineData("ChapterSectionLevel", 50000000, "NextChapterId", "",
        "no way leads to this level: another one names it as its NextChapterId", "Id")]
    [InlineData("ChapterSectionLevel", 50000000, "DefaultSpawnAssetsSer", "DropBix", "the group CombatAsset has no asset DropBix")]
    [InlineData("ChapterSectionLevel", 50000000, "MonsterNumberIndex", "", "a star asks for 1000, but the bastion has 0", "Conditions")]
    [InlineData("ChapterSectionLevel", 50000001, "Name", "1-1 防波堤", "the level with the map 9001 has the same name")]
    [InlineData("ChapterSectionLevel", 50000001, "UIPosSer", "-620,-60", "the button of 1-1 防波堤 is there, too")]
    [InlineData("ChapterSectionLevel", 50000001, "UnlockHero", "2003|2006", "1-1 防波堤 gives this card, too")]
    [InlineData("MonsterBaseInfo", 3002, "WikiId", "1", "奔刃 has the same")]
    [InlineData("ChapterSectionLevel", 50000000, "ChapterAllTime", "100", "the last enemy comes after 77 s, so 85 are right")]
    [InlineData("ChapterSectionLevel", 50000000, "BossTimer", "50", "no boss comes here")]
    [InlineData("ChapterSectionLevel", 50000000, "Conditions", "", "a victory brings stars")]
    [InlineData("ChapterSectionLevel", 50000000, "MonsterNumberIndex", "3001001|3001002|3800001", "there are two threats for 3001")]
    [InlineData("ChapterSectionLevel", 50000000, "UnlockHero", "",
        "no level gives this card as its UnlockHero, so it must be owned from the start", "DefaultUnlock", "CardBaseInfo")]
    [InlineData("ChapterSection", 101, "StarAward", "1=15-5011,2=15-5012", "there is one box such as 3=15-5011")]
    [InlineData("ChapterSection", 101, "StarAward", "1=19-5011,2=15-5012,3=15-5013", "the box asks for 19 stars, but there are 18")]
    [InlineData("CityBuildingConfig", 1001001, "Name", "石料场", "this is a level of 轧钢厂")]
    [InlineData("CityBuildingConfig", 1001001, "SpawnData", "",
        "this is one item with its count and seconds, or null where no Production is among the Kinds")]
    [InlineData("CityBuildingConfig", 1001001, "SpawnData", "4001,8,60", "no warehouse takes 4001, so nobody could collect it")]
    [InlineData("CityBuildingConfig", 1001001, "SpawnData", "30003,-8,60", "nothing is made with a count or a time of 0 or less")]
    [InlineData("CityBuildingConfig", 1001001, "SpawnData", "null", "-1 stands for what is made, but nothing is", "CapacityData")]
    [InlineData("CityBuildingConfig", 1001001, "BuildTime", "0", "the step to the next level takes some time")]
    [InlineData("CityBuildingConfig", 1001001, "BuildOverReward", "30003,10", "what warehouses store can't be a reward for building")]
    [InlineData("CityBuildBaseInfo", 10140, "InitBuildLevelLimit", "2",
        "no technology opens level 3 by its UpgradeHouseID and UnlockLevel")]
    [InlineData("CityBuildBaseInfo", 10140, "FunctionalTargetUIName", "Nothing", "there is no screen Nothing")]
    [InlineData("TaskMain", 101, "TaskParam", "10010", "this type of task has two numbers")]
    [InlineData("TaskMain", 101, "TaskParam", "10010|50", "there is no CityBuildingConfig 1001050")]
    [InlineData("TaskMain", 104, "TaskParam", "10140|2", "nobody can do this, since the most is 1")]
    [InlineData("TaskMain", 401, "TaskParam", "17", "nobody can do this, since the most is 16")]
    [InlineData("TaskMain", 101, "PrevTask", "102", "tasks that wait for each other in a circle never come")]
    [InlineData("TechnologyTree", 1002, "NextTechnology", "1006", "more than one technology leads here", "Id")]
    [InlineData("TechnologyTree", 1002, "NextTechnology", "",
        "no technology names this one as its NextTechnology, and the tree begins with 1001", "Id")]
    [InlineData("TechnologyTree", 1002, "InstituteLv", "2", "1002 in the same step of the tree has 2", "InstituteLv")]
    [InlineData("TechnologyTree", 1007, "Desc", "可以建造一座轧钢厂。研究奖励：粗图纸×2。", "this technology is for 打印厅")]
    [InlineData("TechnologyTree", 1007, "StudiedAward", "10002,3", "StudiedAward gives ×3", "Desc")]
    [InlineData("TechnologyTree", 1011, "UnlockLevel", "6", "UnlockLevel is 6", "Desc")]
    [InlineData("TechnologyTree", 1007, "NewHouse", "false",
        "no technology unlocks this building by its NewHouseId", "Id", "CityBuildBaseInfo")]
    [InlineData("Condition", 2, "Type", "3", "1 asks for hit points of the bastion, and 2 for more than a share of them")]
    [InlineData("LevelRewards", 3, "ID", "50", "without 49 before it, nobody gets there")]
    [InlineData("Shop", 101, "BuyItemCount", "0", "without a price players would take any number")]
    [InlineData("Printer3DAward", 10002, "AwardList", "", "something is printed from it")]
    [InlineData("CommonTip", 1000, "Content", "少了{0}", "nothing is put in place of {0}, or TipsWithArgument lacks this notice")]
    [InlineData("Talk", 100, "NextTalkId", "7", "there is no Talk 7")]
    [InlineData("Talk", 101, "NextTalkId", "100", "a talk that goes back to earlier lines never ends")]
    public void A_wrong_cell_is_named(
        string table, int row, string column, string text, string problem, string? namedColumn = null, string? namedTable = null)
    {
        // Set within the callback below, which FindProblems runs before it returns, so the
        // expected place can use it afterwards.
        var line = 0;
        var problems = FindProblems(table, sheet =>
        {
            // The key is the first cell of a row. A key that the table lacks gives -1, and the
            // next line then throws, so an outdated row of the theory can't pass unnoticed.
            line = sheet.FindIndex(line => line[0] == $"{row}");
            sheet[line][sheet[0].IndexOf(column)] = text;
        });
        // The index counts from 0 and the messages from 1, so index 6 is expected as
        // "tables/Item.csv:7: Desc: ". With a namedColumn the problem may show in another row, so
        // no line is demanded then.
        var place = namedColumn == null ? $"tables/{table}.csv:{line + 1}: {column}: " : "";
        // Accepts either the whole message, as for the one about entities/marks/steel.json that
        // begins with no table, or a message with the right start and the right end. && binds more
        // tightly than ||, so start and end have to fit the same message. Both contain the column,
        // and they may overlap: "tables/Item.csv:7: Desc: " and ": Desc: this text is missing"
        // share their middle.
        Assert.Contains(problems, found => found == problem
            || found.StartsWith(place.Length > 0 ? place : $"tables/{namedTable ?? table}.csv:", StringComparison.Ordinal)
            && found.EndsWith($": {namedColumn ?? column}: {problem}", StringComparison.Ordinal));
        // The expected message is among them by now, so this leaves room for two more that follow
        // from the same cell.
        Assert.InRange(problems.Count, 1, MostLines);
    }

    [Fact]
    public void The_first_team_has_six_cards_at_most()
    {
        var problems = FindProblems("CardBaseInfo", sheet =>
        {
            // The first two lines hold the names and the types of the columns. Seven cards are one
            // more than fit. DefaultUnlock is set along with Formation, because a card of the
            // first formation that isn't owned from the start would bring a problem of its own.
            foreach (var card in sheet.Skip(2).Take(7))
                (card[sheet[0].IndexOf("Formation")], card[sheet[0].IndexOf("DefaultUnlock")]) = ("2", "true");
        });
        Assert.All(problems, problem => Assert.EndsWith(": Formation: the first formation has room for 6 cards", problem));
        // Assert.All passes for an empty list, so this is what fails if the rule finds nothing.
        Assert.NotEmpty(problems);
    }

    /// <summary>
    /// Changes a made unit instead of a table, since the rules look into the units, too. It
    /// therefore can't use FindProblems, and has to undo its change by itself.
    /// </summary>
    [Fact]
    public void A_unit_that_no_second_card_could_raise_is_named()
    {
        var tower = ((EntityDataAsset)Content.Find("unit/bolt-tower")!.Asset!).data;
        // The list itself stays untouched: the unit gets another one for the time of the test, and
        // this one back even if an assertion fails.
        var children = tower.Children;
        try
        {
            tower.Children = [];
            // Assert.Single demands that nothing else is wrong, neither through the missing
            // children nor in the unchanged tables.
            Assert.Contains("skill/evolution belongs among its Children", Assert.Single(new TableRules().FindProblems(Content)));
        }
        finally { tower.Children = children; }
    }

    /// <summary>What is wrong with the game's tables once one of them has been changed.</summary>
    private static List<string> FindProblems(string table, Action<List<List<string>>> change)
    {
        var source = Content.Find(table)!;
        // Keeping the reference is enough, since the change below assigns a new array and doesn't
        // write into this one.
        var before = source.Bytes;
        try
        {
            // Keeps only the texts of the cells, in lists that the callback may alter. The lines
            // with names and types are still there, as index 0 and 1.
            var sheet = TableKind.ReadSheet(before, source.File).ConvertAll(line => line.ConvertAll(cell => cell.Text));
            change(sheet);
            // Every cell is put in quotes, so that a text with a comma, such as 30003,250 or 好,用,
            // stays one cell and reaches the rule that is to refuse it. One line for each row
            // keeps the index of a row in step with the line in the messages.
            source.Bytes = Encoding.UTF8.GetBytes(string.Join('\n', sheet.Select(cells => $"\"{string.Join("\",\"", cells)}\"")));
            // The problems are collected into a list here, within the try. Were they handed on as
            // a sequence that is worked out later, the rules could read the table after its old
            // bytes are back.
            return [.. new TableRules().FindProblems(Content)];
        }
        finally { source.Bytes = before; }
    }

    /// <summary>
    /// Gets the content ready for the rules: units as made objects, tables as plain bytes. An
    /// exception in here fails the static field and with it every test of the class.
    /// </summary>
    private static ContentFolder ReadContent()
    {
        // Both assemblies have to be known before the units are made, since the records may be of
        // types that they declare.
        ContentAssembly.Register(typeof(GameApp).Assembly);
        ContentAssembly.Register(typeof(Init).Assembly);
        var content = new ContentFolder(Path.GetFullPath(Path.Combine(AppContext.BaseDirectory, "../../../../content")), false);
        // AssetMaker.Make returns an asset that exists already, so with an empty one in place a
        // table that a unit refers to is neither packed nor created. The tests need only its
        // Bytes. This has to come before the units are made.
        foreach (var table in content.Assets.FindAll(asset => asset.Kind is TableKind))
            table.Asset = new TextAsset([]);
        // One maker serves all units, so what several of them need is made once, and a broken
        // asset fails each of them with the same exception.
        var maker = new AssetMaker(content, new());
        // A unit may have been made already because an earlier one needs it; Make then just
        // returns it. A broken unit throws here, before any rule has run.
        foreach (var unit in content.Assets.FindAll(asset => asset.Kind is RecordKind))
            maker.Make(unit);
        return content;
    }
}
