using Engine.Content;
using Engine.Entities;
using Engine.Machine;
using Engine.Maths;
using Engine.Memory;
using Engine.Objects;
using Engine.Tests;
using Framework.App;
using Framework.Map;
using Framework.World;

namespace Tools.Tests;

/// <summary>Small worlds out of authored files, played without a window.</summary>
public sealed unsafe class MapTests : IDisposable
{
    private readonly DirectoryInfo _folder = Directory.CreateTempSubdirectory("map");
    private readonly FastClock _clock = new();
    private readonly IAssetCatalog _catalogBefore = AssetCatalog.Current;
    private readonly List<string> _errors = [];
    private GameObject? _engine;

    static MapTests() => ContentAssembly.Register(typeof(GameApp).Assembly);

    public MapTests()
    {
        ConsoleLog.Written += Write;
        Write("App.json", """
            { "$type": "AppDataAsset", "data": { "DomainAssets": [ "Game" ], "components": [
              { "$type": "IDAssetManagerWrapper", "Asset": "ConfigsManifest" },
              { "$type": "ConfigsManagerWrapper" },
              { "$type": "ResourcesCenterWrapper" },
              { "$type": "SnapshotManagerWrapper" },
              { "$type": "CombatAssetsManagerWrapper", "TeamAsset": "Team" } ] } }
            """);
        Write("Game.json", """
            { "$type": "AppDomainAsset", "data": { "components": [ { "$type": "SceneManagerWrapper", "Scenes": [ "Start", "Fight", "Empty" ] } ] } }
            """);
        Write("Start.json", """
            { "$type": "SceneDataAsset", "data": { "Name": "Start", "components": [ { "$type": "StartupCombatWrapper", "Asset": "Yard", "Scene": "Fight" } ] } }
            """);
        Write("Fight.json", """
            { "$type": "SceneDataAsset", "data": { "Name": "Fight", "components": [
              { "$type": "ContentLoaderWrapper" }, { "$type": "CombatLauncherWrapper", "TransitionKey": "MAX_NONE" } ] } }
            """);
        Write("Empty.json", """{ "$type": "SceneDataAsset", "data": { "Name": "Empty" } }""");
        Write("Battle.json", """
            { "$type": "CombatWorldAsset", "data": { "Name": "Battle", "groups": [ { "$type": "CombatSimulationGroupWrapper", "systems": [
              { "$type": "EntityTemplateSystemWrapper" }, { "$type": "CombatSpawnSystemWrapper" } ] } ] } }
            """);
        Write("Yard.json", """
            { "$type": "MapNodeAsset", "data": { "components": [
              { "$type": "EcsWorldWrapper", "WorldAsset": "Battle" },
              { "$type": "MapSceneWrapper", "Scene": "Ground" },
              { "$type": "MapStaticEntitiesWrapper", "Batches": [
                { "Key": "walls", "AutoCreate": true, "Entities": [
                  { "Kind": "Tower", "Position": [3, 0, 4], "Direction": 90, "Camp": "CampA" }, { "Kind": "Tower", "Position": [5, 0, 4] } ] },
                { "Key": "wave1", "Entities": [ { "Kind": "Tower" } ] } ] } ] } }
            """);
        Write("Ground.scene", """{ "objects": [ { "name": "flag" }, { "name": "root", "components": [ { "$type": "MapRoot" } ] } ] }""");
        Write("Team.json", """
            { "$type": "EntityDataAsset", "data": { "components": [
              { "$type": "EntityStaticWrapper" }, { "$type": "ActorEntityWrapper" }, { "$type": "EntityResourcesWrapper" } ] } }
            """);
        Write("Tower.json", """
            { "$type": "EntityDataAsset", "data": { "components": [ { "$type": "EntityStaticWrapper" }, { "$type": "ActorEntityWrapper" } ] } }
            """);
    }

    private static SceneNode? Scene => SceneManager.Instance?.FocusScene;

    private static MapNode? Map => Scene?.GetComponent<MapNode>();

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
        Start();
        WaitFor(() => Map?.GetComponent<CombatWorld>() is { Time.Frame: > 1 });

        var world = Map!.GetComponent<CombatWorld>()!;
        Assert.Equal(Map.Key, world.SingletonNode->Id);
        Assert.NotNull(Map.GetComponent<MapScene>()!.Root);
        Assert.Equal([(new(3, 0, 4), 1, EntityCamp.CampA), (new(5, 0, 4), 0, EntityCamp.Neutral)], Towers(world));
    }

    private static List<(float3 Position, float East, EntityCamp Camp)> Towers(CombatWorld world)
    {
        var query = new QueryDescription().Active().All<Translation>().None(ComponentType.ReadOnly<EntityResources>());
        var towers = world.EntityManager.GetQuery(query).ToArray(AllocatorKind.Persistent);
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

    private void Start()
    {
        var packed = Path.Combine(_folder.FullName, "packed");
        var record = Path.Combine(_folder.FullName, "record");
        var problems = Packer.Pack(Path.Combine(_folder.FullName, "content"), packed, record, complete: true);
        Assert.True(problems.Count == 0, string.Join("\n", problems));
        AssetCatalog.Current = new LocalCatalog(Path.Combine(packed, "catalog.json"));
        var app = AssetCatalog.Current.Load<AppDataAsset>("App");
        app.WaitForCompletion();
        _engine = new GameObject();
        _engine.SetActive(false);
        _engine.AddComponent<GameApp>().AppAsset = app.Result!;
        _engine.SetActive(true);
    }

    private static void WaitFor(Func<bool> condition)
    {
        var end = Environment.TickCount64 + 20_000;
        while (!condition())
        {
            Assert.True(Environment.TickCount64 < end, "It takes too long.");
            FrameLoop.Run();
        }
    }

    private void Write(string file, string text) => File.WriteAllText(Path.Combine(_folder.CreateSubdirectory("content").FullName, file), text);

    private void Write(LogLevel level, string text)
    {
        if (level >= LogLevel.Error)
            _errors.Add(text);
    }
}
