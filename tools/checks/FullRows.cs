using Engine.Canvas;
using Engine.Objects;

namespace Tools;

/// <summary>What stands in a row of a fixed width fits into it: it would push the last part out, perhaps off the screen.</summary>
public sealed class FullRows : IContentCheck
{
    public IEnumerable<string> FindProblems(ContentFolder content) =>
        from source in content.Assets
        from row in FindRows(source.Asset as GameObject)
        let area = row.RectTransform
        let isFixed = area.AnchorMin.X == area.AnchorMax.X && row.GetComponent<ContentFitter>() == null
            && area.Parent?.GameObject.GetComponent<LayoutGroup>() == null
        where isFixed && row.minWidth > area.SizeDelta.X
        select $"{source}: the row {row.Name} is {area.SizeDelta.X} wide, but what stands in it {row.minWidth}";

    /// <summary>All rows with their needs, the inner ones measured first. Columns often hold parts that aren't shown together.</summary>
    private static IEnumerable<LinearLayout> FindRows(GameObject? asset)
    {
        var layouts = new List<LinearLayout>();
        asset?.GetComponentsInChildren(layouts, includeInactive: true);
        layouts.Reverse();
        layouts.ForEach(layout => layout.CalculateLayoutInputHorizontal());
        return layouts.Where(layout => !layout.IsVertical);
    }
}
