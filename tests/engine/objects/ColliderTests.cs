/*
 * Casts a downward ray at boxes placed by AddBox and checks which collider, if any, Collider.Cast
 * returns. The ray starts at y 10, so of two boxes below it the higher one is nearer. Boxes are
 * copied, hidden, destroyed or reshaped between casts without a frame being run, so each change
 * has to show at once.
 */
using Engine.Maths;
using Engine.Objects;

namespace Engine.Tests.Objects;

public sealed class ColliderTests : Stage
{
    private static readonly Ray Down = new(new(0, 10, 0), new(0, -2, 0));

    private static Collider AddBox(string name, float height) =>
        new GameObject(name) { Transform = { Position = new(0, height, 0) } }.AddComponent<Collider>();

    [Fact]
    public void A_ray_finds_the_nearest_box_that_is_there_and_its_object_tells_what_it_is()
    {
        var (low, high) = (AddBox("platform_1", 0), AddBox("platform_2", 4));
        low.GameObject.Tag = "Platform";
        var copy = Lifetime.Instantiate(low);
        copy.Transform.Position = new(5, 0, 0);

        Assert.Same(high, Collider.Cast(Down, 1000));
        Assert.Same(copy, Collider.Cast(Down with { Origin = new(5, 10, 0) }, 1000));
        Assert.Equal("Platform", copy.GameObject.Tag);
        high.GameObject.SetActive(false);
        Assert.Same(low, Collider.Cast(Down, 1000));
        high.GameObject.SetActive(true);
        Lifetime.Destroy(high.GameObject);
        Assert.Same(low, Collider.Cast(Down, 1000));
        Assert.Null(Collider.Cast(Down with { Direction = new(0, 1, 0) }, 1000));
    }

    /// <summary>
    /// The box reaches 0.5 from its middle, so its top is 9.5 from the origin: 9.4 misses and 9.6
    /// hits, although Down's direction has length 2. Turned by 45 degrees it reaches 0.707 along x,
    /// so 0.6 hits and 0.8 misses. Scale 3 reaches 1.5.
    /// </summary>
    [Theory]
    [InlineData(9.4f, 0, 1, 0.5f, false)]
    [InlineData(9.6f, 0, 1, 0.5f, true)]
    [InlineData(100, 0, 1, 1.2f, false)]
    [InlineData(100, 45, 1, 0.6f, true)]
    [InlineData(100, 45, 1, 0.8f, false)]
    [InlineData(100, 0, 3, 1.4f, true)]
    [InlineData(100, 0, 0, 0, false)]
    public void A_box_moves_turns_and_stretches_with_its_object(float distance, float turn, float scale, float aside, bool isHit)
    {
        var box = AddBox("box", 0);
        box.Transform.LocalRotation = Mathematics.FromEuler(new(0, turn, 0));
        box.Transform.LocalScale = new(scale, 1, scale);
        var ray = Down with { Origin = new(aside, 10, 0) };
        Assert.Equal(isHit, Collider.Cast(ray, distance) == box);
    }

    [Fact]
    public void A_ray_that_begins_in_a_box_looks_beyond_it()
    {
        var around = AddBox("around", 10);
        // Size 4 spans y 8 to 12, around the origin at 10. Center -5 then shifts that to 3 to 7,
        // ahead of the ray.
        around.Size = new(4);
        Assert.Null(Collider.Cast(Down, 1000));
        around.Center = new(0, -5, 0);
        Assert.Same(around, Collider.Cast(Down, 1000));
    }
}
