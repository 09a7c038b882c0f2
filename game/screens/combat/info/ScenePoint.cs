using Engine.Canvas;
using Engine.Objects;
using Framework.Presentation;

namespace Game.Screens;

/// <summary>Finds where points of the world are seen in the interface.</summary>
internal static class ScenePoint
{
    /// <summary>In the rectangle's own space.</summary>
    public static float2 ToLocal(float3 position, RectTransform rect)
    {
        var pixel = CameraManager.Instance!.Camera.WorldToScreen(position);
        return ScreenSpace.ToLocal(rect, new(pixel.X, pixel.Y));
    }
}
