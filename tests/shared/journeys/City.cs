using Engine.Canvas;
using Engine.Entities;
using Engine.Machine;
using Engine.Maths;
using Engine.Memory;
using Engine.Objects;
using Framework.App;
using Framework.Assets;
using Framework.Map;
using Framework.Services;
using Framework.Ui;
using Framework.World;
using Game.Data;
using Game.Modes;
using Game.Screens;
using Orvek.UIControls;

namespace Game.Tests;

/// <summary>The player's city, played without a window as fast as it goes.</summary>
/// <example><code>
/// using var city = new City();
/// city.Repair(1001099);
/// city.Play(30);
/// city.ComeBack(TimeSpan.FromHours(8));
/// </code></example>
public sealed unsafe class City : Journey
{
    private const string User = "mayor";

    /// <summary>The speed of the city while a test lets it play for a long time.</summary>
    private const int Hurry = 60;

    /// <summary>The longest halt in frames.</summary>
    private const int LongestHalt = 600;

    /// <summary>The seconds within which every change is written to the disk.</summary>
    private const double LongestBatch = 4;

    private LevelDataManger _levels = null!;

    /// <param name="guide">The steps at which the guide stands; by default it has told the player everything.</param>
    public City(IReadOnlyDictionary<string, int>? guide = null) : base(guide)
    {
        Clock.IsSteady = true;
        Start();
        Enter();
    }

    /// <summary>
    /// A city that was saved when a new one had one house and its only worker. While he works, nobody is free, and afterwards he is.
    /// </summary>
    public static City WithOneWorker()
    {
        const int house = (int)BuildTypeId.WorkerHouse;
        var city = new City();
        city.ComeBack(TimeSpan.Zero, () =>
        {
            var all = PlayerAll.Read(Preferences.Current.GetString($"{User}_playerAll"), out _)!;
            all.Builds.RemoveAt(all.Builds.FindLastIndex(building => building.TypeId == house));
            Preferences.Current.SetString($"{User}_playerAll", all.Write());
            var houses = new CityBuildingInfo { Key = house, Unlock = true, BuildNum = 1, CurBuildLimit = 1, BuildType = CityBuildType.Function };
            Preferences.Current.SetString($"{User}_{CityBuildingDataManager.LocalSaveName}{house}", $"{houses}");
        });
        Assert.Equal(1, city.Workers);
        return city;
    }

    public CityMainSystem Main { get; private set; } = null!;

    public new List<string> Errors => base.Errors;

    public CombatWorld World => Main.World;

    public ItemDataManager Items => Find<ItemDataManager>();

    /// <summary>The kinds of all buildings; see <see cref="BuildingIds"/>.</summary>
    public List<int> Buildings => [.. Nodes<CityBuildingSettings>().Select(node => World.Values->Nodes[node]->Id).Order()];

    public int Workers => Robots.Count;

    public int IdleWorkers => Nodes<RobotEntity>().Count(worker =>
        World.EntityManager.Get<RobotEntity>(worker) is { Type: RobotType.Robot, WorkState: CityWorkState.Normal }
        && World.EntityManager.Get<OccupyWorkEntity>(worker).Value == Entity.Null);

    /// <summary>The state of the first worker.</summary>
    public CityWorkState WorkerState => Robots[0].WorkState;

    public T Find<T>() where T : class => World.FindComponent<T>(true)!;

    public T Get<T>(EntityNode* entity) where T : unmanaged, IEntityComponent => World.EntityManager.Get<T>(entity->Entity);

    /// <summary>The first building of this kind.</summary>
    public EntityNode* this[int kind]
    {
        get
        {
            foreach (var entity in Nodes<CityBuildingSettings>())
            {
                if (World.Values->Nodes[entity]->Id == kind)
                    return World.Values->Nodes[entity];
            }
            throw new KeyNotFoundException($"There is no building {kind} among {string.Join(", ", Buildings)}.");
        }
    }

    public void Give(int item, int count) => Items.Give([new(item, count)]);

    public bool Repair(int ruin) => Main.RepairDestroyedBuild(this[ruin], Find<CityBuildingDataManager>().GetNeedResUpgradeData(ruin)!);

    public bool Upgrade(int building) =>
        Main.UpgradeBuilding(this[building], Find<CityBuildingDataManager>()
            .GetNeedResUpgradeData(building)!, ConstructionWorkType.Upgrade);

    /// <summary>The screen of this key that is open or about to open, in the window or inside the city's own.</summary>
    public T Opened<T>(UIKey key) where T : AbstractUiBusiness
    {
        UiNode? node = null;
        var window = UIHelper.GetWindow(World.Context!, false)!;
        WaitFor(key.Name, () => (window.HasName(key.Name, out node)
            || window.HasName(UIDefines.CityMainUI.Name, out var city) && city.HasName(key.Name, out node)) && node.runner.Started);
        return (T)node!.VM!;
    }

    public static RectTransform Part(AbstractUiBusiness screen, string key) =>
        ((UiElement)screen.View!.FindUiele(key)!).Element!.RectTransform;

    /// <summary>The visible items of a list.</summary>
    public static List<UiListitem> Cells(AbstractUiBusiness screen, string list)
    {
        var items = new List<UiListitem>();
        var cells = Part(screen, list);
        for (var i = 0; i < cells.ChildCount; i++)
        {
            if (cells.GetChild(i).GetComponent<UiListcell>()?.Listitem is { } item)
                items.Add(item);
        }
        return items;
    }

    public static RectTransform Part(UiListitem item, string key) => item.elements.Find(key)!.Element!.RectTransform;

    public static string Text(RectTransform part) => part.GetComponent<Label>()!.Text;

    public static void Touch(RectTransform part, int times = 1) => Tap(part, times);

    /// <summary>Waits for a notice, closes it, and returns its text.</summary>
    public string TakeTip()
    {
        var screen = Opened<CombatTipInfoPanelView>(UIDefines.CombatTipInfoPanel);
        var tip = Text(Part(screen, "Tip"));
        screen.Handle!.Close();
        return tip;
    }

    /// <summary>The size of a type of buildings in tiles.</summary>
    public static int2 SizeOf(int type) =>
        ConfigsManager.Instance.Read<EntityData>(BuildingIds.At(type, 1))!.Read<StandOnTilesWrapper>()!.Size;

    /// <summary>Starts a new building, as the player does when he sets it down. False if he can't.</summary>
    public bool Build(int type, int2 tile)
    {
        var place = new TiledRect(Main.Map.Entity, TileDirection.Up, tile, SizeOf(type));
        foreach (EntityNode* card in World.Values->Nodes[Main.MainPlayer]->Children)
        {
            if (card->Id == type)
                return Main.Build(card, () => SetDown(card, place)).IsDone;
        }
        throw new KeyNotFoundException($"There is no card for {type}.");
    }

    /// <summary>Moves a building, as the player does when he sets it down elsewhere.</summary>
    public void Move(int building, int2 tile)
    {
        var node = this[building];
        var place = new TiledRect(Main.Map.Entity, TileDirection.Up, tile, SizeOf(BuildingIds.TypeOf(building)));
        Main.SetOccupierRectEmpty(node, out _, out _);
        var jump = EntityNode.GetFirstFilterChild(node, CommonFilterUtil.JumpSkillFilter);
        World.Values->Accessor.GetInput(World.Values->Nodes[jump])->Launch(node, World.Time.Frame + 1, place, []);
    }

    public bool Study(int technology, int institute = 1014001) => Main.Study(this[institute], technology).IsDone;

    /// <summary>Lets the player win a level without a fight. The first one pays him too, though he has won it before he came.</summary>
    public void Win(int level, List<bool> stars, List<int> team)
    {
        if (level == LevelDataManger.FirstLevel)
            _levels[level]!.PassCount = 0;
        _levels.Win(level, stars, team);
    }

    /// <summary>Plays until the work on all buildings is done, and confirms it.</summary>
    public void Finish()
    {
        PlayUntil(() => !Nodes<ConstructionState>().Exists(building => World.EntityManager.Get<ConstructionState>(building).StateType
            is ConstructionStateType.UnderConstruction or ConstructionStateType.CompletionOfConstructionSkill), 60);
        TakeOver();
        Play(1);
    }

    /// <summary>Confirms all finished work, as a tap on each building does.</summary>
    public void TakeOver()
    {
        foreach (var entity in Nodes<CityBuildingSettings>())
            Main.BuildConstructionOver(World.Values->Nodes[entity]);
        Play(1);
    }

    /// <summary>Collects the products of all buildings, as far as there is room, and returns their number.</summary>
    public int Collect()
    {
        var all = 0;
        foreach (var entity in Nodes<ProductionEntity>())
        {
            Main.GetTempWarehouseResources(World.Values->Nodes[entity], out _, out var count);
            all += count;
        }
        Main.CityDataSelectSystem.SetDirty(0);
        return all;
    }

    /// <summary>Opens a screen over the city.</summary>
    public T Open<T>(UIKey screen, object? parameter = null) where T : AbstractUiBusiness
    {
        UIHelper.Show(World.Context!, screen, parameter);
        WaitForScreen(screen);
        return Opened<T>(screen);
    }

    /// <summary>Waits until a screen of the window is open and has its pictures.</summary>
    public static void WaitForScreen(UIKey screen)
    {
        WaitFor(screen.Name, () => IsOpen(screen));
        Run(30);
    }

    public static bool Shows(UIKey screen) => IsOpen(screen);

    public static T Screen<T>(UIKey screen) where T : IUiBusiness =>
        UIHelper.GetWindow(AppNode.Instance, screen.IsGlobal)!.HasName(screen.Name, out var node)
            ? (T)node.VM! : throw new KeyNotFoundException(screen.Name);

    /// <summary>Plays some seconds of the city's time.</summary>
    public void Play(float seconds)
    {
        World.PlaySpeed = seconds > 10 ? Hurry : 1;
        var end = World.Time.Frame + World.Tick.Convert2Frame(seconds);
        for (var still = 0; World.Time.Frame < end;)
        {
            var before = World.Time.Frame;
            RunFrame();
            still = World.Time.Frame == before ? still + 1 : 0;
            Assert.True(still < LongestHalt, "The city's time stands still.");
        }
        World.PlaySpeed = 1;
    }

    public void PlayUntil(Func<bool> isReached, float longest)
    {
        for (var left = longest; !isReached(); left -= 1)
        {
            Assert.True(left > 0, $"It takes too long. There are {string.Join(", ", Buildings)}.");
            Play(1);
        }
    }

    /// <summary>
    /// Lets the time pass up to a fixed moment, however long loading has taken. Awards are drawn by the time, so they are always the same.
    /// </summary>
    public void WaitForTomorrow() => Clock.Skip(TimeSpan.SecondsPerDay - Clock.Seconds);

    /// <summary>Lets the player spend some time in the first level, while the city isn't running.</summary>
    public void Fight(TimeSpan time)
    {
        EnterFight(LevelDataManger.FirstLevel);
        Clock.Calendar += time;
        // The saved city advances every 100 seconds.
        Wait(200 * 60);
        LeaveFight();
    }

    /// <summary>Goes to a level, from the city or from another one, and waits until its fight has begun.</summary>
    /// <param name="level">The id of the level.</param>
    /// <param name="luck">The seed by which cards are drawn.</param>
    public CombatMapMainSystem EnterFight(int level, int luck = 0)
    {
        if (FindFight() != null)
        {
            _levels.OpenLevelMap();
            WaitFor("the world map", () => SceneManager.Instance?.FocusScene is { Name: "WorldMap", runner.Started: true });
        }
        _levels.OpenLevel(level);
        WaitFor("the level", () => FindFight() != null);
        var fight = FindFight()!;
        Assert.Null(fight.Hand);
        fight.PropSeed = luck;
        WaitFor("the fight", () => fight.Status == CombatStatus.Combat);
        return fight;
    }

    /// <param name="seconds">How much longer the player was away from his city than the test, which plays fights faster.</param>
    public void LeaveFight(float seconds = 0)
    {
        Clock.Calendar += TimeSpan.FromSeconds(seconds);
        _levels.OpenCity();
        WaitFor("the city after a fight", () => IsInCity() && CityMainSystem.Instance is { IsInit: false });
        Main = CityMainSystem.Instance!;
    }

    /// <summary>
    /// Makes the city as large as its rules allow: everything is studied, there are as many buildings as there may be, as high as they may
    /// be, all workers search heaps that never end, and six heroes stroll.
    /// </summary>
    /// <returns>The number of buildings and heaps.</returns>
    public int Grow()
    {
        var technologies = Find<TechnologyDataManager>();
        foreach (var technology in Find<TechnologyTreeDBModelGen>().Values)
            technologies.PassTechnology(technology.Id);
        var types = new List<CityBuildingInfo>();
        Find<CityBuildingDataManager>().Select(null, null, types);
        var heaps = Buildings.FindAll(kind => types.Exists(type => type.Key == BuildingIds.TypeOf(kind) && type.BuildType == 0));
        var workers = CountMost(types.Find(type => type.Key == (int)BuildTypeId.WorkerHouse)!);
        var grown = new List<PlayerCityData>();
        foreach (var type in types.Where(type => type.BuildType != 0).OrderByDescending(type => SizeOf(type.Key).x * SizeOf(type.Key).y))
        {
            for (var count = CountMost(type); count > 0; count--)
                Add(BuildingIds.At(type.Key, type.LevelLimit));
        }
        heaps.ForEach(Add);
        ComeBack(TimeSpan.Zero, () =>
        {
            var all = PlayerAll.Read(Preferences.Current.GetString($"{User}_playerAll"), out _)!;
            all.Builds = grown;
            Preferences.Current.SetString($"{User}_playerAll", all.Write());
            Preferences.Current.SetString($"{User}_formationList0", "l-2011-2012-2013-2014-2015-2016");
        });
        Play(30);
        return grown.Count;

        // The buildings of a new city, and those whose ruins it has, don't count towards the limit.
        int CountMost(CityBuildingInfo type) =>
            Buildings.Count(kind => BuildingIds.TypeOf(kind) == type.Key) - type.BuildNum + type.MaxBuildLimit;

        void Add(int kind)
        {
            var info = CityBuildingInfoComponentWrapper.Find(kind);
            var isSearched = heaps.Contains(kind) && workers-- > 0;
            grown.Add(new()
            {
                Id = grown.Count + 1,
                EntityId = kind,
                TypeId = BuildingIds.TypeOf(kind),
                BuildingType = info.BuildingType,
                // The map has no such tiles, so the building gets the first free ones.
                TileRectRestoreData = new(new(99, 99), new(99, 99)),
                Rotation = CityBuildingRotation.Left,
                WorkType = ConstructionWorkType.None,
                Timer = isSearched
                    ? new() { Type = CityTimerType.Search, End = int.MaxValue, Started = true }
                    : new() { AutoStart = true },
                WarehouseType = -1,
                Enable = true,
                SearchState = isSearched ? CityWorkState.Working : CityWorkState.Normal,
            });
        }
    }

    /// <summary>Lets some frames pass.</summary>
    public static void Wait(int frames) => Run(frames);

    /// <summary>Lets some frames last for a second each, as on a machine that can't keep up.</summary>
    public void Stall(int frames)
    {
        for (; frames > 0; frames--)
        {
            Clock.Skip(1);
            FrameLoop.Run();
        }
    }

    /// <summary>Logs out, lets some time pass, and logs in again.</summary>
    public void ComeBack(TimeSpan away, Action? meanwhile = null)
    {
        UIEventSystemExtend.Broadcast(ChannelLoginManager.Logout);
        WaitFor("the title", () => IsOpen(UIDefines.TowerStartPanel));
        meanwhile?.Invoke();
        Clock.Calendar += away;
        Enter();
    }

    /// <summary>Suspends the machine for some time while the city is running.</summary>
    public void Sleep(TimeSpan time)
    {
        var before = Main;
        Clock.Calendar += time;
        WaitFor("the city after a sleep", () => IsInCity() && CityMainSystem.Instance is { IsInit: false } city && city != before);
        Main = CityMainSystem.Instance!;
    }

    /// <summary>
    /// Kills the program a little after the last change, and starts it later with what it had written to the disk until then.
    /// </summary>
    public void Die(TimeSpan away)
    {
        var path = Path.Combine(DataFolder.Path, "preferences.json");
        Clock.Skip(LongestBatch);
        Preferences.Current.SaveWhenDue();
        // Without Gather, this only waits for the file: it must not save what the dying program wouldn't have saved.
        Preferences.Current.Gather = null;
        Preferences.Current.Save();
        var saved = File.ReadAllBytes(path);
        UIEventSystemExtend.Broadcast(ChannelLoginManager.Logout);
        WaitFor("the title", () => IsOpen(UIDefines.TowerStartPanel));
        Preferences.Current.Save();
        File.WriteAllBytes(path, saved);
        Preferences.Current = new(path);
        Clock.Calendar += away;
        Enter();
    }

    private bool SetDown(EntityNode* card, TiledRect place)
    {
        if (!Main.Map.PreOccupy(place, World.Time.Frame + 3))
            return false;
        World.Values->Accessor.GetInput(card)->Launch(Main.MainPlayer, World.Time.Frame + 1, place, []);
        return true;
    }

    private void Enter()
    {
        WaitFor("the title", () => IsOpen(UIDefines.TowerStartPanel) && !IsOpen(UIDefines.CombatLoading));
        Login(User);
        WaitFor("the city", () => IsInCity() && CityMainSystem.Instance is { IsInit: false });
        Main = CityMainSystem.Instance!;
        WaitFor("the city's screen", () => IsOpen(UIDefines.CityMainUI));
        _levels = Find<LevelDataManger>();
        Play(0.2f);
    }

    private List<RobotEntity> Robots =>
        Nodes<RobotEntity>().ConvertAll(World.EntityManager.Get<RobotEntity>).FindAll(robot => robot.Type == RobotType.Robot);

    private static CombatMapMainSystem? FindFight() => SceneManager.Instance?.FocusScene is { Name: "Combat", runner.Started: true } scene
        ? scene.GetComponent<MapNode>()?.GetComponent<CombatWorld>()?.GetEcsSystem<CombatMapMainSystem>() : null;

    private List<Entity> Nodes<T>() where T : unmanaged
    {
        var found = World.EntityManager.GetQuery(new QueryDescription().NotDisposing().All<T>()).ToArray(AllocatorKind.Persistent);
        var list = new List<Entity>();
        for (var i = 0; i < found.Count; i++)
            list.Add(found.Get(i));
        found.Dispose();
        return list;
    }
}
