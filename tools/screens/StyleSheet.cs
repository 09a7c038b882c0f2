using System.Xml.Linq;

namespace Tools.Screens;

/// <summary>Tells which control an element of a view is, by the sheet that gives elements their components.</summary>
internal sealed class StyleSheet(XElement sheet)
{
    /// <summary>Whether an element is one of the sheet's. Otherwise it is a component, which stands in a view by its own name.</summary>
    public bool HasElement(XElement element) =>
        sheet.Elements("element").Any(look => (string?)look.Attribute("name") == element.Name.LocalName);

    /// <summary>The last component of an element, or of the part that stands for it.</summary>
    public string FindControl(XElement element)
    {
        if (FindSetting(element, "control") is { } part)
            return FindPart(element, part) is { } inside ? FindControl(inside) : "";
        return FindSetting(element, "components")?.Split([' '], StringSplitOptions.RemoveEmptyEntries).LastOrDefault() ?? "";
    }

    /// <summary>The element's own attribute with this name, or else that of the last of its looks that has it.</summary>
    public string? FindSetting(XElement element, string name) =>
        FindLooks(element).Append(element).Select(look => (string?)look.Attribute(name)).LastOrDefault(setting => setting != null);

    /// <summary>A part that the sheet, or the view, has put into the element.</summary>
    public XElement? FindPart(XElement element, string name) => FindLooks(element).Append(element)
        .SelectMany(look => look.Descendants()).FirstOrDefault(part => (string?)part.Attribute("name") == name);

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
