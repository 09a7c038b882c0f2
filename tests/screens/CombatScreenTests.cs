/*
 * Plays levels from the first frame to the result and checks what the player sees on the way:
 * cards, bars, markers, bosses, notices, music, awards, and the advice after a defeat. Each test
 * creates a Fight, changes the world through it (units, hit points, energy, cards) and lets time
 * pass until a state is reached. PlayUntil repeats its condition while the fight runs, so
 * conditions here often act as well, such as removing enemies or holding the energy down. Win and
 * AssertDefeat hold the two endings that several tests share. A change made to the world shows on
 * the screen only after a further Play or Wait.
 */
using Engine.Canvas;
using Engine.Drawing;
using Engine.Entities;
using Engine.Input;
using Engine.Maths;
using Engine.Memory;
using Engine.Objects;
using Engine.Sound;
using Framework.App;
using Framework.Base;
using Framework.Presentation;
using Framework.Services;
using Framework.Ui;
using Framework.World;
using Game.Data;
using Game.Modes;
using Game.Screens;
using Orvek.UIControls;

namespace Game.Tests;

/// <summary>The way through a level as the player sees it.</summary>
public sealed class CombatScreenTests
{
    /// <summary>
    /// These numbers are compared with the Kind of a unit, and also name what Spawn and PlayCard
    /// bring.
    /// </summary>
    private const int Bastion = 3800, Maw = 3101, Furnace = 3103, Lancer = 2011;
    private const int Runner = 3001, Brute = 3002, Louse = 3004, Prism = 3006, Canister = 3009;
    /// <summary>
    /// The limit for PlayUntil where a level has to run to its end.
    /// </summary>
    private const float Longest = 200;

    /// <summary>The second level asks for 20 of the first item, and brings the card.</summary>
    private const int Supplies = 30000, Coins = 4001, FirstTime = 30002, ArcTower = 2003, BoltTower = 2001, PulseTower = 2005;

    /// <summary>
    /// The levels are found in the source tree, four folders above the output, so a new file is
    /// tested without a change here. The pattern takes 1-2 but not 1-10, and the ordinal order is
    /// the same on every machine.
    /// </summary>
    public static TheoryData<string> Levels =>
        [.. Directory.GetFiles(Path.Combine(AppContext.BaseDirectory, "../../../../content/levels"), "?-?.level")
            .Select(file => Path.GetFileNameWithoutExtension(file)).Order(StringComparer.Ordinal)];

    /// <summary>Enemies come and go along the ways, from the gates to the bastion.</summary>
    [Theory]
    [MemberData(nameof(Levels))]
    public void Narrow_windows_show_all_ways_and_the_bastion_beside_the_cards(string level)
    {
        using var fight = new Fight(level);
        var bastion = fight.Units.Single(unit => unit.Kind == Bastion).Place;
        var ways = fight.World.Context!.GetComponent<EnemyWays>()!.data.Ways;
        foreach (var (width, height) in new[] { (1024, 768), (1280, 1024) })
        {
            InputQueue.Resize(width, height);
            // The camera and the cards need some time to follow the new size before anything is
            // measured.
            fight.Play(2);
            // A margin of 3% of the width is kept on all four sides. At 1024 × 768 that is 30.72,
            // which leaves 962.56 × 706.56 for the ways.
            var edge = 0.03f * width;
            var window = new Rect(edge, edge, width - 2 * edge, height - 2 * edge);
            // Asked for again after each change of size, since the cards take a different area in
            // each window.
            var cards = fight.World.GetEcsSystem<CombatMapMainSystem>()!.Input!.ReservedArea;
            Assert.All(ways.SelectMany(way => way.Corners).Append(bastion).Select(Fight.See), place =>
            {
                Assert.True(window.Contains(place), $"{place} is outside a window of {width} × {height}.");
                Assert.False(cards.Contains(place), $"{place} is behind the cards in a window of {width} × {height}.");
            });
        }
    }

    /// <summary>
    /// The second and the third star come or stay away together in these cases, so the cases don't
    /// tell the two conditions apart.
    /// </summary>
    [Theory]
    // Full; half, which isn't above it; hardly standing.
    [InlineData(1, true, true, true)]
    [InlineData(0.5f, true, false, false)]
    [InlineData(0.001f, true, false, false)]
    public void A_victory_gives_and_takes_what_the_level_says_and_is_remembered(float left, params bool[] stars)
    {
        using var fight = new Fight("1-2");
        var items = fight.World.FindComponent<ItemDataManager>(true)!;
        var cards = fight.World.FindComponent<CardDataManager>(true)!;
        items.AddItem(Supplies, 50, true);
        Assert.False(cards.GetCardInfo(ArcTower)!.PlayerData.HaveCard);
        Win(fight, left);

        // 210 the first time, and always 100; the supplies may come with the awards, too.
        Assert.Equal(310, items.GetItemNum(Coins));
        // The level has taken its 20 from the 50 that were given above.
        Assert.Equal(30, items.GetItemNum(Supplies));
        // The awards also bring experience, which is an item of its own for the card and is found
        // through its ExpID.
        Assert.Equal(34, items.GetItemNum(cards.GetCardInfo(BoltTower)!.CardBaseInfo.ExpID));
        Assert.True(cards.GetCardInfo(ArcTower)!.PlayerData.HaveCard);
        Assert.Contains(ArcTower, cards.GetSelectedFormationIds());
        fight.Levels.GetLevelInfo();
        Assert.Equal(stars, fight.Levels.GetLevelInfo(LevelDataManger.FirstLevel + 1)!.Conditions);
        Assert.True(fight.Levels.GetLevelInfo(LevelDataManger.FirstLevel + 2)!.IsUnlock);

        fight.WaitForScreen(UIDefines.CombatComplete);
        // The same sum as before the result came up: the awards are paid when the fight ends, and
        // the screen that shows them must not pay them again.
        Assert.Equal(310, items.GetItemNum(Coins));
        Assert.Equal(1, fight.Levels.GetLevelInfo(LevelDataManger.FirstLevel + 1)!.PassCount);
        fight.Restart();
        // Stars stay, also after a victory that brings fewer.
        Win(fight, 0.001f);
        Assert.Equal(stars, fight.Levels.GetLevelInfo(LevelDataManger.FirstLevel + 1)!.Conditions);
        // Counted after two victories, so an award for the first time that was paid again would
        // show here.
        Assert.Equal(10, items.GetItemNum(FirstTime));
        Assert.Equal(2, fight.Levels.GetLevelInfo(LevelDataManger.FirstLevel + 1)!.PassCount);
        Assert.Empty(fight.Errors);
    }

    [Fact]
    public void A_defeat_is_told_and_costs_nothing()
    {
        using var fight = new Fight("1-2");
        var items = fight.World.FindComponent<ItemDataManager>(true)!;
        items.AddItem(Supplies, 50, true);
        fight.PlayUntil(() => fight.Status == CombatStatus.End, Longest);
        // The enemies get a moment to come to a halt before their places are noted.
        fight.Play(0.5f);
        var enemies = fight.Enemies;
        fight.Play(1);
        // Half a unit of play is allowed for the last bit of movement. Whoever still walked for a
        // second would be further away.
        Assert.All(enemies, enemy => Assert.Equal(0, float3.Distance(enemy.Place, fight.Get<Translation>(enemy.Entity).Value), 0.5f));
        Assert.Equal(enemies.Count, fight.Enemies.Count);
        fight.WaitForScreen(UIDefines.CombatComplete);
        // A victory takes 20 of these, as the test above shows; after a defeat all 50 are still
        // there.
        Assert.Equal(50, items.GetItemNum(Supplies));
        Assert.Equal(0, items.GetItemNum(Coins));
        Assert.False(fight.Levels.GetCurLevelPassInfo());
        Assert.Empty(fight.Errors);
    }

    [Fact]
    public void Enemies_whom_the_player_has_never_met_are_told_about_once_while_the_fight_waits()
    {
        using var fight = new Fight("1-1");
        fight.PlayUntil(() => fight.Enemies.Count > 0, 10);
        fight.Play(1);
        var met = fight.Screen.GetProperty<IUiList>("NewMonsterList")!;
        Assert.True(fight.Screen.GetProperty<IUiRect>("NewMonsterNotice")!.Active);
        // Single also checks that only one kind is announced, however many enemies of it have come
        // by now.
        fight.Screen.OnNewMonsterIconClick((MonsterBaseInfoEntityGen)Assert.Single(met.Datacontext!.Cast<object>()));
        fight.WaitForScreen(UIDefines.NewEnemyInfoPanel);
        // Opening the entry is enough to take it off the list; the panel needn't be closed for
        // that.
        Assert.Empty(met.Datacontext!);
        var before = fight.World.Time.Frame;
        fight.Wait(60);
        // The screen has gone on for 60 frames, but the world hasn't taken a single step while the
        // panel is open.
        Assert.Equal(before, fight.World.Time.Frame);
        City.Screen<NewEnemyInfoPanelView>(UIDefines.NewEnemyInfoPanel).OnClicked("CloseBtn");
        fight.Play(1);
        Assert.NotEqual(before, fight.World.Time.Frame);
        // Whoever starts the game anew reads again whom he has met.
        fight.World.FindComponent<MonsterWikiDataManager>(true)!.OnStart();
        fight.Restart();
        fight.PlayUntil(() => fight.Enemies.Count > 0, 10);
        fight.Play(1);
        // Null, and not just empty as above: nothing has been put into the list since the restart,
        // because the enemy was already known.
        Assert.Null(fight.Screen.GetProperty<IUiList>("NewMonsterList")!.Datacontext);
        Assert.Empty(fight.Errors);
    }

    [Fact]
    public void Towers_that_stand_together_show_their_bond_and_what_it_does()
    {
        using var fight = new Fight("1-1", PulseTower, ArcTower);
        fight.PlayUntil(() => fight.Status == CombatStatus.Combat, 5);
        var bonds = fight.Screen.GetProperty<IUiList>("SmallFettersList")!;
        var details = fight.Screen.GetProperty<IUiRect>("Fetters")!;
        foreach (var (card, tile) in new[] { (PulseTower, new int2(8, 6)), (ArcTower, new int2(8, 5)) })
        {
            // Checked before each of the two cards, so this also shows that the first tower alone
            // doesn't make the bond active.
            Assert.DoesNotContain(bonds.Datacontext!.Cast<FettersInfo>(), bond => bond.IsActive);
            fight.PlayUntil(() => fight.Hand.Energy >= 4, 20);
            // A slot takes the number of the card times ten, 20050 for PulseTower. Setting it here
            // makes the test independent of what would have been drawn.
            fight.Hand.ChangeProp(0, 10 * card);
            fight.Play(0.1f);
            Assert.Equal(CardPlay.Played, fight.Hand.Play(0, tile));
            fight.Play(0.5f);
        }
        // Single requires one bond in the list, not two entries for two towers.
        Assert.True(Assert.Single(bonds.Datacontext!.Cast<FettersInfo>()).IsActive);
        fight.Screen.OnPointer("SmallFettersListEvent", UiPointerEventType.Click, new PointerEventData());
        Assert.True(details.Active);
        // The details hold the fight as the panel of a new enemy does: frames pass on the screen,
        // and the world stands still until they are closed.
        var before = fight.World.Time.Frame;
        fight.Wait(30);
        Assert.Equal(before, fight.World.Time.Frame);
        fight.Screen.OnClicked("FettersClick");
        fight.Play(1);
        Assert.False(details.Active);
        Assert.Empty(fight.Errors);
    }

    [Fact]
    public void The_price_of_a_card_is_grey_until_the_energy_for_it_has_come()
    {
        using var fight = new Fight("1-1", BoltTower);
        fight.PlayUntil(() => fight.Hand.Slots[0] != null, 8);
        var cost = fight.Hand.Slots[0]!.Cost;
        var player = fight.World.GetEcsSystem<CombatMapMainSystem>()!.MainPlayer;
        // Only the energy is replaced; the other resources of the player are copied as they are.
        // One less than the price is the highest value at which the card can't be paid for.
        fight.World.EntityManager.Set(player, fight.Get<EntityResources>(player) with { Mp = cost - 1 });
        fight.Play(0.1f);
        // Makes sure that no energy has come in during the short play, or the grey below would be
        // checked at the wrong value.
        Assert.Equal(cost - 1, fight.Hand.Energy);
        Assert.Equal(1f, Grey());
        // Stops at exactly the price, the lowest value at which the number must no longer be grey.
        fight.PlayUntil(() => fight.Hand.Energy == cost, 20);
        // The screen gets one frame to follow. The energy is checked once more afterwards, so that
        // the colour is known to belong to this value and not to a higher one.
        fight.Wait(1);
        Assert.Equal(cost, fight.Hand.Energy);
        Assert.Equal(0f, Grey());

        // The shader value is read from the material that draws the number: 1 is grey and 0 is the
        // usual colour.
        float Grey() => fight.Screen.CombatConsole!.PropsInfo[0].Find("ResourceNum")!.GetComponent<TextMesh>()!.Materials[0]
            .GetFloat(ShaderProperty.Id("_GrayEffect"));
    }

    /// <summary>Before it had its place it was as large as the whole screen, and took the room of all letters.</summary>
    [Fact]
    public void The_frame_lies_over_the_console_as_soon_as_that_is_there()
    {
        using var fight = new Fight("1-1");
        // Nothing is played before this, so the scale has to be right as soon as the screen
        // exists.
        Assert.Equal(1, fight.Screen.GetProperty<IUiRect>("ConsoleFrame")!.Transform!.LocalScale.X, 0.01f);
    }

    /// <summary>The marker grows over the gate, instead of coming from elsewhere.</summary>
    [Fact]
    public void The_marker_of_a_wave_stays_over_its_gate_and_the_time_stands_still_after_the_fight()
    {
        using var fight = new Fight("1-1");
        var level = fight.World.GetEcsSystem<CombatMapMainSystem>()!;
        // This level has one wave only, so there is one gate and one marker to compare. Single
        // fails if that changes.
        var gate = level.Configs.MonsterWaveInfos.Single();
        fight.PlayUntil(() => gate.GetProgress(level.FightTime, out _), 20);
        for (var frame = 0; frame < 30; frame++)
        {
            // The view shakes when a wave comes, and the camera moves after the markers.
            var seen = Fight.See(gate.pos).X;
            fight.Wait(1);
            // Searched again in each frame, and Single requires that there is never a second
            // marker.
            var icons = new List<Image>();
            UiRoot.Instance!.GameObject.GetComponentsInChildren(icons);
            var marker = icons.Single(icon => icon.Name == "WaveIcon").RectTransform;
            // The whole number 1 stands for decimal places here, not for a tolerance: both
            // positions must agree when rounded to one place.
            Assert.Equal(seen, ScreenSpace.ToScreen(marker, marker.Rect.Center).X, 1);
        }
        // The end is brought about directly. The world turns it into End in its next steps, and
        // the time is read only after that.
        fight.World.SetSingleton(new CombatMapMainComponent(CombatStatus.Failed));
        fight.PlayUntil(() => fight.Status == CombatStatus.End, 1);
        fight.Wait(1);
        var left = fight.Screen.TimeLeft;
        fight.Play(1);
        Assert.Equal(left, fight.Screen.TimeLeft);
        Assert.Empty(fight.Errors);
    }

    /// <summary>Towers that a map begins with stand there before the enemies come.</summary>
    [Fact]
    public void A_tower_can_be_dragged_elsewhere_until_the_fight_begins()
    {
        using var fight = new Fight("1-1", BoltTower);
        var (first, second, third) = (new int2(8, 6), new int2(9, 4), new int2(8, 5));
        // Placed directly on the field, without a card or energy, as a map does with the towers it
        // begins with.
        var tower = fight.Build(BoltTower, first).Entity;
        // The loading screen fades out before.
        fight.Play(1.5f);
        Drag(first, second);
        Assert.Equal(second, Tile());
        // Shows that the first drag really took place before the fight; otherwise the comparison
        // with the second one would mean nothing.
        Assert.Equal(CombatStatus.Prepare, fight.Status);
        fight.PlayUntil(() => fight.Status == CombatStatus.Combat, 5);
        Drag(second, third);
        Assert.Equal(second, Tile());
        Assert.Empty(fight.Errors);

        void Drag(int2 from, int2 to)
        {
            // The finger passes over the third tile on its way, so the tower has to end where the
            // finger is lifted and not where it has been in between.
            fight.Touch(fight.At(from), fight.At(third), fight.At(to));
            fight.Play(0.3f);
        }

        // Turns the place of the tower back into a tile, which ignores small differences within
        // the tile.
        int2 Tile() => fight.Ground.Local2Index(fight.Ground.ToLocal(fight.Get<Translation>(tower).Value));
    }

    [Fact]
    public void Who_loses_the_bastion_with_the_last_enemy_has_lost()
    {
        var end = 0;
        // The first round is won and only finds out in which frame that happens. The second
        // repeats it, but the bastion falls together with the last enemy, and that has to count as
        // a defeat.
        foreach (var expected in new[] { true, false })
        {
            using var fight = new Fight("1-1");
            fight.PlayUntil(() =>
            {
                fight.Enemies.ForEach(fight.Remove);
                // If the first round ended in frame 3000, the hit points go to 0 when the frame is
                // 2999, so both ends are noticed in frame 3000.
                if (end > 0 && fight.World.Time.Frame == end - 1)
                    fight.SetHp(fight.Units.Single(unit => unit.Kind == Bastion), 0);
                return fight.Status > CombatStatus.Combat;
            }, Longest);
            // Both rounds must end in the same frame. If the second ended earlier, it would be an
            // ordinary defeat and wouldn't test the tie.
            Assert.True(end == 0 || end == fight.World.Time.Frame);
            end = fight.World.Time.Frame;
            fight.WaitForScreen(UIDefines.CombatComplete);
            Assert.Equal(expected, fight.Levels.GetCurLevelPassInfo());
        }
    }

    [Fact]
    public void Nobody_comes_or_strikes_any_more_once_the_bastion_has_fallen()
    {
        using var fight = new Fight("1-1");
        fight.Defend();
        // The bastion falls only when the fight is under way and blows are exchanged, so there is
        // something that has to stop.
        fight.PlayUntil(() => fight.Blows.Count > 0, Longest);
        fight.SetHp(fight.Units.Single(unit => unit.Kind == Bastion), 0);
        fight.PlayUntil(() => fight.Status > CombatStatus.Combat, 5);
        // The last shots still fly.
        fight.Play(0.5f);
        var enemies = fight.Enemies;
        // Two empty lists would be equal, too, and prove nothing.
        Assert.NotEmpty(enemies);
        fight.Play(5);
        // The lists are compared unit by unit, so one that came, vanished or was hurt in the
        // meantime is noticed.
        Assert.Equal(enemies, fight.Enemies);
    }

    /// <summary>The player's own view stays as it is all the time; the look at the boss is laid over it.</summary>
    [Theory]
    [InlineData("nothing")]
    [InlineData("a touch")]
    [InlineData("a defeat")]
    [InlineData("another try")]
    [InlineData("the way home")]
    public void The_view_turns_to_a_boss_once_and_comes_back(string interruption)
    {
        using var fight = new Fight("1-6");
        fight.World.GetEcsSystem<CombatMapMainSystem>()!.AutoStartCombat = false;
        fight.PlayUntil(() => fight.Status == CombatStatus.Combat, 5);
        var camera = CameraManager.Instance!;
        // The player's own position, without the look at the boss, which is kept apart in Offset.
        var view = camera.Position;
        fight.World.FindComponent<ItemDataManager>(true)!.AddItem(Supplies, 50, true);
        Come();
        fight.Wait(40);
        Assert.Equal("巨噬", Find("BossName").GetComponent<Label>()!.Text);
        Assert.True(Find("BossBanner").GameObject.IsActiveInHierarchy);
        // The banner of the boss takes the place of the usual notice about a new enemy.
        Assert.False(Find("NewMonsterNotice").GameObject.IsActiveInHierarchy);
        Assert.True(camera.Offset.Length() > 5);
        switch (interruption)
        {
            case "a touch":
                fight.TapBeside();
                break;
            case "a defeat":
                fight.SetHp(fight.Units.Find(unit => unit.Kind == Bastion), 0);
                break;
            case "another try":
                fight.Restart();
                break;
            case "the way home":
                fight.Screen.OnClicked("ExitBtn");
                fight.WaitForMap();
                break;
        }
        // Left alone, the look takes its time. After an interruption the view has to be back
        // within 15 frames.
        fight.Wait(interruption == "nothing" ? 120 : 15);
        Assert.Equal(float3.Zero, camera.Offset);
        // In these two cases the fight is over or left, so no second boss can come.
        if (interruption is "a defeat" or "the way home")
            return;
        fight.Wait(200);
        Come();
        fight.Wait(40);
        // A second boss doesn't turn the view any more, not even in another try.
        Assert.Equal(float3.Zero, camera.Offset);
        Assert.Equal(view, camera.Position);
        // The banner is counted differently from the look: it comes again in another try, but not
        // for a second boss in the same one.
        Assert.Equal(interruption == "another try", Find("BossBanner").GameObject.IsActiveInHierarchy);
        Assert.Empty(fight.Errors);

        // The boss appears where the entity with the path stands, so he comes in along a way that
        // exists.
        void Come() => fight.Spawn(Maw, fight.Get<Translation>(fight.Find<VertexPathComponent>()).Value);

        RectTransform Find(string key) => fight.Screen.GetProperty<IUiRect>(key)!.Transform!;
    }

    /// <summary>Towers stood behind the bars, and nobody saw who came near the bastion.</summary>
    [Theory]
    [InlineData("1-1")]
    [InlineData("1-3")]
    [InlineData("1-5")]
    [InlineData("2-1")]
    [InlineData("3-2")]
    public void The_bars_of_the_bastion_cover_no_tower_and_no_enemy(string name)
    {
        using var fight = new Fight(name);
        fight.PlayUntil(() => fight.Status == CombatStatus.Combat, 5);
        fight.Wait(2);
        var bars = fight.Screen.GetProperty<IUiRect>("BaseInfoContainer")!.Transform!;
        var ground = fight.Ground;
        for (var i = 0; i < ground.Count; i++)
        {
            // Tiles are stored row by row. With 20 cells in a row, number 43 is column 3 of row 2.
            var tile = new int2(i % ground.Cells.x, i / ground.Cells.x);
            // Only tiles on which enemies walk or towers can stand matter; the bars may cover the
            // rest of the ground.
            var isUsed = ground.Tiles[i].Layer is TileLayer.Path or TileLayer.Field;
            Assert.False(isUsed && bars.Rect.Contains(ScreenSpace.ToLocal(bars, fight.At(tile))));
        }
    }

    [Fact]
    public void The_bastion_says_how_much_it_still_takes()
    {
        using var fight = new Fight("1-1");
        fight.PlayUntil(() => fight.Status == CombatStatus.Combat, 5);
        // A value that is unlikely to be there by chance, so the text must come from the hit
        // points that were just set.
        fight.SetHp(fight.Units.Find(unit => unit.Kind == Bastion), 77);
        fight.Play(0.2f);
        var number = City.Part(fight.Screen, "BaseHpText");
        Assert.True(number.GameObject.IsActiveInHierarchy);
        Assert.Equal("77", City.Text(number));
    }

    [Fact]
    public void A_boss_is_seen_through_the_bar_of_the_time()
    {
        using var fight = new Fight("3-6");
        fight.PlayUntil(() => fight.Status == CombatStatus.Combat, 5);
        var bar = fight.Screen.GetProperty<IUiRect>("TimePanel")!.Transform!.GetComponent<CanvasGroup>()!;
        // This tile lies behind the bar of the time as the camera sees it, which is why the bar
        // has to fade.
        var boss = fight.Spawn(Furnace, fight.Ground.IndexCenter(new(12, 13)));
        fight.Wait(200);
        Assert.True(bar.Alpha < 0.5f);
        fight.Remove(boss);
        fight.Wait(60);
        // Exactly 1: the fading must be complete, not merely under way, once nobody is behind the
        // bar.
        Assert.Equal(1, bar.Alpha);
    }

    [Fact]
    public void The_stars_of_units_are_seen_over_bars_and_through_the_flag_of_a_gate()
    {
        using var fight = new Fight("1-1", Lancer, BoltTower);
        fight.PlayUntil(() => fight.Enemies.Count > 0, 20);
        // Each card is played twice on the same tile, which raises the unit there to two stars.
        // The names of the materials below depend on that.
        for (var i = 0; i < 2; i++)
        {
            fight.PlayCard(Lancer, new(7, 5));
            fight.PlayCard(BoltTower, new(8, 6));
        }
        var flags = new List<CanvasGroup>();
        fight.Screen.GetProperty<IUiRect>("WaveTipsList")!.Transform!.GameObject.GetComponentsInChildren(flags);
        // The flag is opaque while nobody stands behind it, which gives the check at the end its
        // meaning.
        Assert.Equal(1, flags.Single().Alpha);
        var device = new RecordingDevice();
        // The device notes the draw calls of a single frame, in the order in which they are made.
        // Later calls lie on top.
        Pipeline.Start(device);
        fight.Wait(1);
        Pipeline.Stop();
        var drawn = device.Draws.Select(draw => draw.Call.Material.Name).ToList();
        // With the bar at 12 and the stars at 15, the range is 0 to 14. A material that isn't
        // drawn has the index -1, so a missing bar falls below the range, and missing stars leave
        // no valid range at all.
        Assert.InRange(drawn.IndexOf("hud/bar_hero"), 0, drawn.IndexOf("hud/stars_two") - 1);
        Assert.InRange(drawn.IndexOf("hud/bar_hero"), 0, drawn.IndexOf("hud/hero_stars_two") - 1);

        var hero = fight.Units.Find(unit => unit.Kind == Lancer);
        // The hero is set down near the gate, where the flag hangs in front of him.
        fight.World.EntityManager.Set(hero.Entity, new Translation { Value = fight.Ground.IndexCenter(new(1, 8)) with { Y = 0 } });
        fight.Wait(30);
        Assert.True(flags.Single().Alpha < 0.5f);
        Assert.Empty(fight.Errors);
    }

    /// <summary>
    /// He was lost behind the bars of the bastion when he came back to life beside it, and a tap on him repaired the ruin behind him.
    /// </summary>
    [Fact]
    public void A_hero_is_seen_through_bars_and_touched_through_the_price_of_a_ruin()
    {
        using var fight = new Fight("3-6", Lancer);
        fight.PlayUntil(() => fight.Status == CombatStatus.Combat, 5);
        fight.PlayCard(Lancer, new(18, 11));
        var hero = fight.Units.Find(unit => unit.Kind == Lancer);
        var post = hero.Place;
        var bars = fight.Screen.GetProperty<IUiRect>("BaseInfoContainer")!.Transform!;
        // The middle of the bars is followed from the screen to the field, so the hero stands
        // right behind them whatever the layout is.
        Put(CombatUtility.RayHit(CameraManager.Instance!.Camera.RayThrough(ScreenSpace.ToScreen(bars, bars.Rect.Center)), 1));
        fight.Wait(30);
        Assert.True(bars.GetComponent<CanvasGroup>()!.Alpha < 0.5f);
        Put(post);
        fight.Wait(60);
        // Gone from behind the bars, he must leave them fully opaque again.
        Assert.Equal(1, bars.GetComponent<CanvasGroup>()!.Alpha);

        var prices = new List<TouchArea>();
        fight.Screen.GetProperty<IUiRect>("CharacterSkillList")!.Transform!.GameObject.GetComponentsInChildren(prices);
        Put(fight.Ground.IndexCenter(new(12, 12)));
        // One unit above his feet, where his body is. The point is kept, so that it can be touched
        // again below when he has left.
        var body = Fight.See(fight.Get<Translation>(hero.Entity).Value + float3.UnitY);
        Assert.DoesNotContain(UiEventSystem.FindHit(body), prices);
        Put(post);
        // The same point now hits a price. So the price was there before, too, and it was the hero
        // who took the touch from it.
        Assert.Contains(UiEventSystem.FindHit(body), prices);
        Assert.Empty(fight.Errors);

        void Put(float3 place)
        {
            // Set directly, without walking. The short play lets the screen notice the new place.
            fight.World.EntityManager.Set(hero.Entity, new Translation { Value = place with { Y = 0 } });
            fight.Play(0.1f);
        }
    }

    [Theory]
    [InlineData(7, false, "FoeAdvice")]
    [InlineData(11, false, "IdleAdvice")]
    [InlineData(11, true, "FoeAdvice")]
    public void Whoever_loses_reads_who_hurt_the_bastion_most_and_not_who_struck_last(
        int energy, bool isTeamUsedUp, string advice)
    {
        using var fight = new Fight("2-1");
        fight.PlayUntil(() => fight.Status == CombatStatus.Combat, 5);
        var bastion = fight.Units.Find(unit => unit.Kind == Bastion);
        var whole = Hp();
        if (isTeamUsedUp)
        {
            var level = fight.World.FindSystem<CombatMapMainSystem>()!;
            // Each card of the team counts as played as often as it can be. Then 11 energy is no
            // longer idle, because there was nothing to spend it on.
            level.PropDic = level.PropTypeIdDic.Keys.ToDictionary(card => card, _ => CombatMapMainSystem.MostUses);
        }
        fight.Spawn(Canister, bastion.Place + new float3(0, 0, 3));
        // On a slow machine a frame has several ticks, and the first blow falls in one that isn't the last.
        fight.World.PlaySpeed = 14;
        // Stops at the first blow, which has to be credited to the canister even though it fell
        // between two frames.
        fight.PlayUntil(() => Hp() < whole, 10);
        fight.World.PlaySpeed = 1;
        fight.Enemies.ForEach(fight.Remove);
        // The runner needs to take only this last point, so it strikes last but hurts the bastion
        // far less than the canister did.
        fight.SetHp(bastion, 1);
        fight.Spawn(Runner, bastion.Place + new float3(0, 0, 3));
        fight.PlayUntil(() =>
        {
            // Held at the value of the case at each check. Energy would otherwise go on growing
            // and could change the advice.
            fight.SetEnergy(energy);
            return fight.Status == CombatStatus.End;
        }, 10);
        AssertDefeat(fight, "燃罐", advice);

        int Hp() => fight.Get<EntityResources>(bastion.Entity).Hp;
    }

    [Theory]
    [InlineData(0, "FoeAdvice", "脉冲塔拖慢它们，投石臼一砸一片。")]
    [InlineData(1, "StarAdvice", "脉冲塔对付得了它。下次先把这张卡连放三次，升到三星。")]
    [InlineData(3, "CityAdvice", "脉冲塔已经满星，还差一点。回城把这张卡升级，它会更强。")]
    public void Whoever_loses_is_not_told_to_build_what_he_has_built(int times, string advice, string text)
    {
        using var fight = new Fight("1-1", BoltTower, ArcTower, 2004, PulseTower);
        fight.PlayUntil(() => fight.Status == CombatStatus.Combat, 5);
        // The same tile each time, so the card raises one tower instead of building several: one
        // play gives one star, three give all three.
        for (var i = 0; i < times; i++)
            fight.PlayCard(PulseTower, new(15, 1));
        for (var slot = 0; slot < Hand.SlotCount; slot++)
            fight.Hand.ChangeProp(slot, -1);
        var bastion = fight.Units.Find(unit => unit.Kind == Bastion);
        fight.SetHp(bastion, 1);
        fight.Spawn(Runner, bastion.Place + new float3(0, 0, 3));
        fight.PlayUntil(() =>
        {
            // Without energy the defeat can't be blamed on unused means, which would lead to
            // IdleAdvice as in the test above.
            fight.SetEnergy(0);
            return fight.Status == CombatStatus.End;
        }, Longest);
        Assert.Equal(text, AssertDefeat(fight, "奔刃", advice));
    }

    /// <summary>电弧塔 would help as well, but only a later level gives it.</summary>
    [Fact]
    public void Whoever_loses_is_not_sent_for_a_card_that_he_does_not_have()
    {
        // The team has one card and no enemies come by themselves, so the louse below is the only
        // one who can be named.
        using var fight = Fight.WithoutWaves("1-4", BoltTower);
        var bastion = fight.Units.Find(unit => unit.Kind == Bastion);
        fight.SetHp(bastion, 1);
        fight.Spawn(Louse, bastion.Place + new float3(0, 0, 3));
        fight.SetEnergy(0);
        fight.PlayUntil(() => fight.Status == CombatStatus.End, 10);
        // The whole text is compared, so a mention of the card that the player lacks would be
        // noticed.
        Assert.Equal("投石臼一打一大片。", AssertDefeat(fight, "锈虱", "FoeAdvice"));
    }

    [Fact]
    public void Whoever_loses_on_one_side_and_holds_the_other_reads_which()
    {
        using var fight = new Fight("2-2");
        fight.PlayUntil(() => fight.Status == CombatStatus.Combat, 5);
        fight.PlayCard(BoltTower, new(16, 3));
        var bastion = fight.Units.Find(unit => unit.Kind == Bastion);
        fight.SetHp(bastion, 100);
        fight.PlayUntil(() =>
        {
            fight.SetEnergy(0);
            // Whoever is to the right of the bastion is removed, as if the tower there held that
            // side. All damage then comes from the left.
            fight.Enemies.FindAll(enemy => enemy.Place.X > bastion.Place.X).ForEach(fight.Remove);
            return fight.Status == CombatStatus.End;
        }, Longest);
        AssertDefeat(fight, "左边的奔刃", "SideAdvice");
    }

    /// <summary>
    /// 镜甲 come only from the right, and pass above the bastion. A tower that has fallen there was the wrong one, but it was there.
    /// </summary>
    [Theory]
    [InlineData(5, 3, "右边的镜甲", "SideAdvice")]
    [InlineData(11, 3, "镜甲", "FoeAdvice")]
    [InlineData(11, 8, "镜甲", "FoeAdvice")]
    public void Whoever_leaves_a_side_bare_is_told_to_build_there_and_nobody_else(int column, int row, string foe, string advice)
    {
        using var fight = new Fight("2-1", PulseTower, ArcTower);
        fight.PlayUntil(() => fight.Status == CombatStatus.Combat, 5);
        fight.PlayCard(PulseTower, new(4, 3));
        fight.PlayCard(ArcTower, new(column, row));
        // The tower is removed as if it had fallen. Having been there is enough for its side not
        // to count as bare.
        fight.Remove(fight.Units.Find(unit => unit.Kind == ArcTower));
        fight.SetHp(fight.Units.Find(unit => unit.Kind == Bastion), 100);
        fight.PlayUntil(() =>
        {
            fight.SetEnergy(0);
            // Only this kind is left to reach the bastion, so the foe in the result is certain,
            // and the cases differ only in the side that was built on.
            fight.Enemies.FindAll(enemy => enemy.Kind != Prism).ForEach(fight.Remove);
            return fight.Status == CombatStatus.End;
        }, Longest);
        AssertDefeat(fight, foe, advice);
    }

    /// <summary>The only tower stands on the right. No single kind does as much on the bare side as 撞山 there.</summary>
    [Theory]
    [InlineData(4, "上边的奔刃")]
    [InlineData(-4, "下边的奔刃")]
    public void The_blows_on_a_bare_side_count_together_and_the_last_one_only_for_what_was_left(float away, string foe)
    {
        using var fight = Fight.WithoutWaves("2-2");
        fight.PlayCard(BoltTower, new(16, 3));
        var bastion = fight.Units.Find(unit => unit.Kind == Bastion);
        // Two blows, five, and again five.
        Strike(Brute, new(4, 0, 0), 150);
        Strike(Runner, new(0, 0, away), 125);
        Strike(Louse, new(0, 0, away), 42);
        fight.SetHp(bastion, 1);
        // One point was left, so this blow counts as 1. At its full strength of at least 75 it
        // would bring the right side to 225, and the wrong side would be named.
        Strike(Brute, new(4, 0, 0), 1);
        AssertDefeat(fight, foe, "SideAdvice");

        void Strike(int kind, float3 offset, int damage)
        {
            // The enemy strikes until the bastion has lost at least this much; the last blow may
            // go beyond it.
            var left = Hp() - damage;
            fight.SetEnergy(0);
            var place = bastion.Place + offset;
            var enemy = fight.Spawn(kind, place, fight.Find<VertexPathComponent>());
            fight.PlayUntil(() =>
            {
                // The tower on the right shoots at the enemies, so they are healed at each check
                // to stay alive until the damage is done.
                fight.Heal(kind);
                // Put back at each check, so that the enemy strikes from the given side instead of
                // walking on.
                fight.World.EntityManager.Set(enemy.Entity, new Translation { Value = place });
                return Hp() <= left;
            }, 20);
            fight.Remove(enemy);
        }

        int Hp() => fight.Units.Find(unit => unit.Kind == Bastion).Hp;
    }

    [Fact]
    public void The_mark_of_the_time_meets_the_boss_when_he_comes()
    {
        using var fight = new Fight("1-6");
        fight.PlayUntil(() =>
        {
            // Without enemies the bastion stands until the mark of the boss is passed.
            fight.Enemies.ForEach(fight.Remove);
            return Find("Past").GameObject.IsActiveInHierarchy;
        }, 180);
        var seconds = fight.Levels.CurrentLevel!.BossTimer;
        // The level keeps the time of its boss as text. The mark must change within half a second
        // of it.
        Assert.Equal(int.Parse(seconds), fight.World.GetEcsSystem<CombatMapMainSystem>()!.FightTime, 0.5f);
        // The moving icon has to be at the mark at this moment, give or take 3 on the screen.
        Assert.Equal(Middle("Past"), Middle("WaveProgressIcon"), 3f);

        float Middle(string name) => ScreenSpace.ToScreen(Find(name), Find(name).Rect.Center).X;

        static RectTransform Find(string name)
        {
            var icons = new List<Image>();
            // The mark that has been passed is hidden at first, so inactive icons are searched as
            // well.
            UiRoot.Instance!.GameObject.GetComponentsInChildren(icons, includeInactive: true);
            return icons.Last(icon => icon.Name == name).RectTransform;
        }
    }

    [Fact]
    public void A_fight_can_be_paused_from_its_beginning_on()
    {
        using var fight = new Fight("1-1", Lancer);
        var bodies = fight.World.GetEcsSystem<ActorBodySystem>()!;
        // Pressed before the fight has begun. The fight must still reach Combat without anybody
        // closing a panel.
        fight.Screen.OnClicked("SettingBtn");
        fight.PlayUntil(() => fight.Status == CombatStatus.Combat, 5);
        fight.PlayCard(Lancer, new(7, 6));
        fight.Play(1);
        var hero = fight.Units.Find(unit => unit.Kind == Lancer).Entity;
        foreach (var button in new[] { "ContinueBtn", "CloseSettingBtn" })
        {
            fight.Screen.OnClicked("SettingBtn");
            // Besides the frame of the world, the pose is compared: an animation with a clock of
            // its own would go on while the frame stands still.
            var before = (fight.World.Time.Frame, Pose());
            fight.Wait(50);
            Assert.Equal(before, (fight.World.Time.Frame, Pose()));
            fight.Screen.OnClicked(button);
            fight.Play(1);
        }
        Assert.Empty(fight.Errors);

        // The hero is never quite still.
        SkinningMoment Pose() =>
            ((InstancingAppearance)bodies.FindBody(hero.Index)!.Appearance!.Appearance!).Animator!.Moment;
    }

    [Fact]
    public void A_fight_that_has_just_ended_leads_to_its_result_whatever_is_pressed()
    {
        using var fight = new Fight("1-2", PulseTower, ArcTower);
        fight.Play(4);
        fight.PlayCard(PulseTower, new(8, 6));
        // The fight has just ended and the result isn't there yet. Each of the three presses below
        // would hold the fight during play, and none may keep the result away.
        fight.World.SetSingleton(new CombatMapMainComponent(CombatStatus.Failed));
        fight.Screen.OnClicked("SettingBtn");
        fight.Screen.OnPointer("SmallFettersListEvent", UiPointerEventType.Click, new PointerEventData());
        fight.Screen.OnNewMonsterIconClick(fight.World.Require<MonsterWikiDataManager>().GetMonsterBaseInfo(3001)!);
        fight.WaitForScreen(UIDefines.CombatComplete);
        // A press that paused the world now would leave it standing behind the result.
        Assert.True(fight.World.IsRunning);
        Assert.False(fight.Shows(UIDefines.NewEnemyInfoPanel));
        Assert.Empty(fight.Errors);
    }

    [Fact]
    public void Who_can_not_pay_for_another_try_goes_on_with_this_one()
    {
        // No supplies are given here, unlike in the tests above, so the 20 for another try can't
        // be paid.
        using var fight = new Fight("1-2");
        fight.Play(4);
        fight.Screen.OnClicked("SettingBtn");
        fight.Screen.OnClicked("RestartBtn");
        fight.WaitForScreen(UIDefines.CombatTipInfoPanel);
        // The pause must have survived the refused restart, so that it can be left in the usual
        // way.
        fight.Screen.OnClicked("ContinueBtn");
        fight.Play(1);
        Assert.Equal(CombatStatus.Combat, fight.Status);
    }

    [Fact]
    public void A_second_notice_replaces_the_first_and_stays_as_long()
    {
        using var fight = new Fight("1-2");
        fight.Play(4);
        foreach (var notice in new[] { "资源不足", "能量不足" })
        {
            fight.World.Require<CommonTipManger>().ShowTip(notice);
            // When the second notice is checked, 200 frames have passed since the first. If it
            // took over what was left of the first one's time, it could be gone by then.
            fight.Wait(100);
            Assert.Equal(notice, City.Text(City.Part(City.Screen<CombatTipInfoPanelView>(UIDefines.CombatTipInfoPanel), "Tip")));
        }
        fight.Wait(100);
        // 200 frames after it was shown, the second notice has to be gone. Together with the check
        // above, its time lies between 100 and 200.
        Assert.False(fight.Shows(UIDefines.CombatTipInfoPanel));
    }

    [Fact]
    public void The_music_steps_back_during_a_pause_and_not_for_whoever_leaves_it()
    {
        using var fight = new Fight("1-2");
        var music = AudioManager.Instance!.BgmMixer!;
        fight.Play(4);
        fight.Screen.OnClicked("SettingBtn");
        fight.Wait(30);
        // Quieter than usual, but still to be heard.
        Assert.InRange(music.Level, 0.1f, 0.9f);
        fight.Screen.OnClicked("ExitBtn");
        fight.WaitForMap();
        // The way out skips ContinueBtn, so leaving must bring the music back to its full level by
        // itself.
        Assert.Equal(1, music.Level);
    }

    [Fact]
    public void The_fights_music_does_not_come_back_between_its_last_boss_and_the_result()
    {
        using var fight = new Fight("1-2");
        fight.Play(4);
        var music = fight.World.FindComponent<BackgroundMusicManager>(true)!;
        music.SetTheme("music/boss");
        fight.Play(4);
        // Shows that IsHeard finds music that plays; otherwise its silence further down would mean
        // nothing.
        Assert.True(IsHeard());
        // Ending the theme would normally bring the fight's own music back. The victory follows at
        // once and has to prevent that.
        music.SetTheme(null);
        fight.World.SetSingleton(new CombatMapMainComponent(CombatStatus.Succeed));
        // The boss's own fades.
        fight.Wait(80);
        // The result must still be missing, so that the loop below looks at least once.
        Assert.False(fight.Shows(UIDefines.CombatComplete));
        while (!fight.Shows(UIDefines.CombatComplete))
        {
            Assert.False(IsHeard());
            fight.Wait(1);
        }

        // Looks for a playing source in the group of the music, so other sounds don't count.
        static bool IsHeard() => Scenes.Base.Roots.Any(thing =>
            thing.GetComponent<AudioSource>() is { IsPlaying: true } source && source.Group == AudioManager.Instance!.BgmMixer);
    }

    [Fact]
    public void A_level_that_is_left_and_entered_again_and_again_leaves_nothing_behind()
    {
        using var fight = new Fight("1-1");
        var before = 0;
        for (var round = 0; round < 7; round++)
        {
            // At first until everything has been seen once, then at a different moment each time.
            fight.Play(round < 2 ? 10 : round * 0.8f);
            fight.Restart();
            // What waits to be released is let go first, or it would be counted as left behind.
            ReleaseRegestry.Instance.Release();
            fight.Wait(1);
            // Game objects and live native memory are added up to one number. Roots that carry a
            // sound are left out with all that hangs on them.
            var things = Scenes.Loaded.Sum(scene => scene.Roots.Where(root => root.GetComponent<AudioSource>() == null).Sum(Count))
                + NativeMemory.CountLive(AllocatorKind.Persistent);
            // The second round sets the number to compare with. The rounds after it leave the
            // level after 1.6, 2.4, 3.2, 4 and 4.8, and each must come back to exactly that
            // number.
            if (round == 1)
                before = things;
            else if (round > 1)
                Assert.Equal(before, things);
        }
        fight.Play(4);
        fight.Screen.OnClicked("SettingBtn");
        fight.Screen.OnClicked("ExitBtn");
        fight.WaitForMap();
        Assert.Empty(fight.Errors);
    }

    /// <summary>Nobody gets past the gate, and the bastion has so many hit points left.</summary>
    private static void Win(Fight fight, float left) => fight.PlayUntil(() =>
    {
        // Done at each check until the end, so the hit points are the same when the level counts
        // its stars, whatever has happened before.
        fight.Enemies.ForEach(fight.Remove);
        // The product is cut down to a whole number: 0.001 of 1000 hit points is 1. With a share
        // that gives less than 1 the bastion would have 0 and fall.
        fight.Units.Where(unit => unit.Kind == Bastion).ToList()
            .ForEach(unit => fight.SetHp(unit, (int)(left * fight.Get<EntityNumber>(unit.Entity).Value.MAX_HP)));
        return fight.Status == CombatStatus.End;
    }, Longest);

    /// <summary>
    /// An object counts itself and all below it, so one with two childless children gives 3.
    /// </summary>
    private static int Count(GameObject thing) =>
        1 + Enumerable.Range(0, thing.Transform.ChildCount).Sum(child => Count(thing.Transform.GetChild(child).GameObject));

    /// <summary>Returns the words of the only advice.</summary>
    private static string AssertDefeat(Fight fight, string foe, string advice)
    {
        // The result must be on the screen before its view can be looked up by name, so a caller
        // only has to bring the fight to its end.
        fight.WaitForScreen(UIDefines.CombatComplete);
        SceneManager.Instance!.FocusScene!.UI!.HasName(UIDefines.CombatComplete.Name, out var result);
        var shown = (CombatCompleteView)result!.VM!;
        Assert.Equal(foe, shown.GetProperty<IUiText>("MainFoe")!.Text);
        // The keys of all five advices are filtered by what is active, so a second advice shown
        // beside the expected one fails as well.
        Assert.Equal([advice], new[] { "IdleAdvice", "SideAdvice", "FoeAdvice", "StarAdvice", "CityAdvice" }.Where(key => shown.GetProperty<IUiText>(key)!.Active));
        var text = shown.GetProperty<IUiText>(advice)!.Text;
        Assert.NotEmpty(text);
        Assert.Empty(fight.Errors);
        return text;
    }
}
