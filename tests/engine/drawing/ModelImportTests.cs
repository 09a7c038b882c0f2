/*
 * Checks the two ways to get a ModelData, from a text model and from a binary glTF file, and that
 * it survives being packed. Parse and MakeGlb build the input from JSON inside the tests. Both
 * file formats have x on the other side than the engine, so expected positions have their x
 * negated and triangles their winding turned. ShouldFaceOutwards checks that winding for convex
 * parts, and the skin test goes on to draw its model and look at the bent mesh.
 */
using System.Runtime.InteropServices;
using System.Text;
using Engine.Content;
using Engine.Drawing;
using Engine.Drawing.Models;
using Engine.Maths;
using Engine.Objects;

namespace Engine.Tests.Drawing;

public class ModelImportTests
{
    /// <summary>
    /// The colours have to be the ones the models below use, by name or, in glTF files, by value.
    /// </summary>
    private static readonly Palette Palette = Palette.Parse("""{ "stone": "#B8A58C", "amber": "#F2A93B" }""");

    [Fact]
    public void A_text_model_stands_in_the_world_with_its_front_along_z_and_its_left_on_the_left()
    {
        var model = Parse("""
            { "about": "A post with an arm on its left.", "tiles": [1, 1], "scale": 2, "parts": [
              { "name": "post", "shapes": [{ "box": [1, 3, 1], "color": "stone" }] },
              { "name": "arm", "parent": "post", "at": [0.5, 2, 0],
                "shapes": [{ "box": [1, 0.2, 0.2], "at": [0.5, 0, 0], "color": "amber", "glow": 1.5 }] }
            ] }
            """);

        var arm = model.Parts[1];
        Assert.Equal(0, arm.Parent);
        // The written place [0.5, 2, 0] is doubled by the scale and its x negated.
        Assert.Equal(new float3(-1, 4, 0), arm.Position);
        // Positions are relative to their part: the box spans 0 to 1 from the joint, so 0 to -2
        // after scaling and mirroring.
        Assert.InRange(arm.Positions.Min(p => p.X), -2.001f, -1.999f);
        Assert.All(arm.Glow, glow => Assert.Equal(1.5f, glow));
        Assert.All(model.Parts, ShouldFaceOutwards);
        // Open to the sky on top, in a corner where the ground meets the wall.
        var post = model.Parts[0];
        // 1 means fully open. The post is 3 × 2 = 6 high, so 5.9 picks its top.
        Assert.True(post.Occlusion[post.Positions.FindIndex(p => p.Y > 5.9f)] > 0.95f);
        Assert.InRange(Enumerable.Range(0, post.Positions.Count)
            .Where(i => post.Positions[i].Y < 0.2f && post.Normals[i].Y == 0).Min(i => post.Occlusion[i]), 0.3f, 0.75f);
    }

    [Theory]
    [InlineData(ModelDetail.Full)]
    [InlineData(ModelDetail.Hard)]
    [InlineData(ModelDetail.Plain)]
    public void A_bevelled_box_has_no_holes(ModelDetail detail) => ShouldFaceOutwards(Parse("""
        { "parts": [{ "name": "base", "shapes": [{ "box": [1, 1, 1], "chamfer": 0.1, "color": "stone" }] }] }
        """, detail).Parts[0]);

    [Theory]
    [InlineData("""{ "prism": [1, 1], "color": "ambr" }""", "models/palette.json has no colour ambr; is it amber?")]
    [InlineData("""{ "color": "stone" }""", "it needs one primitive and has 0")]
    [InlineData("""{ "prism": [1, 1], "sides": 2000000000, "color": "stone" }""", "it has 2000000000 sides")]
    [InlineData("""{ "prism": [1, 1], "row": [1e9, 1, 0, 0], "color": "stone" }""", "it has too many copies")]
    [InlineData("""{ "box": [1e9, 1, 1], "color": "stone" }""", "it reaches farther than")]
    [InlineData("""{ "prism": [1, 1], "colour": "stone" }""", "Shape has no field colour; is it color?", ".colour: ")]
    public void An_error_in_a_text_model_is_named_with_its_line(
        string shape, string said, string place = ": a shape of base can't be made: ")
    {
        var error = Assert.Throws<ContentException>(() => Parse($$"""
            { "parts": [ { "name": "base", "shapes": [
              { "box": [1, 1, 1], "color": "stone" },
              {{shape}} ] } ] }
            """));
        // The faulty shape stands in the third line of the text and is the second of the list,
        // hence the 3 and the index 1.
        Assert.StartsWith($"thing.model:3: parts[0].shapes[1]{place}{said}", error.Message);
    }

    [Fact]
    public void A_model_of_an_artist_s_program_becomes_the_same_kind_of_thing()
    {
        var amber = Colour.FromHex("#F2A93B");
        // The invariant format writes a decimal point whatever the machine's culture is; a comma
        // would break the JSON.
        var file = MakeGlb(FormattableString.Invariant($$"""
            { "asset": { "version": "2.0" }, "scene": 0, "scenes": [{ "nodes": [0] }],
              "extensionsUsed": ["KHR_materials_emissive_strength"],
              "nodes": [{ "name": "base", "children": [1] }, { "name": "sail", "mesh": 0, "translation": [1, 2, 3] }],
              "meshes": [{ "primitives": [{ "attributes": { "POSITION": 0 }, "material": 0 }] }],
              "materials": [{ "pbrMetallicRoughness": { "baseColorFactor": [{{amber.X}}, {{amber.Y}}, {{amber.Z}}, 1] },
                "emissiveFactor": [1, 1, 1], "extensions": { "KHR_materials_emissive_strength": { "emissiveStrength": 2 } } }],
              "accessors": [{ "bufferView": 0, "componentType": 5126, "count": 3, "type": "VEC3", "min": [0, 0, 0], "max": [1, 1, 0] }],
              "bufferViews": [{ "buffer": 0, "byteLength": 36 }], "buffers": [{ "byteLength": 36 }] }
            """), [0, 0, 0, 1, 0, 0, 0, 1, 0]);

        var sail = GltfModel.Parse("boat", file, Palette).Parts[1];

        Assert.Equal("sail", sail.Name);
        Assert.Equal(0, sail.Parent);
        Assert.Equal(new float3(-1, 2, 3), sail.Position);
        // The file has the corners 0, (1, 0, 0), (0, 1, 0). Negating x turns the triangle over, so
        // the last two are swapped to keep its front in front.
        Assert.Equal([new(0, 0, 0), new(0, 1, 0), new(-1, 0, 0)], sail.Indices.Select(i => sail.Positions[i]));
        // The file gives no normals, so this one is worked out from the triangle.
        Assert.Equal(new float3(0, 0, 1), sail.Normals[0]);
        // The emissive factor of 1 times the strength of 2.
        Assert.Equal(2f, sail.Glow[0]);
        // The material's colour isn't kept as such: the part points to the entry of the palette
        // that matches it.
        Assert.Equal(Palette.Find("amber", false), sail.Uv[0]);
    }

    [Fact]
    public void A_skin_bends_with_its_bones()
    {
        // glTF writes matrices column by column, so the last four numbers are the shift. The -1
        // takes a point from the model to the elbow, which sits at a height of 1.
        float[] identity = [1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1],
            elbowAtOne = [1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, 0, -1, 0, 1];
        // The joint numbers are 12 single bytes, four for each corner. Read as 3 floats they fit
        // into the array for MakeGlb, which writes the same bytes out again.
        var bones = MemoryMarshal.Cast<byte, float>([0, 1, 0, 0, 0, 1, 0, 0, 0, 1, 0, 0]).ToArray();
        // The views cut up one buffer: 36 bytes of positions, 12 of joints, 48 of weights and 128
        // for two matrices, 224 in all. The third corner, the hand, has its weight on the second
        // joint; the other two follow the first.
        var file = MakeGlb("""
            { "asset": { "version": "2.0" }, "scene": 0, "scenes": [{ "nodes": [0, 2] }],
              "nodes": [{ "name": "upper", "children": [1] },
                { "name": "lower", "translation": [0, 1, 0] }, { "name": "arm", "mesh": 0, "skin": 0 }],
              "skins": [{ "joints": [0, 1], "inverseBindMatrices": 3 }],
              "meshes": [{ "primitives": [{ "attributes": { "POSITION": 0, "JOINTS_0": 1, "WEIGHTS_0": 2 }, "material": 0 }] }],
              "materials": [{ "pbrMetallicRoughness": { "baseColorFactor": [0.8879, 0.3968, 0.0437, 1] } }],
              "accessors": [{ "bufferView": 0, "componentType": 5126, "count": 3, "type": "VEC3", "min": [0, 0, 0], "max": [1, 2, 0] },
                { "bufferView": 1, "componentType": 5121, "count": 3, "type": "VEC4" },
                { "bufferView": 2, "componentType": 5126, "count": 3, "type": "VEC4" },
                { "bufferView": 3, "componentType": 5126, "count": 2, "type": "MAT4" }],
              "bufferViews": [{ "buffer": 0, "byteLength": 36 }, { "buffer": 0, "byteOffset": 36, "byteLength": 12 },
                { "buffer": 0, "byteOffset": 48, "byteLength": 48 },
                { "buffer": 0, "byteOffset": 96, "byteLength": 128 }], "buffers": [{ "byteLength": 224 }] }
            """, [0, 0, 0, 1, 0, 0, 0, 2, 0, .. bones, 1, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, 0, .. identity, .. elbowAtOne]);
        using var stage = new DrawingStage();
        var model = Lifetime.Instantiate(GltfModel.Parse("arm", file, Palette).MakeTemplate(DrawingStage.NewMaterial()));
        model.Transform.Position = new(0, 0, 5);

        // The hand is a unit above the elbow, which turns it to the side.
        Assert.Equal(new float3(0, 2, 5), Hand());
        model.Transform.Find("upper/lower")!.LocalRotation = Mathematics.FromEuler(new(0, 0, 90));
        // The hand was (0, 1) from the elbow and is (-1, 0) from it after the quarter turn. With
        // the elbow at (0, 1, 5) that makes (-1, 1, 5).
        Assert.True(Mathematics.Length(Hand() - new float3(-1, 1, 5)) < 1e-4f);

        // Each call draws a frame, so the mesh has the current bones applied. The hand wins in
        // both poses: first with a height of 2, then with 1 + 0.1.
        float3 Hand() => stage.Draw()[0].Call.Mesh.Positions.ToArray().MaxBy(p => p.Y + MathF.Abs(p.X) * 0.1f);
    }

    [Fact]
    public void A_packed_model_reads_as_it_was_written()
    {
        var model = Parse("""
            { "about": "", "tiles": [1, 1],
              "parts": [{ "name": "base", "rotate": [0, 30, 0], "shapes": [{ "box": [1, 1, 1], "color": "stone" }] }] }
            """);
        using var memory = new MemoryStream();
        // Disposing the writer flushes it, and leaveOpen keeps the memory usable for reading.
        using (var writer = new BinaryWriter(memory, Encoding.UTF8, leaveOpen: true))
            model.Write(writer);
        memory.Position = 0;

        var read = ModelData.Read(new(memory));

        var (before, after) = (model.Parts[0], read.Parts[0]);
        Assert.Equal(before.Name, after.Name);
        Assert.Equal(before.Parent, after.Parent);
        Assert.Equal(before.Position, after.Position);
        Assert.Equal(before.Rotation, after.Rotation);
        Assert.Equal(before.Scale, after.Scale);
        // Places and occlusion are packed in steps, so they come back only to within one step; the
        // part's own place, turn and scale come back exactly.
        Assert.All(before.Positions.Zip(after.Positions), pair => Assert.True(float3.Distance(pair.First, pair.Second) < Packed.PlaceStep));
        Assert.All(before.Occlusion.Zip(after.Occlusion), pair => Assert.Equal(pair.First, pair.Second, Packed.ColourStep));
        Assert.Equal(before.Indices, after.Indices);
        // Reading has to use up just what was written, or whatever follows a model in a stream
        // would be misread.
        Assert.Equal(memory.Length, memory.Position);

        // The number of parts.
        memory.Position = sizeof(int) + 1 + model.Name.Length;
        // The count comes after a number of 4 bytes and the name, which has one byte for its
        // length: 4 + 1 + 5 = 10 for "thing". An absurd count has to be refused as bad data.
        memory.Write(BitConverter.GetBytes(int.MaxValue));
        memory.Position = 0;
        Assert.Throws<InvalidDataException>(() => ModelData.Read(new(memory)));
    }

    private static ModelData Parse(string json, ModelDetail detail = ModelDetail.Full) =>
        TextModel.Parse("thing", AuthoredValue.Parse(Encoding.UTF8.GetBytes(json), "thing.model"), Palette, detail);

    /// <summary>Clockwise from outside, so that the device shows the right side.</summary>
    private static void ShouldFaceOutwards(ModelPart part)
    {
        // The average of the corners lies inside a convex part, so each face has to look away from
        // it. A hollow or bent part would not pass.
        var middle = part.Positions.Aggregate((a, b) => a + b) / part.Positions.Count;
        for (var i = 0; i < part.Indices.Count; i += 3)
        {
            var (a, b, c) = (part.Positions[part.Indices[i]], part.Positions[part.Indices[i + 1]], part.Positions[part.Indices[i + 2]]);
            var normal = part.Normals[part.Indices[i]];
            Assert.True(Mathematics.Dot(normal, a - middle) > 0);
            // Ties three things together: the order of the corners, the stored normal and the
            // outside. 0.99 allows about 8 degrees between the stored normal and the face.
            Assert.True(Mathematics.Dot(Mathematics.Normalise(Mathematics.Cross(b - a, c - a)), normal) > 0.99f);
        }
    }

    /// <summary>
    /// Builds a glTF binary: 12 bytes of header, then two chunks with 8 bytes each for length and
    /// type. The JSON chunk comes first and the numbers second.
    /// </summary>
    private static byte[] MakeGlb(string json, float[] numbers)
    {
        // Chunks have to be multiples of 4 long, so the text is filled up with spaces, from 5
        // bytes to 8 for example. PadRight counts characters, so the JSON has to be plain ASCII.
        // The floats need no filling.
        var text = Encoding.UTF8.GetBytes(json.PadRight((Encoding.UTF8.GetByteCount(json) + 3) / 4 * 4));
        var data = MemoryMarshal.AsBytes(numbers.AsSpan()).ToArray();
        using var file = new MemoryStream();
        using var writer = new BinaryWriter(file);
        writer.Write("glTF"u8);
        writer.Write(2);
        writer.Write(12 + 8 + text.Length + 8 + data.Length);
        writer.Write(text.Length);
        writer.Write("JSON"u8);
        writer.Write(text);
        writer.Write(data.Length);
        writer.Write("BIN\0"u8);
        writer.Write(data);
        return file.ToArray();
    }
}
