using Engine.Machine;
using Silk.NET.OpenGL;

namespace Engine.Drawing.OpenGl;

/// <summary>The device's copy of a mesh: all streams one after another in one buffer, the indices in another.</summary>
internal sealed unsafe class GlMesh(GL gl)
{
    /// <summary>Where shaders find the streams.</summary>
    public const uint Position = 0, Normal = 1, Tangent = 2, Colour = 3, Uv = 4, Uv2 = 5, ToWorld = 6;

    /// <summary>Where each draw says at which place its matrices begin.</summary>
    private const uint Matrices = 15;

    /// <summary>
    /// The fewest bytes from one stream to the next. Drivers join streams that lie nearer into one, and make each program anew for each
    /// distance; on a machine without a graphics card that takes a tenth of a second.
    /// </summary>
    private const int Apart = 2048;

    private readonly uint _array = gl.GenVertexArray();
    private readonly uint _vertices = gl.GenBuffer();
    private readonly uint _indices = gl.GenBuffer();
    private uint _version;
    private bool _isSound;

    /// <summary>What shaders read where a mesh has no such stream.</summary>
    public static void SetDefaults(GL gl)
    {
        gl.VertexAttrib3(Normal, 0f, 0f, -1f);
        gl.VertexAttrib4(Tangent, 1f, 0f, 0f, -1f);
        gl.VertexAttrib4(Colour, 1f, 1f, 1f, 1f);
        gl.VertexAttrib2(Uv, 0f, 0f);
        gl.VertexAttrib2(Uv2, 0f, 0f);
    }

    /// <summary>False for a mesh that can't be drawn. The log says once why.</summary>
    public bool Bind(Mesh mesh)
    {
        gl.BindVertexArray(_array);
        if (_version == mesh.Version)
            return _isSound;
        var fault = mesh.FindFault();
        _isSound = fault is null;
        if (fault is not null)
        {
            ConsoleLog.Error(fault);
            _version = mesh.Version;
            return false;
        }
        // A mesh that changes once will change again.
        var usage = _version == 0 ? BufferUsageARB.StaticDraw : BufferUsageARB.StreamDraw;
        _version = mesh.Version;
        gl.BindBuffer(BufferTargetARB.ArrayBuffer, _vertices);
        var size = Room(mesh.Positions) + Room(mesh.Normals) + Room(mesh.Tangents) + Room(mesh.Colours) + Room(mesh.Uv) + Room(mesh.Uv2);
        gl.BufferData(BufferTargetARB.ArrayBuffer, (nuint)size, null, usage);
        nint place = 0;
        Upload(Position, 3, mesh.Positions, ref place);
        Upload(Normal, 3, mesh.Normals, ref place);
        Upload(Tangent, 4, mesh.Tangents, ref place);
        Upload(Colour, 4, mesh.Colours, ref place);
        Upload(Uv, 2, mesh.Uv, ref place);
        Upload(Uv2, 2, mesh.Uv2, ref place);
        for (uint column = 0; column < 4; column++)
        {
            gl.EnableVertexAttribArray(ToWorld + column);
            gl.VertexAttribFormat(ToWorld + column, 4, VertexAttribType.Float, false, column * (uint)sizeof(float4));
            gl.VertexAttribBinding(ToWorld + column, Matrices);
        }
        gl.VertexBindingDivisor(Matrices, 1);
        gl.BindBuffer(BufferTargetARB.ElementArrayBuffer, _indices);
        gl.BufferData(BufferTargetARB.ElementArrayBuffer, mesh.Indices, usage);
        return true;
    }

    /// <summary>Says where in a buffer the matrices of the next draw begin. The mesh has to be bound.</summary>
    public static void BindMatrices(GL gl, uint buffer, int first) =>
        gl.BindVertexBuffer(Matrices, buffer, first * sizeof(float4), 4 * (uint)sizeof(float4));

    public void Delete()
    {
        gl.DeleteVertexArray(_array);
        gl.DeleteBuffer(_vertices);
        gl.DeleteBuffer(_indices);
    }

    private void Upload<T>(uint location, int numbers, ReadOnlySpan<T> values, ref nint place) where T : unmanaged
    {
        if (values.IsEmpty)
        {
            gl.DisableVertexAttribArray(location);
            return;
        }
        gl.BufferSubData(BufferTargetARB.ArrayBuffer, place, values);
        gl.EnableVertexAttribArray(location);
        gl.VertexAttribPointer(location, numbers, VertexAttribPointerType.Float, false, (uint)sizeof(T), (void*)place);
        place += Room(values);
    }

    private static nint Room<T>(ReadOnlySpan<T> values) where T : unmanaged =>
        values.IsEmpty ? 0 : Math.Max((nint)values.Length * sizeof(T), Apart);
}
