using System.Xml.Linq;

namespace Engine.Canvas.Screens;

/// <summary>
/// Arranges a view that nobody has designed yet, so that its screen can be used: a view with a "draft", which is its heading, has nothing
/// but its keyed elements. They become the rows of a popup, and what is pressed a grid below them. Sub-screens lie over it.
/// </summary>
internal static class Draft
{
    private static readonly string[] ClosingKeys = ["close", "back", "xbtn"];

    /// <summary>The sizes of elements that are not as large as what they show.</summary>
    private static readonly Dictionary<string, (int Width, int Height)> Sizes = new()
    {
        ["text"] = (800, 72),
        ["image"] = (72, 72),
        ["group"] = (800, 72),
        ["list"] = (800, 240),
        ["listAcross"] = (800, 240),
        ["listGrid"] = (800, 480),
        ["floats"] = (800, 240),
        ["map"] = (800, 480),
        ["joystick"] = (320, 320),
    };

    public static XElement Arrange(XElement view)
    {
        if (view.Attribute("draft") is not { } heading)
            return view;
        heading.Remove();
        var elements = view.Elements().ToList();
        // Only elements that have left their parent keep their places in the file.
        elements.Remove();

        var rows = new XElement("scroll", Set("left", 32), Set("right", 32), Set("top", 96), Set("bottom", 32), Set("Content.spacing", 8));
        var buttons = new XElement("grid", Set("cellSize", "272 72"), Set("spacing", "16 16"));
        var popup = new XElement("image", Set("sprite", "popup"), Set("width", 1280), Set("height", 856),
            new XElement("text", Set("font", "button"), Set("text", heading.Value), Set("left", 32), Set("mid", 44)),
            new XElement("seam", Set("left", 32), Set("right", 32), Set("top", 78)),
            rows);
        var mounts = new List<XElement>();
        foreach (var element in elements)
        {
            var key = (string?)element.Attribute("key") ?? "";
            if (element.Name == "mount")
                mounts.Add(element);
            else if (element.Name == "gestures")
                buttons.Add(MakeVisible(element, key));
            else if (element.Name != "button")
                rows.Add(MakeRow(element, key));
            else if (popup.Element("button") == null
                && Array.Exists(ClosingKeys, word => key.Contains(word, StringComparison.OrdinalIgnoreCase)))
            {
                Default(element, "style", "close");
                popup.Add(element);
            }
            else
            {
                Default(element, "style", "secondary");
                Default(element, "text", key);
                buttons.Add(element);
            }
        }
        if (buttons.HasElements)
            rows.Add(buttons);
        view.Add(new XElement("image", Set("colour", "scrim")), popup, mounts);
        return view;
    }

    private static XElement MakeVisible(XElement area, string key)
    {
        area.AddFirst(
            new XElement("image", Set("sprite", "outline"), Set("isRaycastTarget", "false")),
            new XElement("text", Set("text", key), Set("anchor", "middleCenter"), Set("left", 8), Set("right", 8)));
        return area;
    }

    private static XElement MakeRow(XElement element, string key)
    {
        if (Sizes.TryGetValue(element.Name.LocalName, out var size))
        {
            Default(element, "width", size.Width);
            Default(element, "height", size.Height);
        }
        return new("row", Set("spacing", 16), new XElement("text", Set("style", "second"), Set("text", key), Set("width", 320)), element);
    }

    private static XAttribute Set(string name, object value) => new(name, value);

    private static void Default(XElement element, string name, object value)
    {
        if (element.Attribute(name) == null)
            element.Add(Set(name, value));
    }
}
