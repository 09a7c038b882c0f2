using Engine.Drawing;
using Engine.Maths;
using Engine.Objects;

namespace Game.Screens;

/// <summary>
/// Keeps the combat console in the lower left corner of its camera's view, whatever the window's shape, and the button of the bastion's
/// skill in the lower right one. In a narrow window the console fills the width, and the button stands above it.
/// </summary>
public sealed class ConsolePlace : Behaviour
{
    /// <summary>How far before the camera it stands.</summary>
    private const float Distance = 16;

    // All that follows is in units of a screen that is 1080 high.
    private const float ScreenHeight = 1080;
    private const float Margin = 32;
    private const float Width = 800;

    /// <summary>The size of one unit of the console.</summary>
    internal const float Unit = 45;

    /// <summary>From the button's middle to the right edge.</summary>
    private const float ButtonMargin = 88;

    /// <summary>Below this width there is no room beside the console.</summary>
    private const float Narrow = 900;

    private static readonly Quaternion Tilt = Mathematics.FromEuler(new(34, 180, 0));

    public Transform Button = null!;
    public Transform Supply = null!;

    private float2 _seen;

    protected override void OnLateFrame()
    {
        if (GameObject.GetComponentInParent<Camera>() is not { } camera || _seen == new float2(camera.Aspect, camera.FieldOfView))
            return;
        _seen = new(camera.Aspect, camera.FieldOfView);
        var pixel = 2 * Distance * MathF.Tan(camera.FieldOfView / 2 * Mathematics.DegreesToRadians) / ScreenHeight;
        var width = ScreenHeight * camera.Aspect;
        var size = MathF.Min(1, (width - 2 * Margin) / Width);
        // The console's origin is the middle of its foot.
        var left = Margin + Width / 2 * size;
        Transform.LocalPosition = new((left - width / 2) * pixel, (Margin - ScreenHeight / 2) * pixel, Distance);
        Transform.LocalRotation = Tilt;
        Transform.LocalScale = new(Unit * pixel * size);

        // Seen from behind the desk, x leads to the left and z towards the viewer.
        var button = (left + ButtonMargin - width) / (Unit * size);
        Button.LocalScale = new(1 / size);
        Button.LocalPosition = width < Narrow ? new(button, 0.9f, -7.67f - 2.4f / size) : new(button, 0.9f, -0.5f);
        Supply.LocalPosition = width < Narrow ? new(6.7f, 0.9f, -10.34f) : new(-10.35f, 1, -1.06f);
    }
}
