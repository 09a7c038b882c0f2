/*
 * Checks the arrows drawn along a path and the rounding of the path's corners. Put places a path
 * and its renderer on the stage, Draw lets time pass and returns one matrix for each arrow, and
 * the tests read places and directions from those matrices. Paths made by Put have no rounding, so
 * their lengths are exact.
 */
using Engine.Drawing;
using Engine.Maths;
using Framework.Presentation;
using Framework.Tests.Rendering;

namespace Framework.Tests.Presentation;

public sealed class PathRendererTests : IDisposable
{
    private readonly RenderingStage _stage = new();

    public void Dispose() => _stage.Dispose();

    [Fact]
    public void Arrows_flow_along_the_path_in_even_distances_and_begin_again_at_its_end()
    {
        // The doubled corner adds no length: the path is 8 + 8 = 16 long, which at a gap of 2
        // makes eight arrows.
        Put(new(0, 0, 5), new(0, 0, 5), new(8, 0, 5), new(8, 0, 13));
        var start = Draw(0);
        Assert.Equal([0, 2, 4, 6, 8, 8, 8, 8], start.Select(arrow => MathF.Round(arrow.Point(default).X, 3)));
        Assert.Equal([5, 5, 5, 5, 5, 7, 9, 11], start.Select(arrow => MathF.Round(arrow.Point(default).Z, 3)));
        // Three units on, all look ahead, and the last one has come to the first half again.
        var moved = Draw(0.25);
        // At speed 12 a quarter of a second is 3 units: the third arrow goes from 4 to 7, the
        // fourth from 6 to 9 and so past the corner, and the last from 14 to 17, which wraps to 1.
        Assert.Equal(new(7, 0, 5), Round(moved[2].Point(default)));
        Assert.Equal(new(8, 0, 6), Round(moved[3].Point(default)));
        Assert.Equal(new(1, 0, 5), Round(moved[7].Point(default)));
        // A point two units ahead of an arrow shows its direction: along Z behind the corner,
        // along X again after the wrap.
        Assert.Equal(new(8, 0, 8), Round(moved[3].Point(new(0, 0, 2))));
        Assert.Equal(new(3, 0, 5), Round(moved[7].Point(new(0, 0, 2))));
    }

    [Fact]
    public void A_path_without_length_shows_nothing()
    {
        // Two equal corners make a length of zero, which must end in no arrows and no error.
        Put(new(0, 0, 5), new(0, 0, 5));
        Assert.Empty(_stage.Draw());
        Assert.Empty(_stage.Errors);
    }

    [Fact]
    public void Corners_are_rounded()
    {
        var path = _stage.Place<CurvedPath>(path => (path.Corners, path.Rounding) = ([default, new(4, 0, 0), new(4, 0, 4)], 1));
        var points = path.Sample(out var length);
        // With sharp corners it would be 8; the curve replaces one unit on each side of the corner
        // and is shorter than those two.
        Assert.InRange(length, 7, 7.9f);
        Assert.Equal(0, points[0].Time);
        Assert.Equal(1, points[^1].Time);
        // This is the middle of a quadratic curve from (3, 0, 0) to (4, 0, 1) with the corner as
        // its control point: X = 0.25 * 3 + 0.5 * 4 + 0.25 * 4 = 3.75.
        Assert.Equal(new(3.75f, 0, 0.25f), Round(points[4].Position));
    }

    private static float3 Round(float3 place) => new(MathF.Round(place.X, 2), MathF.Round(place.Y, 2), MathF.Round(place.Z, 2));

    private float4x4[] Draw(double seconds)
    {
        _stage.Run(seconds);
        // Single also fails if the arrows are split over several draws.
        return _stage.Device.Draws.Single(draw => draw.Call.Material.Name == "Arrows").Matrices;
    }

    private void Put(params float3[] corners)
    {
        var path = _stage.Place<CurvedPath>(path => (path.Corners, path.Rounding) = (corners, 0));
        _stage.Place<PathRenderer>(arrows =>
        {
            arrows.m_Path = path;
            arrows.m_Gap = 2;
            arrows.m_MoveSpeed = 12;
            arrows.m_Mesh = new() { Positions = [default, float3.UnitY, float3.UnitX] };
            arrows.m_Material = new(Shader.Find("Unlit")!) { Name = "Arrows" };
        });
    }
}
