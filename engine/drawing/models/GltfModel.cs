/*
 * Turns a binary glTF file into a ModelData. Parse walks the default scene from its roots down:
 * AddPart makes a part of each node, and AddTriangles fills it, with ReadMaterial choosing paint
 * and glow. AddBones runs once the nodes are numbered, and occlusion is baked last. Places,
 * normals, turns and bone matrices are all mirrored in x and have to stay so together.
 */
using Engine.Maths;
using SharpGLTF.Schema2;

namespace Engine.Drawing.Models;

/// <summary>
/// Reads binary glTF, as artists' programs write it. Each node is a part. Surfaces take their colours from the palette's texture, or have
/// a plain colour that the palette knows; what they give off makes them glow. Like those of text models, x axes point the other way.
/// </summary>
public static class GltfModel
{
    public static ModelData Parse(string name, byte[] file, Palette palette)
    {
        ModelRoot root;
        try { root = ModelRoot.ParseGLB(file); }
        catch (Exception error) { throw new FormatException($"The model '{name}' is no valid glTF: {error.Message}", error); }

        var parts = new List<ModelPart>();
        var places = new Dictionary<Node, int>();
        foreach (var node in root.DefaultScene.VisualChildren)
            AddPart(node, -1);
        // A joint may come later in the tree than the mesh that hangs on it, so bones wait until
        // places holds the whole tree.
        foreach (var (node, place) in places)
            AddBones(parts[place], node.Skin, places);
        return Occlusion.Bake(new(name, parts));

        void AddPart(Node node, int parent)
        {
            var place = node.LocalTransform.GetDecomposed();
            var turn = place.Rotation;
            // Mirroring x keeps a turn about x and reverses those about y and z: (0, 0.71, 0,
            // 0.71) becomes (0, -0.71, 0, 0.71).
            var part = new ModelPart(node.Name ?? $"part{parts.Count}", parent,
                Mirror(place.Translation), new(turn.X, -turn.Y, -turn.Z, turn.W), place.Scale);
            var index = parts.Count;
            // Added before its children, so a parent's number is lower than theirs. BakedModel and
            // CrowdBaker rely on that when they read the parent's place in a single pass.
            parts.Add(part);
            places.Add(node, index);
            foreach (var primitive in node.Mesh?.Primitives ?? [])
            {
                try { AddTriangles(part, primitive, palette); }
                catch (FormatException error)
                {
                    throw new FormatException($"The model '{name}', part '{part.Name}': {error.Message}.", error);
                }
            }
            foreach (var child in node.VisualChildren)
                AddPart(child, index);
        }
    }

    private static void AddTriangles(ModelPart part, MeshPrimitive primitive, Palette palette)
    {
        var positions = primitive.GetVertexAccessor("POSITION").AsVector3Array();
        var normals = primitive.GetVertexAccessor("NORMAL")?.AsVector3Array();
        var uv = primitive.GetVertexAccessor("TEXCOORD_0")?.AsVector2Array();
        var joints = primitive.GetVertexAccessor("JOINTS_0")?.AsVector4Array();
        var weights = primitive.GetVertexAccessor("WEIGHTS_0")?.AsVector4Array();
        var (paint, glow) = ReadMaterial(primitive.Material, palette);
        if (paint is null && uv is null)
            throw new FormatException("its surface has neither a colour nor a place in the palette");
        foreach (var (a, b, c) in primitive.GetTriangleIndices())
        {
            // Counter-clockwise there, clockwise here.
            ReadOnlySpan<int> corners = [a, c, b];
            // Follows the swapped order, so it points out of the front. With a (0, 0, 0), b (1, 0,
            // 0) and c (0, 1, 0) it is (0, 0, 1).
            var flat = Mathematics.Cross(Mirror(positions[c]) - Mirror(positions[a]), Mirror(positions[b]) - Mirror(positions[a]));
            // The length is twice the area. A triangle with almost none has no usable direction to
            // normalise.
            if (Mathematics.Length(flat) < 1e-9f)
                continue;
            foreach (var corner in corners)
            {
                // Corners are not shared between triangles. The index is taken before the position
                // is added, and the lists beside it grow in step.
                part.Indices.Add(part.Positions.Count);
                part.Positions.Add(Mirror(positions[corner]));
                part.Normals.Add(Mathematics.Normalise(normals is null ? flat : Mirror(normals[corner])));
                part.Uv.Add(paint ?? uv![corner]);
                part.Glow.Add(glow);
                part.Occlusion.Add(1);
                if (joints is null || weights is null)
                    continue;
                var (bones, pull) = (joints[corner], weights[corner]);
                var sum = pull.X + pull.Y + pull.Z + pull.W;
                if (sum <= 0)
                    throw new FormatException("a corner of its surface hangs on no bone");
                // Bone numbers count within the skin's joints, not the model's parts. Dividing by
                // the sum makes the pulls add up to 1: (2, 1, 1, 0) becomes (0.5, 0.25, 0.25, 0).
                part.Weights.Add(new(new((int)bones.X, (int)bones.Y, (int)bones.Z, (int)bones.W), pull / sum));
            }
        }
    }

    private static void AddBones(ModelPart part, SharpGLTF.Schema2.Skin? skin, Dictionary<Node, int> places)
    {
        for (var i = 0; i < (skin?.JointsCount ?? 0); i++)
        {
            var (joint, m) = skin!.GetJoint(i);
            // Keeps the skin's joint order, since the corners' bone numbers point into this list.
            part.Bones.Add(places[joint]);
            // Mirrored on both sides: entries with x on one side only change sign, while M11 would
            // change twice and stays.
            part.ToBones.Add(new(new(m.M11, -m.M12, -m.M13, 0), new(-m.M21, m.M22, m.M23, 0),
                new(-m.M31, m.M32, m.M33, 0), new(-m.M41, m.M42, m.M43, 1)));
        }
    }

    private static (float2? Paint, float Glow) ReadMaterial(SharpGLTF.Schema2.Material? material, Palette palette)
    {
        if (material is null)
            return default;
        var emission = material.FindChannel("Emissive")?.Color ?? default;
        // The strongest channel counts: (0.2, 0.5, 0.1) at strength 3 glows with 1.5.
        var glow = MathF.Max(emission.X, MathF.Max(emission.Y, emission.Z))
            * (material.FindChannel("Emissive")?.GetFactor("EmissiveStrength") ?? 1);
        var colour = material.FindChannel("BaseColor");
        // Null paint makes AddTriangles use the surface's own texture coordinates.
        if (colour is null || colour.Value.Texture is not null)
            return (null, glow);
        return (palette.Find(colour.Value.Color)
            ?? throw new FormatException($"the palette lacks the colour of its material '{material.Name}'"), glow);
    }

    private static float3 Mirror(float3 p) => new(-p.X, p.Y, p.Z);
}
