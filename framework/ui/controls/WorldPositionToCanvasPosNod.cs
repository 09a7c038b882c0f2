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
        var root = UiRoot.Instance!;
        var seen = CameraManager.Instance!.Camera.WorldToScreen(WorldPos.Value);
        UIPos.Value = ScreenSpace.ToLocal(root.RootCanvas.RectTransform, new(seen.X, seen.Y), root.UiCamera);
        return TaskReturn.Success;
    }
}
