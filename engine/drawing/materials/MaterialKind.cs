/*
 * Turns the parsed record of a .material file into a Material. Create finds the shader first, then
 * walks the record and hands each entry under "values" to Set. Set asks the shader, and failing
 * that the render state, whether the property exists, and picks the conversion by the property's
 * kind and by how the value is written. What doesn't fit is thrown as an error made from the entry
 * concerned.
 */
using Engine.Content;
using Engine.Objects;

namespace Engine.Drawing;

/// <summary>
/// Materials: a shader's name, perhaps a queue and keywords, and values by the names of the properties. A texture is named by its address,
/// a colour written as text, an enumeration of the render state by its member.
/// </summary>
internal sealed class MaterialKind : AuthoredAssetKind
{
    public override string Extension => ".material";
    public override Type AssetType => typeof(Material);

    public override EngineObject Create(object prepared, IAssetResolver assets)
    {
        var root = (AuthoredValue)prepared;
        // The shader is looked up ahead of the loop because Set needs its declarations, so its
        // entry may stand anywhere in the record.
        var name = root["shader"] ?? throw root.Error("the shader is missing");
        var material = new Material(Shader.Find(name.AsText()) ?? throw name.Error($"there is no shader {name.Text}"));
        foreach (var item in root.Items)
        {
            switch (item.Name)
            {
                case "shader":
                case var header when RecordReader.IsHeader(header):
                    break;
                case "queue":
                    material.RenderQueue = item.AsNumber<int>();
                    break;
                case "keywords":
                    // The mask is built from the shader's own list, so a keyword that the shader
                    // doesn't declare is kept by the material but sets no bit.
                    foreach (var keyword in item.AsList())
                        material.SetKeyword(keyword.AsText(), true);
                    break;
                case "values":
                    foreach (var value in item.AsRecord().Items)
                        Set(material, value, assets);
                    break;
                default:
                    throw item.Error($"a material has no {item.Name}");
            }
        }
        return material;
    }

    private static void Set(Material material, AuthoredValue value, IAssetResolver assets)
    {
        var id = ShaderProperty.Id(value.Name);
        var declared = material.Shader.FindProperty(id);
        // Render states pass even if the shader doesn't declare them, since RenderState.Read asks
        // every material for them.
        if (declared is null && RenderState.DefaultOf(id) is null)
            throw value.Error($"the shader {material.Shader.Name} has no property {value.Name}");
        switch (value.Kind)
        {
            case AuthoredKind.Number:
                material.SetFloat(id, value.AsNumber<float>());
                break;
            case AuthoredKind.List:
                material.SetVector(id, new(value.AsNumbers(4)));
                break;
            case AuthoredKind.Text when declared?.Kind == ShaderPropertyKind.Texture:
                material.SetTexture(id, (Texture?)assets.Find(value, typeof(Texture)));
                break;
            case AuthoredKind.Text when declared?.Kind == ShaderPropertyKind.Colour:
                try { material.SetColour(id, Colour.FromHex(value.Text)); }
                catch (FormatException error) { throw value.Error(error.Message, error); }
                break;
            case AuthoredKind.Text when RenderState.Parse(id, value.Text) is { } number:
                material.SetFloat(id, number);
                break;
            default:
                throw value.Error("this value doesn't fit the property");
        }
    }
}
