/*
 * Checks where numbers are placed on the screen so that they stay readable. Take gets a wanted
 * place in the world, a size and a time, and returns a place in the world, which the tests project
 * back through the same camera. Distances are compared on a screen scaled to a height of 1080.
 */
using Engine.Drawing;
using Engine.Objects;
using Framework.Presentation;

namespace Framework.Tests.Presentation;

public sealed class NumberPlacesTests
{
    [Fact]
    public void Numbers_on_one_unit_can_be_read_side_by_side_and_the_next_ones_take_their_places()
    {
        var size = new float2(60, 30);
        var camera = new GameObject("Camera").AddComponent<Camera>();
        camera.Transform.Position = new(0, 0, -30);
        var places = new NumberPlaces();
        var seen = new List<float2>();
        for (var i = 0; i < 8; i++)
        {
            var place = camera.WorldToScreen(places.Take(camera, float3.One, size, i * 0.01f)) * (1080f / camera.PixelHeight);
            // With a size of 60 by 30, two numbers must be at least 66 apart sideways or 27 in
            // height.
            Assert.DoesNotContain(seen,
                other => MathF.Abs(other.X - place.X) < 1.1f * size.X && MathF.Abs(other.Y - place.Y) < 0.9f * size.Y);
            // On one line there is more than a digit between them.
            Assert.DoesNotContain(seen,
                other => MathF.Abs(other.X - place.X) < size.X + 0.7f * size.Y && MathF.Abs(other.Y - place.Y) < 0.4f * size.Y);
            seen.Add(new(place.X, place.Y));
        }
        Assert.All(seen, place => Assert.InRange(float2.Distance(seen[0], place), 0, 3 * size.X));
        // At time 1 the earlier numbers no longer hold their places, so the wanted one comes back
        // unchanged.
        Assert.Equal(float3.One, places.Take(camera, float3.One, size, 1));
        Lifetime.DestroyNow(camera.GameObject);
    }

    /// <summary>The bar of the level's time lay over what a boss took at the upper edge.</summary>
    [Fact]
    public void Numbers_stay_below_what_lies_at_the_upper_edge()
    {
        var camera = new GameObject("Camera").AddComponent<Camera>();
        camera.Transform.Position = new(0, 0, -30);
        var high = camera.ScreenToWorld(new(camera.PixelWidth / 2, camera.PixelHeight - 10, 30));
        var place = camera.WorldToScreen(new NumberPlaces().Take(camera, high, new(60, 30), 0, margin: 108));
        // The margin ends at 972, and the number has to lie between 912 and 942, one to two of its
        // heights below that.
        Assert.InRange(place.Y * 1080 / camera.PixelHeight, 1080 - 108 - 2 * 30, 1080 - 108 - 30);
        Lifetime.DestroyNow(camera.GameObject);
    }
}
