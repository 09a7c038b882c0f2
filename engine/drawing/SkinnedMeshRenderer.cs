using Engine.Maths;
using Engine.Objects;

namespace Engine.Drawing;

/// <summary>Which bones pull at a corner of a mesh, and how strongly; the four weights add up to 1.</summary>
public readonly record struct BoneWeights(int4 Bones, float4 Weights);

/// <summary>What lies under a skin: the weights of each corner, and the way from the mesh's space to each bone at rest.</summary>
public sealed record Skin(BoneWeights[] Corners, float4x4[] ToBones);

/// <summary>Shows a mesh that bends with its bones, which are objects below the model.</summary>
public sealed class SkinnedMeshRenderer : Renderer
{
    [NonSerialized] private readonly Mesh _bent = new();
    [NonSerialized] private uint[] _seen = [];
    [NonSerialized] private float4x4[] _moves = [];
    [NonSerialized] private float3[] _positions = [];
    [NonSerialized] private float3[] _normals = [];
    private Mesh? _mesh;

    /// <summary>The mesh in its rest pose.</summary>
    public Mesh? Mesh
    {
        get => _mesh;
        set
        {
            _mesh = value;
            _positions = [];
            _bent.Clear();
        }
    }

    public Transform[] Bones { get; set; } = [];

    internal override Mesh? Show(Camera? camera, out float4x4 place)
    {
        // The bones carry the mesh to where they are in the world.
        place = float4x4.Identity;
        if (Mesh is not { Skin: { } skin } mesh)
            return null;
        if (HaveBonesMoved())
            Bend(mesh, skin);
        return _bent;
    }

    private bool HaveBonesMoved()
    {
        if (_seen.Length != Bones.Length)
            _seen = new uint[Bones.Length];
        var moved = _bent.VertexCount == 0;
        for (var i = 0; i < Bones.Length; i++)
        {
            moved |= _seen[i] != Bones[i].Version;
            _seen[i] = Bones[i].Version;
        }
        return moved;
    }

    private void Bend(Mesh mesh, Skin skin)
    {
        if (_positions.Length != mesh.VertexCount)
        {
            _positions = new float3[mesh.VertexCount];
            _normals = new float3[mesh.Normals.Length];
            _moves = new float4x4[Bones.Length];
            _bent.Name = mesh.Name;
            _bent.Colours = mesh.Colours;
            _bent.Uv = mesh.Uv;
            _bent.Uv2 = mesh.Uv2;
            _bent.SetIndices(mesh.Indices, [.. Enumerable.Range(0, mesh.SubMeshCount).Select(mesh.GetSubMesh)]);
        }
        for (var i = 0; i < Bones.Length; i++)
            _moves[i] = Bones[i].LocalToWorld * skin.ToBones[i];
        for (var i = 0; i < _positions.Length; i++)
        {
            var (bones, weights) = skin.Corners[i];
            var move = Mix(_moves[bones.x], weights.X, _moves[bones.y], weights.Y);
            if (weights.Z > 0 || weights.W > 0)
                move = Mix(Mix(move, 1, _moves[bones.z], weights.Z), 1, _moves[bones.w], weights.W);
            _positions[i] = move.Point(mesh.Positions[i]);
            if (i < mesh.Normals.Length)
                _normals[i] = move.Direction(mesh.Normals[i]);
        }
        _bent.Positions = _positions;
        _bent.Normals = _normals;
    }

    private static float4x4 Mix(in float4x4 a, float part, in float4x4 b, float other) =>
        new(a.c0 * part + b.c0 * other, a.c1 * part + b.c1 * other, a.c2 * part + b.c2 * other, a.c3 * part + b.c3 * other);

    protected internal override void OnDestroyed() => Lifetime.Destroy(_bent);
}
