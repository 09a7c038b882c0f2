using Engine.Canvas;
using Engine.Objects;

namespace Orvek.UIControls;

/// <summary>Scales its element up until it covers its parent, however wide the window is.</summary>
public sealed class UiCover : UiBehaviour
{
    protected override void OnFrame()
    {
        var (window, size) = (((RectTransform)RectTransform.Parent!).Rect.Size, RectTransform.Rect.Size);
        var scale = new float3(MathF.Max(1, MathF.Max(window.X / size.X, window.Y / size.Y)));
        if (RectTransform.LocalScale != scale)
            RectTransform.LocalScale = scale;
    }
}
