namespace Engine.Canvas;

/// <summary>Children in cells of one size, row by row or column by column.</summary>
public sealed class GridLayout : LayoutGroup
{
    /// <summary>Units that may be missing in an area that was made for just so many cells.</summary>
    private const float Tolerance = 0.01f;

    private float2 _cellSize = new(100);
    private float2 _spacing;
    private bool _fillsColumns, _startsBelow;
    private int _fixedCount;

    public float2 CellSize { get => _cellSize; set => Change(ref _cellSize, value); }
    public float2 Spacing { get => _spacing; set => Change(ref _spacing, value); }

    /// <summary>Whether the children go down first, and then to the next column.</summary>
    public bool FillsColumns { get => _fillsColumns; set => Change(ref _fillsColumns, value); }

    /// <summary>Whether the first row is the lowest.</summary>
    public bool StartsBelow { get => _startsBelow; set => Change(ref _startsBelow, value); }

    /// <summary>How many children stand in each row, or column where it fills those; 0 for as many as there is room.</summary>
    public int FixedCount { get => _fixedCount; set => Change(ref _fixedCount, value); }

    public override float minWidth => Length(0, _fillsColumns || _fixedCount > 0 ? Count(0) : 1);
    public override float preferredWidth => Length(0, Count(0));
    public override float minHeight => Length(1, Count(1));
    public override float preferredHeight => minHeight;

    public override void CalculateLayoutInputVertical() { }

    public override void SetLayoutHorizontal() => Arrange(0);

    public override void SetLayoutVertical() => Arrange(1);

    private int RunAxis => _fillsColumns ? 1 : 0;

    /// <summary>The number of cells in a row, or in a column if those are filled first.</summary>
    private int Run
    {
        get
        {
            if (_fixedCount > 0)
                return _fixedCount;
            var cell = _cellSize[RunAxis] + _spacing[RunAxis];
            var room = RectTransform.Rect.Size[RunAxis] - PaddingOn(RunAxis) + _spacing[RunAxis] + Tolerance;
            return cell > 0 ? Math.Max(1, (int)(room / cell)) : 1;
        }
    }

    private int Count(int axis) => axis == RunAxis ? Math.Min(Run, Children.Count) : (Children.Count + Run - 1) / Run;

    private float Length(int axis, int cells) =>
        PaddingOn(axis) + MathF.Max(0, cells * (_cellSize[axis] + _spacing[axis]) - _spacing[axis]);

    private void Arrange(int axis)
    {
        var run = Run;
        var free = RectTransform.Rect.Size[axis] - Length(axis, Count(axis));
        var start = PaddingBefore(axis) + MathF.Max(0, free) * AlignmentOn(axis);
        for (var i = 0; i < Children.Count; i++)
        {
            var cell = axis == RunAxis ? i % run : i / run;
            if (axis == 1 && _startsBelow)
                cell = Count(axis) - 1 - cell;
            Place(Children[i], axis, start + cell * (_cellSize[axis] + _spacing[axis]), _cellSize[axis]);
        }
    }
}
