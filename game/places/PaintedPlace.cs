/*
 * Builds the drawable form of a place from its record, stores it in a binary stream, restores it
 * and shows it. The public constructor paints the ground, joins the scenery, drops triangles that
 * no view shows and gathers the shadow casters. Write saves that result, and the private
 * constructor behind Read must take the values back in exactly the same order. Show puts copies of
 * the meshes into objects and registers them with PaintedMeshes, whose Free destroys them, while
 * the meshes kept here stay usable for the next call.
 */
using System.Runtime.InteropServices;
using Engine.Content;
using Engine.Drawing;
using Engine.Drawing.Models;
using Engine.Maths;
using Engine.Objects;
using Framework.Presentation;
using Framework.Rendering;
using Framework.World;

namespace Game.Places;

/// <summary>
/// The painted form of a place, as it is stored in the packed file. The ground and everything on it form one mesh, without the sides that
/// no view shows. Another mesh casts the shadows, and is drawn only into the shadow map.
/// </summary>
internal sealed class PaintedPlace
{
    /// <summary>The size of the cells that are shown or culled as a whole.</summary>
    private const float CellSize = 3;

    /// <summary>The height below which everything is hidden by ground or water.</summary>
    private const float Deepest = -0.9f;

    /// <summary>
    /// The use is stored with each mesh because Show chooses the material and the shadow setting by
    /// it.
    /// </summary>
    private readonly List<(GroundUse Use, Mesh Mesh)> _meshes = [];
    private readonly List<GroundSurface> _surfaces = [];
    /// <summary>
    /// One matrix for each shaded thing, filled by FindPainted and handed to GroundShades by Show.
    /// </summary>
    private readonly List<float4x4> _shades = [];
    /// <summary>
    /// One mesh for each kind of thing, in the thing's own space, with all the places where it is
    /// drawn.
    /// </summary>
    private readonly List<(Mesh Mesh, List<Standing> Places)> _instanced = [];
    private readonly Mesh _casters;

    public PaintedPlace(PlaceRecord record)
    {
        var ground = new Ground(record.View);
        foreach (var part in record.Ground)
            part.Paint(ground);
        // This copies what the list holds now, so it has to come after all parts have been
        // painted.
        _surfaces.AddRange(ground.Surfaces);
        var solid = new List<MeshPiece>();
        var casters = new List<MeshPiece>();
        if (record.Scenery is { } scenery)
        {
            var parts = FindPainted(scenery);
            // Joined before TakeOut shortens the list of parts, so the shadow mesh made from it
            // still contains the instanced things.
            var standing = Join(scenery, parts);
            foreach (var name in record.Instanced)
                _instanced.Add(TakeOut(scenery, name, parts, record.View));
            // If nothing was taken out, the first join is still right and is used again. Otherwise
            // the remaining parts are joined anew, or instanced things would be drawn twice.
            var single = record.Instanced.Length == 0 ? standing : Join(scenery, parts);
            // Only this mesh is searched for hidden triangles. Ground and instanced things are not
            // in it, so they don't count as hiding anything.
            solid.Add(new(KeepSeen(single, record.View), float4x4.Identity));
            // The sides that face the sun are enough for the whole shadow.
            var lit = Keep(standing, (a, b, c) => Mathematics.Dot(Mathematics.Cross(b - a, c - a), record.Light.TowardsSun) > 0);
            casters.Add(new(lit, float4x4.Identity));
        }
        foreach (var (use, mesh) in ground.MakeMeshes())
        {
            // These two keep meshes of their own because Show treats them differently: beams get a
            // light material, and plain ground receives no shadows. All other uses are merged with
            // the scenery.
            if (use is GroundUse.Plain or GroundUse.Beam)
                _meshes.Add((use, mesh));
            else
                solid.Add(new(KeepTurned(mesh, record.View, float4x4.Identity), float4x4.Identity));
            // The whole mesh is used here, not the one cut by KeepTurned, since a side that no
            // view shows can still cast a shadow.
            if (use == GroundUse.Raised)
                casters.Add(new(mesh, float4x4.Identity));
        }
        // The joined mesh also holds scenery, but Raised gives it what it needs in Show: the stone
        // material and received shadows.
        _meshes.Add((GroundUse.Raised, JoinedMesh.Make("Place", CollectionsMarshal.AsSpan(solid))));
        _casters = JoinedMesh.Make("Shadows", CollectionsMarshal.AsSpan(casters));
    }

    /// <summary>
    /// Each list starts with its count, and nothing marks the single values, so any change here
    /// needs the same change in Write.
    /// </summary>
    private PaintedPlace(BinaryReader reader)
    {
        for (var left = reader.ReadInt32(); left > 0; left--)
            _meshes.Add(((GroundUse)reader.ReadInt32(), ReadCells(reader)));
        // Only positions and indices were stored for the casters, so this mesh has no normals,
        // colours or simpler levels after reading.
        _casters = new() { Name = "Shadows", Positions = Read<float3>(reader, Packed.PlaceStep) };
        _casters.SetIndices(CollectionsMarshal.AsSpan(Packed.ReadIndices(reader)));
        _shades = Packed.Read<float4x4>(reader);
        for (var left = reader.ReadInt32(); left > 0; left--)
            _instanced.Add((ReadCells(reader), Packed.Read<Standing>(reader)));
        for (var left = reader.ReadInt32(); left > 0; left--)
        {
            var shader = reader.ReadString();
            var height = reader.ReadSingle();
            var values = new (string, float4)[reader.ReadInt32()];
            // Write packs each value as a list of one, hence the first element.
            for (var i = 0; i < values.Length; i++)
                values[i] = (reader.ReadString(), Packed.Read<float4>(reader)[0]);
            _surfaces.Add(new(shader, values, height, [.. Packed.Read<(float2, float2)>(reader)]));
        }
    }

    /// <summary>Reads a packed place. This can run on any thread.</summary>
    public static PaintedPlace Read(BinaryReader reader) => new(reader);

    public void Write(BinaryWriter writer)
    {
        writer.Write(_meshes.Count);
        foreach (var (use, mesh) in _meshes)
        {
            writer.Write((int)use);
            Write(writer, mesh);
        }
        Packed.Write(writer, _casters.Positions, Packed.PlaceStep);
        Packed.WriteIndices(writer, _casters.Indices);
        Packed.Write<float4x4>(writer, CollectionsMarshal.AsSpan(_shades));
        writer.Write(_instanced.Count);
        foreach (var (mesh, places) in _instanced)
        {
            Write(writer, mesh);
            // A Standing is packed as a whole, so changing its fields or their order changes the
            // stored format.
            Packed.Write<Standing>(writer, CollectionsMarshal.AsSpan(places));
        }
        writer.Write(_surfaces.Count);
        foreach (var surface in _surfaces)
        {
            writer.Write(surface.Shader);
            writer.Write(surface.Height);
            writer.Write(surface.Values.Length);
            foreach (var (name, value) in surface.Values)
            {
                writer.Write(name);
                Packed.Write<float4>(writer, [value]);
            }
            Packed.Write<(float2, float2)>(writer, surface.Areas);
        }
    }

    /// <summary>Makes objects with meshes of their own, so that a place can be shown again after they have gone.</summary>
    public void Show(GameObject into)
    {
        var made = into.AddComponent<PaintedMeshes>();
        var stone = new Material(Shader.Find("Lit")!) { Name = "Ground" };
        stone.SetTexture(ShaderProperty.Id("_DetailMap"), GroundPicture.Tiles);
        stone.SetVector(ShaderProperty.Id("_LineShades"), GroundPicture.LineShades);
        stone.SetKeyword("_DETAIL", true);
        // Each beam mesh gets a new light material, while the rest share one stone material. Put
        // returns the renderer so that its defaults can be changed afterwards.
        foreach (var (use, mesh) in _meshes)
            Put(new(mesh), use == GroundUse.Beam ? NewLight() : stone).ReceivesShadows = use != GroundUse.Plain;
        // Put turns shadow casting off for every renderer. This one turns it on again, for the
        // shadow map alone, so that the cut meshes on view never cast shadows with holes.
        var shadows = Put(new(_casters), stone);
        shadows.ShadowCasting = ShadowCasting.ShadowsOnly;
        shadows.GameObject.Layer = Layers.Find("StaticCaster");
        foreach (var surface in _surfaces)
        {
            var shader = Shader.Find(surface.Shader) ?? throw new ContentException($"There is no shader {surface.Shader}.");
            var material = new Material(shader);
            foreach (var (name, value) in surface.Values)
                material.SetVector(ShaderProperty.Id(name), value);
            Put(MakeMesh(surface), material);
        }
        into.AddComponent<GroundShades>().Places = [.. _shades];
        if (_instanced.Count > 0)
            ShowInstanced(into, made);

        MeshRenderer Put(Mesh mesh, Material material)
        {
            var renderer = new GameObject(mesh.Name, into).AddComponent<MeshRenderer>();
            renderer.Mesh = mesh;
            renderer.SharedMaterial = material;
            renderer.ShadowCasting = ShadowCasting.Off;
            made.Add(mesh);
            made.Add(material);
            return renderer;
        }
    }

    /// <summary>Lets a small world draw each kind of thing in one go. Their shadows are those of the whole place.</summary>
    private void ShowInstanced(GameObject into, PaintedMeshes made)
    {
        var drawing = new CombatPresentationGroupWrapper { systems = { new StandardRenderingSystemWrapper() } };
        into.AddComponent<SimpleRenderingWorld>().InfoAsset = new() { data = new() { groups = { drawing } } };
        into.AddComponent<StaticRendererConverter>().Renders = [.. _instanced.Select(kind =>
        {
            var mesh = new Mesh(kind.Mesh);
            // Only the copied mesh is registered. The palette's material is shared, so it must not
            // be freed together with this place.
            made.Add(mesh);
            return new StaticRendererItem
            {
                Mesh = mesh,
                Material = Palette.Shared.Material,
                CastingMode = ShadowCasting.Off,
                Entities = kind.Places.ConvertAll(place => place.ToInstance()),
            };
        })];
    }

    /// <summary>The parts of the scenery. Notes where they shade the ground.</summary>
    private List<MeshRenderer> FindPainted(GameObject scenery)
    {
        var parts = JoinedScenery.FindParts(scenery);
        // Join turns palette colours into corner colours and drops the material, so a part with
        // any other material would lose its look. Packing stops instead.
        if (parts.Find(part => part.SharedMaterial != Palette.Shared.Material) is { } other)
            throw new ContentException($"{scenery.Name} has {other.GameObject.Name}, which isn't painted with the palette.");
        for (var i = 0; i < scenery.Transform.ChildCount; i++)
        {
            var thing = scenery.Transform.GetChild(i);
            // Some objects are partly below the ground.
            var ground = MathF.Max(0, -thing.LocalPosition.Y / thing.LocalScale.Y);
            // The ground's height is given in the thing's own units: at a height of -0.5 with a
            // scale of 2 it is 0.25, and for things on or above the ground it is 0. If there is no
            // measurement, no shade is added.
            if (GroundShade.Measure(thing.GameObject, ground) is var (middle, size))
                _shades.Add(thing.LocalToWorld * float4x4.Transformation(middle, Quaternion.Identity, size));
        }
        return parts;
    }

    /// <summary>Takes the parts of all things with this name out of those of the scenery.</summary>
    private static (Mesh, List<Standing>) TakeOut(GameObject scenery, string name, List<MeshRenderer> parts, PlaceView view)
    {
        var things = Enumerable.Range(0, scenery.Transform.ChildCount).Select(scenery.Transform.GetChild)
            .Where(thing => thing.GameObject.Name == name).ToList();
        if (things.Count == 0)
            throw new ContentException($"{scenery.Name} has no {name}.");
        // The first thing serves as the model for all others of its name, so they should differ
        // only in place, rotation, scale and tint.
        var own = JoinedScenery.FindParts(things[0].GameObject);
        // Moves each part into the space of the first thing. The palette coordinates stay as they
        // are, unlike in Join, because instances are drawn with the palette's material.
        var mesh = JoinedMesh.Make(name,
            [.. own.Select(part => new MeshPiece(part.Mesh!, things[0].WorldToLocal * part.Transform.LocalToWorld))]);
        var places = things.ConvertAll(thing => new Standing(
            thing.LocalPosition, thing.LocalRotation, thing.LocalScale, JoinedScenery.TintOf(thing.GameObject, scenery)));
        // Changes the caller's list, which is how the second join in the constructor leaves these
        // things out.
        parts.RemoveAll(things.SelectMany(thing => JoinedScenery.FindParts(thing.GameObject)).ToHashSet().Contains);
        return (KeepTurned(mesh, view, [.. things.Select(thing => thing.LocalToWorld)]), places);
    }

    /// <summary>Joins parts of the scenery into one mesh with the colours of the palette.</summary>
    private static Mesh Join(GameObject scenery, List<MeshRenderer> parts)
    {
        var joined = JoinedMesh.Make(scenery.Name, [.. parts.Select(part => JoinedScenery.PieceOf(part, scenery))]);
        // Every level of detail has its own corners, so each one in the chain is recoloured.
        for (var mesh = joined; mesh != null; mesh = mesh.Simpler)
        {
            var colours = mesh.Colours.ToArray();
            var uv = mesh.Uv.ToArray();
            for (var i = 0; i < colours.Length; i++)
            {
                // The colour has to be looked up before the coordinate is overwritten. Afterwards
                // the corner points at the plain part of the ground's picture, so scenery and
                // ground can share one mesh and material.
                colours[i] *= Palette.Shared[uv[i]];
                uv[i] = GroundPicture.Plain;
            }
            // The arrays are copies, so the changes count only once they are assigned back.
            mesh.Colours = colours;
            mesh.Uv = uv;
        }
        return joined;
    }

    /// <summary>Removes triangles that lie too deep, or that face away from every view, wherever the mesh stands.</summary>
    private static Mesh KeepTurned(Mesh mesh, PlaceView view, params float4x4[] places)
    {
        // One mesh serves all places, so a triangle stays if it passes at even one of them.
        // Corners are moved first, as both height and direction depend on the place.
        return Keep(mesh, (a, b, c) => Array.Exists(places, place => IsTurned(place.Point(a), place.Point(b), place.Point(c))));

        bool IsTurned(float3 a, float3 b, float3 c)
        {
            // The highest corner decides, so a triangle that is only partly too deep stays: with
            // heights of -1.2, -1 and -0.5, the last is above -0.9.
            var highest = a.Y > b.Y ? a.Y > c.Y ? a : c : b.Y > c.Y ? b : c;
            return highest.Y > Deepest && view.Faces(highest, Mathematics.Cross(b - a, c - a));
        }
    }

    /// <summary>
    /// Also removes triangles that are hidden by others. This is slow, so it is done only for the simplest level of detail, which slow
    /// machines draw.
    /// </summary>
    private static Mesh KeepSeen(Mesh mesh, PlaceView view)
    {
        var seen = KeepTurned(mesh, view, float4x4.Identity);
        if (mesh.Simpler is { } simpler)
        {
            // KeepTurned has already cut the simpler levels by direction. This replaces them with
            // a result that starts from the uncut level and, at the end of the chain, also tests
            // for hidden triangles.
            seen.Simpler = KeepSeen(simpler, view);
            return seen;
        }
        // A still view is so flat that nearly everything is partly visible.
        if (view.Distance == 0)
            return seen;
        // Built from what KeepTurned left, so triangles that were removed for depth or direction
        // can't hide others.
        var tree = new RayTree([.. Enumerable.Range(0, seen.Indices.Length / 3).Select(i => CornersOf(seen, i))]);
        var eyes = view.TowardsEyes();
        return Keep(seen, (a, b, c) => tree.Shows(a, b, c, eyes));
    }

    /// <summary>Removes triangles by their corners, and then the unused corners.</summary>
    private static Mesh Keep(Mesh mesh, Func<float3, float3, float3, bool> isKept)
    {
        var areKept = new bool[mesh.Indices.Length / 3];
        // The test runs on several threads in no fixed order, so it must not change shared state.
        // Each turn writes only its own element.
        Parallel.For(0, areKept.Length, i =>
        {
            var (a, b, c) = CornersOf(mesh, i);
            areKept[i] = isKept(a, b, c);
        });
        var indices = new List<int>();
        var corners = new List<int>();
        // Holds the new index of each old corner plus 1, so that 0 can mean not yet copied.
        // Triangles (7, 3, 9) and (9, 3, 4) make the corners 7, 3, 9, 4 and the indices 0, 1, 2,
        // 2, 1, 3.
        var places = new int[mesh.VertexCount];
        for (var i = 0; i < mesh.Indices.Length; i += 3)
        {
            if (!areKept[i / 3])
                continue;
            foreach (var corner in mesh.Indices.Slice(i, 3))
            {
                if (places[corner] == 0)
                {
                    corners.Add(corner);
                    places[corner] = corners.Count;
                }
                indices.Add(places[corner] - 1);
            }
        }
        var kept = new Mesh
        {
            Name = mesh.Name,
            Positions = Pick(mesh.Positions),
            Normals = Pick(mesh.Normals),
            Colours = Pick(mesh.Colours),
            Uv = Pick(mesh.Uv),
            Uv2 = Pick(mesh.Uv2),
            Simpler = mesh.Simpler is { } simpler ? Keep(simpler, isKept) : null,
        };
        kept.SetIndices(CollectionsMarshal.AsSpan(indices));
        return kept;

        // Gathers the values of the kept corners in their new order. Every attribute needs a value
        // for each of these corners, as a shorter one would throw.
        T[] Pick<T>(ReadOnlySpan<T> values)
        {
            var picked = new T[corners.Count];
            for (var i = 0; i < picked.Length; i++)
                picked[i] = values[corners[i]];
            return picked;
        }
    }

    /// <summary>
    /// Triangle 2 uses indices 6 to 8. Their order is kept, because the cross products elsewhere
    /// take the facing direction from it.
    /// </summary>
    private static (float3 A, float3 B, float3 C) CornersOf(Mesh mesh, int triangle)
    {
        var corners = mesh.Indices.Slice(triangle * 3, 3);
        var places = mesh.Positions;
        return (places[corners[0]], places[corners[1]], places[corners[2]]);
    }

    /// <summary>
    /// The background keeps its full weight under the light, and no depth is written, so
    /// overlapping beams add up instead of hiding each other. Without culling they show from both
    /// sides.
    /// </summary>
    private static Material NewLight()
    {
        var material = new Material(Shader.Find("Unlit")!) { Name = "Light", RenderQueue = 3000, MainTexture = GroundPicture.Soft };
        material.SetInt(ShaderProperty.Id("_DstFactor"), (int)BlendFactor.One);
        material.SetInt(ShaderProperty.Id("_CullMode"), (int)CullMode.None);
        material.SetInt(ShaderProperty.Id("_ZWrite"), 0);
        material.SetFloat(ShaderProperty.Id("_Glow"), 1);
        return material;
    }

    private static Mesh MakeMesh(GroundSurface surface)
    {
        var positions = new List<float3>();
        foreach (var (from, to) in surface.Areas)
        {
            float3 a = new(from.X, surface.Height, from.Y), c = new(to.X, surface.Height, to.Y);
            float3 b = a with { Z = c.Z }, d = a with { X = c.X };
            // Two triangles without shared corners. They face up if both coordinates grow from the
            // first point to the second: (0, 0) to (1, 1) runs through (0, 1), and the cross
            // product points along positive Y.
            positions.AddRange([a, b, c, c, d, a]);
        }
        return new() { Name = surface.Shader, Positions = CollectionsMarshal.AsSpan(positions) };
    }

    /// <summary>
    /// The order and the step of each attribute must match ReadMesh.
    /// </summary>
    private static void Write(BinaryWriter writer, Mesh mesh)
    {
        writer.Write(mesh.Name);
        Packed.Write(writer, mesh.Positions, Packed.PlaceStep);
        Packed.Write(writer, mesh.Normals, Packed.NormalStep);
        Packed.Write(writer, mesh.Colours, Packed.ColourStep);
        Packed.Write(writer, mesh.Uv, Packed.ColourStep);
        Packed.Write(writer, mesh.Uv2, Packed.PlaceStep);
        Packed.WriteIndices(writer, mesh.Indices);
        // Tells ReadMesh whether another level follows, which ends its recursion.
        writer.Write(mesh.Simpler != null);
        if (mesh.Simpler is { } simpler)
            Write(writer, simpler);
    }

    private static Mesh ReadCells(BinaryReader reader)
    {
        var mesh = ReadMesh(reader);
        // Cells are made after reading and aren't stored, so a new cell size needs no change to
        // the packed data.
        mesh.SplitIntoCells(CellSize);
        return mesh;
    }

    private static Mesh ReadMesh(BinaryReader reader)
    {
        // Initialisers run in the order they are written, so these lines can't be rearranged
        // without breaking the reading.
        var mesh = new Mesh
        {
            Name = reader.ReadString(),
            Positions = Read<float3>(reader, Packed.PlaceStep),
            Normals = Read<float3>(reader, Packed.NormalStep),
            Colours = Read<float4>(reader, Packed.ColourStep),
            Uv = Read<float2>(reader, Packed.ColourStep),
            Uv2 = Read<float2>(reader, Packed.PlaceStep),
        };
        mesh.SetIndices(CollectionsMarshal.AsSpan(Packed.ReadIndices(reader)));
        mesh.Simpler = reader.ReadBoolean() ? ReadMesh(reader) : null;
        return mesh;
    }

    /// <summary>
    /// The span looks straight into the list's memory, which avoids another copy.
    /// </summary>
    private static Span<T> Read<T>(BinaryReader reader, float step) where T : unmanaged =>
        CollectionsMarshal.AsSpan(Packed.Read<T>(reader, step));
}

/// <summary>Where a thing stands that is drawn as an instance, and the colour that is laid over its own.</summary>
internal readonly record struct Standing(float3 Place, Quaternion Rotation, float3 Scale, float4 Tint)
{
    public TRS ToInstance() => new() { Position = Place, Rotation = Rotation, Scale = Scale, MainColor = Tint };
}

/// <summary>
/// Holds the meshes and materials that were created for a place. They are freed with the asset, not with the scenes that show it.
/// </summary>
public sealed class PaintedMeshes : Component
{
    [NonSerialized] private readonly List<EngineObject> _made = [];

    /// <summary>
    /// Free destroys only what was added here, so anything newly created for a place has to be
    /// registered.
    /// </summary>
    internal void Add(EngineObject made) => _made.Add(made);

    internal void Free() => _made.ForEach(Lifetime.Destroy);
}
