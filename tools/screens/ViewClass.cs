using System.Text;
using System.Xml.Linq;

namespace Tools.Screens;

/// <summary>The class that knows the keyed elements of a screen, or of a list item.</summary>
internal record struct ViewClass(string Name, bool IsItem, string Code, string Problem)
{
    private const string ItemControl = "UiListitem";

    /// <summary>Their keyed elements are their own.</summary>
    private static readonly string[] Roots = ["UiPanel", "UiViewComponent", ItemControl];

    /// <summary>As what a class sees a control. Of all others it sees where they are.</summary>
    private static readonly Dictionary<string, string> Properties = new()
    {
        ["Label"] = "IUiText",
        ["InputField"] = "IUiText",
        ["Image"] = "IUiImage",
        ["Button"] = "IUiSelectable",
        ["Toggle"] = "IUiToggle",
        ["Slider"] = "IUiProgress",
        ["UiProcess"] = "IUiProgress",
        ["UiAlpha"] = "IUiProgress",
        ["ToggleGroup"] = "IUiSelectedIndex",
        ["UiTab"] = "IUiSelectedIndex",
        ["Dropdown"] = "IUiDropDown",
        ["UiCombo"] = "IUiNumber",
        ["UiList"] = "IUiList",
        ["UnChangedUiList"] = "IUiUnChanegdList",
        ["UiFixedMap"] = "IUiFixedMap",
    };

    private record struct Keyed(string Key, string Control, string Property)
    {
        /// <summary>As it stands in names: "ageBtn" is handled by "OnAgeBtnClick".</summary>
        public string Name => char.ToUpperInvariant(Key[0]) + Key.Substring(1);
    }

    /// <summary>What a programmer writes by hand. Until then a screen's is made, too.</summary>
    public string OwnClass => Name + (IsItem ? "Business" : "View");

    public string Complete(bool isWritten) => (IsItem, isWritten) switch
    {
        (true, true) => Code + UIViewTemplates.ListItemBusinessWrapperTemplate.Replace("${ItemName}", Name),
        (false, false) => Code + UIViewTemplates.UIViewTemplate.Replace("${UINAME}", Name),
        _ => Code,
    };

    /// <summary>One for the view, and one for each list item in it.</summary>
    public static IEnumerable<ViewClass> Write(string name, XElement root, StyleSheet styles)
    {
        var (elements, inner) = (new List<Keyed>(), new List<XElement>());
        foreach (var element in root.Elements())
            Collect(element, styles, elements, inner);
        yield return Write(name, styles.FindControl(root) == ItemControl, elements);
        foreach (var item in inner)
        {
            foreach (var written in Write((string?)item.Attribute("name") ?? name + "Item", item, styles))
                yield return written;
        }
    }

    private static void Collect(XElement element, StyleSheet styles, List<Keyed> elements, List<XElement> inner)
    {
        foreach (var attribute in element.Attributes())
        {
            var path = attribute.Name.LocalName.Split('.');
            if (path[path.Length - 1] != "key" || path.Length == 1 && styles.HasOwnKey(element))
                continue;
            var control = path.Length == 1 ? styles.FindControl(element) : styles.FindPart(element, path[0]) is { } part ? styles.FindControl(part) : "";
            elements.Add(new(attribute.Value, control, Properties.TryGetValue(control, out var property) ? property : "IUiRect"));
        }
        if (Array.IndexOf(Roots, styles.FindControl(element)) >= 0)
        {
            inner.Add(element);
            return;
        }
        foreach (var child in element.Elements())
            Collect(child, styles, elements, inner);
    }

    private static ViewClass Write(string name, bool isItem, List<Keyed> elements)
    {
        var (fields, assignments, events, interfaces) = (new StringBuilder(), new StringBuilder(), new StringBuilder(), new StringBuilder());
        foreach (var element in elements)
        {
            fields.AppendFormat(UIViewTemplates.PropertyDeclarationTemplate, element.Property, element.Name);
            assignments.AppendFormat(UIViewTemplates.PropertyAssignmentTemplate, element.Property, element.Name, element.Key);
        }
        if (!isItem)
        {
            Handle("IUiClickedEventHandler", "OnClicked", "Click", "", control => control == "Button");
            Handle("IUiSelectedIndexEventHandler", "OnSelectedIndex", "Selected", "int index", control => control is "UiList" or "UiTab" or "Dropdown");
            Handle("IUiUnSelectedIndexEventHandler", "OnUnSelectedIndex", "UnSelected", "int index", control => control == "UiList");
        }
        var template = isItem ? UIViewTemplates.ListItemBusinessBaseTemplate : UIViewTemplates.UIViewBaseTemplate;
        return new(name, isItem, template
            .Replace(isItem ? "${ItemName}" : "${UINAME}", name)
            .Replace("${UIInterface}", interfaces.ToString())
            .Replace("${PropertysDeclaration}", fields.ToString())
            .Replace("${PropertysAssignment}", assignments.ToString())
            .Replace("${OtherFunc}", events.ToString()), "");

        void Handle(string handler, string method, string ending, string parameter, Func<string, bool> fits)
        {
            var (cases, handlers) = (new StringBuilder(), new StringBuilder());
            foreach (var element in elements.Where(element => fits(element.Control)))
            {
                cases.Append(UIViewTemplates.EventHanderTemplate.Replace("${KeyName}", element.Key)
                    .Replace("${KeyEventFuncName}", $"On{element.Name}{ending}").Replace("${Argument}", parameter.Split(' ').Last()));
                handlers.Append(UIViewTemplates.EventVirtualFuncTemplate
                    .Replace("${KeyEventFuncName}", $"On{element.Name}{ending}").Replace("${Parameter}", parameter));
            }
            if (cases.Length == 0)
                return;
            interfaces.Append(", ").Append(handler);
            events.Append(UIViewTemplates.EventDispatchTemplate.Replace("${Event}", $"{method}(string key{(parameter.Length > 0 ? ", " : "")}{parameter})")
                .Replace("${Handlers}", cases.ToString())).Append(handlers);
        }
    }
}
