using Engine.Maths;
using Engine.Objects;
using Framework.Presentation;

namespace Game.Places;

/// <summary>
/// Turns a still view, which is that of its object's place, towards what would stand beyond the edge of a narrow window.
/// </summary>
public sealed class NarrowView : Behaviour
{
    /// <summary>The shapes of windows, width to height, in which the view begins to turn and is turned as far as it can be.</summary>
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
