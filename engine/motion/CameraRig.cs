using Engine.Drawing;
using Engine.Machine;
using Engine.Maths;
using Engine.Objects;

namespace Engine.Motion;

/// <summary>Keeps its object's camera at the active <see cref="VirtualCamera"/>, and glides over when another becomes active.</summary>
[FrameOrder(1000)]
public sealed class CameraRig : Behaviour
{
    private VirtualCamera? _live;
    private float3 _fromPosition;
    private Quaternion _fromRotation;
    private Lens _fromLens;
    private float _gliding;

    /// <summary>Seconds of the way from one virtual camera to another.</summary>
    public float GlideSeconds { get; set; } = 1;

    protected override void OnLateFrame()
    {
        if (VirtualCamera.Highest is not { } highest || GetComponent<Camera>() is not { } camera)
            return;
        if (highest != _live)
            Change(highest, camera);
        else
            highest.Track(GameTime.Delta);

        _gliding += GameTime.Delta;
        var part = _gliding < GlideSeconds ? EaserMath.sinEaseInOut(_gliding / GlideSeconds) : 1;
        Transform.Position = Mathematics.Lerp(_fromPosition, highest.Transform.Position, part);
        Transform.Rotation = Mathematics.Slerp(_fromRotation, highest.Transform.Rotation, part);
        Lens.Mix(_fromLens, highest.Lens, part).Fit(camera);
    }

    private void Change(VirtualCamera to, Camera camera)
    {
        // The first one has nothing to come from.
        _gliding = _live == null ? GlideSeconds : 0;
        _fromPosition = Transform.Position;
        _fromRotation = Transform.Rotation;
        _fromLens = Lens.Of(camera);
        _live = to;
        to.Track(float.PositiveInfinity);
    }
}
