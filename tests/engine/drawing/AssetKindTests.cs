/*
 * Checks that asset files become the engine objects they describe: a material, a model template
 * and a picture. Text assets go through Read, which picks the kind by the file's extension and
 * runs Pack, Prepare and Create in that order, each on the result of the one before. The picture
 * test calls Prepare and Create itself, so that it can measure Create alone. OneTexture answers
 * the references that the files hold.
 */
using System.Text;
using Engine.Content;
using Engine.Drawing;
using Engine.Objects;
using SkiaSharp;
using Tests.Shared;

namespace Engine.Tests.Drawing;

public class AssetKindTests
{
    /// <summary>
    /// Shared with OneTexture, so a test can tell by comparison that the reference "stones" led to
    /// this texture.
    /// </summary>
    private static readonly Texture2D Stones = new(4, 4);

    [Fact]
    public void A_material_file_sets_what_it_names()
    {
        var material = (Material)Read("glass.material", """
            { "$guid": "0", "shader": "Unlit", "queue": 3000, "keywords": ["_RIM"],
              "values": { "_BaseMap": "stones", "_BaseColor": "#FF000080", "_Glow": 0.5, "_DstFactor": "OneMinusSourceAlpha" } }
            """);

        Assert.Equal(3000, material.RenderQueue);
        Assert.Equal(Stones, material.MainTexture);
        Assert.True(material.IsKeywordEnabled("_RIM"));
        // The last two hex digits of #FF000080 are the alpha: 0x80 is 128, hence 128 / 255.
        Assert.Equal(new float4(1, 0, 0, 128 / 255f), material.Colour);
        Assert.Equal(0.5f, material.GetFloat(ShaderProperty.Id("_Glow")));
        Assert.Equal(BlendFactor.OneMinusSourceAlpha, material.State.Target);
    }

    [Theory]
    [InlineData("""{ "shader": "Unlid" }""", "glass.material:1: shader: there is no shader Unlid")]
    [InlineData("""{ "shader": "Unlit", "values": { "_Glo": 1 } }""", "values._Glo: the shader Unlit has no property _Glo")]
    [InlineData("""{ "shader": "Unlit", "values": { "_DstFactor": "Ones" } }""", "values._DstFactor: this value doesn't fit the property")]
    public void What_is_wrong_with_a_material_file_is_named(string text, string said) =>
        Assert.Contains(said, Assert.Throws<ContentException>(() => Read("glass.material", text)).Message);

    [Fact]
    public void A_model_file_becomes_a_template_whose_copies_share_its_meshes()
    {
        var template = (GameObject)Read("gate.model", """
            { "$guid": "0", "about": "A gate.", "tiles": [1, 1], "parts": [
              { "name": "frame", "shapes": [{ "box": [2, 2, 0.2], "color": "stone" }] },
              { "name": "wing", "parent": "frame", "at": [1, 0, 0], "shapes": [{ "box": [0.5, 1, 0.1], "color": "steel" }] } ] }
            """);

        var copy = Lifetime.Instantiate(template);

        var (own, wing) = (template.Transform.Find("frame/wing"), copy.Transform.Find("frame/wing"));
        // The wing's x of 1 comes out as -1, because model files count x to the left.
        Assert.Equal(new float3(-1, 0, 0), wing!.LocalPosition);
        Assert.Same(own!.GetComponent<MeshRenderer>()!.Mesh, wing.GetComponent<MeshRenderer>()!.Mesh);
        // The meshes belong to the template and end with it when its kind destroys it, so the copy
        // that still uses them goes first.
        Lifetime.DestroyNow(copy);
        AssetKind.Find(".model")!.Destroy(template);
        Assert.True(own.GetComponent<MeshRenderer>()!.Mesh!.IsDestroyed);
    }

    /// <summary>The frame that gets a picture as large as the screen has no time to copy it.</summary>
    [Fact]
    public void A_picture_is_whole_before_a_frame_gets_it()
    {
        using var drawn = new SKBitmap(512, 512);
        drawn.Erase(SKColors.Red);
        drawn.SetPixel(0, 511, SKColors.Blue);
        var kind = AssetKind.Find(".png")!;
        var prepared = kind.Prepare(drawn.Encode(SKEncodedImageFormat.Png, 100).ToArray(), "sky.png");
        Texture2D? picture = null;
        // At four bytes a pixel the picture takes 512 × 512 × 4 = 1,048,576 bytes. The limit of
        // 10,000 therefore leaves Create no room for a copy; decoding has to be done in Prepare.
        Assert.InRange(Garbage.Of(() => picture = (Texture2D)kind.Create(prepared, new OneTexture())), 0, 10_000);
        // The blue pixel was set in the last row and comes out first, so a texture's rows run from
        // the bottom up.
        Assert.Equal([0, 0, 255, 255, 255, 0, 0, 255], picture!.Pixels[..8].ToArray());
    }

    private static EngineObject Read(string file, string text)
    {
        var kind = AssetKind.Find(Path.GetExtension(file))!;
        var assets = new OneTexture();
        return kind.Create(kind.Prepare(kind.Pack(Encoding.UTF8.GetBytes(text), file, assets), file), assets);
    }

    private sealed class OneTexture : IAssetResolver
    {
        /// <summary>
        /// The name itself serves as the guid, so "stones" is still there for Find to compare after
        /// Pack.
        /// </summary>
        public string FindGuid(AuthoredValue reference) => reference.Text;

        public EngineObject? Find(AuthoredValue reference, Type type) => reference.Text == "stones" ? Stones : null;
    }
}
