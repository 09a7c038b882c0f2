using System.Runtime.CompilerServices;
using Engine.Canvas;
using Engine.Maths;
using Engine.Objects;

namespace Engine.Motion;

[Flags]
internal enum JointValues
{
    None = 0,
    Position = 1 << AnimatedValue.Position,
    Rotation = 1 << AnimatedValue.Rotation,
    Scale = 1 << AnimatedValue.Scale,
    Opacity = 1 << AnimatedValue.Opacity,
}

/// <summary>How far a part is from how it rests.</summary>
internal record struct Pose(float3 Shift, Quaternion Turn, float3 Scale, float Opacity)
{
    public static readonly Pose Rest = new(default, Quaternion.Identity, float3.One, 1);

    public static Pose Mix(in Pose from, in Pose to, float part) => new(
        Mathematics.Lerp(from.Shift, to.Shift, part), Mathematics.Slerp(from.Turn, to.Turn, part),
        Mathematics.Lerp(from.Scale, to.Scale, part), Mathematics.Lerp(from.Opacity, to.Opacity, part));
}

/// <summary>
/// A part that clips move. All that play on it share this one, so that none takes the pose of another for the part's rest. Whatever
/// else moves the part, say a layout or a tower that aims, moves its rest.
/// </summary>
internal sealed class Joint
{
    private static readonly ConditionalWeakTable<Transform, Joint> Known = [];

    private readonly Transform _transform;
    private CanvasGroup? _group;
    private JointValues _moved;
    private float3 _restPosition;
    private float3 _position;
    private Quaternion _restRotation;
    private Quaternion _rotation;
    private float3 _restScale;
    private float3 _scale;

    private Joint(Transform transform) => _transform = transform;

    /// <summary>A screen element rests in relation to its anchors, wherever a new window size puts them.</summary>
    private float3 Position
    {
        get => _transform is RectTransform rect ? new(rect.AnchoredPosition, 0) : _transform.LocalPosition;
        set
        {
            if (_transform is RectTransform rect)
                rect.AnchoredPosition = new(value.X, value.Y);
            else
                _transform.LocalPosition = value;
        }
    }

    public static Joint Of(Transform transform) => Known.GetValue(transform, static transform => new(transform));

    public void Show(in Pose pose, JointValues values)
    {
        if (_transform.IsDestroyed)
            return;
        FindRest();
        if ((values & JointValues.Position) != 0)
            Position = _position = _restPosition + pose.Shift;
        if ((values & JointValues.Rotation) != 0)
            _transform.LocalRotation = _rotation = Mathematics.Multiply(_restRotation, pose.Turn);
        if ((values & JointValues.Scale) != 0)
            _transform.LocalScale = _scale = _restScale * pose.Scale;
        if ((values & JointValues.Opacity) != 0)
            (_group ??= _transform.GetComponent<CanvasGroup>() ?? _transform.GameObject.AddComponent<CanvasGroup>()).Alpha = pose.Opacity;
        _moved |= values;
    }

    private void FindRest()
    {
        if ((_moved & JointValues.Position) == 0 || Position != _position)
            _restPosition = Position;
        if ((_moved & JointValues.Rotation) == 0 || _transform.LocalRotation != _rotation)
            _restRotation = _transform.LocalRotation;
        if ((_moved & JointValues.Scale) == 0 || _transform.LocalScale != _scale)
            _restScale = _transform.LocalScale;
    }
}
