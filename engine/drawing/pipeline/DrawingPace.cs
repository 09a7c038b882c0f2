using System.Diagnostics;

namespace Engine.Drawing;

/// <summary>
/// Finds out by measuring how much the machine can draw. Where frames take too long it makes do with less, and tries more again when
/// there seems to be time for it.
/// </summary>
public sealed class DrawingPace
{
    /// <summary>The longest time in seconds that a frame may take.</summary>
    private const double Longest = 1.0 / 21;

    /// <summary>
    /// A level is judged by the median of so many frames, or of fewer after so many seconds: loading makes some frames long, not most.
    /// </summary>
    private const int JudgedFrames = 45, FewestFrames = 9;
    private const double JudgedSeconds = 2;

    /// <summary>The number of good judgements in a row that lead to a try of the next level. Each try that fails doubles it.</summary>
    private const int FirstPatience = 8;

    /// <summary>The time in seconds that tells a graphics card from a processor: a card smooths the test picture much faster.</summary>
    private const double LongestSmoothing = 0.002;

    /// <summary>The levels of quality from the best down, with the time that each takes compared with the next.</summary>
    private static readonly (bool IsQuick, float Scale, double Cost)[] Levels =
        [(false, 1, 8), (true, 1, 1.2), (true, 0.75f, 1.2), (true, 0.5f, 1)];

    private readonly double[] _frames = new double[JudgedFrames];
    private readonly int _best;
    private double _seconds;
    private int _count, _level, _judged, _good, _patience = FirstPatience;
    private bool _isTry;

    /// <summary>Begins with a quick test, so that no player waits for the first frames.</summary>
    public DrawingPace(IDrawingDevice device)
    {
        _best = MeasureSmoothing(device) > LongestSmoothing ? 1 : 0;
        SetLevel(_best);
    }

    /// <summary>Tells how long a frame took, without the pause after it.</summary>
    public void Note(double seconds)
    {
        if (Pipeline.IsWorldHidden || ShaderWarmer.IsBusy)
            return;
        _frames[_count++] = seconds;
        _seconds += seconds;
        if (_count < JudgedFrames && (_count < FewestFrames || _seconds < JudgedSeconds))
            return;
        Array.Sort(_frames, 0, _count);
        var usual = _frames[_count / 2];
        _count = 0;
        _seconds = 0;

        _judged++;
        if (usual > Longest && _level < Levels.Length - 1)
        {
            // What went well for as long as it was waited for isn't too much: the machine was busy with something else.
            _patience = _isTry && _judged <= _patience ? _patience * 2 : FirstPatience;
            SetLevel(_level + 1);
            return;
        }
        _good = _level > _best && usual * Levels[_level - 1].Cost < Longest ? _good + 1 : 0;
        if (_good >= _patience)
            SetLevel(_level - 1);
    }

    private static double MeasureSmoothing(IDrawingDevice device)
    {
        var runner = new CommandRunner(device);
        // Whoever has no card needs the program for the first picture anyway. Drivers make another one for sizes that are powers of two,
        // and for targets without depth.
        RenderTexture from = new(new(500, 500, DepthBits: 24)), to = new(new(500, 500, DepthBits: 24));
        var smooth = new Material(Shader.Get("Enlarge"));
        var commands = new CommandList("Pace");
        for (var i = 0; i < 4; i++)
            commands.Blit(from, to, smooth, 1);
        var pixels = new byte[to.Width * to.Height * Texture.BytesPerPixel(to.Format)];
        var best = double.MaxValue;
        // The first time everything is made that it needs.
        for (var i = 0; i < 3 && best > LongestSmoothing; i++)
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
        _isTry = level < _level;
        _level = level;
        _judged = 0;
        _good = 0;
        (Pipeline.IsQuick, Pipeline.WorldScale, _) = Levels[level];
    }
}
