using System.Runtime.InteropServices;
using Engine.Drawing.Models;
using Engine.Maths;
using Engine.Objects;

namespace Engine.Drawing;

/// <summary>A part of a mesh's triangles that has a material of its own.</summary>
public readonly record struct SubMesh(int FirstIndex, int IndexCount);

/// <summary>Triangles that lie near each other, which a view leaves out where it doesn't see them.</summary>
internal readonly record struct MeshCell(float3 Min, float3 Max, SubMesh Part);

/// <summary>
/// Triangles. Only positions are needed; a mesh without indices takes three vertices in a row for each triangle. Seen from the front a
/// triangle runs clockwise.
/// </summary>
public sealed class Mesh : EngineObject
{
    private readonly Stream<float3> _positions = new();
    private readonly Stream<float3> _normals = new();
    private readonly Stream<float4> _tangents = new();
    private readonly Stream<float4> _colours = new();
    private readonly Stream<float2> _uv = new();
    private readonly Stream<float2> _uv2 = new();
    private readonly Stream<int> _indices = new();
    private readonly List<SubMesh> _subMeshes = [];
    private MeshCell[] _cells = [];
    private uint _boundsVersion;
    private (float3 Min, float3 Max) _bounds;
    private uint _partsVersion;
    private (float3 Min, float3 Max)[] _partBounds = [];

    public Mesh() { }

    /// <summary>Makes a mesh with the contents of another one. They share the memory until one of them is changed.</summary>
    public Mesh(Mesh source)
    {
        Name = source.Name;
        _positions.Share(source._positions);
        _normals.Share(source._normals);
        _tangents.Share(source._tangents);
        _colours.Share(source._colours);
        _uv.Share(source._uv);
        _uv2.Share(source._uv2);
        _indices.Share(source._indices);
        _subMeshes.AddRange(source._subMeshes);
        _cells = source._cells;
        Motions = source.Motions;
        Skin = source.Skin;
        Simpler = source.Simpler is { } simpler ? new(simpler) : null;
    }

    /// <summary>A square of size 1 round the origin that faces -z, with every stream but colours and second uv.</summary>
    public static Mesh Quad { get; } = MakeQuad();

    public int VertexCount => _positions.Count;

    public ReadOnlySpan<float3> Positions { get => _positions.Values; set => Change(_positions, value); }
    public ReadOnlySpan<float3> Normals { get => _normals.Values; set => Change(_normals, value); }
    /// <summary>The direction in which uv grows to the right; w is the side of the other direction.</summary>
    public ReadOnlySpan<float4> Tangents { get => _tangents.Values; set => Change(_tangents, value); }
    public ReadOnlySpan<float4> Colours { get => _colours.Values; set => Change(_colours, value); }
    public ReadOnlySpan<float2> Uv { get => _uv.Values; set => Change(_uv, value); }
    public ReadOnlySpan<float2> Uv2 { get => _uv2.Values; set => Change(_uv2, value); }

    /// <summary>
    /// How the parts of the mesh move: a row for each frame, three texels for each part. The material's or the instance's "_frame" chooses
    /// the row, and the y of a vertex's second uv its part.
    /// </summary>
    public Texture2D? Motions { get; set; }

    /// <summary>
    /// The same shape with fewer triangles, for machines without a graphics card. Its own simpler mesh serves small pictures and shadows.
    /// It is destroyed with this mesh.
    /// </summary>
    public Mesh? Simpler { get; set; }

    /// <summary>How the mesh hangs on bones; see <see cref="SkinnedMeshRenderer"/>.</summary>
    public Skin? Skin { get; set; }

    public ReadOnlySpan<int> Indices => _indices.Values;
    public int SubMeshCount => Math.Max(1, _subMeshes.Count);

    /// <summary>The cells that are culled one by one; none if the mesh is always drawn as a whole.</summary>
    internal ReadOnlySpan<MeshCell> Cells => _cells;

    /// <summary>A number that grows with every change.</summary>
    internal uint Version { get; private set; } = 1;

    internal (float3 Min, float3 Max) Bounds
    {
        get
        {
            if (_boundsVersion != Version)
            {
                _bounds = Measure();
                _boundsVersion = Version;
            }
            return _bounds;
        }
    }

    /// <summary>The bounds of each part that <see cref="Motions"/> move, where it rests.</summary>
    internal ReadOnlySpan<(float3 Min, float3 Max)> PartBounds
    {
        get
        {
            if (_partsVersion != Version)
            {
                _partBounds = MeasureParts(Motions!.Width / BakedModel.RowsPerPart);
                _partsVersion = Version;
            }
            return _partBounds;
        }
    }

    /// <summary>Sets the triangles. Without sub-meshes they all belong to one.</summary>
    public void SetIndices(ReadOnlySpan<int> indices, params ReadOnlySpan<SubMesh> subMeshes)
    {
        foreach (var part in subMeshes)
        {
            if (part.FirstIndex < 0 || part.IndexCount < 0 || part.FirstIndex + part.IndexCount > indices.Length)
                throw new ArgumentOutOfRangeException(nameof(subMeshes), $"{part} lies outside the {indices.Length} indices.");
        }
        _subMeshes.Clear();
        _subMeshes.AddRange(subMeshes);
        _cells = [];
        Change(_indices, indices);
    }

    /// <summary>
    /// Divides a large mesh that lies spread over the ground into cells of this size, of which each view draws only those that it sees.
    /// They are still one draw. The simpler mesh is divided too. A later change of the triangles undoes it.
    /// </summary>
    public void SplitIntoCells(float size)
    {
        if (_subMeshes.Count > 0)
            throw new InvalidOperationException($"The mesh '{Name}' has parts of its own.");
        var places = _positions.Values;
        var indices = Indices.IsEmpty ? [.. Enumerable.Range(0, VertexCount)] : Indices.ToArray();
        var cellOf = new int[indices.Length / 3];
        var known = new Dictionary<(int Z, int X), int>();
        for (var i = 0; i < cellOf.Length; i++)
        {
            var place = places[indices[i * 3]] / size;
            var square = ((int)MathF.Floor(place.Z), (int)MathF.Floor(place.X));
            ref var cell = ref CollectionsMarshal.GetValueRefOrAddDefault(known, square, out var isKnown);
            cellOf[i] = cell = isKnown ? cell : known.Count - 1;
        }

        // Neighbours come one after the other, so that what is seen is in few pieces.
        var counts = new int[known.Count];
        foreach (var cell in cellOf)
            counts[cell] += 3;
        var cells = new MeshCell[known.Count];
        var next = new int[known.Count];
        var first = 0;
        foreach (var (_, cell) in known.OrderBy(pair => pair.Key))
        {
            cells[cell] = new(new(float.MaxValue), new(float.MinValue), new(first, counts[cell]));
            next[cell] = first;
            first += counts[cell];
        }
        var ordered = new int[indices.Length];
        for (var i = 0; i < indices.Length; i++)
        {
            ref var cell = ref cells[cellOf[i / 3]];
            ordered[next[cellOf[i / 3]]++] = indices[i];
            cell = cell with { Min = float3.Min(cell.Min, places[indices[i]]), Max = float3.Max(cell.Max, places[indices[i]]) };
        }
        Array.Sort(cells, (a, b) => a.Part.FirstIndex - b.Part.FirstIndex);
        SetIndices(ordered);
        _cells = cells;
        Simpler?.SplitIntoCells(size);
    }

    public SubMesh GetSubMesh(int index)
    {
        if (_subMeshes.Count == 0 && index == 0)
            return new(0, _indices.Count > 0 ? _indices.Count : VertexCount);
        return _subMeshes[index];
    }

    /// <summary>Forgets all vertices and triangles and keeps the memory for new ones.</summary>
    public void Clear()
    {
        Positions = Normals = [];
        Tangents = Colours = [];
        Uv = Uv2 = [];
        SetIndices([]);
    }

    /// <summary>Why a device would read past the end of a stream; null where it wouldn't.</summary>
    internal string? FindFault()
    {
        foreach (var count in (ReadOnlySpan<int>)[_normals.Count, _tangents.Count, _colours.Count, _uv.Count, _uv2.Count])
        {
            if (count != 0 && count != VertexCount)
                return $"The mesh '{Name}' has {VertexCount} positions and a stream of {count}.";
        }
        foreach (var index in Indices)
        {
            if ((uint)index >= (uint)VertexCount)
                return $"The mesh '{Name}' has {VertexCount} positions and the index {index}.";
        }
        return null;
    }

    protected internal override void OnDestroyed()
    {
        Pipeline.Free(this);
        Lifetime.Destroy(Simpler);
    }

    private void Change<T>(Stream<T> stream, ReadOnlySpan<T> values) where T : unmanaged
    {
        stream.Replace(values);
        Version++;
    }

    private (float3 Min, float3 Max) Measure()
    {
        if (VertexCount == 0)
            return default;
        var (min, max) = (Positions[0], Positions[0]);
        foreach (var position in Positions)
        {
            min = float3.Min(min, position);
            max = float3.Max(max, position);
        }
        return (min, max);
    }

    private (float3 Min, float3 Max)[] MeasureParts(int count)
    {
        var parts = new (float3 Min, float3 Max)[count];
        var isKnown = new bool[count];
        for (var i = 0; i < VertexCount; i++)
        {
            var part = Mathematics.ToInt(Uv2[i].Y + 0.5f);
            var place = Positions[i];
            parts[part] = isKnown[part] ? (float3.Min(parts[part].Min, place), float3.Max(parts[part].Max, place)) : (place, place);
            isKnown[part] = true;
        }
        return parts;
    }

    private static Mesh MakeQuad()
    {
        var quad = new Mesh
        {
            Name = "Quad",
            Positions = [new(-0.5f, -0.5f, 0), new(-0.5f, 0.5f, 0), new(0.5f, 0.5f, 0), new(0.5f, -0.5f, 0)],
            Normals = [new(0, 0, -1), new(0, 0, -1), new(0, 0, -1), new(0, 0, -1)],
            Tangents = [new(1, 0, 0, -1), new(1, 0, 0, -1), new(1, 0, 0, -1), new(1, 0, 0, -1)],
            Uv = [new(0, 0), new(0, 1), new(1, 1), new(1, 0)],
        };
        quad.SetIndices([0, 1, 2, 2, 3, 0]);
        return quad;
    }

    private sealed class Stream<T> where T : unmanaged
    {
        private T[] _values = [];
        private bool _isShared;

        public int Count { get; private set; }

        public ReadOnlySpan<T> Values => _values.AsSpan(0, Count);

        public void Replace(ReadOnlySpan<T> values)
        {
            if (_values.Length < values.Length || _isShared)
                _values = new T[Math.Max(values.Length, Math.Min(_values.Length * 2, 1 << 20))];
            values.CopyTo(_values);
            Count = values.Length;
            _isShared = false;
        }

        public void Share(Stream<T> source)
        {
            _values = source._values;
            Count = source.Count;
            _isShared = source._isShared = true;
        }
    }
}
