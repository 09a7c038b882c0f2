using System.Numerics;
using Engine.Machine;
using Silk.NET.OpenGL;

namespace Engine.Drawing.OpenGl;

/// <summary>
/// The device's copy of a mesh: all streams one after another in one buffer, the indices in another. Drivers make each program anew for
/// each way in which meshes are laid out, which takes a tenth of a second on a machine without a graphics card. So all are laid out alike:
/// what a mesh lacks it reads from a buffer of defaults, and where its instances begin in the buffer of matrices is said by each draw.
/// </summary>
internal sealed unsafe class GlMesh(GL gl, uint matrices, uint defaults)
{
    /// <summary>Where shaders find the streams, and the matrices of instances.</summary>
    private const uint Position = 0, Normal = 1, Tangent = 2, Colour = 3, Uv = 4, Uv2 = 5, ToWorld = 6;

    /// <summary>The fewest bytes from one stream to the next. Drivers join streams that lie nearer into one.</summary>
    private const int Apart = 2048;

    private const nint Missing = -1;

    /// <summary>How many numbers each stream has for a vertex.</summary>
    private static readonly int[] Numbers = [3, 3, 4, 4, 2, 2];

    private readonly uint _vertices = gl.GenBuffer();
    private readonly uint _indices = gl.GenBuffer();
    private readonly nint[] _places = new nint[Numbers.Length];
    private uint _array;
    private uint _version;
    private int _room;
    private bool _isSound;

    /// <summary>Makes the buffer of what shaders read where a mesh has no such stream.</summary>
    public static uint MakeDefaults(GL gl)
    {
        var values = new float4[Numbers.Length * Apart / sizeof(float4)];
        values[Normal * Apart / sizeof(float4)] = new(0, 0, -1, 0);
        values[Tangent * Apart / sizeof(float4)] = new(1, 0, 0, -1);
        values[Colour * Apart / sizeof(float4)] = new(1);
        var buffer = gl.GenBuffer();
        gl.BindBuffer(BufferTargetARB.ArrayBuffer, buffer);
        gl.BufferData<float4>(BufferTargetARB.ArrayBuffer, values, BufferUsageARB.StaticDraw);
        return buffer;
    }

    /// <summary>False for a mesh that can't be drawn. The log says once why.</summary>
    public bool Bind(Mesh mesh)
    {
        if (_version != mesh.Version)
            Upload(mesh);
        gl.BindVertexArray(_array);
        return _isSound;
    }

    public void Delete()
    {
        gl.DeleteVertexArray(_array);
        gl.DeleteBuffer(_vertices);
        gl.DeleteBuffer(_indices);
    }

    private void Upload(Mesh mesh)
    {
        var isNew = _version == 0;
        _version = mesh.Version;
        var fault = mesh.FindFault();
        _isSound = fault is null;
        if (fault is not null)
        {
            ConsoleLog.Error(fault);
            return;
        }
        // A mesh that changes once will change again, and grow.
        var usage = isNew ? BufferUsageARB.StaticDraw : BufferUsageARB.StreamDraw;
        if (_room < mesh.VertexCount)
            _room = isNew ? mesh.VertexCount : (int)BitOperations.RoundUpToPowerOf2((uint)mesh.VertexCount);
        nint size = 0;
        Span<nint> places =
        [
            Place(mesh.Positions, ref size), Place(mesh.Normals, ref size), Place(mesh.Tangents, ref size),
            Place(mesh.Colours, ref size), Place(mesh.Uv, ref size), Place(mesh.Uv2, ref size),
        ];
        if (!places.SequenceEqual(_places))
            LayOut(places);

        gl.BindBuffer(BufferTargetARB.ArrayBuffer, _vertices);
        gl.BufferData(BufferTargetARB.ArrayBuffer, (nuint)size, null, usage);
        Send(mesh.Positions, places[(int)Position]);
        Send(mesh.Normals, places[(int)Normal]);
        Send(mesh.Tangents, places[(int)Tangent]);
        Send(mesh.Colours, places[(int)Colour]);
        Send(mesh.Uv, places[(int)Uv]);
        Send(mesh.Uv2, places[(int)Uv2]);
        gl.BindVertexArray(_array);
        gl.BindBuffer(BufferTargetARB.ElementArrayBuffer, _indices);
        gl.BufferData(BufferTargetARB.ElementArrayBuffer, mesh.Indices, usage);
    }

    private nint Place<T>(ReadOnlySpan<T> values, ref nint end) where T : unmanaged
    {
        if (values.IsEmpty)
            return Missing;
        var place = end;
        end += Math.Max((nint)_room * sizeof(T), Apart);
        return place;
    }

    private void Send<T>(ReadOnlySpan<T> values, nint place) where T : unmanaged
    {
        if (place != Missing)
            gl.BufferSubData(BufferTargetARB.ArrayBuffer, place, values);
    }

    /// <summary>Begins anew each time: drivers read a mesh in another way once its layout has changed too often.</summary>
    private void LayOut(ReadOnlySpan<nint> places)
    {
        places.CopyTo(_places);
        gl.DeleteVertexArray(_array);
        _array = gl.GenVertexArray();
        gl.BindVertexArray(_array);
        for (uint stream = 0; stream < places.Length; stream++)
        {
            var (place, numbers) = (places[(int)stream], Numbers[stream]);
            gl.EnableVertexAttribArray(stream);
            gl.VertexAttribFormat(stream, numbers, VertexAttribType.Float, false, 0);
            if (place == Missing)
                gl.BindVertexBuffer(stream, defaults, (nint)stream * Apart, 0);
            else
                gl.BindVertexBuffer(stream, _vertices, place, (uint)(numbers * sizeof(float)));
        }
        for (uint column = 0; column < 4; column++)
        {
            gl.EnableVertexAttribArray(ToWorld + column);
            gl.VertexAttribFormat(ToWorld + column, 4, VertexAttribType.Float, false, column * (uint)sizeof(float4));
            gl.VertexAttribBinding(ToWorld + column, ToWorld);
        }
        gl.VertexBindingDivisor(ToWorld, 1);
        gl.BindVertexBuffer(ToWorld, matrices, 0, 4 * (uint)sizeof(float4));
    }
}
