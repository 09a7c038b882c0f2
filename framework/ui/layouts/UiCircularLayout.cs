using Engine.Canvas;
using Engine.Maths;

namespace Framework.Ui;

/// <summary>A corner of the layout's area that an arc begins or ends at.</summary>
public enum AdaptivePoint { None, LeftBottom, LeftTop, RightTop, RightBottom }

/// <summary>Children on an arc. Angles are in degrees, counter-clockwise from straight up.</summary>
public class UiCircularLayout : LayoutGroup
{
    private float2 _center;
    private float _radius = 300, _preferredStep = 10, _minStep = 1, _start = -180, _end = 180, _alignment = 0.5f, _childRotation = 1;
    private AdaptivePoint _adaptiveStart, _adaptiveEnd;
    private bool m_FillClockwise = true;

    /// <summary>The centre of the circle, in the layout's own space.</summary>
    public float2 center { get => _center; set => Change(ref _center, value); }

    public float radius { get => _radius; set => Change(ref _radius, value); }

    /// <summary>The angle between two children, if there is room for it.</summary>
    public float preferredStep { get => _preferredStep; set => Change(ref _preferredStep, value); }

    public float minStep { get => _minStep; set => Change(ref _minStep, value); }

    /// <summary>The corner at which the arc begins, in place of the authored angle.</summary>
    public AdaptivePoint AdaptiveStart { get => _adaptiveStart; set => Change(ref _adaptiveStart, value); }
    public AdaptivePoint AdaptiveEnd { get => _adaptiveEnd; set => Change(ref _adaptiveEnd, value); }

    public float angelStart { get => _start; set => Change(ref _start, value); }
    public float angleEnd { get => _end; set => Change(ref _end, value); }

    /// <summary>Where the children stand in the range: 0 at its start, 1 at its end.</summary>
    public float alignment { get => _alignment; set => Change(ref _alignment, value); }

    /// <summary>How far each child turns with its angle.</summary>
    public float childRotation { get => _childRotation; set => Change(ref _childRotation, value); }

    public bool FillClockwise { get => m_FillClockwise; set => Change(ref m_FillClockwise, value); }

    public override void CalculateLayoutInputVertical()
    {
        if (Children.Count == 0)
            return;
        var start = AngleOf(_adaptiveStart, _start);
        var range = AngleOf(_adaptiveEnd, _end) - start;
        if (range < 0)
            range += 360;
        var step = MathF.Max(MathF.Min(range / Children.Count, _preferredStep), _minStep);
        var first = start + (range - step * (Children.Count - 1)) * _alignment;
        for (var i = 0; i < Children.Count; i++)
        {
            var angle = first + step * (m_FillClockwise ? Children.Count - 1 - i : i);
            var (sine, cosine) = MathF.SinCos(angle * Mathematics.DegreesToRadians);
            Children[i].LocalPosition = new(_center + _radius * new float2(-sine, cosine), 0);
            Children[i].LocalRotation = Mathematics.FromEuler(new(0, 0, angle * _childRotation));
        }
    }

    public override void SetLayoutHorizontal() { }

    public override void SetLayoutVertical() { }

    private float AngleOf(AdaptivePoint point, float authored)
    {
        if (point == AdaptivePoint.None)
            return authored;
        var area = RectTransform.Rect;
        var corner = new float2(
            point is AdaptivePoint.LeftBottom or AdaptivePoint.LeftTop ? area.Min.X : area.Max.X,
            point is AdaptivePoint.LeftBottom or AdaptivePoint.RightBottom ? area.Min.Y : area.Max.Y) - _center;
        return MathF.Atan2(-corner.X, corner.Y) / Mathematics.DegreesToRadians;
    }
}
