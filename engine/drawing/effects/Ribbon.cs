using System.Runtime.InteropServices;
using Engine.Maths;

namespace Engine.Drawing;

/// <summary>Builds meshes of flat things that turn to the camera: bands along points, and single squares.</summary>
internal sealed class Ribbon
{
    private readonly List<float3> _positions = [];
    private readonly List<float4> _colours = [];
    private readonly List<float2> _uv = [];
    private readonly List<int> _indices = [];

    public int IndexCount => _indices.Count;

    public void Clear()
    {
        _positions.Clear();
        _colours.Clear();
        _uv.Clear();
        _indices.Clear();
    }

    /// <summary>Adds a corner and returns its number.</summary>
    public int Add(float3 position, float4 colour, float2 uv)
    {
        _positions.Add(position);
        _colours.Add(colour);
        _uv.Add(uv);
        return _positions.Count - 1;
    }

    /// <summary>Joins the last four corners, which go round clockwise from the lower left.</summary>
    public void Close()
    {
        var first = _positions.Count - 4;
        _indices.AddRange((ReadOnlySpan<int>)[first, first + 1, first + 2, first + 2, first + 3, first]);
    }

    public void Add(Mesh mesh, in float4x4 place, float4 colour)
    {
        var first = _positions.Count;
        for (var i = 0; i < mesh.VertexCount; i++)
            Add(place.Point(mesh.Positions[i]), mesh.Colours.IsEmpty ? colour : mesh.Colours[i] * colour,
                mesh.Uv.IsEmpty ? default : mesh.Uv[i]);
        foreach (var index in mesh.Indices)
            _indices.Add(first + index);
    }

    /// <summary>Adds a point of a band, as wide as given across the way it runs, and joins it to the one before.</summary>
    public void Continue(float3 point, float3 along, float width, float4 colour, float part, Camera camera, bool isFirst)
    {
        var sight = camera.IsOrthographic ? -camera.Transform.Forward : camera.Transform.Position - point;
        var side = Mathematics.Cross(along, sight);
        var length = Mathematics.Length(side);
        // Seen from its end a band has no width.
        side = length > 1e-6f ? side * (width / 2 / length) : default;
        Add(point - side, colour, new(part, 0));
        var last = Add(point + side, colour, new(part, 1));
        if (!isFirst)
            _indices.AddRange((ReadOnlySpan<int>)[last - 3, last - 2, last, last, last - 1, last - 3]);
    }

    /// <summary>Where the first sub-mesh ends early, the rest is the second.</summary>
    public void Write(Mesh mesh, int firstCount = int.MaxValue)
    {
        mesh.Clear();
        mesh.Positions = CollectionsMarshal.AsSpan(_positions);
        mesh.Colours = CollectionsMarshal.AsSpan(_colours);
        mesh.Uv = CollectionsMarshal.AsSpan(_uv);
        var indices = CollectionsMarshal.AsSpan(_indices);
        if (firstCount >= indices.Length)
            mesh.SetIndices(indices);
        else
            mesh.SetIndices(indices, new SubMesh(0, firstCount), new SubMesh(firstCount, indices.Length - firstCount));
    }
}
