/*
 * Builds the tables of shared looks from the XML of a style sheet and answers lookups by name. The
 * constructor goes through the entries once from top to bottom, and colours, fonts and boxes are
 * made on the way, so a colour or box must stand above whatever uses it. Elements and styles are
 * stored as XML and put together only when FindLooks is called, so theirs may stand in any order.
 * Lookups take the XML node that asked, so an unknown name is reported where it was written.
 */
using System.Xml.Linq;
using Engine.Content;
using Engine.Drawing;
using Engine.Objects;
using Engine.Text;

namespace Engine.Canvas.Screens;

/// <summary>
/// The looks that all screens share: colours, fonts, boxes, the elements that screens are made of, and styles, which are attributes and
/// children under a name. An element or a style may be "like" others, and then begins with what they have.
/// </summary>
public sealed class StyleSheet : EngineObject
{
    /// <summary>
    /// Names are compared ordinally in all these tables, so "Line" and "line" are two colours.
    /// </summary>
    private readonly Dictionary<string, float4> _colours = new(StringComparer.Ordinal);
    private readonly Dictionary<string, TextStyle> _fonts = new(StringComparer.Ordinal);
    private readonly Dictionary<string, BoxSprite> _boxes = new(StringComparer.Ordinal);
    private readonly Dictionary<string, XElement> _elements = new(StringComparer.Ordinal);
    private readonly Dictionary<string, XElement> _styles = new(StringComparer.Ordinal);

    internal StyleSheet(XElement root)
    {
        foreach (var entry in root.Elements())
        {
            var name = entry.Required("name");
            // The value is read before TryAdd runs, so an entry cannot refer to itself, and a
            // second one of the same name is still checked in full before it is refused. Names
            // need to differ only within a kind: a box and a font may share one.
            var isNew = entry.Name.LocalName switch
            {
                "colour" => _colours.TryAdd(name, ReadColour(entry)),
                "word" => ReadWord(entry, name),
                "font" => _fonts.TryAdd(name, ReadFont(entry)),
                "box" => _boxes.TryAdd(name, ReadBox(entry)),
                "element" => _elements.TryAdd(name, entry),
                "style" => _styles.TryAdd(name, entry),
                _ => throw entry.Error($"a style sheet has no <{entry.Name}>"),
            };
            if (!isNew)
                throw entry.Error($"there are two {entry.Name}s with the name {name}");
        }
    }

    /// <summary>Reads "name", "#RRGGBB" or "#RRGGBBAA", each perhaps with an opacity behind it: "line 50%".</summary>
    internal float4 FindColour(XObject at, string text)
    {
        // The opacity multiplies the one that the colour already has: a colour with W 0.5 and
        // "50%" behind it gives 0.25. The percent sign may be left out.
        var words = text.Split(' ', StringSplitOptions.RemoveEmptyEntries);
        if (words.Length is 0 or > 2)
            throw at.Error($"'{text}' is no colour");
        // Names go first; a word that starts with # is read as hex only if no colour is called
        // that.
        if (!_colours.TryGetValue(words[0], out var colour))
        {
            try { colour = Colour.FromHex(words[0].StartsWith('#') ? words[0] : ""); }
            catch (FormatException) { throw at.Error($"there is no colour {words[0]}{Spelling.Suggest(words[0], _colours.Keys)}"); }
        }
        return words.Length == 1 ? colour : colour with { W = colour.W * at.Number(words[1].TrimEnd('%')) / 100 };
    }

    internal TextStyle FindFont(XObject at, string name) =>
        _fonts.TryGetValue(name, out var font)
            ? font
            : throw at.Error($"there is no font {name}{Spelling.SuggestOrList(name, _fonts.Keys)}");

    /// <summary>
    /// Null for an unknown name leaves the choice to the caller: ReadSprite goes on to the assets,
    /// ReadBox throws.
    /// </summary>
    internal BoxSprite? FindBox(string name) => _boxes.GetValueOrDefault(name);

    /// <summary>Ends a message about an unknown box.</summary>
    internal string SuggestBox(string name) => Spelling.Suggest(name, _boxes.Keys);

    internal bool HasElement(string name) => _elements.ContainsKey(name);

    /// <summary>What an element is made of, from the most general to its own. The last one is the element itself.</summary>
    internal List<XElement> FindLooks(XElement element)
    {
        // For a <button style="wide"> whose definition is like "control", the list is control,
        // button, wide and then the element itself. Styles follow in the order in which the
        // attribute names them.
        var looks = new List<XElement>();
        var name = element.Name.LocalName;
        Add(looks, element, name, _elements, "element");
        foreach (var style in ((string?)element.Attribute("style") ?? "").Split(' ', StringSplitOptions.RemoveEmptyEntries))
            Add(looks, element.Attribute("style")!, style, _styles, "style");
        looks.Add(element);
        return looks;
    }

    private static void Add(List<XElement> looks, XObject at, string name, Dictionary<string, XElement> known, string kind)
    {
        if (!known.TryGetValue(name, out var look))
            throw at.Error($"there is no {kind} {name}{Spelling.SuggestOrList(name, known.Keys)}");
        // A base reached by two ways is listed once, at its earliest place: if c is like "a b" and
        // both are like "base", the order is base, a, b, c.
        if (looks.Contains(look))
            return;
        if (look.Attribute("like") is { } like)
        {
            // The bases go in before the look itself, which keeps the general ahead of the
            // particular. They come from the same table, so an element is like elements and a
            // style like styles.
            foreach (var other in like.Value.Split(' ', StringSplitOptions.RemoveEmptyEntries))
                Add(looks, like, other, known, kind);
        }
        looks.Add(look);
    }

    private float4 ReadColour(XElement entry)
    {
        entry.Only("name", "is");
        return FindColour(entry, entry.Required("is"));
    }

    /// <summary>Reads the word by which texts name a colour in their tags.</summary>
    private bool ReadWord(XElement entry, string name)
    {
        entry.Only("name", "colour");
        // This table is static and outlives the sheet. A repeated word replaces the earlier
        // colour, which is why the method returns true and the check for duplicates never applies
        // to words.
        TextLayout.NamedColours[name] = Pack(FindColour(entry, entry.Required("colour")));
        return true;
    }

    private static TextStyle ReadFont(XElement entry)
    {
        entry.Only("name", "size", "line", "bold");
        var isBold = entry.Attribute("bold") is { } bold && SettingReader.ReadTruth(bold, bold.Value);
        return new(entry.OptionalNumber("size"), entry.OptionalNumber("line"), isBold);
    }

    internal BoxSprite ReadBox(XElement entry)
    {
        // The guid and address are allowed but not read here.
        entry.Only("name", "guid", "address", "like");
        var other = entry.Attribute("like") is { Value: var name } like
            ? FindBox(name) ?? throw like.Error($"there is no box {name}{SuggestBox(name)}")
            : null;
        // The layers of the other box come first and its own after them: two inherited and one own
        // make three.
        return new([.. other?.Layers ?? [], .. entry.Elements().Select(ReadLayer)]);
    }

    private BoxLayer ReadLayer(XElement layer)
    {
        layer.Only("colour", "to", "corner", "left", "bottom", "right", "top", "width", "blur", "drop");
        if (layer.Name.LocalName is not ("fill" or "line" or "shadow"))
            throw layer.Error($"a box has no <{layer.Name}>; there are fill, line, shadow");
        // Line and Blur are what tells the kinds apart in the result: a line is 2 wide and a
        // shadow has a blur of 24 unless the attribute says otherwise, while a fill has 0 for
        // both. Inset takes left, bottom, right, top, an order unlike that of paddings.
        return new()
        {
            Colour = FindColour(layer, layer.Required("colour")),
            BottomColour = layer.Attribute("to") is { } to ? FindColour(to, to.Value) : null,
            Corner = layer.OptionalNumber("corner"),
            Inset = new(
                layer.OptionalNumber("left"), layer.OptionalNumber("bottom"),
                layer.OptionalNumber("right"), layer.OptionalNumber("top")),
            Line = layer.Name.LocalName == "line" ? layer.Attribute("width")?.Number() ?? 2 : 0,
            Blur = layer.Name.LocalName == "shadow" ? layer.Attribute("blur")?.Number() ?? 24 : 0,
            Drop = layer.OptionalNumber("drop"),
        };
    }

    private static uint Pack(float4 colour)
    {
        // Without the clamp a part of 1.1 would become 280, which needs nine bits and would spill
        // into the neighbouring colour.
        static uint Byte(float part) => (uint)MathF.Round(Math.Clamp(part, 0, 1) * 255);
        var shown = Colour.ToScreen(colour);
        // Red ends up in the highest byte and opacity in the lowest: screen values 1, 0, 0 with W
        // 0.5 give 0xFF000080. The opacity is taken from the colour before ToScreen.
        return Byte(shown.X) << 24 | Byte(shown.Y) << 16 | Byte(shown.Z) << 8 | Byte(colour.W);
    }
}
