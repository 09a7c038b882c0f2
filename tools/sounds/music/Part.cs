using System.Globalization;

namespace Tools.Sounds;

public readonly record struct Note(double Beat, double Dur, double Midi, double Vel, double Pan);

public sealed class Part
{
    public required string Name;
    public required Instrument Instrument;
    public double Lufs = -28;
    public double Pan;
    public double Send = -12;
    public double Timing = 6;
    public double VelVar = .05;
    public bool Chorus;
    public bool Lead;
    public (double beats, double fb, double mix)? Echo;
    public Equaliser[] Eq = [];
    public readonly List<Note> Notes = [];
    public readonly List<(double beat, double db)> Auto = [];

    /// <summary>A melody: other parts are voiced around it; it breathes by some milliseconds.</summary>
    public Part Leads(double timing)
    {
        Lead = true;
        Timing = timing;
        return this;
    }

    /// <summary>Keeps time to some milliseconds.</summary>
    public Part Drum(double timing = 6)
    {
        Timing = timing;
        return this;
    }

    public Part Add(double beat, double dur, double midi, double vel = .6, double pan = 0)
    {
        Notes.Add(new(beat, dur, midi, vel, pan));
        return this;
    }

    /// <summary>
    /// "D4:1.5 E4:.5! r:2 [D4 A4]:1" from the given beat; velocity runs from v1 to v2, '!' stresses, ',' softens a note, '~' slides into it
    /// from the step below. Returns the beat after it.
    /// </summary>
    public double Line(double beat, string text, double v1 = .6, double v2 = -1, int shift = 0, double legato = .97)
    {
        if (v2 < 0)
            v2 = v1;
        var start = beat;
        var total = 0.0;
        var toks = new List<(string p, double d)>();
        var hold = "";
        foreach (var w in text.Split([' ', '\n', '|', '\r', '\t'], StringSplitOptions.RemoveEmptyEntries))
        {
            hold += (hold == "" ? "" : " ") + w;
            if (hold.StartsWith('[') && !hold.Contains(']'))
                continue;
            var c = hold.LastIndexOf(':');
            var ds = hold[(c + 1)..];
            var mark = ds[^1] is '!' or ',' or '~' ? ds[^1..] : "";
            var d = double.Parse(ds[..^mark.Length], CultureInfo.InvariantCulture);
            toks.Add((hold[..c] + mark, d));
            total += d;
            hold = "";
        }
        foreach (var (p0, d) in toks)
        {
            var p = p0;
            var v = Units.Lerp(v1, v2, total <= 0 ? 0 : (beat - start) / total);
            if (p.EndsWith('!'))
            {
                v *= 1.18;
                p = p[..^1];
            }
            else if (p.EndsWith(','))
            {
                v *= .78;
                p = p[..^1];
            }
            if (p.EndsWith('~'))
            {
                p = p[..^1];
                Add(beat - .11, .14, Theory.Pitch(p) + shift - 2, v * .62);
            } // grace note from the step below
            if (p != "r")
                foreach (var q in p.Trim('[', ']').Split(' '))
                    Add(beat, d * legato, Theory.Pitch(q) + shift, Math.Min(v, 1));
            beat += d;
        }
        return beat;
    }
}
