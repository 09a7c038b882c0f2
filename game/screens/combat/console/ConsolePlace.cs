using Engine.Drawing;
using Engine.Maths;
using Engine.Objects;

namespace Game.Screens;

/// <summary>
/// Keeps the combat console in the lower left corner of the camera's view for every shape of window, and the button of the bastion's skill
/// in the lower right corner. In a narrow window the console fills the width, and the button stands above it.
/// </summary>
public sealed class ConsolePlace : Behaviour
{
    /// <summary>The distance between the camera and the console.</summary>
    private const float Distance = 16;

    // The following sizes are in units of a screen that is 1080 high.
    private const float ScreenHeight = 1080;
    private const float Margin = 32;
    private const float Width = 800;

    /// <summary>The size of one unit of the console.</summary>
    internal const float Unit = 45;

    /// <summary>The distance between the button's centre and the right edge.</summary>
    private const float ButtonMargin = 88;

    /// <summary>The width below which there is no room for the button beside the console.</summary>
    private const float Narrow = 900;

    private static readonly Quaternion Tilt = Mathematics.FromEuler(new(34, 180, 0));

    public Transform Button = null!;
    public Transform Supply = null!;

    private float2 _seen;

    protected override void OnLateFrame() => FitView();

    internal void FitView()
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

        // The console faces the camera, so its x axis points to the left, and its z axis towards the viewer.
        var button = (left + ButtonMargin - width) / (Unit * size);
        Button.LocalScale = new(1 / size);
        Button.LocalPosition = width < Narrow ? new(button, 0.9f, -7.67f - 2.4f / size) : new(button, 0.9f, -0.5f);
        Supply.LocalPosition = width < Narrow ? new(6.7f, 0.9f, -10.34f) : new(-10.35f, 1, -1.06f);
    }
}
