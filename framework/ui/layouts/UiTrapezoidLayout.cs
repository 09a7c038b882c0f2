/*
 * Lays out children as equal cells in a zig-zag. CalculateLayoutInputVertical does the whole work,
 * so both SetLayout overrides are empty: it finds the chosen corner inside the padding, counts the
 * steps that fit before a turn, then sizes and places each child. Only the to-and-fro axis is
 * fitted to the area; along the other, many children can run past its edge.
 */
using Engine.Canvas;

namespace Framework.Ui;

public enum CornerHorizontal { Left, Right }

public enum CornerVertical { Up, Down }

/// <summary>
/// The order matters: the value is cast to an axis index, 0 for X.
/// </summary>
public enum Axis { Horizontal, Vertical }

/// <summary>Children in a zig-zag: to and fro along one axis, and always one further on the other.</summary>
public class UiTrapezoidLayout : LayoutGroup
{
    private CornerHorizontal m_StartCornerHorizontal;
    private CornerVertical m_StartCornerVertical;
    private Axis m_StartAxis;
    private float2 m_CellSize = new(100);
    private float2 m_Spacing;

    public CornerHorizontal startCornerHorizontal { get => m_StartCornerHorizontal; set => Change(ref m_StartCornerHorizontal, value); }
    public CornerVertical startCornerVertical { get => m_StartCornerVertical; set => Change(ref m_StartCornerVertical, value); }

    /// <summary>The axis on which the children go to and fro.</summary>
    public Axis startAxis { get => m_StartAxis; set => Change(ref m_StartAxis, value); }

    public float2 cellSize { get => m_CellSize; set => Change(ref m_CellSize, value); }
    public float2 spacing { get => m_Spacing; set => Change(ref m_Spacing, value); }

    public override void CalculateLayoutInputVertical()
    {
        var (size, pivot) = (RectTransform.Rect.Size, RectTransform.Pivot);
        var free = size - new float2(Padding.Horizontal, Padding.Vertical);
        var (isRight, isDown) = (m_StartCornerHorizontal == CornerHorizontal.Right, m_StartCornerVertical == CornerVertical.Down);
        var way = new float2(isRight ? -1 : 1, isDown ? 1 : -1);
        // Local space starts at the pivot, so the edges depend on it.
        var corner = new float2(
            -size.X * pivot.X + Padding.Left + (isRight ? free.X : 0), size.Y * (1 - pivot.Y) - Padding.Top - (isDown ? free.Y : 0));
        var axis = (int)m_StartAxis;
        var step = m_CellSize + m_Spacing;
        // Steps in one run, one less than the cells that fit. The last cell needs no spacing after
        // it: 320 free, cells of 100 and spacing 10 give 330 / 110 = 3 cells, so 2 steps.
        var turn = step[axis] > 0 ? Math.Max(0, (int)((free[axis] + m_Spacing[axis]) / step[axis]) - 1) : 0;
        for (var i = 0; i < Children.Count; i++)
        {
            // Where only one fits there is no turning back, and they go down a diagonal.
            var run = turn > 0 ? i / turn : 0;
            // Even runs count up, odd ones back down: with a turn of 2, children 0 to 5 get lanes
            // 0, 1, 2, 1, 0, 1.
            var lane = run % 2 == 0 ? i - run * turn : (run + 1) * turn - i;
            var cell = m_StartAxis == Axis.Horizontal ? new float2(lane, i) : new float2(i, lane);
            Children[i].SetSize(0, m_CellSize.X);
            Children[i].SetSize(1, m_CellSize.Y);
            Children[i].LocalPosition = new(corner + way * (m_CellSize / 2 + step * cell), 0);
        }
    }

    public override void SetLayoutHorizontal() { }

    public override void SetLayoutVertical() { }
}
