/*
 * Builds the source of one class per screen or list item. The public Write lets Collect gather the
 * keyed elements and the list items nested in a view, passes the elements to the private Write,
 * which fills the templates, and then calls itself for each nested item. Properties decides the
 * type of each field and Deeds the event methods. Complete later adds the classes that depend on
 * what has been written by hand. UnknownKeys reads fields and handlers back out of Code, so the
 * form of that text matters beyond the compiler.
 */
using System.Text;
using System.Xml;
using System.Xml.Linq;

namespace Tools.Screens;

/// <summary>The class that knows the keyed elements of a screen, or of a list item.</summary>
internal record struct ViewClass(string Name, bool IsItem, string Code, string Problem)
{
    /// <summary>
    /// An element with this control starts a class of its own; its keys don't go to the view around
    /// it.
    /// </summary>
    private const string ItemControl = "UiListitem";

    /// <summary>
    /// The controls that look for the keyed elements inside them themselves, so that the view around them has none of these.
    /// </summary>
    private static readonly string[] Roots = ["UiPanel", "UiViewComponent", "UiFixedMapitem", "UiSuspendedPromptTextItem"];

    /// <summary>The interface through which a class uses each control, unless the view names another one with "as".</summary>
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

    /// <summary>
    /// The events of controls: the framework's interface and method for each, and the ending of the method that handles it for one key.
    /// </summary>
    private static readonly Deed[] Deeds =
    [
        new("IUiClickedEventHandler", "OnClicked", "", "Click", "Button"),
        new("IUiPointerEventHandler", "OnPointer", ", UiPointerEventType type, PointerEventData? data", "Pointer", "UiEventDispatcher")
        {
            Handler = UIViewTemplates.UIPointerEventFuncTemplate,
        },
        new("IUiPointerEventHandler", "OnPointer", ", UiPointerEventType type, PointerEventData? data", "Pointer", "UiDrag")
        {
            Handler = UIViewTemplates.UIDragFuncTemplate,
        },
        new("IUiDroppedEventHandler", "OnDropped", ", object? record, PointerEventData data", "Drop", "UiDrop"),
        new("IUiSelectedIndexEventHandler", "OnSelectedIndex", ", int index",
            "Selected", "UiList", "UnChangedUiList", "UiTab", "Dropdown"),
        new("IUiUnSelectedIndexEventHandler", "OnUnSelectedIndex", ", int index", "UnSelected", "UiList", "UnChangedUiList"),
        new("IUiSelectedKeyHandler", "OnSelectedKey", ", string? selected", "Selected", "UiFixedMap"),
        new("IUiSelectedEventHandler", "OnSelected", ", bool value", "Changed", "Toggle"),
        new("IUiProgressValueHandler", "OnProgressValueChanged", ", float value", "Changed", "Slider"),
        new("IUiInputContentHandle", "OnInputContentChanged", ", string value", "Changed", "InputField"),
    ];

    /// <summary>
    /// One row of the event table. Rows with the same interface must agree in method and
    /// parameters, because the shared dispatch method is written from the first of them. Parameters
    /// begins with a comma since it follows "string key" in that method.
    /// </summary>
    private sealed class Deed(string @interface, string method, string parameters, string ending, params string[] controls)
    {
        public string Interface { get; } = @interface;
        public string Method { get; } = method;
        public string Parameters { get; } = parameters;
        public string Ending { get; } = ending;
        public string[] Controls { get; } = controls;
        public string Handler { get; set; } = UIViewTemplates.EventVirtualFuncTemplate;
    }

    /// <summary>
    /// Control is empty when the sheet names none; such an element gets no event handlers.
    /// </summary>
    private record struct Keyed(string Key, string Control, string Property)
    {
        /// <summary>The key with a capital, for names of methods: "ageBtn" is handled by "OnAgeBtnClick".</summary>
        public string Name => char.ToUpperInvariant(Key[0]) + Key.Substring(1);
    }

    /// <summary>The view that it is made from.</summary>
    public string File { get; set; } = "";

    /// <summary>The class that programmers derive from the generated one. As long as there is none, it is generated too.</summary>
    public string OwnClass => Name + (IsItem ? "Business" : "View");

    /// <summary>
    /// Only the appended templates are filled here, as Code already is. For an item Row,
    /// RowBusinessWrapper is added in either case, and RowBusiness only while nobody has written
    /// it.
    /// </summary>
    public string Complete(bool isWritten)
    {
        var own = isWritten ? "" : IsItem ? UIViewTemplates.ListItemBusinessTemplate : UIViewTemplates.UIViewTemplate;
        return Code + (own + (IsItem ? UIViewTemplates.ListItemBusinessWrapperTemplate : ""))
            .Replace("${UINAME}", Name).Replace("${ItemName}", Name);
    }

    /// <summary>Writes a class for the view, and one for each list item inside it.</summary>
    public static IEnumerable<ViewClass> Write(string name, XElement root, StyleSheet styles)
    {
        // As an iterator this runs, and throws for bad keys, only when its result is enumerated.
        var (elements, inner) = (new List<Keyed>(), new List<XElement>());
        Collect(root, styles, elements, inner);
        yield return Write(name, styles.FindControl(root) == ItemControl, elements);
        foreach (var item in inner)
        {
            // A nameless item is called after the class around it: in a view Bag it becomes
            // BagItem, and a nameless item inside that becomes BagItemItem.
            foreach (var written in Write((string?)item.Attribute("name") ?? name + "Item", item, styles))
                yield return written;
        }
    }

    /// <summary>
    /// Goes depth first and adds to both lists in document order. The element's own attributes come
    /// first, so a key on a list item's root lands in the item's class.
    /// </summary>
    private static void Collect(XElement element, StyleSheet styles, List<Keyed> elements, List<XElement> inner)
    {
        // A component may have an attribute of its own called key, which isn't that of an element.
        if (char.IsLower(element.Name.LocalName[0]) && element.Attribute("key") != null && !styles.HasElement(element))
            throw new XmlException($"there is no element <{element.Name.LocalName}>");
        foreach (var attribute in styles.HasElement(element) ? element.Attributes() : [])
        {
            // "key" names the element itself, while "icon.key" names the part called icon inside
            // it.
            var path = attribute.Name.LocalName.Split('.');
            // A setting ownKey, on the element or its looks, leaves out the plain key but not the
            // dotted ones.
            if (path[path.Length - 1] != "key" || path.Length == 1 && styles.FindSetting(element, "ownKey") != null)
                continue;
            // The key becomes part of field and method names. A leading digit is fine, since m_ or
            // On stands before it.
            if (!attribute.Value.All(letter => char.IsLetterOrDigit(letter) || letter == '_'))
                throw new XmlException($"code can't name the key {attribute.Value}: only letters, digits and _ belong in it");
            // A second one would declare the same field again. Each list item has its own list, so
            // a key may recur there.
            if (elements.Exists(other => other.Key == attribute.Value))
                throw new XmlException($"the key {attribute.Value} stands here twice");
            var control = path.Length == 1 ? styles.FindControl(element)
                : styles.FindPart(element, path[0]) is { } part ? styles.FindControl(part) : "";
            var property = path.Length == 1 ? (string?)element.Attribute("as") : null;
            // The view's "as" wins, then the usual interface of the control, then IUiRect. A Label
            // with the key title becomes an IUiText called m_title.
            elements.Add(new(attribute.Value, control, property ?? (Properties.TryGetValue(control, out var usual) ? usual : "IUiRect")));
        }
        foreach (var child in element.Elements())
        {
            // List items are put aside for their own class, controls in Roots are not entered, and
            // everything else is searched further.
            var control = styles.FindControl(child);
            if (control == ItemControl)
                inner.Add(child);
            else if (Array.IndexOf(Roots, control) < 0)
                Collect(child, styles, elements, inner);
        }
    }

    private static ViewClass Write(string name, bool isItem, List<Keyed> elements)
    {
        var (fields, assignments, events, interfaces) =
            (new StringBuilder(), new StringBuilder(), new StringBuilder(), new StringBuilder());
        foreach (var element in elements)
        {
            fields.AppendFormat(UIViewTemplates.PropertyDeclarationTemplate, element.Property, element.Key);
            assignments.AppendFormat(UIViewTemplates.PropertyAssignmentTemplate, element.Property, element.Key);
        }
        // UiEventDispatcher and UiDrag share an interface, which a class may list only once and
        // whose method it may define only once. Grouping gives both a single switch.
        foreach (var deeds in Deeds.GroupBy(deed => deed.Interface))
        {
            var (cases, handlers) = (new StringBuilder(), new StringBuilder());
            // An element can match in several groups: a UiList gets a Selected and an UnSelected
            // handler.
            foreach (var (deed, element) in
                from one in deeds from keyed in elements where one.Controls.Contains(keyed.Control) select (one, keyed))
            {
                cases.Append(Fill(UIViewTemplates.EventHanderTemplate, deed, element));
                handlers.Append(Fill(deed.Handler, deed, element));
            }
            // Without a matching element the class doesn't implement the interface at all.
            if (cases.Length == 0)
                continue;
            interfaces.Append(", ").Append(deeds.Key);
            // The dispatch method takes its cases from all rows of the group; the handlers that
            // they call follow right after it.
            events.Append(UIViewTemplates.EventDispatchTemplate.Replace("${Event}", deeds.First().Method)
                .Replace("${Parameters}", deeds.First().Parameters).Replace("${Handlers}", cases.ToString())).Append(handlers);
        }
        return new(name, isItem, (isItem ? UIViewTemplates.ListItemBusinessBaseTemplate : UIViewTemplates.UIViewBaseTemplate)
            .Replace("${UINAME}", name)
            .Replace("${ItemName}", name)
            .Replace("${UIInterface}", interfaces.ToString())
            .Replace("${PropertysDeclaration}", fields.ToString())
            .Replace("${PropertysAssignment}", assignments.ToString())
            .Replace("${OtherFunc}", events.ToString()), "");
    }

    /// <summary>
    /// Fills a template for one event of one key. For ageBtn on a UiDrag the method is
    /// OnAgeBtnPointer, its parameters are "UiPointerEventType type, PointerEventData? data" and
    /// the arguments "type, data", the last word of each piece. The split is at commas, so no
    /// parameter type in Deeds may contain one.
    /// </summary>
    private static string Fill(string template, Deed deed, Keyed element) => template
        .Replace("${KeyName}", element.Key)
        .Replace("${KeyEventFuncName}", $"On{element.Name}{deed.Ending}")
        .Replace("${Parameters}", deed.Parameters.TrimStart(',', ' '))
        .Replace("${Arguments}",
            string.Join(", ", deed.Parameters.Split([','], StringSplitOptions.RemoveEmptyEntries).Select(one => one.Split(' ').Last())))
        .Replace("${Name}", element.Name);
}
