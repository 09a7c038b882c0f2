/*
 * Counts the lines that VisualDebug draws for physics shapes. Drawing needs a camera frame, so a
 * Drawer on the stage's camera runs the test's action in its callback, with VisualDebug.Frame set
 * for just that time. Afterwards the tests read the recorded draws and work out the lines from the
 * number of vertices.
 */
using Engine.Drawing;
using Engine.Objects;
using Framework.Presentation;
using Framework.Tests.Rendering;
using Framework.World;

namespace Framework.Tests.Presentation;

public sealed class VisualDebugTests : IDisposable
{
    private const int CornersOfLine = 4;

    private readonly RenderingStage _stage = new();

    public void Dispose() => _stage.Dispose();

    [Theory]
    // Three circles of 24 lines.
    [InlineData(PhysicsShapeType.Sphere, 72)]
    // Two circles of 24 lines, 14 lines between them, and one from the middle of each to its edge.
    [InlineData(PhysicsShapeType.Cylinder, 64)]
    // Twelve edges and an arrow.
    [InlineData(PhysicsShapeType.Box, 15)]
    // Six lines of an arc below and above, four lines between them, and two from the middles.
    [InlineData(PhysicsShapeType.Sector, 18)]
    [InlineData(PhysicsShapeType.Ray, 1)]
    [InlineData(PhysicsShapeType.Capsule, 0)]
    public void Each_shape_has_its_lines(PhysicsShapeType type, int lines)
    {
        var shape = new PhysicsShape { Type = type, Values = new(2, 4, 1.5f) };
        Draw(() => VisualDebug.DrawPhysicsShape(shape, new(0, 0, 9), 1, Quaternion.Identity, VisualDebugDisplay.GL, Colour.White));
        // Draws are picked by material name, so others in the frame don't count. The capsule gives
        // no such draw, and the sum of nothing is its expected 0.
        var drawn = _stage.Device.Draws.Where(draw => draw.Call.Material.Name == "UI/Default");
        Assert.Equal(lines, drawn.Sum(draw => draw.Call.Mesh.VertexCount / CornersOfLine));
        Assert.Empty(_stage.Errors);
    }

    [Fact]
    public void An_arrow_without_length_has_no_head_and_an_arc_of_less_than_half_a_radian_no_line()
    {
        Draw(() =>
        {
            using var lines = new ViaualDisplay(VisualDebugDisplay.GL, VisualDebug._material, Colour.White);
            lines.Arrow(float3.One, float3.One);
            lines.Circle(default, float3.UnitY, float3.UnitZ, 1, 0.4f);
        });
        // An arrow normally has three lines, as in the box with 12 + 3. Without length one is
        // left, and the arc of 0.4 adds none, so the mesh has four corners.
        Assert.Equal(CornersOfLine, _stage.Device.Draws[^1].Call.Mesh.VertexCount);
    }

    private void Draw(Action draw)
    {
        // The action is set before Run, so it is in place when the camera calls back.
        _stage.Camera.GameObject.AddComponent<Drawer>().Draw = draw;
        _stage.Run();
    }

    private sealed class Drawer : Behaviour, ICameraDrawnHandler
    {
        [field: NonSerialized]
        public Action Draw { get; set; } = () => { };

        public void OnCameraDrawn(CameraFrame frame)
        {
            VisualDebug.Frame = frame;
            Draw();
            VisualDebug.Frame = null;
        }
    }
}
