/*
 * Checks that a player's progress survives being saved and read: cities, runs, star boxes, heroes
 * and single records. Start creates a manager of the wanted type and lets it load from the store,
 * so calling it twice in a test plays a restart. The tables and the item manager live as long as
 * the test, which is why awards paid before and after a restart add up in the same stock. Several
 * tests then overwrite saved strings with damaged ones and look at what a further start makes of
 * them.
 */
using System.Text.Json;
using Engine.Content;
using Engine.Machine;
using Engine.Memory;
using Framework.Base;
using Framework.Services;
using Framework.World;
using Game.Data;

namespace Game.Tests.Data;

/// <summary>What the player keeps of stars, runs and heroes. Each start reads again what the last one has saved.</summary>
public sealed class ProgressTests : IDisposable
{
    private const int Coin = 7;

    private readonly DirectoryInfo _folder = Directory.CreateTempSubdirectory("progress");
    private readonly TableNode _node = new();
    private readonly ItemDataManager _items;

    /// <summary>
    /// Runs once, before the first test of this class, and so ahead of any snapshot that is written
    /// or read.
    /// </summary>
    static ProgressTests() => ContentAssembly.Register(typeof(EntitySnap).Assembly);

    public ProgressTests()
    {
        Preferences.Current = new(Path.Combine(_folder.FullName, "preferences.json"));
        new PlayerDataManger().Initialize();
        _node.Add<ItemDBModelGen, ItemEntityGen>(new ItemEntityGen { Id = Coin, MaxStackNum = 1000 });
        _node.Add<ItemSubClassificationDBModelGen, ItemSubClassificationEntityGen>();
        _node.Add<CardBaseInfoDBModelGen, CardBaseInfoEntityGen>(
            [.. Enumerable.Range(101, 3).Select(id => new CardBaseInfoEntityGen { Id = id })]);
        _node.Add<BuffSkillInfoDBModelGen, BuffSkillInfoEntityGen>(
            [.. Enumerable.Range(1, 100).Select(id => new BuffSkillInfoEntityGen { Id = id })]);
        _node.Add<HeroInfoDBModelGen, HeroInfoEntityGen>(new HeroInfoEntityGen { Id = 3001 }, new HeroInfoEntityGen { Id = 3004 });
        _node.Add<AwardDBModelGen, AwardEntityGen>(
            new AwardEntityGen { Id = 1, AwardList = $"{Coin}-10" }, new AwardEntityGen { Id = 2, AwardList = $"{Coin}-25" });
        var sections = _node.Add<ChapterSectionDBModelGen, ChapterSectionEntityGen>(
            new ChapterSectionEntityGen { Id = 1001, StarAward = "1=3-1,2=3-1,3=3-1", MapPosSer = "0,0,0" },
            new ChapterSectionEntityGen { Id = 1002, StarAward = "1=3-1,2=3-1,3=3-1", MapPosSer = "0,0,0" });
        sections.OnLoaded();
        // Must follow OnLoaded, which fills this dictionary from StarAward. Each pair is the stars
        // needed and the award: 3 stars pay award 1, 6 pay award 2 and 9 pay award 1 again. One
        // section thus has boxes that are within reach and one that isn't.
        sections.GetData(1001)!.ChapterSectionStarBoxAwards[LevelDifficulty.Easy] = [new(3, 1), new(6, 2), new(9, 1)];
        _items = (ItemDataManager)new ItemDataManagerWrapper().Create();
        _node.AddComponent(_items);
        _node.Initialize();
        _items.OnStart();
    }

    private static PlayerDataManger Store => PlayerDataManger.Instance;

    public void Dispose()
    {
        SharedComponentSerializerManager.Dispose();
        _items.Destroy();
        _folder.Delete(recursive: true);
    }

    /// <summary>All numbers of a building differ, and each building has another of the four switches on.</summary>
    [Fact]
    public void A_saved_city_reads_as_it_was_written()
    {
        // Places of the on/off fields among a building's 34 numbers. The other places hold 50 plus
        // their position, so two fields mixed up in reading or writing would change the text.
        int[] switches = [18, 19, 20, 29];
        var buildings = Array.ConvertAll(switches, on =>
            string.Join(',', Enumerable.Range(0, 34).Select(place => !switches.Contains(place) ? 50 + place : place == on ? 1 : 0)));
        var text = $"1700000000|True|3001,3004|{string.Join('|', buildings)}";
        Assert.Equal(text, PlayerAll.Read(text, out var isDamaged)!.Write());
        Assert.False(isDamaged);
    }

    /// <summary>Every number and switch differs from that of a new run.</summary>
    [Fact]
    public void A_saved_run_reads_as_it_was_written()
    {
        // Goes through the public fields by reflection, so a field added later is tested without a
        // change here. Snapshots are left out; the test of a continued run covers them.
        var fields = Array.FindAll(typeof(RogueDataManager).GetFields(), field => !field.IsStatic && field.FieldType != typeof(Snapshot));
        var run = Start<RogueDataManager>();
        var number = 50;
        foreach (var field in fields)
        {
            // A field of another type than these, or a list that is null in a new run, would land
            // in the last case and make SetValue fail, as a dictionary doesn't fit it. Add a case
            // here when such a field appears.
            field.SetValue(run, field.GetValue(run) switch
            {
                bool isOn => !isOn,
                int => number++,
                List<int> => new List<int> { number++, number++ },
                _ => new Dictionary<int, int> { [number++] = number++ },
            });
        }
        run.SaveToLocal();
        // Compared as JSON, because lists and dictionaries are otherwise equal only when they are
        // the same object.
        Assert.Equal(Write(run), Write(Start<RogueDataManager>()));

        string Write(RogueDataManager run) =>
            JsonSerializer.Serialize(fields.ToDictionary(field => field.Name, field => field.GetValue(run)));
    }

    [Fact]
    public void Saved_records_read_as_they_were_written()
    {
        Check<LevelInfo>("50000000|True|1|True|False|False");
        Check<TechnologyInfo>("3|Studying|120");
        Check<TaskInfo>("105|True|False");
        Check<CityBuildingInfo>("10080|True|2|3|Function|4");

        // A record that can't be read gives null, which then differs from the text and fails the
        // test.
        static void Check<T>(string text) where T : ISavedRecord<T> => Assert.Equal(text, T.Read(text)?.ToString());
    }

    [Fact]
    public void Each_box_of_stars_pays_once()
    {
        var boxes = Start<ChapterSectionAwardDataManager>();
        // The first start writes a record with nothing received for each of the three
        // difficulties.
        Assert.Equal("1002|1-0|2-0|3-0", Store.GetString("L_ChapterSectionAwardInfos1002"));
        // The arguments are section, stars and difficulty. With 7 stars the boxes at 3 and 6 are
        // within reach: GetAward names the first that is still unpaid, GetNextAward the first that
        // is still too far, at 9.
        Assert.Equal(new(3, 1), boxes.GetAward(1001, 7, 1));
        Assert.Equal(new(9, 1), boxes.GetNextAward(1001, 7, 1));
        // One call pays one box, though two are within reach. The second is paid after the
        // restart, and the stock ends at 10 + 25 = 35.
        Assert.Equal([new(Coin, 10)], boxes.ReceiveAward(1001, 7, 1));

        boxes = Start<ChapterSectionAwardDataManager>();
        Assert.Equal([new(Coin, 25)], boxes.ReceiveAward(1001, 7, 1));
        Assert.Empty(boxes.ReceiveAward(1001, 7, 1));
        Assert.Empty(boxes.ReceiveAward(1001, 2, 2));
        // A pair of -1 says that no box is waiting.
        Assert.Equal(new(-1, -1), boxes.GetAward(1001, 7, 1));
        Assert.Equal(new(9, 1), boxes.GetNextAward(1001, 7, 1));
        Assert.Equal(35, _items.GetItemNum(Coin));

        // A record whose section can't be read is lost as a whole, so the box at 3 can be had
        // again. In the other one only difficulty 1 is damaged; difficulty 2 keeps its 3, and its
        // single box stays received.
        Store.SetString("L_ChapterSectionAwardInfos1001", "damaged|1-6");
        Store.SetString("L_ChapterSectionAwardInfos1002", "1002|1-x|2-3");
        boxes = Start<ChapterSectionAwardDataManager>();
        Assert.Equal(new(3, 1), boxes.GetAward(1001, 7, 1));
        Assert.Equal(new(3, 1), boxes.GetAward(1002, 7, 1));
        Assert.Equal(new(-1, -1), boxes.GetAward(1002, 7, 2));
    }

    [Fact]
    public void A_run_goes_on_after_a_start()
    {
        var run = Start<RogueDataManager>();
        Assert.True(run.IsFirst);
        Assert.Equal(4, run.InitResourceNum);
        Assert.Equal(1, run.ResourceAutoAddNum);
        Assert.Equal(3, run.ResourceAutoAddTimer);
        // There is no card row 999, so no entry is created for it.
        Assert.Null(run.GetOrCreateRogueInfo(999));
        var card = run.GetOrCreateRogueInfo(101)!;
        card.NewBuffs.AddRange([5, 6]);
        // These two calls move buffs 5 and 6 to the settled part of the record before 7 is added.
        // That's why the text has two groups, "5-6-" and "7-"; with another order of calls, 7
        // would not stand alone as new.
        card.NewBuffAdded();
        card.SaveAddedBuff();
        card.NewBuffs.Add(7);
        run.Update(card, true);
        Assert.Equal("101|5-6-|7-", Store.GetString("L_RogueDataInfos101"));
        run.IsFirst = false;
        run.SaveData = true;
        run.BaseHp = -12;
        run.PropCountDic = new() { [30001] = 2, [30002] = 0 };
        run.OfferedBuffs = [8, 9];
        using (var writer = EntitySnapWriter.FastTemp())
        {
            // The run needs its snapshot before entities can be added to it. Two of them go in,
            // and the count of 2 is checked after the restart.
            run.SetSnapshot(new(1, AllocatorKind.Persistent));
            foreach (var kind in new[] { 9, 101 })
            {
                writer.Spawn(kind, kind, default, default);
                run.SaveSnapshot.AddEntity(writer.Snap);
            }
        }
        // Taken while the run still holds the snapshot, to be compared with the saved string and
        // with the snapshot that is read back.
        var world = run.SaveSnapshot.ToString();
        run.OnEnd();
        run.Destroy();
        // So it stands in the saves that players have.
        Assert.Equal(["False", "-12", "8|9", "30001-2|30002-0|", world],
            Array.ConvertAll(["IsFirst", "BaseHp", "OfferedBuffs", "PropCountDic", "SaveSnapshot"],
                (string name) => Store.GetString("L_RogueDataInfos" + name)));

        run = Start<RogueDataManager>();
        Assert.False(run.IsFirst);
        Assert.True(run.SaveData);
        Assert.Equal(-12, run.BaseHp);
        Assert.Equal([new(30001, 2), new(30002, 0)], run.PropCountDic);
        Assert.Equal("101|5-6-|7-", run[101]!.ToString());
        // A run starts with the given InitResource unless ResourceSaveToNext is on; then what was
        // left in CurResource carries over.
        Assert.Equal(6, run.GetStartResource(new() { InitResource = 6 }));
        run.ResourceSaveToNext = true;
        run.CurResource = 9;
        Assert.Equal(9, run.GetStartResource(new() { InitResource = 6 }));
        Assert.Equal(world, run.SaveSnapshot.ToString());
        Assert.Equal(2, run.SaveSnapshot.TotalCount);
        run.Destroy();

        // Written after Destroy, so that the old run can't save over it. Each damaged value goes
        // back to that of a new run and the entry of card 101 is gone, while SaveData, which was
        // not damaged, stays on.
        foreach (var key in new[] { "IsFirst", "BaseHp", "SaveSnapshot", "101" })
            Store.SetString("L_RogueDataInfos" + key, "x y");
        run = Start<RogueDataManager>();
        Assert.True(run.IsFirst);
        Assert.Equal(0, run.BaseHp);
        Assert.True(run.SaveSnapshot.IsNull);
        Assert.Null(run[101]);
        Assert.True(run.SaveData);
    }

    [Fact]
    public void Heroes_belong_to_everybody_on_this_machine()
    {
        var heroes = Start<HeroInfoDataManager>();
        heroes.GetNewHero(3004);
        // There is no hero 9999. Getting it must add nothing, and selecting it below must leave
        // 3004 selected.
        heroes.GetNewHero(9999);
        heroes.SelectHero(3004);
        heroes.SelectHero(9999);
        heroes = Start<HeroInfoDataManager>();
        Assert.True(heroes[3004]!.IsHave);
        Assert.True(heroes[3004]!.IsNew);
        Assert.False(heroes[3001]!.IsHave);
        Assert.Equal(3004, heroes.CurHero);
        // Heroes are kept in Preferences directly and not in the player's store, so every player
        // on the machine shares them.
        Assert.Equal("3004|", Preferences.Current.GetString("HeroInfo_Have"));
        heroes.HeroNewClear(3004);
        // Takes back the selection only: CurHero becomes -1, but the hero is still owned after the
        // next start.
        heroes.RemoveHero();
        heroes = Start<HeroInfoDataManager>();
        Assert.True(heroes[3004]!.IsHave);
        Assert.False(heroes[3004]!.IsNew);
        Assert.Equal(-1, heroes.CurHero);
    }

    /// <summary>
    /// Takes the manager off the node again once it has started, so the next start doesn't meet an
    /// earlier one there. Tests go on using the returned manager without the node, and a run that
    /// holds a snapshot has to be destroyed by the test itself.
    /// </summary>
    private T Start<T>() where T : AbstractComponent, IRunnable, new()
    {
        var manager = new T();
        _node.AddComponent(manager);
        manager.OnStart();
        _node.RemoveComponent(manager);
        return manager;
    }
}
