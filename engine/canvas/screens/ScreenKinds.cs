using System.Text.Json;
using System.Text.RegularExpressions;
using System.Xml.Linq;
using Engine.Content;
using Engine.Drawing;
using Engine.Objects;

namespace Engine.Canvas.Screens;

/// <summary>A kind of XML file. Its root holds the asset's GUID, and perhaps its address, among the attributes.</summary>
internal abstract partial class XmlKind : AssetKind
{
    /// <summary>The address of the one file that holds the looks of all screens.</summary>
    private const string Styles = "kit";

    public override bool HasHeader => true;

    public override AuthoredValue ReadHeader(byte[] source, string file)
    {
        var root = AuthoredXml.Parse(source, file);
        var fields = new Dictionary<string, string>();
        foreach (var attribute in root.Attributes())
        {
            if (attribute.Name.LocalName is "guid" or "address")
                fields.Add("$" + attribute.Name.LocalName, attribute.Value);
        }
        return AuthoredValue.Parse(JsonSerializer.SerializeToUtf8Bytes(fields), file);
    }

    public override string AddToHeader(string text, string field, string value)
    {
        var end = BeginningOfRoot().Match(text).Length;
        return $"{text[..end]} {field.TrimStart('$')}={value}{text[end..]}";
    }

    public override object Prepare(byte[] packed, string file) => AuthoredXml.Parse(packed, file);

    /// <summary>Matches the beginning of the root element, with the comments before it.</summary>
    [GeneratedRegex(@"^(?>\s|<\?.*?\?>|<!--.*?-->)*<[^\s/>]+", RegexOptions.Singleline)]
    private static partial Regex BeginningOfRoot();

    protected static StyleSheet FindStyles(XElement root, IAssetResolver assets)
    {
        var (file, line) = root.FindPlace();
        return (StyleSheet?)assets.Find(AuthoredValue.OfText(Styles, file, line), typeof(StyleSheet))
            ?? throw root.Error("there is no style sheet");
    }
}

/// <summary>A screen or a list item, which is copied wherever it is shown.</summary>
internal sealed class ScreenKind : XmlKind
{
    public override string Extension => ".xml";
    public override Type AssetType => typeof(GameObject);

    public override EngineObject Create(object prepared, IAssetResolver assets)
    {
        var root = (XElement)prepared;
        return new ScreenReader(assets, FindStyles(root, assets)).Read(root);
    }
}

internal sealed class StyleSheetKind : XmlKind
{
    public override string Extension => ".styles";
    public override Type AssetType => typeof(StyleSheet);

    public override EngineObject Create(object prepared, IAssetResolver assets) => new StyleSheet((XElement)prepared);
}

/// <summary>A box with an address of its own, so that tables and code can use it as a picture.</summary>
internal sealed class BoxKind : XmlKind
{
    public override string Extension => ".box";
    public override Type AssetType => typeof(Sprite);

    public override EngineObject Create(object prepared, IAssetResolver assets) =>
        FindStyles((XElement)prepared, assets).ReadBox((XElement)prepared);
}

/// <summary>Icons. One with a colour of its own names it as the "color" of its root.</summary>
internal sealed class PathSpriteKind : AssetKind
{
    public override string Extension => ".svg";
    public override Type AssetType => typeof(Sprite);

    public override object Prepare(byte[] packed, string file) => AuthoredXml.Parse(packed, file);

    public override EngineObject Create(object prepared, IAssetResolver assets) => PathSprite.Read((XElement)prepared);
}
