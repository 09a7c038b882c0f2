using Engine.Canvas;
using Framework.Ai;
using Framework.Presentation;

namespace Framework.Ui;

/// <summary>Finds where a place of the world is seen on the canvas of all screens.</summary>
public class WorldPositionToCanvasPosNod : MonoBehaviorNode
{
    public SharedVector3 WorldPos = new();
    public SharedVector2 UIPos = new();

    public override TaskReturn OnUpdate()
    {
        UIPos.Value = See(WorldPos.Value);
        return TaskReturn.Success;
    }

    /// <summary>Where a place of the world is seen, in the space of the root canvas.</summary>
    public static float2 See(float3 place)
    {
        var root = UiRoot.Instance!;
        var seen = CameraManager.Instance!.Camera.WorldToScreen(place);
        return ScreenSpace.ToLocal(root.RootCanvas.RectTransform, new(seen.X, seen.Y), root.UiCamera);
    }
}
