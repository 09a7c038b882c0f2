/*
 * Builds game objects from an authored file in two steps. First ReadThing walks the records from
 * the top down: MakeThing creates or copies the object, and ReadPart applies its items, coming
 * back to ReadThing for children. On the way ReadComponent only adds or picks a component and
 * notes it in _components. FillComponents then sets the fields, when ReadObject can look up "#"
 * references in _things. Nothing empties the two collections, so a reader serves one file.
 */
using Engine.Drawing;
using Engine.Maths;
using Engine.Objects;

namespace Engine.Content;

/// <summary>
/// Makes the game objects of a template or a scene. Inside the file, objects and components are named by "#" and their key, and what
/// stands below an object by its path: "#lamp/arm/bulb". A field that takes a component finds it on the named object.
/// </summary>
public class ObjectReader(IAssetResolver assets) : RecordReader(assets)
{
    private readonly IAssetResolver _assets = assets;
    /// <summary>
    /// Objects and components by the record they were made from, so that a key leads through its
    /// record to the thing itself.
    /// </summary>
    private readonly Dictionary<AuthoredValue, EngineObject> _things = [];
    private readonly List<(Component Component, AuthoredValue Value)> _components = [];

    /// <summary>Reads a file that holds one template.</summary>
    public GameObject ReadTemplate(AuthoredValue root)
    {
        FindKeys(root);
        var thing = ReadThing(root, null);
        FillComponents();
        return thing;
    }

    /// <summary>Reads a file that holds a scene: its roots, below a template that only holds them.</summary>
    public GameObject ReadScene(AuthoredValue root)
    {
        // Checked before anything is made. An item that is neither "objects" nor a header ends the
        // reading.
        foreach (var item in root.AsRecord().Items)
        {
            if (item.Name != "objects" && !IsHeader(item.Name))
                throw item.Error("a scene has only objects");
        }
        FindKeys(root);
        return ReadObjects(root["objects"] ?? throw root.Error("the list of objects is missing"));
    }

    /// <summary>
    /// Leaves FindKeys to the caller, as ReadScene shows. Since the holder is passed as the parent,
    /// the roots become its children and not templates of their own.
    /// </summary>
    protected GameObject ReadObjects(AuthoredValue list)
    {
        var holder = GameObject.CreateTemplate();
        foreach (var thing in list.AsList())
            ReadThing(thing, holder);
        FillComponents();
        return holder;
    }

    protected override object? ReadObject(Type type, AuthoredValue value)
    {
        if (!value.Text.StartsWith('#'))
            return base.ReadObject(type, value);
        // Only the first slash divides: "#lamp/arm/bulb" gives the key "lamp" and the path
        // "arm/bulb", while "#lamp" gives an empty path.
        var (key, path) = value.Text[1..].Split('/', 2) is [var first, var rest] ? (first, rest) : (value.Text[1..], "");
        if (!_things.TryGetValue(FindKeyed(value, key), out var thing))
            throw value.Error($"{key} is a record and no object");
        if (path.Length > 0)
        {
            // A path can start only at a game object. If the key names a component, the cast gives
            // null and the same error follows as for a wrong path.
            var place = (thing as GameObject)?.Transform.Find(path) ?? throw value.Error($"there is no object {path} below {key}");
            thing = place.GameObject;
        }
        return Fit(thing, type, value);
    }

    /// <summary>Components can refer to each other only once all of them are there.</summary>
    private void FillComponents()
    {
        foreach (var (component, value) in _components)
            Fill(component, value);
    }

    private GameObject ReadThing(AuthoredValue value, GameObject? parent)
    {
        var thing = MakeThing(value.AsRecord(), parent);
        _things.Add(value, thing);
        // Items take effect in the order of the file, so a later one works on what the earlier
        // ones have left.
        foreach (var item in value.Items)
            ReadPart(thing, item);
        return thing;
    }

    private GameObject MakeThing(AuthoredValue value, GameObject? parent)
    {
        var name = value["name"]?.AsText() ?? "";
        if (value["template"] is { } template && _assets.Find(template, typeof(GameObject)) is GameObject original)
        {
            var copy = Copying.CopyOutside(original);
            copy.Name = value["name"]?.AsText() ?? original.Name;
            // The copy keeps its local place, so it stands to its new parent as the template's own
            // values say, until "position" and the like change it.
            copy.Transform.SetParent(parent?.Transform, keepWorldPlace: false);
            return copy;
        }
        // Reached also when the template reference resolves to nothing. Without a parent the
        // object is the root of a template file.
        return parent == null ? GameObject.CreateTemplate(name) : new(name, parent);
    }

    private void ReadPart(GameObject thing, AuthoredValue item)
    {
        switch (item.Name)
        {
            // MakeThing has already used the name and the template. Inside "parts", where no
            // object is made, they are passed over without effect.
            case "name" or "template" or "$key":
            case var name when IsHeader(name):
                break;
            case "tag":
                thing.Tag = item.AsText();
                break;
            case "layer":
                // What comes with a template lies there too.
                var parts = new List<Transform>();
                // Takes in inactive objects and children listed before "layer"; those listed after
                // it aren't there yet.
                thing.GetComponentsInChildren(parts, includeInactive: true);
                var layer = Layers.Find(item.AsText());
                foreach (var part in parts)
                    part.GameObject.Layer = layer >= 0 ? layer : throw item.Error($"there is no layer {item.Text}");
                break;
            case "active":
                thing.SetActive(item.AsTruth());
                break;
            case "position":
                thing.Transform.LocalPosition = new(item.AsNumbers(3));
                break;
            case "rotation":
                thing.Transform.LocalRotation = Mathematics.FromEuler(new(item.AsNumbers(3)));
                break;
            case "scale":
                // A single number scales evenly: 2 does the same as 2, 2, 2.
                thing.Transform.LocalScale = item.Kind == AuthoredKind.Number ? new(item.AsNumber<float>()) : new(item.AsNumbers(3));
                break;
            case "rect":
                ReadArea(thing.Transform as RectTransform ?? thing.AddComponent<RectTransform>(), item.AsRecord());
                break;
            case "components":
                foreach (var component in item.AsList())
                    ReadComponent(thing, component);
                break;
            case "children":
                foreach (var child in item.AsList())
                    ReadThing(child, thing);
                break;
            case "parts":
                // Objects that came with the template, by their paths below it.
                foreach (var part in item.AsRecord().Items)
                {
                    // Looked up at this moment, so children listed earlier in the file are found
                    // too. The part isn't entered in _things; references reach it by a path from a
                    // keyed object.
                    var place = thing.Transform.Find(part.Name) ?? throw part.Error($"{thing.Name} has no part {part.Name}");
                    part.AsRecord().Items.ForEach(value => ReadPart(place.GameObject, value));
                }
                break;
            default:
                throw item.Error($"a game object has no {item.Name}");
        }
    }

    private static void ReadArea(RectTransform area, AuthoredValue value)
    {
        foreach (var item in value.Items)
        {
            var numbers = new float2(item.AsNumbers(2));
            switch (item.Name)
            {
                case "anchorMin": area.AnchorMin = numbers; break;
                case "anchorMax": area.AnchorMax = numbers; break;
                case "pivot": area.Pivot = numbers; break;
                case "position": area.AnchoredPosition = numbers; break;
                case "size": area.SizeDelta = numbers; break;
                case "offsetMin": area.OffsetMin = numbers; break;
                case "offsetMax": area.OffsetMax = numbers; break;
                default: throw item.Error($"an area has no {item.Name}");
            }
        }
    }

    /// <summary>
    /// Matches the exact type, and each component only once. If a copied template has one component
    /// of a type and the file lists two, the first record changes the existing one; the second
    /// finds it in _components already and adds another.
    /// </summary>
    private void ReadComponent(GameObject thing, AuthoredValue value)
    {
        var type = FindType(typeof(Component), value.AsRecord());
        // A template that is copied here may have it already: then the file changes it. What the file itself has added stays.
        var component = Array.Find(thing.Components, there =>
            there.GetType() == type && !_components.Exists(read => read.Component == there))
            ?? thing.AddComponent(type);
        // Entered under its own record, so a "#" key can name the component directly as well as
        // its object.
        _things.Add(value, component);
        _components.Add((component, value));
    }
}
