/*
 * Walks along a straight path of five corners, so that the distance from the start equals x and
 * each result can be read off. A place on the path is a pair of corner indices and the progress
 * between them; times run from 0 to 1 over the length of 4. Paths have to be disposed, copies
 * included.
 */
using Engine.Maths;
using Framework.World;
using static Framework.World.PathEndInstruction;

namespace Framework.Tests.World;

public class VertexPathTests
{
    /// <summary>Corners at x = 0, 1, 2, 3 and 4.</summary>
    private static NativeVertexPath Line(bool closed = false) => new(VertexPathSpace.xyz, 4, closed,
        [.. Enumerable.Range(0, 5).Select(i => new NativePathVertex { Position = new(i, 0, 0), Normal = new(0, 1, 0), Time = i / 4f })]);

    [Theory]
    [InlineData(0, Stop, 0)]
    [InlineData(0.01f, Stop, 0.04f)]
    [InlineData(0.625f, Stop, 2.5f)]
    [InlineData(1, Stop, 4)]
    [InlineData(1.25f, Stop, 4)]
    [InlineData(1.25f, Loop, 1)]
    [InlineData(-0.25f, Loop, 3)]
    [InlineData(1.25f, Reverse, 3)]
    [InlineData(-0.25f, Reverse, 1)]
    public void A_time_beyond_the_ends_is_brought_back(float time, PathEndInstruction end, float x)
    {
        using var path = Line();
        var point = path.GetVertexAtTime(time, end);
        // Time 1.25 is a quarter too far: Loop goes on from the start to 0.25 and x = 1, Reverse
        // turns back to 0.75 and x = 3.
        Assert.Equal(x, point.Position.X, 1e-5f);
        Assert.Equal(new float3(1, 0, 0), point.Forward);
    }

    [Theory]
    [InlineData(3, 4, 1, false, 5, 5, 1)]
    [InlineData(3, 4, 1, true, 4, 0, 0)]
    [InlineData(0, 1, -1, false, -1, -1, 0)]
    [InlineData(0, 1, -1, true, 4, 0, 1)]
    [InlineData(1, 2, 1, false, 2, 3, 0)]
    public void A_walker_goes_on_to_the_next_corner_or_off_the_end(int previous, int next, int direction, bool loops,
        int toPrevious, int toNext, float progress)
    {
        using var path = Line();
        var to = path.Next(new(previous, next, 0.5f), direction, loops);
        Assert.Equal(toPrevious, to.PreviousIndex);
        Assert.Equal(toNext, to.NextIndex);
        Assert.Equal(progress, to.Progress);
        // Equal indices mark a walker who has left the path: 5 lies past the last corner, -1
        // before the first. With loops he enters the stretch between corners 4 and 0, at progress
        // 0 forwards and 1 backwards.
        Assert.Equal(toPrevious == toNext, to.IsEnd);
    }

    [Theory]
    [InlineData(1.25f, false, 1, 2, 0.25f)]
    [InlineData(1, false, 0, 1, 1)]
    [InlineData(9, false, 3, 4, 1)]
    [InlineData(-9, false, 0, 1, 0)]
    public void The_nearest_place_is_the_first_of_equals(float x, bool closed, int previous, int next, float progress)
    {
        using var path = Line(closed);
        // x = 1 is as near to the end of stretch 0-1 as to the start of 1-2, and the first wins.
        var place = path.CalculateClosestPointOnPathData(new(x, 1, 0));
        Assert.Equal(previous, place.PreviousIndex);
        Assert.Equal(next, place.NextIndex);
        Assert.Equal(progress, place.Progress);
    }

    [Theory]
    [InlineData(0, 2)]
    [InlineData(0.25f, 1.75f)]
    [InlineData(1.5f, 3)]
    [InlineData(99, 4)]
    public void A_walk_leads_along_the_path_to_its_last_corner(float distance, float x)
    {
        using var path = Line();
        // The walk starts at 1.5, but a distance of 0 gives the next corner, 2, and not the start.
        Assert.Equal(x, path.MoveFromCurrent(new(1.5f, 0, 0), new(1, 2, 0.5f), distance).X);
    }

    [Theory]
    [InlineData(1, 2.25f, 1.75f)]
    [InlineData(-1, 1.75f, 2.25f)]
    public void Whoever_walks_backwards_has_the_start_of_the_path_before_him(int direction, float moved, float remain)
    {
        using var path = Line();
        var way = new VertexPathRefComponent { Ref = path, Iterator = new(2, 3, 0) };
        // FindCorner fills Moved and Remain, which add up to the length of 4.
        Assert.True(way.FindCorner(new(2.25f, 0, 0), direction, false, out _));
        Assert.Equal((moved, remain), (way.Moved, way.Remain));
    }

    [Fact]
    public void A_copy_that_is_moved_leaves_the_original()
    {
        using var path = Line();
        using var moved = path.Clone();
        moved.Transform(float4x4.Transformation(new(0, 5, 0), Quaternion.Identity, new(2)), Quaternion.Identity);

        Assert.Equal(new float3(8, 5, 0), moved.GetPoint(4));
        Assert.Equal(new float3(4, 0, 0), path.GetPoint(4));
        // The scale of 2 moved the last corner to 8, while Distance keeps the 4 that the path was
        // made with.
        Assert.Equal(4, moved.Distance);
        Assert.True(new NativeVertexPath().IsNull);
        Assert.Throws<ArgumentException>(() => path.GetVertex(default));
    }
}
