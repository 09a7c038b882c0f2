using System.Diagnostics;

namespace Engine.Drawing;

/// <summary>
/// Finds out by measuring how much the machine can draw. Where frames take too long it makes do with less, one level after another, and
/// goes back up when there is time again.
/// </summary>
public sealed class DrawingPace
{
    /// <summary>Seconds that a frame may take, and what it takes where there is room for more.</summary>
    private const double Longest = 1.0 / 25, Short = 1.0 / 50;

    /// <summary>A level is judged by the middle one of these frames, or of fewer after so many seconds: loading makes some long, not most.</summary>
    private const int JudgedFrames = 45, FewestFrames = 9;
    private const double JudgedSeconds = 2;

    /// <summary>So many short judgements in a row lead up again, but to no level that was too slow this often.</summary>
    private const int NeededShort = 8, MostFailures = 2;

    /// <summary>What a graphics card blurs in far less than this, the processor in far more.</summary>
    private const double LongestBlur = 0.002;

    /// <summary>Smaller pictures are smoothed as they are enlarged: they look better than large ones with stairs, and take less time.</summary>
    private static readonly (bool IsQuick, float Scale)[] Levels = [(false, 1), (true, 0.75f), (true, 0.5f)];

    private readonly double[] _frames = new double[JudgedFrames];
    private readonly int[] _failures = new int[Levels.Length];
    private double _seconds;
    private int _count, _level, _short;

    /// <summary>Begins with a quick test, so that no player waits for the first frames.</summary>
    public DrawingPace(IDrawingDevice device)
    {
        var seconds = MeasureBlur(device);
        SetLevel(seconds > LongestBlur ? 1 : 0);
        if (_level > 0)
            _failures[0] = MostFailures;
    }

    /// <summary>Tells how long a frame took, without the pause after it.</summary>
    public void Note(double seconds)
    {
        _frames[_count++] = seconds;
        _seconds += seconds;
        if (_count < JudgedFrames && (_count < FewestFrames || _seconds < JudgedSeconds))
            return;
        Array.Sort(_frames, 0, _count);
        var usual = _frames[_count / 2];
        (_count, _seconds) = (0, 0);
        _short = usual < Short ? _short + 1 : 0;
        if (usual > Longest && _level < Levels.Length - 1)
        {
            _failures[_level]++;
            SetLevel(_level + 1);
        }
        else if (_short >= NeededShort && _level > 0 && _failures[_level - 1] < MostFailures)
            SetLevel(_level - 1);
    }

    private static double MeasureBlur(IDrawingDevice device)
    {
        var runner = new CommandRunner(device);
        RenderTexture from = new(256, 256), to = new(256, 256);
        var blur = new Material(Shader.Get("Blur"));
        blur.SetFloat(ShaderProperty.Id("_Sigma"), 8);
        var commands = new CommandList("Pace");
        commands.Blit(from, to, blur, 0);
        var pixels = new byte[to.Width * to.Height * Texture.BytesPerPixel(to.Format)];
        var best = double.MaxValue;
        // The first time everything is made that it needs.
        for (var i = 0; i < 4; i++)
        {
            var start = Stopwatch.GetTimestamp();
            runner.Run(commands);
            device.Read(to, pixels);
            best = Math.Min(best, Stopwatch.GetElapsedTime(start).TotalSeconds);
        }
        device.Free(from);
        device.Free(to);
        return best;
    }

    private void SetLevel(int level)
    {
        (_level, _short) = (level, 0);
        (Pipeline.IsQuick, Pipeline.WorldScale) = Levels[level];
    }
}
