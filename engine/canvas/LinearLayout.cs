/*
 * Sizes a group from its children and then deals its area out to them, one axis at a time.
 * Measuring an axis stores the sums or maxima of its children in _width or _height, padding
 * included. Arranging along the direction reads these back to divide the actual room, so an axis
 * must be measured before it is set. Across the direction each child is placed by itself.
 */
using Engine.Objects;

namespace Engine.Canvas;

/// <summary>
/// Children side by side, or one below the other. Those that name no size of their own fill the group across its direction.
/// </summary>
public sealed class LinearLayout : LayoutGroup
{
    private bool _isVertical;
    private float _spacing;
    private Sizes _width, _height;

    private readonly record struct Sizes(float Min, float Preferred, float Flexible);

    public bool IsVertical { get => _isVertical; set => Change(ref _isVertical, value); }

    /// <summary>The distance between one child and the next.</summary>
    public float Spacing { get => _spacing; set => Change(ref _spacing, value); }

    public override float minWidth => _width.Min;
    public override float preferredWidth => _width.Preferred;
    public override float flexibleWidth => _width.Flexible;
    public override float minHeight => _height.Min;
    public override float preferredHeight => _height.Preferred;
    public override float flexibleHeight => _height.Flexible;

    public override void CalculateLayoutInputHorizontal()
    {
        base.CalculateLayoutInputHorizontal();
        _width = Measure(0);
    }

    public override void CalculateLayoutInputVertical() => _height = Measure(1);

    public override void SetLayoutHorizontal() => Arrange(0);

    public override void SetLayoutVertical() => Arrange(1);

    /// <summary>
    /// Axis 0 is horizontal and 1 vertical. The first comparison is made first: axis 0 with
    /// _isVertical false gives false == false, so a horizontal group runs along axis 0.
    /// </summary>
    private bool IsAlong(int axis) => axis == 1 == _isVertical;

    private Sizes Measure(int axis)
    {
        var (min, preferred, flexible) = (0f, 0f, 0f);
        foreach (var child in Children)
        {
            var (childMin, childPreferred) = (LayoutSizes.Min(child, axis), LayoutSizes.Preferred(child, axis));
            if (IsAlong(axis))
            {
                min += childMin + _spacing;
                preferred += childPreferred + _spacing;
                flexible += LayoutSizes.Flexible(child, axis);
            }
            else
            {
                // Across the direction the largest child decides, and flexible stays 0.
                min = MathF.Max(min, childMin);
                preferred = MathF.Max(preferred, childPreferred);
            }
        }
        // The loop added a spacing after every child, one more than there are gaps. An empty group
        // added none, so nothing may be taken back.
        if (IsAlong(axis) && Children.Count > 0)
        {
            min -= _spacing;
            preferred -= _spacing;
        }
        return new(min + PaddingOn(axis), preferred + PaddingOn(axis), flexible);
    }

    private void Arrange(int axis)
    {
        var room = RectTransform.Rect.Size[axis];
        if (!IsAlong(axis))
        {
            foreach (var child in Children)
            {
                var free = room - PaddingOn(axis);
                var size = LayoutSizes.HasOwnSize(child, axis) ? MathF.Min(free, LayoutSizes.Preferred(child, axis)) : free;
                Place(child, axis, PaddingBefore(axis) + (free - size) * AlignmentOn(axis), size);
            }
            return;
        }
        var wanted = axis == 0 ? _width : _height;
        // Between the least and the preferred size all children give way alike; what is left beyond goes to the flexible ones.
        var part = wanted.Preferred > wanted.Min ? Math.Clamp((room - wanted.Min) / (wanted.Preferred - wanted.Min), 0, 1) : 1;
        // With least 100, preferred 200 and room 150, part is 0.5 and nothing is left over. With
        // room 260 and a flexible sum of 2, part is 1 and each flexible unit gets 30. Below the
        // least size part stays 0, and the children run past the area.
        var surplus = MathF.Max(0, room - wanted.Preferred);
        var share = wanted.Flexible > 0 ? surplus / wanted.Flexible : 0;
        // Flexible children use up the whole surplus, so alignment shifts the row only when there
        // are none.
        var at = PaddingBefore(axis) + (wanted.Flexible > 0 ? 0 : surplus * AlignmentOn(axis));
        foreach (var child in Children)
        {
            var min = LayoutSizes.Min(child, axis);
            var size = min + (LayoutSizes.Preferred(child, axis) - min) * part + LayoutSizes.Flexible(child, axis) * share;
            Place(child, axis, at, size);
            at += size + _spacing;
        }
    }
}
