/*
 * Turns the calls of a drawing device into two records: lines of text for requests, and for a draw
 * also copies of the matrices and array values it used. A draw gets these from earlier calls, so
 * SetTarget and SetInstances come before it, and what they set stays in force until they are
 * called again. Requests are recorded first and then handed to the next device, if there is one.
 */
using System.Globalization;
using System.Runtime.InteropServices;
using Engine.Maths;
using Engine.Objects;

namespace Engine.Drawing;

/// <summary>A draw as the recorder keeps it.</summary>
public sealed record RecordedDraw(DrawCall Call, RenderTexture Target, float4x4[] Matrices, IReadOnlyDictionary<int, float[]> Arrays);

/// <summary>
/// Writes down what it is asked. Alone it stands in for a graphics device where there is none, as in tests; before another device it
/// passes everything on.
/// </summary>
public sealed class RecordingDevice(IDrawingDevice? next = null) : IDrawingDevice
{
    private readonly List<RecordedDraw> _draws = [];
    private readonly List<string> _log = [];
    private float4[] _data = [];
    private InstanceArray[] _arrays = [];
    private RenderTexture? _target;
    private (int Width, int Height) _size = (1920, 1080);

    /// <summary>
    /// The live list, not a copy: Forget empties it for whoever still holds it.
    /// </summary>
    public IReadOnlyList<RecordedDraw> Draws => _draws;

    /// <summary>Everything that was asked of the device, a line each.</summary>
    public IReadOnlyList<string> Log => _log;

    /// <summary>Whether requests are recorded. Off, the device costs nothing, so that everything before it can be measured.</summary>
    public bool IsRecording { get; set; } = true;

    /// <summary>
    /// A size that is set here shows only while there is no next device.
    /// </summary>
    public (int Width, int Height) WindowSize { get => next?.WindowSize ?? _size; set => _size = value; }

    public void Forget()
    {
        // The target and the instance data stay, so draws can go on without setting them again.
        _draws.Clear();
        _log.Clear();
    }

    /// <summary>Texture formats that the device claims not to support, for tests.</summary>
    public HashSet<TextureFormat> Unknown { get; } = [];

    public bool CanDrawInto(TextureFormat format) => !Unknown.Contains(format) && (next?.CanDrawInto(format) ?? true);

    public void SetTarget(RenderTexture colour, RenderTexture? depth)
    {
        // Kept even while recording is off, so that a draw after it is switched on knows its
        // target.
        _target = colour;
        if (IsRecording)
            Write($"target {Describe(colour)}, depth {Describe(depth)}");
        next?.SetTarget(colour, depth);
    }

    public void Clear(ClearFlags what, float4 colour)
    {
        if (IsRecording)
            Write($"clear {what} {colour}");
        next?.Clear(what, colour);
    }

    public void SetView(in ViewValues view)
    {
        if (IsRecording)
            Write($"view {view}");
        next?.SetView(view);
    }

    public void SetInstances(ReadOnlySpan<float4> data, ReadOnlySpan<InstanceArray> arrays)
    {
        // Spans end with the call, but later draws read from this data, hence the copies. While
        // recording is off the old ones stay, so switch it on before this call.
        if (IsRecording)
            (_data, _arrays) = (data.ToArray(), arrays.ToArray());
        next?.SetInstances(data, arrays);
    }

    public void Draw(in DrawCall call)
    {
        if (!IsRecording)
        {
            next?.Draw(call);
            return;
        }
        // FirstMatrix counts float4s, four to a matrix: with FirstMatrix 8 and Count 3, elements 8
        // to 19 become three matrices.
        var matrices = MemoryMarshal.Cast<float4, float4x4>(_data.AsSpan(call.FirstMatrix, call.Count * 4)).ToArray();
        var arrays = new Dictionary<int, float[]>();
        foreach (var array in _arrays.AsSpan(call.FirstArray, call.Arrays))
        {
            // First counts float4s but Stride counts floats, packed without gaps: Count 3 and
            // Stride 2 take the first six floats from there. A property that occurs twice in one
            // draw throws.
            var values = MemoryMarshal.Cast<float4, float>(_data.AsSpan(array.First));
            arrays.Add(array.Property, values[..(call.Count * array.Stride)].ToArray());
        }
        _draws.Add(new(call, _target ?? throw new InvalidOperationException("A draw needs a target."), matrices, arrays));
        var (what, how) = ($"{call.Mesh}[{call.SubMesh}]", $"{call.Material}[{call.Pass}]");
        Write($"draw {call.Count} x {what} with {how}, {call.State}, source {Describe(call.Source)}");
        next?.Draw(call);
    }

    public void Compute(ComputeShader shader, int kernel, int3 groups)
    {
        if (IsRecording)
            Write($"compute {shader}[{kernel}] {groups}");
        next?.Compute(shader, kernel, groups);
    }

    public void Copy(RenderTexture source, RenderTexture target)
    {
        if (IsRecording)
            Write($"copy {Describe(source)}");
        next?.Copy(source, target);
    }

    /// <summary>
    /// Without a next device the pixels stay as the caller passed them.
    /// </summary>
    public void Read(RenderTexture source, Span<byte> pixels)
    {
        if (IsRecording)
            Write($"read {Describe(source)}");
        next?.Read(source, pixels);
    }

    public void Present(RenderTexture picture)
    {
        if (IsRecording)
            Write($"present {Describe(picture)}");
        next?.Present(picture);
    }

    public void Free(EngineObject resource) => next?.Free(resource);

    /// <summary>
    /// The next device ends with this one; the records stay readable.
    /// </summary>
    public void Dispose() => next?.Dispose();

    /// <summary>
    /// Taking a FormattableString delays the formatting, so that numbers look the same under every
    /// culture.
    /// </summary>
    private void Write(FormattableString line) => _log.Add(line.ToString(CultureInfo.InvariantCulture));

    private static string Describe(Texture? texture) => texture is null ? "none" : $"{texture.Width} x {texture.Height} {texture.Format}";
}
