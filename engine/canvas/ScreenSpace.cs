using System.Numerics;
using Engine.Drawing;
using Engine.Objects;

namespace Engine.Canvas;

/// <summary>Converts between pixels of the screen and areas of the interface, whatever their depth.</summary>
public static class ScreenSpace
{
    /// <summary>The place of a screen point in the rectangle's own space, as the camera sees it; without one, its canvas says.</summary>
    public static float2 ToLocal(RectTransform rect, float2 screenPoint, Camera? camera = null) =>
        Matrix3x2.Invert(FromLocal(rect, camera), out var toLocal) ? Vector2.Transform(screenPoint, toLocal) : default;

    public static float2 ToScreen(RectTransform rect, float2 localPoint, Camera? camera = null) =>
        Vector2.Transform(localPoint, FromLocal(rect, camera));

    public static bool Contains(RectTransform rect, float2 screenPoint, Camera? camera = null) =>
        Matrix3x2.Invert(FromLocal(rect, camera), out var toLocal) && rect.Rect.Contains(Vector2.Transform(screenPoint, toLocal));

    /// <summary>Brings the rectangle's pivot to a point of the screen: under the finger, or to a thing in the world.</summary>
    public static void Move(RectTransform rect, float2 screenPoint, Camera? camera = null)
    {
        if (rect.Parent is RectTransform parent)
            rect.LocalPosition = new(ToLocal(parent, screenPoint, camera), 0);
    }

    /// <summary>The distance between two points of a line of sight, long enough that rounding doesn't show far away.</summary>
    private const float Step = 1000;

    private static Matrix3x2 FromLocal(RectTransform rect, Camera? camera)
    {
        camera ??= rect.GameObject.GetComponentInParent<UiCanvas>()?.Root.Camera
            ?? throw new InvalidOperationException($"{rect} stands below no canvas with a camera.");
        var place = rect.LocalToWorld;
        var origin = camera.WorldToScreen(place.Translation);
        var x = camera.WorldToScreen(place.Point(new(Step, 0, 0))) - origin;
        var y = camera.WorldToScreen(place.Point(new(0, Step, 0))) - origin;
        return new(x.X / Step, x.Y / Step, y.X / Step, y.Y / Step, origin.X, origin.Y);
    }
}
