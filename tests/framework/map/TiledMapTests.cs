/*
 * Checks the map itself: who occupies or reserves its tiles, how indices and places in the world
 * convert into each other, and which way the path search takes. Most tests build a TileStage,
 * change it through spawns or through calls on its Map, and compare drawings or single tiles. Two
 * of them call Create on the map data directly, because they need a refused map or one that lies
 * away from the origin. Those who call the path search own the list that it fills and dispose it.
 */
using Engine.Entities;
using Engine.Maths;
using Engine.Memory;
using Framework.Map;
using Framework.World;

namespace Framework.Tests.Map;

public sealed unsafe class TiledMapTests
{
    private static readonly string[] Field = ["....", "....", "...."];

    [Fact]
    public void A_building_comes_with_its_map_and_stands_in_the_middle_of_its_tiles()
    {
        using var stage = new TileStage(Field);
        var map = stage.Ask(TileStage.Ground);
        // The rect names no map, because the ground is asked for in the same tick and has only an
        // instance id yet. MapEntity carries that id, and the rect must have the real entity after
        // spawning.
        var rect = new TiledRect(default, TileDirection.Left, new int2(1, 0), new int2(2, 3));
        var building = stage.Find(stage.Ask(TileStage.Building, new() { MapEntity = new EntitySerialized(map), Rect = rect }));

        var ground = stage.World.World.EntitySystem.Nodes.IdEntities[map];
        var tiles = stage.World.Get<TiledMap>(ground).Map;
        Assert.Equal(building, tiles[2, 2]->Occupied);
        Assert.Equal((EntityAbbr)ground, stage.World.Get<TileOccupier>(building).Rect.Map);
        // The map is 8 by 6 around the origin. Tiles 1 and 2 reach from -2 to 2 across, and all
        // three rows from -3 to 3, so the middle is zero.
        Assert.Equal(new float3(0, 0, 0), stage.World.Get<Translation>(building).Value);
        Assert.Equal(270, CombatUtility.Quaternion2Yaw(stage.World.Get<Rotation>(building).Value), 0.01f);

        // The ground and the building on it can go in one tick, in any order.
        stage.Remove(ground);
        stage.Remove(building);
        stage.World.Tick(3);
    }

    [Fact]
    public void Who_finds_his_tiles_taken_is_named_and_keeps_no_other_away()
    {
        using var stage = new TileStage(Field);
        int[] asked =
        [
            Ask(0, 0, 2, 2), Ask(1, 1, 2, 2), Ask(3, 2, 1, 1), Ask(3, 2, 2, 1),
        ];
        var first = stage.Find(asked[0]);
        var ids = stage.World.World.EntitySystem.Nodes.IdEntities;
        // The second building overlaps the first at 1,1 and the fourth wants 3,2 as well as a tile
        // beyond the edge. Neither gets even the tiles that were free, such as 2,1, so only the
        // first and the third are drawn.
        Assert.Equal(["...b", "aa..", "aa.."], stage.Draw(first, ids[asked[2]]));
        Assert.Contains("has occupied it", stage.World.Errors[0]);
        Assert.Equal(2, stage.World.Errors.Count);
        stage.World.Errors.Clear();

        var version = stage.Map.Version;
        stage.Remove(first);
        stage.World.Tick(2);
        Assert.Equal(["...a", "....", "...."], stage.Draw(ids[asked[2]]));
        // One building with four tiles has gone, and the version rose by 2, so it doesn't count
        // tiles.
        Assert.Equal(version + 2, stage.Map.Version);

        int Ask(int x, int y, int width, int depth) =>
            stage.Ask(TileStage.Building, TileOccupier.Raw(stage.Rect(x, y, width, depth), false));
    }

    [Fact]
    public void A_building_takes_the_tiles_of_the_one_that_it_replaces()
    {
        using var stage = new TileStage(Field);
        var rect = stage.Rect(1, 1, 2, 2);
        // There is no tick between the mark and the next spawn, so the old building leaves and the
        // new one arrives in the same tick.
        stage.Remove(stage.Build(rect));
        Assert.Equal([".aa.", ".aa.", "...."], stage.Draw(stage.Build(rect)));
    }

    [Theory]
    [InlineData(0, 5, 0, "Tiled Map can't be empty")]
    [InlineData(-2, -2, 4, "Tiled Map can't be empty")]
    [InlineData(2, 2, 3, "data size error")]
    public void A_map_without_all_its_tiles_is_refused(int x, int y, int items, string message)
    {
        // A pointer can be captured by the lambda below, while a local whose address is taken
        // can't.
        var version = stackalloc int[1];
        // With -2 by -2 the product is 4 and agrees with the four items, so the sign of each side
        // has to be checked too.
        var data = new TiledMapData { Count = new(x, y), Items = new TiledItemData[items] };
        Assert.Equal(message, Assert.Throws<InvalidOperationException>(() => data.Create(default, default, default, 1, version)).Message);
        Assert.Equal(0, *version);
    }

    [Fact]
    public void Tiles_are_reserved_for_some_frames_all_or_none()
    {
        using var stage = new TileStage(Field);
        var map = stage.Map;
        Assert.True(map.PreOccupy(stage.Rect(0, 0, 2, 1), 10));
        Assert.False(map[1, 0]->IsFree(10));
        // A reservation includes its last frame: reserved up to 10, the tile is free from 11.
        Assert.True(map[1, 0]->IsFree(11));
        Assert.False(map.PreOccupy(stage.Rect(1, 0, 2, 1), 10));
        // Tile 1,0 is still reserved, so the call fails and must leave its free neighbour
        // untouched.
        Assert.Equal(0, map[2, 0]->Locking);
        map.Occupy(stage.Rect(3, 0), stage.MapEntity);
        Assert.False(map.PreOccupy(stage.Rect(2, 0, 2, 1), 11));
        Assert.Equal(0, map[2, 0]->Locking);
        // Taken tiles give false, but a rect that leaves the map is an error of the caller and
        // throws.
        Assert.Throws<IndexOutOfRangeException>(() => map.PreOccupy(stage.Rect(3, 0, 2, 1), 11));
    }

    [Fact]
    public void Places_lead_to_their_tiles_and_back()
    {
        var version = 0;
        var map = TileStage.Read(Field).Create(default, new(100, 3, 50), default, 1, &version);
        for (var i = 0; i < map.Count; i++)
        {
            var index = new int2(i % 4, i / 4);
            Assert.Equal(index, map.Local2Index(map.ToLocal(map.IndexCenter(index))));
        }
        // The map is 8 by 6 around 100, 50, so its near left corner is 96, 47 and the middle of
        // the first tile lies 1 further each way.
        Assert.Equal(new(97, 3, 48), map.IndexCenter(new(0, 0)));
        var rect = new TiledRect(default, default, new int2(1, 1), new int2(3, 2));
        Assert.Equal(new(101, 3, 51), map.RectCenter(rect));
        // Columns 1 to 3 reach from 98 to 104 and rows 1 to 2 from 49 to 53. Unlike RectCenter,
        // the bounds stay at height 0 and don't follow the map up to 3.
        Assert.Equal(new(101, 0, 51), map.BoundRect(rect).Center);
        Assert.Equal(new(3, 1, 2), map.BoundRect(rect).HalfSize);
        map.Dispose();
    }

    /// <summary>Ways go from a corner of the near side; o is a tile that is taken.</summary>
    [Theory]
    [InlineData("====|====|====", 3, 0, "0,0 1,0 2,0 3,0")]
    [InlineData("====|====|=o==", 2, 0, "0,0 0,1 1,1 2,1 2,0")]
    [InlineData("....|....|=o==", 2, 0, "0,0 1,0 2,0")]
    [InlineData("====|====|====", 0, 0, "0,0")]
    [InlineData("====|====|====", 4, 0, "")]
    public void The_cheapest_way_over_tiles_is_found(string sketch, int x, int y, string way)
    {
        using var stage = new TileStage(sketch.Replace('o', '=').Split('|'));
        // The building always goes to 1,0, so an o in a sketch has to be the second sign of the
        // last row.
        if (sketch.Contains('o'))
            stage.Build(stage.Rect(1, 0));
        var path = default(UnmanagedList<int2>);
        stage.Map.AStarPathFind(default, new(x, y), ref path, 1, TileLayerMask.Path);
        // Over paths, the four steps around the taken tile win against two steps through it. Where
        // the detour leads over three fields, which aren't in the mask, going through the taken
        // tile is cheaper. A target outside the map gives no way at all.
        Assert.Equal(way, string.Join(' ', path.AsArray().AsSpan().ToArray().Select(tile => $"{tile.x},{tile.y}")));
        path.Dispose();
    }

    [Fact]
    public void Of_a_long_way_the_beginning_is_kept()
    {
        using var stage = new TileStage([new('=', 80)]);
        var path = default(UnmanagedList<int2>);
        stage.Map.AStarPathFind(default, new(79, 0), ref path, 1, TileLayerMask.Path);
        // The way has 80 tiles, and the 64 that are kept are those next to the start, so a walker
        // can set out and search again.
        Assert.Equal(Enumerable.Range(0, 64), path.AsArray().AsSpan().ToArray().Select(tile => tile.x));
        path.Dispose();
    }
}
