/*
 * Measures work on a tiled map in a combat world: occupying and restoring one place, and running
 * the selector with or without marks. Fill starts the world with this class as its clock, ticks
 * until the ground and its map can be read, and keeps the map, a place and the selection system
 * for the benchmarks. Place undoes its own change, while Select and Mark both go through Look and
 * share its step counter, which moves the pointer on at each call.
 */
using BenchmarkDotNet.Attributes;
using Engine.Content;
using Engine.Machine;
using Engine.Maths;
using Engine.Objects;
using Framework.Assets;
using Framework.Base;
using Framework.Map;
using Framework.World;

namespace Benchmarks.Map;

/// <summary>A player who builds on a grown city: 32 x 32 tiles, of which a third are taken.</summary>
public unsafe class TileBenchmarks : IClock
{
    private const int Size = 32;
    private const int Ground = 1001;

    private readonly Root _root = new();
    private CombatWorld _world = null!;
    private NativeTiledMap _map;
    private TiledMapSelectionSystem _selection = null!;
    private TiledRect _place;
    private int _step;

    /// <summary>
    /// Only Fill moves this on, so the game's time stands still while the benchmarks run.
    /// </summary>
    public double Seconds { get; private set; }
    public DateTime UtcNow => DateTime.UnixEpoch.AddSeconds(Seconds);

    [GlobalSetup]
    public void Fill()
    {
        ContentAssembly.Register(typeof(CombatWorld).Assembly);
        // Set before the first frame, so that the frame loop already runs on this time, which
        // begins at zero.
        GameTime.Clock = this;
        FrameLoop.Run();
        var configs = new ConfigsManager();
        var tiles = new TiledMapData
        {
            Count = new(Size, Size),
            Items = [.. Enumerable.Repeat((TiledItemData)TileLayer.Field, Size * Size)],
        };
        configs.Update(new EntityData
        {
            Id = Ground,
            components = { new EntityStaticWrapper(), new ActorEntityWrapper(), new TiledMapWrapper { data = tiles } },
        }, false);
        var systems = new CombatSimulationGroupWrapper
        {
            systems =
            {
                new EntityTemplateSystemWrapper(), new CombatSpawnSystemWrapper(), new TiledMapInitializeSystemWrapper(),
                new TiledMapSelectionSystemWrapper(),
            },
        };
        _world = new(1, new() { Name = "Benchmark", groups = { systems } }, CombatRuntimeType.Normal);
        _root.AddComponent(_world);
        _root.Initialize();
        LoadableHelper.LoadAsync(_root);
        _root.runner.Restore();
        // The id is taken beforehand, because after the ticks it is the key by which IdEntities
        // finds the spawned ground.
        var ground = _world.EntitySystem.Spawner.TaskIdentityGetter.Get();
        _world.EntitySystem.Spawner.Spawn(Ground, ground, default, default).Finish();
        // The ground is only requested so far; its entity and map are read after these ticks. The
        // time goes first, so that the frame and the update both see the new one.
        for (var i = 0; i < 3; i++)
        {
            Seconds += 1.0 / _world.Tick.Rate;
            FrameLoop.Run();
            _world.Update();
        }
        var entity = _world.EntitySystem.Nodes.IdEntities[ground];
        _map = _world.EntityManager.Get<TiledMap>(entity).Map;
        // Takes the indexes 0, 3, 6 up to 1023, which are 342 of the 1024 tiles.
        for (var i = 0; i < _map.Count; i += 3)
            _map[i]->SetOccupied(entity);
        _place = new(entity, TileDirection.Up, new int2(1, 0), new int2(1, 1));
        _selection = _world.GetEcsSystem<TiledMapSelectionSystem>()!;
    }

    [GlobalCleanup]
    public void Empty()
    {
        _root.runner.Active = false;
        _root.Destroy();
        ConfigsManager.Instance.Destroy();
    }

    [Benchmark, Bound("place a building and take it away", Nanoseconds = 100)]
    public void Place()
    {
        // The same place is given back at once, so that each call meets the map as the last one
        // did.
        _map.Occupy(_place, _place.Map);
        _map.Restore(_place, _place.Map);
    }

    [Benchmark, Bound("find the place under a moving pointer, 32 x 32 tiles", Nanoseconds = 20_000)]
    public void Select() => Look(isMarked: false);

    [Benchmark, Bound("mark all places for a building, 32 x 32 tiles", Nanoseconds = 300_000)]
    public void Mark() => Look(isMarked: true);

    private void Look(bool isMarked)
    {
        var data = new TiledPatternData { Options = TiledPatternOptions.Rotable, patternSize = new(2, 1), tileSize = new(2, 1) };
        // Runs through x from -16 to 15 and then starts over: step 0 gives -16, step 31 gives 15
        // and step 32 gives -16 again.
        var point = new float3(_step++ % Size - Size / 2, 0, 3);
        // The start is moved by the reverse of the direction, so the ray meets height 0 exactly at
        // the point: for step 0 it goes from (-11, 30, 8) to (-16, 0, 3).
        var ray = new Ray(point + new float3(5, 30, 5), new(-5, -30, -5));
        // Begun anew in each call, so the measured time holds the start of a selection as well as
        // its update.
        _selection.BeginSelector(ray, data.GetPattern(), 1000, isMarked);
        _selection.UpdateSelector(ray);
        _selection.InputUpdate();
    }

    private sealed class Root : RunnableNode, IRootNode;
}
