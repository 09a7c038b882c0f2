/*
 * Checks that a camera's ways between world and screen undo each other, with perspective and
 * without, and agree with the matrices given to the device. Screen points start at the lower left,
 * with the distance ahead as z.
 */
using Engine.Maths;

namespace Engine.Tests.Drawing;

public sealed class CameraTests : IDisposable
{
    private readonly DrawingStage _stage = new();

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void Screen_points_and_the_world_lead_to_each_other(bool orthographic)
    {
        _stage.Device.WindowSize = (800, 400);
        // Drawn once after the window has its size; the numbers below count on 800 × 400 with the
        // centre at 400, 200.
        _stage.Draw();
        var camera = _stage.Camera;
        camera.IsOrthographic = orthographic;
        camera.Transform.Position = new(3, 4, -5);
        camera.Transform.Rotation = Mathematics.FromEuler(new(20, 30, 0));

        var ahead = camera.Transform.Position + camera.Transform.Forward * 10;
        Near(new(400, 200, 10), camera.WorldToScreen(ahead));
        var upperRight = camera.WorldToScreen(ahead + camera.Transform.Right + camera.Transform.Up);
        Assert.True(upperRight is { X: > 400, Y: > 200 });

        var place = ahead + camera.Transform.Right * 2 + camera.Transform.Up;
        var seen = camera.WorldToScreen(place);
        Near(place, camera.ScreenToWorld(seen));
        var (origin, direction) = camera.RayThrough(new(seen.X, seen.Y));
        // Going the plain distance along the ray only ends at the place if the direction has
        // length 1.
        Near(place, origin + direction * Mathematics.Length(place - origin));

        // The device sees the point in the same place.
        var clip = camera.Projection * camera.View * new float4(place, 1);
        // Clip space runs from -1 to 1, so adding 1 and multiplying by half the window gives
        // pixels.
        Near(new(seen.X, seen.Y, 0), new((clip.X / clip.W + 1) * 400, (clip.Y / clip.W + 1) * 200, 0));
        Assert.InRange(clip.Z / clip.W, -1, 1);
    }

    public void Dispose() => _stage.Dispose();

    private static void Near(float3 expected, float3 actual) =>
        Assert.True(Mathematics.Length(expected - actual) < 0.01f, $"{actual} in place of {expected}");
}
