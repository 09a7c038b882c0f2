using System.Text;
using System.Xml.Linq;
using Engine.Content;
using Engine.Drawing;
using Engine.Maths;
using Engine.Objects;

namespace Engine.Canvas.Screens;

/// <summary>
/// Makes the objects of a screen or a list item. An element in small letters is an object, made of what the style sheet says; one that is
/// named like a component belongs to the object around it, and may hold settings that are no plain texts as a JSON record. Attributes
/// place the object (see <see cref="Placement"/>) or set what its components call by that name; "Part.setting" reaches into an element
/// that the style sheet has given parts. What a "narrow" element says of the place counts while the window is narrow.
/// </summary>
internal sealed class ScreenReader(IAssetResolver assets, StyleSheet styles) : RecordReader(assets)
{
    /// <summary>What every object has beside its place.</summary>
    private static readonly string[] CommonNames = ["name", "key", "style", "active", "scale", "rotation", "opacity", "layer", "grow"];

    private readonly SettingReader _values = new(assets, styles);

    /// <summary>The settings to apply once all objects exist, since they may name each other. Inner objects come first.</summary>
    private readonly List<(GameObject Thing, Component? Component, XAttribute Setting)> _settings = [];
    private readonly List<(Component Component, XElement Record)> _records = [];
    private readonly List<(IViewRoot Root, List<Keyed> Elements)> _views = [];

    /// <summary>
    /// The control that an object's key stands for, if that is a part of the object. The object's settings reach it too.
    /// </summary>
    private readonly Dictionary<GameObject, (GameObject Thing, UiBehaviour? Control)> _controls = [];

    /// <summary>The elements of the view itself, without those that the style sheet has put into them.</summary>
    private readonly Dictionary<GameObject, XElement> _sources = [];
    private XElement? _root;
    private int _depth;
    private GameObject? _filled;

    private sealed record Keyed(XAttribute Key, GameObject Thing, UiBehaviour Control, XAttribute? Setter, string Parameter);

    public GameObject Read(XElement root)
    {
        _root = root;
        var thing = ReadThing(root, null, null).Thing;
        // A control takes a value only between its bounds or among its options, and tells of it whoever listens already.
        var settings = _settings.ToLookup(entry =>
            entry.Setting.Name.LocalName.Split('.')[^1] switch { "value" => 1, "valueChanged" => 2, _ => 0 });
        SetAll(settings[0]);
        foreach (var (component, record) in _records)
        {
            _filled = component.GameObject;
            Fill(component, ParseRecord(record));
        }
        SetAll(settings[1]);
        SetAll(settings[2]);
        foreach (var (view, elements) in _views)
            view.SetElements(elements.ConvertAll(Complete));
        return thing;
    }

    /// <summary>Where a JSON record names an object of the screen, it writes "#" and the name.</summary>
    protected override object? ReadObject(Type type, AuthoredValue value)
    {
        if (!value.Text.StartsWith('#'))
            return base.ReadObject(type, value);
        return SettingReader.FindThing(_filled!, value.Text[1..], type)
            ?? throw value.Error($"the screen has no {type.Name} {value.Text}");
    }

    /// <summary>Makes the object of an element. The inner one, which may be the same, takes the children.</summary>
    private (GameObject Thing, GameObject Inner) ReadThing(XElement source, GameObject? parent, List<Keyed>? keyed)
    {
        // Elements that a style brings along count too.
        if (++_depth > ScreenXml.Deepest)
            throw source.Error($"more than {ScreenXml.Deepest} elements stand inside each other");
        var looks = styles.FindLooks(source);
        var name = (string?)source.Attribute("name") ?? (string?)source.Attribute("key") ?? source.Name.LocalName;
        var thing = parent == null ? GameObject.CreateTemplate(name) : new(name, parent);
        if (source.Document == _root!.Document)
            _sources.Add(thing, source);
        thing.AddComponent<RectTransform>();
        var control = AddComponents(thing, looks);
        if (control is IViewRoot root)
            _views.Add((root, keyed = []));

        var (placement, settings) = Sort(looks);
        Place(thing, placement, settings);
        _controls.Add(thing, (thing, control));
        var order = keyed?.Count ?? 0;
        var inner = ReadChildren(thing, looks, placement, keyed);
        ReadSettings(thing, settings, keyed, order);
        _depth--;
        return (thing, inner);
    }

    private GameObject ReadChildren(GameObject thing, List<XElement> looks, Placement placement, List<Keyed>? keyed)
    {
        var inner = thing;
        foreach (var look in looks)
        {
            foreach (var child in look.Elements())
            {
                if (IsComponent(child.Name.LocalName))
                    ReadComponent(thing, child);
                else if (child.Name == "narrow")
                    AddNarrowPlace(thing, placement, child);
                else if (ReadThing(child, look == looks[^1] ? inner : thing, keyed) is var made && child.Attribute("slot") != null)
                    inner = made.Inner;
            }
        }
        return inner;
    }

    /// <param name="thing">What the settings are for.</param>
    /// <param name="settings">The settings of the element and of all its looks.</param>
    /// <param name="keyed">The keyed elements of the view around it.</param>
    /// <param name="order">The place of the element among all, before those inside it.</param>
    private void ReadSettings(GameObject thing, Dictionary<string, XAttribute> settings, List<Keyed>? keyed, int order)
    {
        if (settings.Remove("control", out var inside))
            _controls[thing] = _controls[FindPart(thing, inside.Value, inside)];
        if (!settings.Remove("ownKey") && settings.Remove("key", out var key))
        {
            var parameter = settings.GetValueOrDefault("parameter")?.Value ?? "";
            AddKey(keyed, order, new(key, thing, _controls[thing].Control!, settings.GetValueOrDefault("setter"), parameter));
        }
        // These settings are for the code that knows the element by its key.
        settings.Remove("as");
        settings.Remove("setter");
        settings.Remove("parameter");
        foreach (var (setting, attribute) in settings)
        {
            if (setting.EndsWith(".key", StringComparison.Ordinal))
            {
                var part = FindPart(thing, setting[..^4], attribute);
                AddKey(keyed, keyed?.Count ?? 0, new(attribute, part, _controls[part].Control!, null, ""));
            }
            else if (!SetCommon(thing, setting, attribute))
                _settings.Add((thing, null, attribute));
        }
    }

    /// <summary>The last component of an element's list is the control that its key stands for.</summary>
    private static UiBehaviour? AddComponents(GameObject thing, List<XElement> looks)
    {
        UiBehaviour? control = null;
        foreach (var look in looks[..^1])
        {
            if (look.Attribute("components") is not { } components)
                continue;
            foreach (var name in components.Value.Split(' ', StringSplitOptions.RemoveEmptyEntries))
                control = AddComponent(thing, components, name) as UiBehaviour ?? control;
        }
        return control;
    }

    /// <summary>Whether an element names a component. Those of some list items begin with a small letter.</summary>
    private bool IsComponent(string name) => char.IsUpper(name[0]) || !styles.HasElement(name) && TypeTable.Find(name) != null;

    private static Component AddComponent(GameObject thing, XObject at, string name)
    {
        var type = TypeTable.Find(name);
        if (type?.IsAssignableTo(typeof(Component)) != true)
            throw at.Error($"there is no component {name}{TypeTable.Suggest(name, typeof(Component))}");
        return thing.GetComponentOf(type) ?? thing.AddComponent(type);
    }

    /// <summary>Divides the attributes of all looks into placement and settings. Later looks win.</summary>
    private static (Placement Placement, Dictionary<string, XAttribute> Settings) Sort(List<XElement> looks)
    {
        var placement = new Placement();
        var settings = new Dictionary<string, XAttribute>();
        foreach (var look in looks)
        {
            placement.Add(look);
            foreach (var attribute in look.Attributes())
            {
                var name = attribute.Name.LocalName;
                if (!Placement.IsPart(name) && name is not ("guid" or "address" or "name" or "style" or "slot" or "like" or "components"))
                    settings[name] = attribute;
            }
        }
        return (placement, settings);
    }

    /// <summary>In a layout, an author's size is what the element asks for.</summary>
    private void Place(GameObject thing, Placement placement, Dictionary<string, XAttribute> settings)
    {
        var rect = (RectTransform)thing.Transform;
        var font = settings.TryGetValue("font", out var name) && thing.GetComponent<Label>() != null
            ? styles.FindFont(name, name.Value)
            : default;
        placement.Apply(rect, font.LineHeight);
        if (rect.Parent?.GameObject.GetComponent<LayoutGroup>() == null)
            return;
        var width = placement.Find("width");
        var height = placement.Find("height");
        var grow = settings.GetValueOrDefault("grow")?.Number();
        if (width == null && height == null && grow == null)
            return;
        var element = thing.GetComponent<LayoutElement>() ?? thing.AddComponent<LayoutElement>();
        element.Preferred = element.Min = new(width ?? -1, height ?? -1);
        element.Flexible = new(grow ?? -1);
    }

    private static void AddNarrowPlace(GameObject thing, Placement usual, XElement narrow)
    {
        narrow.Only(Placement.Names);
        var rect = (RectTransform)thing.Transform;
        var place = thing.AddComponent<NarrowPlace>();
        place.Wide = RectPlace.Of(rect);
        usual.Add(narrow);
        usual.Apply(rect, rect.Rect.Height);
        place.Narrow = RectPlace.Of(rect);
        place.Wide.Apply(rect);
    }

    private void AddKey(List<Keyed>? keyed, int order, Keyed element)
    {
        if (keyed == null)
            throw element.Key.Error("a key needs a view or a list item around it");
        if (element.Control == null)
            throw element.Key.Error($"<{element.Key.Parent!.Name}> is no control that a key could stand for");
        if (keyed.Find(other => other.Key.Value == element.Key.Value) is { } other)
            throw FindPlace(element).Error($"line {FindPlace(other).FindPlace().Line} has the same key, {element.Key.Value}");
        keyed.Insert(order, element);
    }

    /// <summary>Where to report a problem with a key: in the screen's file, though the style sheet may have given the key.</summary>
    private XObject FindPlace(Keyed element) => element.Key.Document == _root!.Document ? element.Key : FindSource(element.Thing);

    private static KeyedElement Complete(Keyed element)
    {
        Component? setter = null;
        if (element.Setter is { } name)
        {
            setter = TypeTable.Find(name.Value) is { } type ? element.Thing.GetComponentOf(type) : null;
            if (setter == null)
                throw name.Error($"the element has no component {name.Value}");
        }
        return new(element.Key.Value, element.Thing, element.Control, setter, element.Parameter);
    }

    private void ReadComponent(GameObject thing, XElement source)
    {
        var component = AddComponent(thing, source, source.Name.LocalName);
        foreach (var setting in source.Attributes())
            _settings.Add((thing, component, setting));
        if (source.Elements().FirstOrDefault() is { } child)
            throw child.Error("a component has no elements; what fits no attribute stands in it as a JSON record");
        if (source.Value.Trim().Length > 0)
            _records.Add((component, source));
    }

    private static AuthoredValue ParseRecord(XElement source)
    {
        var (file, line) = source.FindPlace();
        // The empty lines in front let errors name the right one.
        return AuthoredValue.Parse(Encoding.UTF8.GetBytes(new string('\n', line - 1) + source.Value.TrimStart('\n')), file);
    }

    /// <summary>What every object has, whatever its components are.</summary>
    private static bool SetCommon(GameObject thing, string name, XAttribute setting)
    {
        switch (name)
        {
            case "active":
                thing.SetActive(SettingReader.ReadTruth(setting, setting.Value));
                return true;
            case "scale":
                thing.Transform.LocalScale = new(setting.Number());
                return true;
            case "rotation":
                thing.Transform.LocalRotation = Mathematics.FromEuler(new(0, 0, -setting.Number()));
                return true;
            case "opacity":
                (thing.GetComponent<CanvasGroup>() ?? thing.AddComponent<CanvasGroup>()).Alpha = setting.Number();
                return true;
            case "layer":
                thing.Layer = Layers.Find(setting.Value) is var layer and >= 0
                    ? layer
                    : throw setting.Error($"there is no layer {setting.Value}");
                return true;
            default:
                return name == "grow";
        }
    }

    private void SetAll(IEnumerable<(GameObject Thing, Component? Component, XAttribute Setting)> settings)
    {
        foreach (var (thing, component, setting) in settings)
        {
            try { Set(thing, component, setting); }
            catch (ContentException problem) when (setting.Document != _root!.Document)
            {
                // The style sheet expects something of whoever uses it.
                var user = FindSource(thing);
                throw user.Error($"<{user.Name}>, as {problem.Message}", problem);
            }
        }
    }

    private XElement FindSource(GameObject thing)
    {
        XElement? source;
        while (!_sources.TryGetValue(thing, out source))
            thing = thing.Transform.Parent!.GameObject;
        return source;
    }

    private static GameObject FindPart(GameObject thing, string name, XAttribute at) =>
        SettingReader.FindThing(thing, name, typeof(GameObject)) as GameObject ?? throw at.Error($"there is no {name} here");

    /// <summary>
    /// "Caption.font" sets the font of the part "Caption". Of several components the last that has the setting takes it.
    /// </summary>
    private void Set(GameObject thing, Component? component, XAttribute setting)
    {
        var name = setting.Name.LocalName;
        if (name.Split('.') is [var part, var own])
        {
            thing = FindPart(thing, part, setting);
            name = own;
            if (SetCommon(thing, name, setting))
                return;
        }
        foreach (var owner in (ReadOnlySpan<GameObject>)[thing, _controls[thing].Thing])
        {
            for (var i = owner.Components.Length - 1; i >= 0; i--)
            {
                if ((component == null || component == owner.Components[i]) && _values.TrySet(owner.Components[i], name, setting))
                    return;
            }
        }
        var known = SettingReader.NamesOf(thing, component).ToList();
        if (component == null && name == setting.Name.LocalName)
            known.InsertRange(0, [.. Placement.Names, .. CommonNames]);
        throw setting.Error($"<{setting.Parent!.Name}> has no '{name}'{Spelling.SuggestOrList(name, known)}");
    }
}
