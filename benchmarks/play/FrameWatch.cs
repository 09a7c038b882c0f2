using System.Runtime;
using Engine.Drawing;
using Engine.Maths;
using Engine.Objects;
using Tests.Shared;

namespace Benchmarks.Play;

/// <summary>
/// What a frame took in milliseconds, what the main thread worked for it apart from the driver's drawing, and what most was spent on.
/// </summary>
internal readonly record struct FrameReport(double Cost, double Own, string Cause);

/// <summary>
/// Measures each frame of the running game as the work in it, which other programs don't change as they do its length, and finds out what
/// took the longest.
/// </summary>
internal sealed class FrameWatch
{
    private static readonly string[] Parts = ["requests", "game", "layout", "drawing"];

    private readonly double[] _parts = new double[Parts.Length];
    private DrawWatch? _draws;
    private double _last, _own, _all, _compiling, _collecting;

    /// <summary>Must be made before anybody else listens to frames.</summary>
    public FrameWatch(Action<FrameReport> report)
    {
        FrameLoop.Began += () => End(0);
        FrameLoop.Layout += () => End(1);
        FrameLoop.Draw += () => End(2);
        FrameLoop.Ended += () =>
        {
            End(3);
            report(Report());
        };
        Engine.Window.GameLoop.Watch = device => _draws = new(device);
    }

    private void End(int part)
    {
        var now = Work.Own;
        _parts[part] = now - _last;
        _last = now;
    }

    private FrameReport Report()
    {
        var all = Work.All;
        var compiling = JitInfo.GetCompilationTime(currentThread: true).TotalMilliseconds;
        var collecting = GC.GetTotalPauseDuration().TotalMilliseconds;
        var own = _last - _own;
        var cost = own + (all - _all - own) / Environment.ProcessorCount;
        var longest = Array.IndexOf(_parts, _parts.Max());
        var cause = $"{Parts[longest]} {_parts[longest]:0}";
        if (_draws is { What.Length: > 0 } draws)
            cause += $", of that{draws.What}";
        if (compiling - _compiling > 1)
            cause += $"; compiling {compiling - _compiling:0}";
        if (collecting - _collecting > 1)
            cause += $"; collecting garbage {collecting - _collecting:0}";
        own -= _draws?.Time ?? 0;
        _draws?.Forget();
        _own = _last;
        _all = all;
        _compiling = compiling;
        _collecting = collecting;
        return new(cost, own, cause);
    }
}

/// <summary>Stands before the graphics device and notes how long requests take.</summary>
internal sealed class DrawWatch(IDrawingDevice next) : IDrawingDevice
{
    /// <summary>In milliseconds.</summary>
    private const double Long = 5;

    /// <summary>The milliseconds that all requests have taken since the last time that they were forgotten.</summary>
    public double Time { get; private set; }

    /// <summary>The long ones among them.</summary>
    public string What { get; private set; } = "";

    public (int Width, int Height) WindowSize => next.WindowSize;

    public void Forget()
    {
        Time = 0;
        What = "";
    }

    public bool CanDrawInto(TextureFormat format) => next.CanDrawInto(format);

    public void SetTarget(RenderTexture colour, RenderTexture? depth)
    {
        var start = Work.Own;
        next.SetTarget(colour, depth);
        Note(start);
    }

    public void Clear(ClearFlags what, float4 colour) => next.Clear(what, colour);

    public void SetView(in ViewValues view) => next.SetView(view);

    public void SetInstances(ReadOnlySpan<float4> data, ReadOnlySpan<InstanceArray> arrays)
    {
        var start = Work.Own;
        next.SetInstances(data, arrays);
        Note(start);
    }

    public void Draw(in DrawCall call)
    {
        var start = Work.Own;
        next.Draw(call);
        var time = Note(start);
        if (time > Long)
            What += $" {time:0} for {call.Mesh.Name} in {call.Material.Name} with {call.Material.Shader.Name},";
    }

    public void Compute(ComputeShader shader, int kernel, int3 groups) => next.Compute(shader, kernel, groups);

    public void Copy(RenderTexture source, RenderTexture target)
    {
        var start = Work.Own;
        next.Copy(source, target);
        Note(start);
    }

    public void Read(RenderTexture source, Span<byte> pixels)
    {
        var start = Work.Own;
        next.Read(source, pixels);
        Note(start);
    }

    public void Present(RenderTexture picture)
    {
        var start = Work.Own;
        next.Present(picture);
        var time = Note(start);
        if (time > Long)
            What += $" {time:0} to show it,";
    }

    public void Free(EngineObject resource) => next.Free(resource);

    public void Dispose() => next.Dispose();

    private double Note(double start)
    {
        var time = Work.Own - start;
        Time += time;
        return time;
    }
}
