/*
 * Packs a handful of authored files, starts the application with them and follows its maps and
 * worlds frame by frame. The constructor writes the files, and StartFight packs them, starts the
 * engine and waits until a world runs. From there the tests drive everything through
 * FrameLoop.Run, mostly by WaitFor, and look up scene, maps and worlds anew. Errors that are
 * logged gather in _errors, which Dispose expects to be empty, so a test that provokes one has to
 * clear it.
 */
using Engine.Content;
using Engine.Entities;
using Engine.Machine;
using Engine.Maths;
using Engine.Memory;
using Engine.Objects;
using Engine.Tests;
using Framework.App;
using Framework.Map;
using Framework.Ui;
using Framework.World;
using Tests.Shared;

namespace Tools.Tests;

/// <summary>Small worlds out of authored files, played without a window.</summary>
public sealed unsafe class MapTests : IDisposable
{
    private readonly DirectoryInfo _folder = Directory.CreateTempSubdirectory("map");
    private readonly FastClock _clock = new();
    /// <summary>
    /// The current catalog is shared by the whole process, so it is put back at the end.
    /// </summary>
    private readonly IAssetCatalog _catalogBefore = AssetCatalog.Current;
    private readonly List<string> _errors = [];
    private GameObject? _engine;

    static MapTests() => ContentAssembly.Register(typeof(GameApp).Assembly);

    public MapTests()
    {
        ConsoleLog.Written += Write;
        // The files name each other without their endings: App leads to Game, Game to the scenes,
        // and Start to the map Yard in the scene Fight. Renaming one means changing those that
        // refer to it.
        Write("App.json", """
            { "$type": "AppDataAsset", "data": { "DomainAssets": [ "Game" ], "components": [
              { "$type": "IDAssetManagerWrapper", "Asset": "ConfigsManifest" },
              { "$type": "ConfigsManagerWrapper" },
              { "$type": "ResourcesCenterWrapper" },
              { "$type": "SnapshotManagerWrapper" },
              { "$type": "CombatAssetsManagerWrapper", "TeamAsset": "Team" } ] } }
            """);
        Write("Game.json", """
            { "$type": "AppDomainAsset", "data": { "components": [
              { "$type": "SceneManagerWrapper", "Scenes": [ "Start", "Fight", "Empty" ] } ] } }
            """);
        Write("Start.json", """
            { "$type": "SceneDataAsset", "data": { "Name": "Start", "components": [
              { "$type": "StartupCombatWrapper", "Asset": "Yard", "Scene": "Fight" } ] } }
            """);
        Write("Fight.json", """
            { "$type": "SceneDataAsset", "data": { "Name": "Fight", "components": [
              { "$type": "ContentLoaderWrapper" }, { "$type": "CombatLauncherWrapper", "TransitionKey": "MAX_NONE" },
              { "$type": "SimulationLauncherWrapper" } ] } }
            """);
        // Has no components, so going there leaves the fight and its maps behind.
        Write("Empty.json", """{ "$type": "SceneDataAsset", "data": { "Name": "Empty" } }""");
        Write("Battle.json", """
            { "$type": "CombatWorldAsset", "data": { "Name": "Battle", "groups": [ { "$type": "CombatSimulationGroupWrapper", "systems": [
              { "$type": "EntityTemplateSystemWrapper" }, { "$type": "CombatSpawnSystemWrapper" },
              { "$type": "ChapterLevelMapSystemWrapper" } ] } ] } }
            """);
        // Only the batch walls is created by itself, so a new world has two towers and not three.
        // The second tower names neither direction nor camp, which shows what they are by default.
        Write("Yard.json", """
            { "$type": "MapNodeAsset", "data": { "components": [
              { "$type": "EcsWorldWrapper", "WorldAsset": "Battle" },
              { "$type": "MapSceneWrapper", "Scene": "Ground" },
              { "$type": "ChapterLevelMapConfigWrapper", "MainUI": "" },
              { "$type": "MapStaticEntitiesWrapper", "Batches": [
                { "Key": "walls", "AutoCreate": true, "Entities": [
                  { "Kind": "Tower", "Position": [3, 0, 4], "Direction": 90, "Camp": "CampA" },
                  { "Kind": "Tower", "Position": [5, 0, 4] } ] },
                { "Key": "wave1", "Entities": [ { "Kind": "Tower" } ] } ] } ] } }
            """);
        Write("Ground.scene", """{ "objects": [ { "name": "flag" }, { "name": "root", "components": [ { "$type": "MapRoot" } ] } ] }""");
        // The team has resources and a tower has none. QueryTowers tells them apart by this.
        Write("Team.json", """
            { "$type": "EntityDataAsset", "data": { "components": [
              { "$type": "EntityStaticWrapper" }, { "$type": "ActorEntityWrapper" }, { "$type": "EntityResourcesWrapper" } ] } }
            """);
        Write("Tower.json", """
            { "$type": "EntityDataAsset", "data": { "components": [
              { "$type": "EntityStaticWrapper" }, { "$type": "ActorEntityWrapper" } ] } }
            """);
    }

    private static SceneNode? Scene => SceneManager.Instance?.FocusScene;

    private static MapNode? Map => Scene?.GetComponent<MapNode>();

    /// <summary>
    /// Listens for errors until the engine is destroyed and one more frame has run, so that errors
    /// of the shutdown count too. The check comes last, because a failure would skip whatever
    /// followed it.
    /// </summary>
    public void Dispose()
    {
        Lifetime.DestroyNow(_engine);
        FrameLoop.Run();
        AssetCatalog.Current = _catalogBefore;
        ConsoleLog.Written -= Write;
        _clock.Dispose();
        _folder.Delete(recursive: true);
        Assert.Empty(_errors);
    }

    [Fact]
    public void A_map_begins_with_the_entities_that_stand_on_it()
    {
        var world = StartFight();
        var team = world.GetSingleton<MainPlayerComponent>().Value;
        var resources = world.EntityManager.Get<EntityResources>(team);
        // No authored file holds these two numbers, so they come from the game's code.
        Assert.Equal(2000, resources.Hp);
        Assert.Equal(1_000_000, resources.Coin);
        Assert.Equal(Map!.Key, world.SingletonNode->Id);
        Assert.NotNull(Map.GetComponent<MapScene>()!.Root);
        // A direction of 90 turns forward from (0, 0, 1) to (1, 0, 0), hence the 1 for the first
        // tower.
        Assert.Equal([(new(3, 0, 4), 1, EntityCamp.CampA), (new(5, 0, 4), 0, EntityCamp.Neutral)], Towers(world));
    }

    [Fact]
    public void The_same_start_gives_the_same_world()
    {
        var world = StartFight();
        // Both worlds have to be hashed at the very same frame, so this asks for equality. It
        // relies on a world not skipping a frame between two checks.
        WaitFor(() => world.Time.Frame == 20);
        var first = WorldBytes.Hash(world);
        var launcher = Scene!.GetComponent<CombatLauncher>()!;
        // Launches twice without a frame between, after which there still must be just one map.
        launcher.LaunchTop();
        launcher.LaunchTop();
        WaitFor(() => Map != null && FindWorld() != world);
        var second = FindWorld()!;
        WaitFor(() => second.Time.Frame == 20);
        Assert.Equal(first, WorldBytes.Hash(second));
        Assert.Single(Maps());
    }

    [Fact]
    public void Who_leaves_while_a_map_is_loading_leaves_nothing_behind()
    {
        StartFight();
        // The number of the pass is the number of frames that Start gets before it is left: none
        // in the first, 29 in the last. So loading is broken off at 30 different moments, the last
        // time by Dispose.
        for (var frames = 0; frames < 30; frames++)
        {
            SceneManager.Instance!.RunAsync("Empty");
            WaitFor(() => Scene is { Name: "Empty", runner.Started: true });
            SceneManager.Instance.RunAsync("Start");
            for (var frame = 0; frame < frames; frame++)
                FrameLoop.Run();
        }
        // Disposing the application finds every block of memory that is left.
    }

    [Fact]
    public void A_simulation_runs_ahead_while_its_parent_waits_and_hands_over_what_is_new()
    {
        var parent = StartFight();
        var (launcher, ended) = (Scene!.GetComponent<SimulationLauncher>()!, 0);
        // The first simulation counts its end and the second has no callback, so ended tells which
        // of them was stopped.
        launcher.StartSimulation(parent, () => ended++);
        launcher.StartSimulation(parent, null);
        // The launcher of a fight drops those that lie below.
        var snapshots = Scene.FindComponent<SnapshotManager>(true)!;
        // The maps of the two simulations have not been awaited yet, so they have to open even
        // though older snapshots are dropped.
        snapshots.Push(new(snapshots.Peek().Array, AllocatorKind.Persistent));
        snapshots.DropOlder();
        var frame = parent.Time.Frame;
        // The parent's map comes first, then the simulations in the order of their start.
        WaitFor(() => Maps().Count == 3);
        var (map, world) = (Maps()[1], Maps()[1].GetComponent<CombatWorld>()!);
        for (var i = 0; i < 30; i++)
            FrameLoop.Run();
        Assert.Equal(frame, parent.Time.Frame);
        Assert.Equal(10, world.PlaySpeed);
        // At one step for each run, 30 runs would make only about 30 frames, so 100 is out of
        // reach without the higher speed.
        Assert.True(world.Time.Frame > 100);
        Assert.Equal(CombatRuntimeType.Simulation, map.RuntimeType);
        Assert.Null(map.GetComponent<MapScene>());
        Assert.Equal(2, Towers(world).Count);
        // What a simulation spawns can be handed to the parent, so the worlds must not give out
        // the same identities.
        var tasks = Maps().Select(one => one.GetComponent<CombatWorld>()!.EntitySystem.Spawner.TaskIdentityGetter.Get());
        Assert.Equal(3, tasks.Distinct().Count());

        // Builds a snapshot by hand that holds one new entity, spawned with the EntityId of a
        // standing tower so that it counts as a tower later.
        using var builder = new SnapshotBuilder();
        builder.BeginWorld(map.Key, 0);
        builder.Add();
        builder.Writer.Spawn(parent.EntityManager.Get<EntityId>(FindTower(parent)).Value, 9000, default, default, new(EntityCamp.CampB));
        builder.Add();
        var (compared, before) = (builder.Finish(), snapshots.Peek());
        SnapshotManager.AllocateComparer(
            before, compared, default, default, default, out var loses, out var adds, out var updates, AllocatorKind.Persistent);
        // The snapshot made by hand lacks the parent's own entities, which would therefore count
        // as lost. Without this the handover could take them away.
        loses.Clear();
        launcher.StopSimulation(world, compared, loses, adds, updates, [], []);
        Assert.Throws<InvalidOperationException>(() => launcher.StopSimulation(world, compared, loses, adds, updates, [], []));
        WaitFor(() => Maps().Count == 2);
        Assert.Equal(1, ended);
        // The second simulation is still running, so the parent has to go on waiting.
        Assert.Equal(frame, parent.Time.Frame);
        // The new tower was handed over with the first stop. If it stayed in the list, the second
        // stop would bring it again, and the count below would not be 2 + 1 = 3.
        adds.Clear();
        StopLast();
        WaitFor(() => parent.Time.Frame > frame + 2);
        Assert.Equal(3, Towers(parent).Count);

        // Another one ends with the scene.
        launcher.StartSimulation(parent, null);
        WaitFor(() => Maps().Count == 2);
        StopLast();
        SceneManager.Instance!.RunAsync("Empty");
        FrameLoop.Run();
        // Freed only after the scene has ended, since the last stop still received these. They are
        // allocated as persistent, so nobody else frees them.
        loses.Dispose();
        adds.Dispose();
        updates.Dispose();
        compared.Dispose();

        // Expects a simulation beside the parent's map, and stops the one that was started first.
        void StopLast() =>
            launcher.StopSimulation(Maps()[1].GetComponent<CombatWorld>()!, compared, loses, adds, updates, [], []);
    }

    /// <summary>It would have each of its towers twice, and no waves.</summary>
    [Fact]
    public void A_map_does_not_open_with_a_world_that_has_already_run()
    {
        var parent = StartFight();
        // Stores the state of the parent, which has already run some frames, so the simulation
        // would start from it.
        Scene!.FindComponent<SnapshotManager>(true)!.SyncWorldSnap(parent);
        Scene.GetComponent<SimulationLauncher>()!.StartSimulation(parent, null);
        WaitFor(() => _errors.Count > 0);
        Assert.Contains("a world that has already run", Assert.Single(_errors));
        _errors.Clear();
        Assert.Single(Maps());
        // The failed start must not leave the parent waiting for a simulation that never came.
        var frame = parent.Time.Frame;
        WaitFor(() => parent.Time.Frame > frame);
    }

    [Fact]
    public void The_screen_of_a_map_of_levels_opens_once()
    {
        // Creating the key registers it by its name, which is why the result is not needed. It is
        // removed before the checks, so that a failing one does not leave it to other tests.
        _ = new UIKey("Levels", null, EnumUiType.Newpage);
        var map = Path.Combine(_folder.FullName, "content/Yard.json");
        // Has to happen before StartFight, which packs the files. The replaced text must match the
        // one in the constructor to the letter, or nothing changes.
        File.WriteAllText(map, File.ReadAllText(map).Replace("\"MainUI\": \"\"", "\"MainUI\": \"Levels\""));
        StartFight();
        UIKey.RemoveKey("Levels");
        // A single error shows that the map tried to open its screen just once.
        Assert.StartsWith("There is no place for the screen Levels at ", Assert.Single(_errors));
        _errors.Clear();
    }

    private static CombatWorld? FindWorld() => Map?.GetComponent<CombatWorld>();

    private static List<MapNode> Maps()
    {
        var maps = new List<MapNode>();
        Scene?.GetComponents(maps);
        return maps;
    }

    /// <summary>
    /// Needs a world with at least one tower. The entity is read before the array is freed.
    /// </summary>
    private static Entity FindTower(CombatWorld world)
    {
        var towers = QueryTowers(world).ToArray(AllocatorKind.Persistent);
        var tower = towers.Get(0);
        towers.Dispose();
        return tower;
    }

    private static EntityQuery QueryTowers(CombatWorld world) => world.EntityManager.GetQuery(
        new QueryDescription().Active().All<Translation>().None(ComponentType.ReadOnly<EntityResources>()));

    /// <summary>
    /// East is the x of the direction in which a tower looks. It is rounded, as a turn by 90
    /// degrees gives only nearly 1.
    /// </summary>
    private static List<(float3 Position, float East, EntityCamp Camp)> Towers(CombatWorld world)
    {
        var towers = QueryTowers(world).ToArray(AllocatorKind.Persistent);
        var found = new List<(float3, float, EntityCamp)>();
        for (var i = 0; i < towers.Count; i++)
        {
            var (entities, tower) = (world.EntityManager, towers.Get(i));
            var forward = Mathematics.Rotate(entities.Get<Rotation>(tower).Value, new(0, 0, 1));
            found.Add((entities.Get<Translation>(tower).Value, MathF.Round(forward.X), entities.Get<EntityClassify>(tower).Camp));
        }
        towers.Dispose();
        return found;
    }

    private CombatWorld StartFight()
    {
        var packed = Path.Combine(_folder.FullName, "packed");
        var record = Path.Combine(_folder.FullName, "record");
        var problems = Packer.Pack(Path.Combine(_folder.FullName, "content"), packed, record, complete: true);
        Assert.True(problems.Count == 0, string.Join("\n", problems));
        AssetCatalog.Current = new LocalCatalog(Path.Combine(packed, "catalog.json"));
        var app = AssetCatalog.Current.Load<AppDataAsset>("App");
        app.WaitForCompletion();
        _engine = new GameObject();
        // The object stays inactive until it has its asset, so that the application does not start
        // without one.
        _engine.SetActive(false);
        _engine.AddComponent<GameApp>().AppAsset = app.Result!;
        _engine.SetActive(true);
        // A world that is past its first frame has its entities in place, on which the tests rely.
        WaitFor(() => FindWorld() is { Time.Frame: > 1 });
        return FindWorld()!;
    }

    /// <summary>
    /// Checks before it runs a frame, so a condition that is already met costs none. The limit is
    /// 20 seconds of real time.
    /// </summary>
    private static void WaitFor(Func<bool> condition)
    {
        var end = Environment.TickCount64 + 20_000;
        while (!condition())
        {
            Assert.True(Environment.TickCount64 < end, "It takes too long.");
            FrameLoop.Run();
        }
    }

    private void Write(string file, string text) =>
        File.WriteAllText(Path.Combine(_folder.CreateSubdirectory("content").FullName, file), text);

    /// <summary>
    /// Collects errors instead of throwing, so that the game runs on and the test or Dispose can
    /// judge them.
    /// </summary>
    private void Write(LogLevel level, string text)
    {
        if (level >= LogLevel.Error)
            _errors.Add(text);
    }
}
