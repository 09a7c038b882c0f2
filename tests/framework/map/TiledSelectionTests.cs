/*
 * Checks how a player picks a place for a building with a pointer. BeginSelector starts a request,
 * UpdateSelector moves its ray, and the result is read from the request after a tick of the world;
 * SelectorSync answers at once without one. With marks switched on, the system also sets the
 * Candidate status on tiles where the building could stand. At makes the ray from a position in
 * tiles, and Write gives the near left tile of the result, or nothing if no place was found.
 */
using Engine.Maths;
using Framework.Map;
using Framework.World;
using Tests.Shared;

namespace Framework.Tests.Map;

public sealed unsafe class TiledSelectionTests : IDisposable
{
    private const int Width = 6, Depth = 4;

    /// <summary>
    /// The obstacle is at 3,1, counted from the near left corner.
    /// </summary>
    private readonly TileStage _stage = new(["......", "......", "...#..", "......"], new TiledMapSelectionSystemWrapper());

    private TiledMapSelectionSystem Selection => _stage.World.World.GetEcsSystem<TiledMapSelectionSystem>()!;

    public void Dispose() => _stage.Dispose();

    /// <summary>The pointer as the player sees it: tiles and parts of them from the near left corner.</summary>
    [Theory]
    [InlineData(1, 1, 0.02f, 0.02f, "0,0")]
    [InlineData(1, 1, 1.98f, 0.5f, "1,0")]
    [InlineData(1, 1, 2.02f, 0.5f, "2,0")]
    [InlineData(1, 1, 5.99f, 3.99f, "5,3")]
    [InlineData(1, 1, 3, 2.5f, "2,2")]
    [InlineData(1, 1, 3.5f, 1.5f, "")]
    [InlineData(1, 1, 6.3f, 1, "")]
    [InlineData(2, 2, 1.1f, 1.1f, "0,0")]
    [InlineData(2, 2, 1.6f, 1.1f, "1,0")]
    [InlineData(2, 2, 5.9f, 3.9f, "4,2")]
    [InlineData(2, 2, 2.9f, 1.6f, "1,1")]
    [InlineData(2, 2, 3.5f, 1.5f, "")]
    [InlineData(1, 3, 3.5f, 3.5f, "2,3")]
    public void The_place_under_the_pointer_is_picked(int width, int depth, float x, float y, string place)
    {
        // Marks must not change what is picked, so each case runs with and without them.
        foreach (var marked in new[] { false, true })
        {
            var request = Selection.BeginSelector(default, Building(width, depth), 1000, marked);
            Selection.UpdateSelector(At(x, y));
            _stage.World.Tick();
            // The building is centred on the pointer and rounded to tiles: 2 by 2 at 1.6, 1.1
            // starts at 0.6, 0.1 and gets 1,0. At 2.9, 1.6 that gives 2,1, which covers the
            // obstacle, so it moves to 1,1, still under the pointer. A 1 by 3 in the column of the
            // obstacle is turned and lies at 2,3. On the obstacle or off the map nothing is
            // picked.
            Assert.Equal(place, Write(request->Result.Rect));
        }
    }

    [Fact]
    public void Turned_tiles_are_picked_as_well()
    {
        foreach (var direction in Enum.GetValues<TileDirection>())
        {
            foreach (ref var tile in _stage.Map.Tiles)
                tile.Direction = direction;
            // No variants are allowed here, so a place has to be found from the direction of the
            // tiles alone, even close to two opposite corners.
            var request = Selection.BeginSelector(default, Building(3, 2, 0), 1000, false);
            foreach (var corner in new float2[] { new(0.4f, 0.4f), new(5.6f, 3.6f) })
            {
                Selection.UpdateSelector(At(corner.X, corner.Y));
                _stage.World.Tick();
                Assert.False(request->Result.Rect.IsEmpty);
            }
        }
    }

    [Fact]
    public void Marks_show_where_it_fits_now_and_go_with_the_selection()
    {
        Assert.Equal(0, CountMarks());
        var request = Selection.BeginSelector(At(0.5f, 0.5f), Building(2, 2), 1000, true);
        _stage.World.Tick();
        // A tile is marked if some fitting place covers it. Missing are the obstacle and 3,0 in
        // front of it, which no 2 by 2 can cover without touching the obstacle.
        Assert.Equal(Width * Depth - 2, CountMarks());
        Assert.Equal("0,0", Write(request->Result.Rect));

        // Somebody else builds there, and the pointer doesn't move.
        var other = _stage.Build(_stage.Rect(0, 0, 1, 4));
        _stage.World.Tick();
        // The building takes four more tiles away; the other tiles still belong to some place that
        // fits.
        Assert.Equal(Width * Depth - 6, CountMarks());
        Assert.Equal("", Write(request->Result.Rect));
        _stage.Remove(other);
        _stage.World.Tick(3);
        Assert.Equal(Width * Depth - 2, CountMarks());
        Assert.Equal("0,0", Write(request->Result.Rect));

        // The next card is taken before a frame has passed.
        Selection.EndSelector();
        Selection.BeginSelector(At(0.5f, 0.5f), Building(1, 1), 1000, false);
        _stage.World.Tick();
        // The marks of the selection before must be wiped even though the new one draws none.
        Assert.Equal(0, CountMarks());
        Selection.BeginSelector(At(0.5f, 0.5f), Building(1, 1), 1000, true);
        _stage.World.Tick();
        Selection.EndSelector();
        _stage.World.Tick();
        // The pointer comes from the first selection and still shows the state after the last one
        // has ended.
        Assert.Equal(SelectionRequestStatus.None, request->Status);
        Assert.Equal(0, CountMarks());
    }

    [Fact]
    public void One_look_finds_the_nearest_place_also_beside_the_pointer()
    {
        // The pointer is on the obstacle, 0.2 from tile 4 and 0.8 from tile 2. Unlike the
        // selection over several frames, this search also looks beside the pointer, even from off
        // the map, but not as far as from 40.
        Assert.Equal("4,1", Write(Selection.SelectorSync(At(3.8f, 1.5f), Building(1, 1), 1000, false).Result.Rect));
        Assert.Equal("4,2", Write(Selection.SelectorSync(At(6.5f, 4.5f), Building(2, 2), 1000, false).Result.Rect));
        Assert.Equal("", Write(Selection.SelectorSync(At(40, 4.5f), Building(1, 1), 1000, false).Result.Rect));
    }

    [Fact]
    public void Selecting_leaves_no_garbage()
    {
        // The selection runs for three ticks first, so that what is allocated once at the start
        // isn't counted.
        Selection.BeginSelector(At(0.5f, 0.5f), Building(2, 2), 1000, false);
        _stage.World.Tick(3);
        Garbage.AssertNone(() =>
        {
            for (var i = 0; i < 20; i++)
            {
                Selection.UpdateSelector(At(i * 0.3f, 1));
                _stage.World.Tick();
            }
        });
    }

    /// <summary>
    /// Rotable is the default, so a building that isn't square may come back with its sides
    /// swapped.
    /// </summary>
    private static TiledPattern Building(int width, int depth, TiledPatternOptions options = TiledPatternOptions.Rotable) =>
        new TiledPatternData { Options = options, patternSize = new(width, depth), tileSize = new(width, depth) }.GetPattern();

    /// <summary>The ray to a tile from a camera that looks down at an angle.</summary>
    private static Ray At(float x, float y)
    {
        // The map lies around the origin, so half its size is taken off before tiles become units:
        // 0,0 leads to -6, 0, -4. The ray starts 30 steps back along its direction and meets the
        // ground at this point.
        var point = new float3(x - Width * 0.5f, 0, y - Depth * 0.5f) * TileStage.Size;
        var direction = new float3(0.3f, -1, 0.8f);
        return new(point - direction * 30, direction);
    }

    private static string Write(TiledRect rect) => rect.IsEmpty ? "" : $"{rect.Min.x},{rect.Min.y}";

    private int CountMarks()
    {
        var count = 0;
        foreach (var tile in _stage.Map.Tiles)
            count += tile.HasStatus(TileStatus.Candidate) ? 1 : 0;
        return count;
    }
}
