using Engine.Objects;
using Orvek.UIControls;

namespace Tools;

/// <summary>A list without anything to copy for its records would stay empty, whatever the code gives it.</summary>
public sealed class ListItems : IContentCheck
{
    public IEnumerable<string> FindProblems(ContentFolder content)
    {
        foreach (var source in content.Assets)
        {
            var lists = new List<UiList>();
            (source.Asset as GameObject)?.GetComponentsInChildren(lists, includeInactive: true);
            foreach (var list in lists)
            {
                if (!ChildrenOf(list.Transform).Prepend(list.Transform).Any(HasItem))
                    yield return $"{source}: the list {list.Transform.Parent?.Name}/{list.Name} has no <items> with an item";
            }
        }
    }

    private static bool HasItem(Transform place) => place.GetComponent<UiListitemTemplate>() is { } template
        && (template.Template != null || ChildrenOf(place).Any(child => child.GetComponent<UiListitem>() != null));

    private static IEnumerable<Transform> ChildrenOf(Transform parent) => Enumerable.Range(0, parent.ChildCount).Select(parent.GetChild);
}
