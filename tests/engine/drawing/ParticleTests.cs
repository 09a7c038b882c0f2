/*
 * Checks particle systems, line renderers and trail renderers by moving them on by hand and
 * reading back counts, positions and mesh corners. The particle tests need no picture: Simulate
 * advances a system's time, and ParticleCount or GetParticles shows the outcome. The line and
 * trail tests place objects before the camera of a DrawingStage and inspect the meshes of the
 * draws it returns. xUnit makes a new instance for each case, so each has a stage of its own,
 * which Dispose ends.
 */
using Engine.Drawing;
using Engine.Maths;
using Engine.Objects;

namespace Engine.Tests.Drawing;

public sealed class ParticleTests : IDisposable
{
    private readonly DrawingStage _stage = new();

    [Fact]
    public void Particles_are_born_in_time_live_as_long_as_they_may_and_go_when_they_are_cleared()
    {
        var system = new GameObject("Fire").AddComponent<ParticleSystem>();
        system.Rate = 10;
        system.Lifetime = new(1);
        system.Duration = 2;
        system.Loops = false;
        system.Bursts = [new() { Time = 1.5f, Count = 20 }];

        // Time adds up over these calls. At 0.5 s, ten births a second give 5. At 1.4 s, 14 were
        // born and the 4 older than one second are gone. At 1.6 s, 10 from the rate stand beside
        // the 20 of the burst at 1.5 s.
        Assert.Equal(5, CountAfter(system, 0.5f));
        Assert.Equal(10, CountAfter(system, 0.9f));
        Assert.Equal(30, CountAfter(system, 0.2f));
        // The round ends, and with it the births.
        Assert.Equal(0, CountAfter(system, 1.6f));

        // Play begins a new round after the first has run out, so the count is 5 again after half
        // a second.
        system.Play();
        Assert.Equal(5, CountAfter(system, 0.5f));
        var below = new GameObject("Sparks", system.GameObject).AddComponent<ParticleSystem>();
        below.Simulate(0.5f);
        Assert.True(below.ParticleCount > 0);
        // Clear must reach the systems on child objects too, which is why Sparks hangs below Fire.
        system.Clear();
        Assert.Equal(0, system.ParticleCount);
        Assert.Equal(0, below.ParticleCount);
    }

    [Theory]
    [InlineData(ParticleSpace.Local, 0)]
    [InlineData(ParticleSpace.World, 5)]
    public void Particles_stay_with_their_object_or_in_the_world(ParticleSpace space, float place)
    {
        var system = new GameObject("Smoke").AddComponent<ParticleSystem>();
        system.Space = space;
        // A point shape without speed or gravity leaves a particle exactly where it was born, so
        // its position shows the space alone.
        system.Shape = EmitterShape.Point;
        system.Speed = default;
        system.Gravity = 0;
        system.Transform.Position = new(5, 0, 0);
        system.Simulate(0.2f);

        var particles = new Particle[8];
        Assert.Equal(2, system.GetParticles(particles));
        Assert.Equal(new float3(place, 0, 0), particles[0].Position);
        particles[0].Position = new(1, 2, 3);
        // Only the two living particles are handed back, as the array has room for eight.
        system.SetParticles(particles.AsSpan(0, 2));
        system.GetParticles(particles);
        Assert.Equal(new float3(1, 2, 3), particles[0].Position);
    }

    [Fact]
    public void A_line_shows_the_camera_its_flat_side_and_is_sorted_by_its_layer()
    {
        var material = new Material(Shader.Find("Unlit")!) { RenderQueue = 3000 };
        var line = new GameObject("Line").AddComponent<LineRenderer>();
        line.SharedMaterial = material;
        line.PointCount = 2;
        line.StartWidth = 2;
        line.EndWidth = 2;
        line.SortingLayer = "Foreground";
        (line[0], line[1]) = (new(-1, 0, 10), new(1, 0, 10));
        DrawingStage.Put(DrawingStage.NewMesh("pane"), material, new(0, 0, 5));

        var draws = _stage.Draw();

        // Both share a material and the line lies farther off, at z 10 against 5, so its sorting
        // layer is what puts it last.
        Assert.Equal(["pane", "Line"], draws.Select(draw => draw.Call.Mesh.Name));
        var corners = draws[1].Call.Mesh.Positions.ToArray();
        // A width of 2 around y 0 puts each corner at y 1 or -1.
        Assert.All(corners, corner => Assert.True(MathF.Abs(MathF.Abs(corner.Y) - 1) < 0.01f));
        var normal = Mathematics.Cross(corners[1] - corners[0], corners[3] - corners[0]);
        Assert.True(normal.Z < 0);
    }

    [Theory]
    [InlineData(0.5f)]
    [InlineData(0.04f)]
    public void A_trail_has_its_full_width_at_the_object_however_fast_that_is(float step)
    {
        var trail = new GameObject("Shot").AddComponent<TrailRenderer>();
        trail.SharedMaterial = DrawingStage.NewMaterial();
        trail.StartWidth = 1;
        trail.EndWidth = 1;
        trail.Transform.Position = new(0, 0, 10);
        // This draw lets the trail begin at its starting place; its result is not checked.
        _stage.Draw();
        for (var i = 1; i < 10; i++)
        {
            trail.Transform.Position = new(i * step, 0, 10);
            var corners = Assert.Single(_stage.Draw()).Call.Mesh.Positions;
            // The first two corners span the trail at the object, and their distance must be the
            // width of 1 even after a step of 0.04.
            Assert.Equal(1, Mathematics.Length(corners[1] - corners[0]), 1e-3f);
        }
    }

    public void Dispose() => _stage.Dispose();

    private static int CountAfter(ParticleSystem system, float seconds)
    {
        // The time is cut into ten equal steps, so births and deaths are worked out over several
        // updates, as in a running game.
        for (var i = 0; i < 10; i++)
            system.Simulate(seconds / 10);
        return system.ParticleCount;
    }
}
