/*
 * Goes from each active GameObject asset to its lists, from a list to its templates, and from a
 * template to the item that it copies. The keys of that item are then held against the business
 * class that the template's provider creates. Keys and unwritten classes are recognised by
 * reflection, through the name of the generic base class and the prefix of its fields.
 */
using System.Reflection;
using Engine.Objects;
using Framework.Ui;
using Orvek.UIControls;

namespace Tools;

/// <summary>
/// A list without anything to copy for its records would stay empty, whatever the code gives it. What is copied is filled by the class
/// that is named beside it, and has the keys that this class was made for.
/// </summary>
public sealed class ListItems : IContentCheck
{
    /// <summary>
    /// DeclaredOnly leaves out inherited methods, so that those of the base class don't make an
    /// empty class look written.
    /// </summary>
    private const BindingFlags Own = BindingFlags.Instance | BindingFlags.Public | BindingFlags.NonPublic | BindingFlags.DeclaredOnly;
    private const string MadeBase = "BusinessBase`1", MadeField = "m_";

    public IEnumerable<string> FindProblems(ContentFolder content) =>
        from source in content.Assets
        from list in FindLists(source.Asset as GameObject)
        from problem in FindProblems(list, content)
        select $"{source}: {problem}";

    private static List<UiList> FindLists(GameObject? asset)
    {
        var lists = new List<UiList>();
        // A draft is switched off as a whole: nothing gives its lists records.
        if (asset is { IsActive: true })
            asset.GetComponentsInChildren(lists, includeInactive: true);
        return lists;
    }

    private static IEnumerable<string> FindProblems(UiList list, ContentFolder content)
    {
        // Templates sit on the list itself or on its direct children; deeper ones aren't looked
        // for.
        var templates = ChildrenOf(list.Transform).Prepend(list.Transform)
            .Select(place => place.GetComponent<UiListitemTemplate>()).OfType<UiListitemTemplate>();
        var copied = templates.Select(template => (template, FindItem(template))).Where(pair => pair.Item2 != null).ToList();
        if (copied.Count == 0)
            yield return $"the list {list.Transform.Parent?.Name}/{list.Name} has no <items> with an item";
        foreach (var (template, item) in copied)
        {
            var providers = new List<IUiListitemBusinessProvider>();
            template.GameObject.GetComponents(providers);
            // An item that is the root of an asset goes by the address of that asset, any other by
            // its own name.
            var name = content.Assets.FirstOrDefault(other => other.Asset == item!.GameObject)?.Address ?? item!.Name;
            var keys = item!.elements.elements.ConvertAll(element => element.Key);
            // The last provider beside the template wins over its businessType.
            if ((providers.LastOrDefault() ?? template.businessType) is not { } provider)
            {
                // An item without keys has nothing to fill, so it may do without a provider.
                if (keys.Count > 0)
                    yield return $"nothing fills the items {name}: <{name}BusinessWrapper/> belongs beside them";
                continue;
            }
            // An unwritten class is told first. Otherwise the first key that the class has and the
            // item lacks is reported; further keys of the item do no harm.
            var business = provider.Create().GetType();
            if (keys.Count > 0 && IsUnwritten(business))
                yield return $"nothing fills the items {name} before game/screens has a class {business.Name}";
            else if (FindKeys(business).Except(keys).FirstOrDefault() is { } missing)
                yield return $"{provider.GetType().Name} is not for the items {name}, which have no {missing}";
        }
    }

    /// <summary>
    /// An item among the direct children comes before the one that the template refers to.
    /// </summary>
    private static UiListitem? FindItem(UiListitemTemplate template) =>
        ChildrenOf(template.Transform).Select(child => child.GetComponent<UiListitem>()).FirstOrDefault(item => item != null)
        ?? template.Template?.GetComponent<UiListitem>();

    /// <summary>Whether the build has made the class, since nobody has written it yet.</summary>
    private static bool IsUnwritten(Type business) => business.BaseType!.Name.EndsWith(MadeBase, StringComparison.Ordinal)
        && business.GetMethods(Own).Length == 0;

    /// <summary>
    /// A field m_title of the base class gives the key "title". Private fields of a base class
    /// aren't returned here, so the base has to declare them protected or internal.
    /// </summary>
    private static IEnumerable<string> FindKeys(Type business) =>
        from field in business.GetFields(BindingFlags.Instance | BindingFlags.NonPublic)
        where field.DeclaringType!.Name.EndsWith(MadeBase, StringComparison.Ordinal)
        select field.Name[MadeField.Length..];

    private static IEnumerable<Transform> ChildrenOf(Transform parent) => Enumerable.Range(0, parent.ChildCount).Select(parent.GetChild);
}
