/*
 * Copies several placed meshes into one set of vertex arrays and one index list. Make first sums
 * the sizes, then fills the arrays piece by piece, with one running offset for vertices and one
 * for indices. PlaceVertices transforms positions and normals and reports mirroring, which decides
 * the corner order of that piece. Make then calls itself on the simpler meshes, one level deeper
 * each time.
 */
using Engine.Maths;

namespace Engine.Drawing.Models;

/// <summary>A mesh at its place in a joined one. Glow scales its own light.</summary>
public readonly record struct MeshPiece(Mesh Mesh, float4x4 Place, float Glow = 1)
{
    /// <summary>Multiplies the mesh's own colours.</summary>
    public float4 Tint { get; init; } = Colour.White;
}

/// <summary>Makes one mesh of several, so that they are one draw. Their simpler meshes become the simpler mesh of the whole.</summary>
public static class JoinedMesh
{
    public static Mesh Make(string name, ReadOnlySpan<MeshPiece> pieces)
    {
        var (count, indexCount) = (0, 0);
        foreach (var piece in pieces)
        {
            count += piece.Mesh.VertexCount;
            indexCount += IndexCount(piece.Mesh);
        }
        var positions = new float3[count];
        var normals = new float3[count];
        var colours = new float4[count];
        var uv = new float2[count];
        var uv2 = new float2[count];
        var indices = new int[indexCount];
        var (first, firstIndex) = (0, 0);
        foreach (var piece in pieces)
        {
            var (mesh, place, glow) = piece;
            var isMirrored = PlaceVertices(mesh, place, positions.AsSpan(first), normals.AsSpan(first));
            var own = mesh.Colours;
            // A mesh without colours counts as white, so the tint alone remains.
            for (var i = 0; i < mesh.VertexCount; i++)
                colours[first + i] = own.IsEmpty ? piece.Tint : own[i] * piece.Tint;
            // Without texture coordinates nothing is copied, and the zeros of the new array stay.
            mesh.Uv.CopyTo(uv.AsSpan(first));
            var light = mesh.Uv2;
            for (var i = 0; i < mesh.VertexCount; i++)
                uv2[first + i] = light.IsEmpty ? default : light[i] * glow;
            var order = mesh.Indices;
            var corners = indices.AsSpan(firstIndex, IndexCount(mesh));
            for (var i = 0; i < corners.Length; i++)
            {
                // A mirrored triangle has to be read the other way round.
                var at = isMirrored ? i + (i % 3 == 1 ? 1 : i % 3 == 2 ? -1 : 0) : i;
                // Indices count from the piece's own first vertex: after a piece of 4 vertices,
                // index 2 becomes 6.
                corners[i] = first + (order.IsEmpty ? at : order[at]);
            }
            first += mesh.VertexCount;
            firstIndex += corners.Length;
        }
        var joined = new Mesh { Name = name, Positions = positions, Normals = normals, Colours = colours, Uv = uv, Uv2 = uv2 };
        joined.SetIndices(indices);
        // The check ends the recursion once no piece has a simpler mesh. A piece that lacks one
        // keeps its full mesh, or it would vanish from the simpler whole.
        if (HasSimpler(pieces))
            joined.Simpler = Make(name, [.. pieces.ToArray().Select(piece => piece with { Mesh = piece.Mesh.Simpler ?? piece.Mesh })]);
        return joined;
    }

    private static bool HasSimpler(ReadOnlySpan<MeshPiece> pieces)
    {
        foreach (var piece in pieces)
        {
            if (piece.Mesh.Simpler != null)
                return true;
        }
        return false;
    }

    /// <summary>
    /// Without indices the vertices themselves are the corners, in order.
    /// </summary>
    private static int IndexCount(Mesh mesh) => mesh.Indices.IsEmpty ? mesh.VertexCount : mesh.Indices.Length;

    /// <summary>True where the place turns left into right.</summary>
    private static bool PlaceVertices(Mesh mesh, in float4x4 place, Span<float3> positions, Span<float3> normals)
    {
        float3 x = place.Direction(float3.UnitX), y = place.Direction(float3.UnitY), z = place.Direction(float3.UnitZ);
        // Cross products of the axes keep normals perpendicular to unevenly scaled surfaces: with
        // x doubled, (1, 1, 0) becomes (1, 2, 0) before it is normalised.
        float3 nx = Mathematics.Cross(y, z), ny = Mathematics.Cross(z, x), nz = Mathematics.Cross(x, y);
        // This is the determinant of the three axes. Below 0 the products point to the wrong side
        // and are negated.
        var isMirrored = Mathematics.Dot(x, nx) < 0;
        if (isMirrored)
        {
            nx = -nx;
            ny = -ny;
            nz = -nz;
        }
        var from = mesh.Positions;
        var facing = mesh.Normals;
        for (var i = 0; i < from.Length; i++)
        {
            positions[i] = place.Point(from[i]);
            var normal = facing.IsEmpty ? -float3.UnitZ : facing[i];
            normals[i] = Mathematics.Normalise(nx * normal.X + ny * normal.Y + nz * normal.Z);
        }
        return isMirrored;
    }
}
