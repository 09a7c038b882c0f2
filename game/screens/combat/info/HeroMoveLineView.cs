/*
 * Draws a line between two positions in the world by stretching and turning one rectangle. SetUI
 * places the start and resets the length to zero; SetUITarget then derives length and angle from
 * that start, so it must be called after SetUI, and again whenever the start moves. OnStart makes
 * both calls if the parameter holds two points, and otherwise leaves them to callers.
 */
using Engine.Drawing;
using Engine.Maths;
using Engine.Objects;
using Framework.Base;
using Framework.Presentation;
using Framework.Ui;

namespace Game.Screens;

/// <summary>A line from a hero to the place where the player sends him.</summary>
public class HeroMoveLineView : HeroMoveLineViewBase, IIndicatorUI, IIndicatorUITarget
{
    /// <summary>
    /// Null until OnInitialized. Before that, SetUI and SetUITarget do nothing, while SetVisible
    /// keeps its value for later.
    /// </summary>
    private RectTransform? _lineRect;

    /// <summary>Whether the line is visible. This may be set before the line exists.</summary>
    private bool _active = true;

    /// <summary>The line between two points within the camera's view.</summary>
    public override object MakeExample(RunnableNode context)
    {
        const int ahead = 20;
        var camera = CameraManager.Instance!.Camera;
        var middle = new float3(Display.Width / 2, Display.Height / 2, ahead);
        // The second point lies at 75% of the screen's width and 70% of its height, at the same
        // depth.
        return (camera.ScreenToWorld(middle), camera.ScreenToWorld(middle * new float3(1.5f, 1.4f, 1)));
    }

    protected override void OnInitialized()
    {
        base.OnInitialized();
        _lineRect = m_Line.Transform;
        m_Line.Active = _active;
    }

    public override void OnStart()
    {
        base.OnStart();
        if (Parameter is not (float3 from, float3 to))
            return;
        SetUI(from, Quaternion.Identity, new(1));
        SetUITarget(to, Quaternion.Identity, new(1));
    }

    public void SetVisible(bool visible)
    {
        _active = visible;
        if (_lineRect != null)
            m_Line.Active = visible;
    }

    public void SetUI(float3 position, Quaternion rotation, float3 scale)
    {
        if (_lineRect == null)
            return;
        _lineRect.LocalPosition = new(FindPlace(position), 0);
        _lineRect.LocalScale = scale;
        _lineRect.LocalRotation = rotation;
        _lineRect.SizeDelta = new(0, _lineRect.SizeDelta.Y);
    }

    public void SetUITarget(float3 position, Quaternion rotation, float3 scale)
    {
        if (_lineRect == null)
            return;
        // A way of (30, 40) gives a length of 50 and an angle of about 53 degrees. The rotation
        // and scale passed in are not used.
        var way = FindPlace(position) - new float2(_lineRect.LocalPosition.X, _lineRect.LocalPosition.Y);
        _lineRect.SizeDelta = new(way.Length(), _lineRect.SizeDelta.Y);
        _lineRect.LocalRotation = Mathematics.FromEuler(new(0, 0, MathF.Atan2(way.Y, way.X) * (180 / MathF.PI)));
    }

    private float2 FindPlace(float3 position) => ScenePoint.ToLocal(position, (RectTransform)_lineRect!.Parent!);
}
