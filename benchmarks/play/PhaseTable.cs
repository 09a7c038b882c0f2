using System.Globalization;
using System.Runtime;

namespace Benchmarks.Play;

/// <summary>
/// Prints a line for each phase of the play: its frames, the most that the game itself did in one of them, its memory, and how many
/// methods the main thread had to wait for. Below it stand the other frames that a player would notice.
/// </summary>
internal sealed class PhaseTable
{
    /// <summary>The milliseconds of such a frame.</summary>
    private const double Noticed = 50;

    private readonly TextWriter _output = Console.Out;
    private readonly List<FrameReport> _frames = [];
    private string _phase;
    private long _compiled;

    /// <summary>Made before the program itself starts.</summary>
    public PhaseTable(string firstPhase)
    {
        // The table stands alone: what the game says is left out, but for its errors.
        Console.SetOut(TextWriter.Null);
        _output.WriteLine($"{"",-32}{"usual",8}{"longest",9}{"game",9}{"memory",9}{"alive",8}{"compiled",10}  the longest frame");
        _phase = firstPhase;
        _ = new FrameWatch(_frames.Add);
    }

    /// <summary>Prints the phase that is over, and begins the next.</summary>
    public void Enter(string phase)
    {
        var costs = _frames.ConvertAll(frame => frame.Cost);
        costs.Sort();
        var longest = _frames.MaxBy(frame => frame.Cost);
        var own = _frames.Max(frame => frame.Own);
        var compiled = JitInfo.GetCompiledMethodCount(currentThread: true);
        _output.WriteLine(string.Create(CultureInfo.InvariantCulture,
            $"{_phase,-32}{costs[costs.Count / 2],5:0.0} ms{longest.Cost,6:0} ms{own,6:0.0} ms"
            + $"{Environment.WorkingSet / 1e6,6:0} MB{GC.GetTotalMemory(false) / 1e6,5:0} MB{compiled - _compiled,10}  {longest.Cause}"));
        foreach (var frame in _frames)
        {
            if (frame.Cost > Noticed && frame != longest)
                _output.WriteLine(string.Create(CultureInfo.InvariantCulture, $"{"",40}{frame.Cost,6:0} ms{"",38}{frame.Cause}"));
        }
        _phase = phase;
        _compiled = compiled;
        _frames.Clear();
    }
}
