/*
 * Lets an author state an object's sizes, and fits an object to the sizes that its components ask
 * for. LayoutElement only answers questions from LayoutSizes, while ContentFitter asks LayoutSizes
 * and sets the result when LayoutPass calls it. Both mark their object for the pass rather than
 * resizing it at once.
 */
namespace Engine.Canvas;

/// <summary>Sizes that an author gives to an object. They win over those that the object works out; below 0 is none.</summary>
public sealed class LayoutElement : UiBehaviour, ILayoutElement
{
    private float2 _min = new(-1), _preferred = new(-1), _flexible = new(-1);
    private bool _ignoreLayout;

    public float2 Min { get => _min; set => Change(ref _min, value); }
    public float2 Preferred { get => _preferred; set => Change(ref _preferred, value); }
    public float2 Flexible { get => _flexible; set => Change(ref _flexible, value); }

    public float minWidth => _min.X;
    public float preferredWidth => _preferred.X;
    public float flexibleWidth => _flexible.X;
    public float minHeight => _min.Y;
    public float preferredHeight => _preferred.Y;
    public float flexibleHeight => _flexible.Y;
    /// <summary>
    /// Above the 0 of labels and, by default, groups, so LayoutSizes takes these sizes first; one
    /// below 0 is skipped and theirs counts.
    /// </summary>
    public int layoutPriority => 1;
    public bool ignoreLayout { get => _ignoreLayout; set => Change(ref _ignoreLayout, value); }

    public void CalculateLayoutInputHorizontal() { }

    public void CalculateLayoutInputVertical() { }

    private void Change<T>(ref T field, T value)
    {
        field = value;
        LayoutPass.Mark(RectTransform);
    }
}

/// <summary>Makes its object as large as its contents want it.</summary>
public sealed class ContentFitter : UiBehaviour, ILayoutController
{
    public bool FitsWidth { get; set; }
    public bool FitsHeight { get; set; }

    public void SetLayoutHorizontal()
    {
        // LayoutPass runs this before a group on the same object, which then places its children
        // in the new width.
        if (FitsWidth)
            RectTransform.SetSize(0, LayoutSizes.Preferred(RectTransform, 0));
    }

    public void SetLayoutVertical()
    {
        // Heights are asked for after all widths are set, so a wrapped text has its final lines
        // here.
        if (FitsHeight)
            RectTransform.SetSize(1, LayoutSizes.Preferred(RectTransform, 1));
    }

    protected override void OnEnabled() => LayoutPass.Mark(RectTransform);
}
