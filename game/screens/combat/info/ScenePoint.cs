using Engine.Canvas;
using Engine.Objects;
using Framework.Presentation;

namespace Game.Screens;

/// <summary>Finds the positions in the interface at which points of the world are seen.</summary>
internal static class ScenePoint
{
    /// <summary>The position of a point of the world in the space of a rectangle.</summary>
    public static float2 ToLocal(float3 position, RectTransform rect)
    {
        var pixel = CameraManager.Instance!.Camera.WorldToScreen(position);
        return ScreenSpace.ToLocal(rect, new(pixel.X, pixel.Y));
    }
}
