/*
 * Parses authored XML and reads checked values from it, so that errors can name a file and line.
 * Parse stores the file name on the root element, and FindPlace climbs to that root to fetch it,
 * adding the node's own line. Error turns such a place into an exception, which the reading
 * helpers throw.
 */
using System.Globalization;
using System.Xml;
using System.Xml.Linq;
using Engine.Content;

namespace Engine.Canvas.Screens;

/// <summary>XML that knows where it stands, so that whatever is wrong with it can be found.</summary>
internal static class AuthoredXml
{
    public static XElement Parse(byte[] xml, string file)
    {
        try
        {
            using var reader = new ScreenXml(new MemoryStream(xml));
            var root = XDocument.Load(reader, LoadOptions.SetLineInfo).Root!;
            root.AddAnnotation(new SourceFile(file));
            return root;
        }
        catch (XmlException exception) { throw new ContentException($"{file}:{exception.LineNumber}: {exception.Message}", exception); }
    }

    public static (string File, int Line) FindPlace(this XObject at)
    {
        // Ancestors run outwards, so the last is the root. A node cut from its tree no longer
        // reaches the annotation and gets "" as its file.
        var root = (at as XElement ?? at.Parent)?.AncestorsAndSelf().Last();
        return (root?.Annotation<SourceFile>()?.Name ?? "", ((IXmlLineInfo)at).LineNumber);
    }

    /// <summary>
    /// Returns the exception instead of throwing it, so that callers can write "?? throw".
    /// </summary>
    public static ContentException Error(this XObject at, string problem, Exception? cause = null)
    {
        var (file, line) = at.FindPlace();
        return new($"{file}:{line}: {problem}", cause);
    }

    /// <summary>
    /// An empty attribute passes; only a missing one throws.
    /// </summary>
    public static string Required(this XElement element, string name) =>
        (string?)element.Attribute(name) ?? throw element.Error($"<{element.Name}> needs '{name}'");

    public static float Number(this XAttribute attribute) => attribute.Number(attribute.Value);

    /// <summary>
    /// The text may be just a piece of the node's value, as with each half of a pivot "0.5 1".
    /// "NaN" parses but is refused as not finite.
    /// </summary>
    public static float Number(this XObject at, string text) =>
        float.TryParse(text, NumberStyles.Float, CultureInfo.InvariantCulture, out var number) && float.IsFinite(number)
            ? number
            : throw at.Error($"'{text}' is no number");

    /// <summary>0 where the attribute is missing.</summary>
    public static float OptionalNumber(this XElement element, string name) => element.Attribute(name)?.Number() ?? 0;

    /// <summary>Refuses attributes that nobody reads.</summary>
    public static void Only(this XElement element, params ReadOnlySpan<string> names)
    {
        foreach (var attribute in element.Attributes())
        {
            if (!names.Contains(attribute.Name.LocalName))
                throw attribute.Error($"<{element.Name}> has no '{attribute.Name}'; there are {string.Join(", ", names.ToArray())}");
        }
    }

    private sealed record SourceFile(string Name);
}
