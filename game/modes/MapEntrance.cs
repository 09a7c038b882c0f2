using Engine.Canvas;
using Engine.Input;
using Framework.Base;
using Framework.Presentation;
using Framework.Ui;
using Game.Screens;

namespace Game.Modes;

public class MapEntranceWrapper : ConfigurableComponentWrapper<MapEntrance>;

/// <summary>
/// Lets the player look around on a map that has no screen of its own yet: uncovers it once all its parts are there, ends the loading
/// screen, brings drags and pinches to the camera, and offers the way out.
/// </summary>
public class MapEntrance : ConfigurableComponent<MapEntranceWrapper>, IUpdate
{
    private const int EmptyBackground = 2;

    /// <summary>World units to a pixel by which two fingers part.</summary>
    private const float ZoomSpeed = 4 / 60f;

    private bool _isOnScreen;

    public override void OnStart()
    {
        base.OnStart();
        UiRoot.Instance!.SetBackground(EmptyBackground);
        CameraManager.Instance!.AllowChange = true;
        UIHelper.Show(Context, UIDefines.CityGate);
        CombatLoading.Finish();
    }

    public override void OnEnd()
    {
        base.OnEnd();
        CameraManager.Instance!.AllowChange = false;
    }

    public void Update()
    {
        var touches = Touches.All;
        if (touches.Length > 0 && touches[0].Phase == TouchPhase.Began)
            _isOnScreen = !UiEventSystem.Enabled || UiEventSystem.FindHit(touches[0].Aim) != null;
        if (_isOnScreen || touches.Length == 0)
            return;
        if (touches.Length == 1)
            CameraManager.Instance!.MoveView(touches[0].Delta, rangeLimit: true);
        else
            CameraManager.Instance!.ScaleView(Parting(touches[0], touches[1]) * ZoomSpeed);
    }

    /// <summary>By how many pixels two fingers are farther apart than in the last frame.</summary>
    private static float Parting(Touch one, Touch other) =>
        float2.Distance(one.Position, other.Position) - float2.Distance(one.Position - one.Delta, other.Position - other.Delta);
}
