/*
 * Runs a world with one map read from a text sketch, and lets tests put buildings on it, take them
 * away and draw what is left. The constructor registers both kinds and then spawns the map, which
 * exists only after the tick in Find. Ask hands in a spawn and returns its instance id, Find ticks
 * and turns that id into an entity, and Build does both. Tile 0,0 is the near left one, so Read
 * and Draw both turn the rows over.
 */
using Engine.Entities;
using Engine.Maths;
using Framework.Map;
using Framework.Tests.World;
using Framework.World;

namespace Framework.Tests.Map;

/// <summary>A running map of tiles, drawn with the far side first, and buildings on it.</summary>
public sealed unsafe class TileStage : IDisposable
{
    public const int Ground = 1101;
    public const int Building = 1102;

    /// <summary>The size of a tile.</summary>
    public const float Size = 2;

    public TileStage(string[] sketch, params ICombatSystemWrapper[] systems) : this(sketch, 0, systems) { }

    public TileStage(string[] sketch, int workers, params ICombatSystemWrapper[] systems)
    {
        World = new([
            new EntityTemplateSystemWrapper(), new CombatSpawnSystemWrapper { MaxCount = 2048 },
            new TiledMapInitializeSystemWrapper(), .. systems,
        ])
        {
            Workers = workers,
        };
        // Both kinds are registered before the first spawn, since Ask names them by number only.
        Kinds.Add(Ground, new EntityStaticWrapper(), new ActorEntityWrapper(), new TiledMapWrapper { data = Read(sketch) });
        Kinds.Add(Building, new EntityStaticWrapper(), new ActorEntityWrapper(), new StandOnTilesWrapper());
        MapEntity = Find(Ask(Ground));
    }

    public EntityKinds Kinds { get; } = new();

    public WorldStage World { get; }

    public Entity MapEntity { get; }

    public NativeTiledMap Map => World.Get<TiledMap>(MapEntity).Map;

    /// <summary>
    /// Tiles are stored row by row from the near side: ["~~", ".="] gives Field, Path, River,
    /// River. The width is taken from the first row, so all rows need its length. A sign that isn't
    /// listed becomes Empty.
    /// </summary>
    public static TiledMapData Read(params string[] sketch) => new()
    {
        Count = new(sketch[0].Length, sketch.Length),
        CellSize = new(Size, Size),
        Items = [.. sketch.Reverse().SelectMany(row => row).Select(sign => (TiledItemData)(sign switch
        {
            '.' => TileLayer.Field,
            '=' => TileLayer.Path,
            '~' => TileLayer.River,
            '#' => TileLayer.Obstacle,
            _ => TileLayer.Empty,
        }))],
    };

    public TiledRect Rect(int x, int y, int width = 1, int depth = 1, TileDirection direction = TileDirection.Up) =>
        new(MapEntity, direction, new int2(x, y), new int2(width, depth));

    /// <summary>Asks for an entity, and gives its instance id.</summary>
    public int Ask(int kind, TileOccupier? occupier = null)
    {
        var request = World.World.EntitySystem.Spawner.Spawn(kind);
        if (occupier is { } tiles)
            request.Writer.WriteRaw(tiles);
        request.Finish();
        return request.InstanceId;
    }

    /// <summary>The entity that was asked for, a tick later.</summary>
    public Entity Find(int instance)
    {
        // Everything in the world moves on by this tick, which counts in tests that look at
        // frames.
        World.Tick();
        return World.World.EntitySystem.Nodes.IdEntities[instance];
    }

    public Entity Build(TiledRect rect) => Find(Ask(Building, TileOccupier.Raw(rect, false)));

    /// <summary>
    /// Only marks the entity; its tiles become free in a later tick.
    /// </summary>
    public void Remove(Entity entity) => World.Node(entity)->SetDispose();

    /// <summary>A letter for each entity on the map, from a on, as they were given; the far side first.</summary>
    public string[] Draw(params Entity[] entities)
    {
        var map = Map;
        var rows = new string[map.Cells.y];
        for (var y = 0; y < rows.Length; y++)
        {
            for (var x = 0; x < map.Cells.x; x++)
            {
                var place = Array.FindIndex(entities, entity => map[x, y]->Occupied == entity);
                // A row starts as null, which += treats as empty text. A question mark stands for
                // an occupier that the caller didn't pass.
                rows[^(y + 1)] += map[x, y]->Occupied.IsNull ? '.' : place < 0 ? '?' : (char)('a' + place);
            }
        }
        return rows;
    }

    public void Dispose()
    {
        World.Dispose();
        Kinds.Dispose();
    }
}
