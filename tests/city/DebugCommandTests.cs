/*
 * Types debug commands into the PM panel of a running game and checks the answers it lists as well
 * as what they do to the world. The constructor switches debugging on through an environment
 * variable before a fight or city is made, and Dispose clears it. Most fight tests go through
 * Begin, which opens the panel, then Send, which writes and submits one line, and History, which
 * reads the answers back. Commands that change the world are given some frames before it is looked
 * at, while the answer is read at once.
 */
using Engine.Canvas;
using Engine.Entities;
using Engine.Input;
using Engine.Maths;
using Framework.Presentation;
using Framework.Ui;
using Framework.World;
using Game.Data;
using Game.Modes;
using Game.Screens;

namespace Game.Tests;

/// <summary>The commands with which developers try things out, as they type them.</summary>
public sealed class DebugCommandTests : IDisposable
{
    /// <summary>
    /// Also the base of the key for the monster's numbers: kind * 1000 + level.
    /// </summary>
    private const int Runner = 3001;
    private const string Faulty = "Command format error";

    public DebugCommandTests() => Allow("true");

    private static PMPanelView Panel => City.Screen<PMPanelView>(UIDefines.PMPanel);

    /// <summary>
    /// Copied anew from the panel's list at each read, so it has to be read again after a Send. The
    /// newest line comes last.
    /// </summary>
    private static List<PMContentItemData> History => [.. Panel.GetProperty<IUiList>("pmList")!.Datacontext!.Cast<PMContentItemData>()];

    /// <summary>
    /// The focused field and the environment variable belong to the process, not to this object,
    /// and would reach into the next test.
    /// </summary>
    public void Dispose()
    {
        InputField.Focused?.Leave();
        Allow(null);
    }

    [Fact]
    public void Commands_change_the_fight()
    {
        using var fight = Begin();
        Send("Speed all 4");
        // The answer comes first, then the command as it was understood: "Speed" was typed,
        // "speed" is kept. Lines that refuse a command have an empty second part.
        Assert.Equal(new("speed all 4:游戏速度 操作对象:所有适合实体", "speed all 4"), History[^1]);
        fight.Wait(2);
        Assert.Equal(4, fight.World.PlaySpeed);
        // Back to the usual pace before the distances below are measured.
        Send("speed all 1");

        var start = fight.Ground.IndexCenter(new(1, 8));
        Send($"monster {Runner} 5");
        fight.PlayUntil(() => fight.Enemies.Count == 1, 1);
        // Level 5 of kind 3001 has the key 3001 * 1000 + 5 = 3001005.
        var numbers = fight.World.FindComponent<MonsterNumberDBModelGen>(true)!.GetData(Runner * 1000 + 5)!;
        Assert.Equal(Runner, fight.Enemies[0].Kind);
        Assert.Equal((int)numbers.MAX_HP, fight.Enemies[0].Hp);
        // Near the cell's centre just after it came, and further away after playing on: it was put
        // there and walks by itself.
        Assert.True(Mathematics.Length(fight.Enemies[0].Place - start) < 1);
        fight.Play(1);
        Assert.True(Mathematics.Length(fight.Enemies[0].Place - start) > 1);

        // Of "1.5,2" the first number goes to X and Z and the second to Y, which gives (1.5, 2,
        // 1.5). The "all 9" that follows must leave both this enemy and the tower as they are.
        Send($"size {Runner} 1.5,2");
        Send("size all 9");
        fight.Wait(3);
        var body = fight.Get<MiniPhysicsBody>(fight.Enemies[0].Entity);
        Assert.Equal(new float3(1.5f, 2, 1.5f), body.Shape.Values);
        Assert.Equal(0, body.Weight);
        Assert.NotEqual(new(9, 0, 9), fight.Get<MiniPhysicsBody>(fight.Screen.BaseTower).Shape.Values);

        var player = fight.World.GetSingleton<MainPlayerComponent>().Value;
        Send("energy all 1");
        // Emptied twice, because a command that filled the energy only once would pass the first
        // round and fail the second.
        for (var time = 0; time < 2; time++)
        {
            fight.World.EntityManager.Set(player, fight.Get<EntityResources>(player) with { Mp = 0 });
            fight.Wait(3);
            Assert.Equal((int)fight.Get<EntityNumber>(player).Value.MAX_MP, fight.Get<EntityResources>(player).Mp);
        }

        // The panel outlives the fight's end, so the second command still gets an answer: there is
        // no fight any more.
        Send("result all -1");
        fight.WaitForScreen(UIDefines.CombatComplete);
        Assert.Equal(CombatStatus.End, fight.Status);
        Send("result all 1");
        Assert.Equal("现在没有进行中的战斗", History[^1].content);
        Assert.Empty(fight.Errors);
    }

    [Fact]
    public void What_can_not_be_done_is_answered_and_changes_nothing()
    {
        using var fight = Begin();
        var items = fight.World.FindComponent<ItemDataManager>(true)!;
        // The refusals below rest on these 7 coins: 8 can't be taken, and 99999992 more would make
        // 99999999.
        items.Update(new(ItemIds.Coin, 7), true);
        var lines = 0;
        // Form is judged before range: "speed all 1e99" is a format error, while 1e9 is a number
        // outside the limits. A level of 1e20 is cut to 2147483647, the greatest int, and then not
        // found. Two spaces, a trailing comma and a fourth number are refused as well.
        foreach (var (text, answer) in new[]
        {
            ("", "Command cannot be empty"), ("speed", Faulty), ("speed all", Faulty), ("speed  all 2", Faulty), ("faster all 2", Faulty),
            ("speed everybody 2", Faulty), ("speed 99999999999 2", Faulty), ("speed all 2,1,1,1", Faulty), ("speed all 1e99", Faulty),
            ("speed all nan", Faulty), ("speed all 2,", Faulty), ("speed all 0", "速度必须在0.1到100之间"), ("speed all 1e9", "速度必须在0.1到100之间"),
            ("size 3001 -1", "大小必须在0到100之间"), ("size 3001 1,1e9", "大小必须在0到100之间"), ("item 77 1", "没有编号为77的物品"),
            ("item 4001 -8", "金币只有7"), ("item 4001 1e20", "金币最多还能增加99999992"), ("monster 3001 1e20", "没有编号为3001的2147483647级怪物"),
            ("monster 2147483647 1", "没有编号为2147483647的1级怪物"), ("monster 3002 2", "这一关没有准备这种怪物"),
        })
        {
            Send(text);
            // One line for each command, neither more nor fewer.
            Assert.Equal(++lines, History.Count);
            Assert.Equal(new PMContentItemData(answer, ""), History[^1]);
        }
        fight.Wait(5);
        Assert.Equal(1, fight.World.PlaySpeed);
        Assert.Equal(7, items.GetItemNum(ItemIds.Coin));
        Assert.Empty(fight.Enemies);
        Assert.Empty(fight.Errors);
    }

    [Fact]
    public void Bodies_are_shown_where_they_collide()
    {
        using var fight = Begin();
        var shapes = ((UiElement)Panel.View!.FindUiele("pmCollision")!).Element!.GameObject.GetComponent<PMCollision>()!;
        Send("cylinders 5 1");
        // The command takes no single target, so the 5 is answered with a correction and then
        // treated as everything. That makes two lines for one command.
        Assert.Equal(["该命令只支持全体实体，已自动修正", "cylinders 5 1:显示柱体 操作对象:所有适合实体"], History.Select(line => line.content));
        fight.Wait(2);
        var tower = fight.Screen.BaseTower;
        var body = fight.Get<MiniPhysicsBody>(tower).Shape;
        var middle = body.Center(fight.Get<Translation>(tower).Value, Quaternion.Identity, 1);
        // Found by its place, as the list doesn't tell whose shape it is. Exactly one may lie at
        // the middle of the tower's body.
        var shown = Assert.Single(shapes.CylinderList, shape => Mathematics.Length(shape.Transform.Position - middle) < 0.01f);
        Assert.True(shown.IsActive);
        // Y gets half the height, X and Z the full width: a body of width 3 and height 4 is shown
        // with the scale (3, 2, 3).
        Assert.Equal(new(body.Size.X, body.Size.Y / 2, body.Size.X), shown.Transform.LocalScale);
        Assert.Empty(shapes.SphereList);
        // A second click closes the panel, and the shapes must go with it.
        fight.Screen.OnClicked("PM");
        fight.Wait(30);
        Assert.DoesNotContain(shapes.CylinderList, shape => shape.IsActive);
        Assert.Empty(fight.Errors);
    }

    [Fact]
    public void Keys_show_the_shapes_of_the_world_and_let_the_camera_fly()
    {
        using var fight = Begin();
        var camera = CameraManager.Instance!;
        var shapes = camera.GetComponent<CombatVisualDebugGUI>()!;
        Assert.False(shapes.bEnableDebug);
        Press(Key.F3);
        Assert.True(shapes.bEnableDebug);
        fight.PlayUntil(() => shapes.Minds.Any(mind => mind.Contains("SelectTargetBySensorAction: Failed")), 45);

        // The view shakes when a wave comes.
        fight.Play(1);
        var place = camera.Transform.Position;
        // The first F4 sets the camera free, S moves it while held, and the second F4 must bring
        // it back to exactly where it was and remove the flying component.
        Press(Key.F4);
        InputQueue.Press(Key.S);
        fight.Wait(9);
        Assert.True(Mathematics.Length(camera.Transform.Position - place) > 1);
        InputQueue.Release(Key.S);
        Press(Key.F4);
        Assert.Equal(place, camera.Transform.Position);
        Assert.Null(camera.GetComponent<FreeCameraX>());
        Assert.Empty(fight.Errors);

        // Both events are queued at once; the frames after them let the game take them in.
        void Press(Key key)
        {
            InputQueue.Press(key);
            InputQueue.Release(key);
            fight.Wait(2);
        }
    }

    [Fact]
    public void A_key_brings_an_enemy_unless_somebody_writes()
    {
        using var fight = Begin();
        ((UiElement)Panel.View!.FindUiele("Input")!).Element!.GameObject.GetComponent<InputField>()!.Focus();
        // The same key twice, first with the field focused, where it is only a letter, then
        // without.
        Press();
        Assert.Empty(fight.Enemies);
        InputField.Focused!.Leave();
        Press();
        Assert.Single(fight.Enemies);

        void Press()
        {
            InputQueue.Press(Key.C);
            InputQueue.Release(Key.C);
            fight.Wait(8);
        }
    }

    [Theory]
    [InlineData(null)]
    [InlineData("false")]
    public void Nothing_of_it_exists_where_the_installation_does_not_allow_it(string? setting)
    {
        // Replaces the "true" of the constructor and must come before the fight is made.
        Allow(setting);
        using var fight = new Fight("1-1");
        fight.PlayUntil(() => fight.Status == CombatStatus.Combat, 5);
        Assert.Null(fight.World.GetEcsSystem<PMSystem>());
        Assert.False(fight.Screen.GetProperty<IUiSelectable>("PM")!.Active);
        // Calls the handler directly, past the inactive button, which must not open the panel
        // either.
        fight.Screen.OnClicked("PM");
        InputQueue.Press(Key.C);
        InputQueue.Release(Key.C);
        fight.Wait(30);
        Assert.False(fight.Shows(UIDefines.PMPanel));
        Assert.Empty(fight.Enemies);
    }

    /// <summary>The city's warehouses agree with what the player has.</summary>
    [Fact]
    public void In_the_city_they_give_and_take_goods()
    {
        using var city = new City();
        City.Screen<CityMainUIView>(UIDefines.CityMainUI).OnClicked("WorkerStateClick");
        City.WaitForScreen(UIDefines.PMPanel);
        // The city starts with goods of its own, so only differences are checked: 1000 - 400 =
        // 600, and supplies add 500000 to steel and coins.
        var (steel, coins) = (city.Items.GetItemNum(ItemIds.Steel), city.Items.GetItemNum(ItemIds.Coin));
        Send("item 30003 1000");
        city.Play(0.2f);
        Send("item 30003 -400");
        city.Play(0.2f);
        Assert.Equal(steel + 600, city.Items.GetItemNum(ItemIds.Steel));
        // The city's own count is asked as well as the item data, since the two are kept apart.
        Assert.True(city.Main.CityResources.CheckPlayerResourcesCount(ItemIds.Steel, steel + 600, out _));
        Send("supplies all 1");
        Send("result all 1");
        city.Play(0.2f);
        Assert.Equal(steel + 500_600, city.Items.GetItemNum(ItemIds.Steel));
        Assert.Equal(coins + 500_000, city.Items.GetItemNum(ItemIds.Coin));
        Assert.Equal("现在没有进行中的战斗", History[^1].content);
        City.Screen<CityMainUIView>(UIDefines.CityMainUI).OnClicked("WorkerStateClick");
        city.Play(0.5f);
        Assert.False(City.Shows(UIDefines.PMPanel));
        Assert.Empty(city.Errors);
    }

    /// <summary>
    /// Null removes the variable.
    /// </summary>
    private static void Allow(string? setting) => Environment.SetEnvironmentVariable("CITY_Debug", setting);

    /// <summary>Begins a fight and opens the panel, before the first enemies come.</summary>
    private static Fight Begin()
    {
        var fight = new Fight("1-1");
        fight.PlayUntil(() => fight.Status == CombatStatus.Combat, 5);
        // The commands know it a tick later.
        fight.Play(0.1f);
        fight.Screen.OnClicked("PM");
        fight.WaitForScreen(UIDefines.PMPanel);
        return fight;
    }

    /// <summary>
    /// Needs the open panel. The answer is in History when this returns.
    /// </summary>
    private static void Send(string text)
    {
        Panel.Write(text);
        Panel.OnClicked("Send");
    }
}
