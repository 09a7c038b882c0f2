using Engine.Maths;
using Engine.Objects;
using Framework.Presentation;

namespace Game.Places;

/// <summary>
/// Turns the camera of a still view in narrow windows, towards what would otherwise be outside. It stands on an object at the view's
/// position.
/// </summary>
public sealed class NarrowView : Behaviour
{
    /// <summary>The aspect ratios at which the view starts to turn, and at which it has turned completely.</summary>
    private const float Wide = 1.3f, Narrow = 0.6f;

    public float3 Middle;

    protected override void OnFrame()
    {
        if (CameraManager.Instance is not { } view || view.Position != Transform.Position)
            return;
        var turn = Math.Clamp((Wide - view.Aspect) / (Wide - Narrow), 0, 1);
        var ahead = Middle - view.Position;
        view.Rotation = Mathematics.LookRotation(Mathematics.Normalise(ahead with { X = ahead.X * turn }), float3.UnitY);
    }
}
