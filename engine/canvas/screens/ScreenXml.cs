using System.Xml;

namespace Engine.Canvas.Screens;

/// <summary>
/// Reads the XML of screens. Where more elements stand inside each other than anybody writes it ends at once: it would take minutes to
/// make a tree of 100,000, and walking that would overflow the stack.
/// </summary>
internal sealed class ScreenXml : XmlTextReader
{
    public const int Deepest = 100;

    public ScreenXml(Stream xml) : base(xml)
    {
        // Nothing outside the file is fetched for it.
        DtdProcessing = DtdProcessing.Prohibit;
        XmlResolver = null;
        Normalization = true;
    }

    public override bool Read()
    {
        var isThere = base.Read();
        return Depth < Deepest || NodeType != XmlNodeType.Element
            ? isThere
            : throw new XmlException($"more than {Deepest} elements stand inside each other", null, LineNumber, LinePosition);
    }
}
