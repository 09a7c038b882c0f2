/*
 * Maps song names to the methods that build them and holds the helpers those methods share. The
 * helpers turn chords or grid strings into notes on the Part they are given and keep no state, so
 * they may be called in any order once the chords exist.
 */
namespace Tools.Sounds;

public static partial class Music
{
    /// <summary>
    /// Holds methods, not songs: nothing is composed until an entry is invoked, and each call
    /// builds anew.
    /// </summary>
    public static readonly Dictionary<string, Func<Song>> All = new()
    {
        ["title"] = Title,
        ["city"] = City,
        ["city-2"] = City2,
        ["combat"] = Combat,
        ["boss"] = Boss,
        ["victory"] = Victory,
        ["defeat"] = Defeat,
    };

    /// <summary>Held chords, spread a little across the room.</summary>
    private static void Pad(Part p, IEnumerable<Chord> ch, double vel)
    {
        // The top voice is stressed. Voices alternate sides and move outward as they rise: four of
        // them sit at -.0625, .125, -.1875 and .25.
        foreach (var c in ch)
            for (var i = 0; i < c.V.Length; i++)
                p.Add(c.Beat, c.Dur, c.V[i], vel * (i == c.V.Length - 1 ? 1.05 : .92), (i % 2 == 0 ? -.25 : .25) * (i + 1) / c.V.Length);
    }

    private static void Bass(Part p, IEnumerable<Chord> ch, double vel)
    {
        foreach (var c in ch)
            p.Add(c.Beat, c.Dur, c.Bass, vel);
    }

    /// <summary>
    /// A figure over each chord, one entry per step: '.' rests, '0'.. is a voice of the chord (past the top: an octave up).
    /// </summary>
    private static void Figure(
        Part p,
        IEnumerable<Chord> ch,
        double step,
        string fig,
        double vel,
        double ring,
        Func<double, double>? shape = null
    )
    {
        // The .001 stops rounding errors in t from adding a step at the chord's end.
        foreach (var c in ch)
            for (double t = 0; t < c.Dur - .001; t += step)
            {
                // Counted from beat 0, so figure and accents run on across chord changes.
                var k = (int)Math.Round((c.Beat + t) / step);
                var f = fig[k % fig.Length];
                if (f == '.')
                    continue;
                var v = f - '0';
                var n = c.V.Length;
                var accent =
                    k % 4 == 0 ? 1.1
                    : k % 2 == 0 ? 1
                    : .86;
                // With four voices, '5' is voice 1 an octave up. Notes are cut at the chord's end.
                p.Add(c.Beat + t, Math.Min(ring, c.Dur - t), c.V[v % n] + 12 * (v / n), vel * accent * (shape?.Invoke(c.Beat + t) ?? 1));
            }
    }

    /// <summary>Percussion from a grid: '.' rests, '1'..'9' is the force.</summary>
    private static void Grid(Part p, double beat, double step, string grid, double midi, double gain = 1, double len = .3)
    {
        for (var i = 0; i < grid.Length; i++)
            if (grid[i] is >= '1' and <= '9')
                p.Add(beat + i * step, len, midi, (grid[i] - '0') / 10.0 * gain);
    }

    /// <summary>Windows lighting up: single high bells on tones of the moment's chord, never regular.</summary>
    private static void Lights(Part p, List<Chord> ch, int lo, int hi, double from, double to, double gap, double vary, int seed)
    {
        var r = new Dice(seed);
        var last = 0;
        // Steps are whole multiples of .5 above gap: 1.5 and 3 give 1.5 to 4.5 beats.
        for (var t = from; t < to; t += gap + .5 * r.Int((int)(vary * 2) + 1))
        {
            // Needs chords in time order, the first no later than from; otherwise Last throws or
            // picks wrongly.
            var c = ch.Last(x => x.Beat <= t);
            // Drops the previous note and any tone a semitone above a chord voice: with F# and G
            // both present, G goes. At least one candidate must remain.
            var ok = Enumerable
                .Range(lo, hi - lo + 1)
                .Where(m => m != last && c.V.Any(v => v % 12 == m % 12) && !c.V.Any(v => (v + 1) % 12 == m % 12))
                .ToArray();
            last = ok[r.Int(ok.Length)];
            p.Add(t, Math.Min(2, c.Beat + c.Dur - t), last, r.Range(.3, .55), r.Range(-.7, .7));
        }
    }
}
