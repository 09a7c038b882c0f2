using System.Xml.Linq;

namespace Tools.Screens;

/// <summary>Tells which control an element of a view is, by the sheet that gives elements their components.</summary>
internal sealed class StyleSheet(XElement sheet)
{
    public string FindControl(XElement element)
    {
        // The key of some elements stands for a part of them.
        if (Find(element, "control") is { } part)
            return FindControl(FindPart(element, part)!);
        return Find(element, "components")?.Split([' '], StringSplitOptions.RemoveEmptyEntries).LastOrDefault() ?? "";
    }

    /// <summary>Whether "key" is a setting of the element's own.</summary>
    public bool HasOwnKey(XElement element) => Find(element, "ownKey") != null;

    /// <summary>A part that the sheet, or the view, has put into the element.</summary>
    public XElement? FindPart(XElement element, string name) => FindLooks(element).Append(element)
        .SelectMany(look => look.Descendants()).FirstOrDefault(part => (string?)part.Attribute("name") == name);

    /// <summary>What the most special look says.</summary>
    private string? Find(XElement element, string attribute) =>
        FindLooks(element).Select(look => (string?)look.Attribute(attribute)).LastOrDefault(value => value != null);

    private List<XElement> FindLooks(XElement element)
    {
        var looks = new List<XElement>();
        Add(looks, "element", element.Name.LocalName);
        foreach (var style in ReadNames(element, "style"))
            Add(looks, "style", style);
        return looks;
    }

    private void Add(List<XElement> looks, string kind, string name)
    {
        if (sheet.Elements(kind).FirstOrDefault(look => (string?)look.Attribute("name") == name) is not { } found || looks.Contains(found))
            return;
        foreach (var other in ReadNames(found, "like"))
            Add(looks, kind, other);
        looks.Add(found);
    }

    private static string[] ReadNames(XElement element, string attribute) =>
        ((string?)element.Attribute(attribute) ?? "").Split([' '], StringSplitOptions.RemoveEmptyEntries);
}
