/*
 * Checks footprints in two parts: the rule that decides when a foot has stepped, and the drawing
 * of prints left in the scene. The constructor sets up the manager before handing it to the
 * rendering together with the stage's camera. A test then puts prints down through Put and
 * advances time through Draw, which returns the draws as text.
 */
using Engine.Drawing;
using Engine.Maths;
using Engine.Objects;
using Framework.Presentation;
using Framework.Tests.Rendering;

namespace Framework.Tests.Presentation;

public sealed class FootprintTests : IDisposable
{
    private readonly RenderingStage _stage = new();
    private readonly FootprintManager _manager = new();

    public FootprintTests()
    {
        _manager.Initialize();
        _stage.Add(new FootprintFeature());
        FootprintRenderManager.SetExecution(_manager, _stage.Camera, 2);
    }

    public void Dispose()
    {
        _manager.OnEnd();
        _manager.Destroy();
        _stage.Dispose();
    }

    /// <summary>
    /// A step needs a rise above 0.5 and then a fall to about 0.1. In the third case 0.6 lifts the
    /// foot, 0.2 is still too high, and the two low values at the end give one step between them.
    /// </summary>
    [Theory]
    [InlineData(1, 0f, 0f)]
    [InlineData(0, 0.4f, 0.2f, 0.4f)]
    [InlineData(1, 0.4f, 0.6f, 0.2f, 0.4f, 0.1f, 0f)]
    public void A_foot_steps_when_it_was_lifted_and_stands_again(int steps, params float[] heights)
    {
        var status = heights[0] == 0 ? FootstepStatus.Lift : FootstepStatus.Stand;
        // The status is carried from one height to the next by reference, so the order of the
        // heights matters.
        Assert.Equal(steps, heights.Count(height => Footstep.Update(ref status, height, standY: 0.1f, liftY: 0.5f)));
    }

    [Fact]
    public void Prints_with_one_relief_are_one_draw_and_without_any_there_is_none()
    {
        var (relief, other) = (new Texture2D(1, 1), new Texture2D(1, 1));
        Assert.Equal("", Draw());
        foreach (var map in new[] { relief, relief, other })
            Put(map);
        Assert.Equal("Kelvor/Footprint[0] Kelvor/Footprint[0]", Draw());
        Assert.Equal([2, 1], _stage.Device.Draws.Take(2).Select(draw => draw.Call.Count));
        var place = _stage.Device.Draws[0].Matrices[0];
        Assert.Equal(new(3, 0, 5), place.Point(default));
        // The leg is pitched by 20 degrees, yet the print's up axis still ends at height 1, so the
        // print lies flat.
        Assert.Equal(1, MathF.Round(place.Point(new(0, 1, 0)).Y, 3));
        // Twice 0.3 seconds is more than the 0.5 that a print lasts, so the third drawing finds
        // none.
        Draw(0.3);
        Draw(0.3);
        Assert.Equal("", Draw());
        Assert.Equal(0, _manager.footprintCount);
        Assert.Empty(_stage.Errors);
    }

    private string Draw(double seconds = 0.02)
    {
        // The frame of the manager comes before the drawing.
        _manager.LateUpdate();
        return _stage.Draw(seconds);
    }

    private void Put(Texture2D relief)
    {
        var leg = new GameObject("Leg");
        leg.Transform.Position = new(3, 0, 5);
        leg.Transform.Rotation = Mathematics.FromEuler(new(20, 90, 0));
        var foot = new GameObject("Foot", leg);
        // The foot stays inactive until relief and duration are set, because activating it is what
        // leaves the print.
        foot.SetActive(false);
        var generator = foot.AddComponent<FootprintGenerator>();
        generator.NormalMap = relief;
        generator.Duration = 0.5f;
        foot.SetActive(true);
    }
}
