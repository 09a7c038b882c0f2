/*
 * Turns parts and their notes, timed in beats, into one finished stereo wave. Parts are hung into
 * the song and filled with notes first; Yield then thins accompanying ones against the melody as
 * it stands at that moment, so it belongs after the writing and before Render. Render makes a stem
 * of each part, adds the stems up dry and, by their send levels, into the room, and masters the
 * sum. Chance is seeded from names and note indexes, so renaming a part or inserting a note
 * changes the playing. In a loop, what rings past the end is carried back to the beginning.
 */
namespace Tools.Sounds;

public sealed class Song
{
    public readonly string Name;
    public readonly double Bpm;
    public readonly double Bar;
    public readonly int Bars;
    public readonly bool Loop;
    public readonly int Length;
    public readonly List<Part> Parts = [];
    public double SwayMs = 0;
    /// <summary>
    /// The sway meets itself at the seam of a loop only if the beats of the loop are a whole
    /// multiple of this.
    /// </summary>
    public double SwayBeats = 16;
    public double Target = -18;
    public double Ceiling = -2;
    public Reverb Room = new(2.6, 1.1, 1, 18);
    public double RoomCut = 170;
    public double RoomTop = 7500;
    public Equaliser[] MasterEq = [];
    public double GlueThreshold = -24;
    public double GlueRatio = 1.6;

    public Song(string name, double bpm, double bar, int bars, bool loop = true, double sec = 0)
    {
        Name = name;
        Bpm = bpm;
        Bar = bar;
        Bars = bars;
        Loop = loop;
        // Given seconds win over bars. Otherwise 8 bars of 4 beats at 120 bpm make 32 * 60 / 120 =
        // 16 seconds.
        Length = (int)Math.Round((sec > 0 ? sec : bars * bar * 60 / bpm) * Units.Rate);
    }

    public Part Part(string name, Instrument inst, double lufs, double pan = 0, double send = -12)
    {
        var p = new Part
        {
            Name = name,
            Instrument = inst,
            Lufs = lufs,
            Pan = pan,
            Send = send,
        };
        Parts.Add(p);
        return p;
    }

    /// <summary>The beat with which a bar begins.</summary>
    public double At(int bar) => bar * Bar;

    /// <summary>
    /// The hundredth of a beat absorbs rounding: a chord that falls a hair before a bar line counts
    /// to the bar it opens, and neighbouring cuts neither share nor lose it.
    /// </summary>
    public IEnumerable<Chord> Cut(List<Chord> ch, int from, int to) => ch.Where(c => c.Beat >= At(from) - .01 && c.Beat < At(to) - .01);

    /// <summary>Accompanying figures leave out any note that would rub against a melody.</summary>
    public void Yield(params Part[] who)
    {
        // The melody is copied before anything is removed. Pitches are compared as whole steps,
        // and an overlap of up to .3 beats is let pass.
        var lead = Parts.Where(p => p.Lead).SelectMany(p => p.Notes).ToList();
        foreach (var p in who)
            p.Notes.RemoveAll(n =>
                lead.Any(l =>
                    Math.Abs((int)l.Midi - (int)n.Midi) is 1 or 13
                    && Math.Min(l.Beat + l.Dur, n.Beat + n.Dur) - Math.Max(l.Beat, n.Beat) > .3
                )
            );
    }

    private double Sec(double beat)
    {
        // With a sway of 20 ms over 16 beats, beat 4 comes 20 ms late and beat 12 as much early,
        // while beats 0, 8 and 16 stay in place.
        var t = beat * 60 / Bpm;
        if (SwayMs > 0)
            t += SwayMs * .001 * Math.Sin(Math.Tau * beat / SwayBeats);
        return t;
    }

    private Wave Stem(Part p)
    {
        var b = new Wave(Length);
        var buf = new Wave[p.Notes.Count];
        // Notes are made in blocks, and their waves let go once mixed, so that no more than 64 are
        // held at a time.
        var step = 64;
        for (var s = 0; s < p.Notes.Count; s += step)
        {
            var e = Math.Min(s + step, p.Notes.Count);
            Parallel.For(s, e, k =>
            {
                var q = p.Notes[k];
                // A generator of its own for each note keeps the draws independent of the order in
                // which the threads run.
                var r = new Dice(Units.Seed(Name + p.Name) ^ (k * 7919));
                var vel = Math.Clamp(q.Vel * (1 + r.Gauss() * p.VelVar), .05, 1);
                // The length is the distance between two swayed times, so a note ends where the
                // next one begins; it never falls below .03 seconds.
                buf[k] = p.Instrument(new Tone(Math.Max(.03, Sec(q.Beat + q.Dur) - Sec(q.Beat)), q.Midi, vel), r);
            });
            // Mixing stays on one thread, because notes overlap in the same buffer.
            for (var k = s; k < e; k++)
            {
                var q = p.Notes[k];
                // A second generator, so that the timing doesn't depend on how many numbers the
                // instrument has drawn.
                var r = new Dice(Units.Seed(p.Name + Name) ^ (k * 104729));
                // The lead of 35 ms leaves room for early notes: at a timing of 6 the draw reaches
                // at most about 21 ms, so a note on beat 0 still starts inside the wave.
                var t = Sec(q.Beat) + .035 + r.Gauss() * p.Timing * .001;
                var x = buf[k];
                buf[k] = null!;
                var pan = Math.Clamp(p.Pan + q.Pan, -1, 1);
                // Equal power: in the middle both gains are about 1, at the far left they are
                // 1.414 and 0.
                var a = (pan + 1) * Math.PI / 4;
                var gl = Math.Cos(a) * 1.414;
                var gr = Math.Sin(a) * 1.414;
                var at = (int)Math.Round(t * Units.Rate);
                // The ear turned away hears up to 14 samples later, so a note on the right delays
                // the left channel.
                var itd = (int)(Math.Abs(pan) * 14);
                var dl = pan > 0 ? itd : 0;
                var dr = pan < 0 ? itd : 0;
                for (var i = 0; i < x.Length; i++)
                {
                    var jl = at + i + dl;
                    var jr = at + i + dr;
                    if (Loop)
                    {
                        // The remainder of a negative number is negative in C#, hence the second
                        // one: -3 becomes Length - 3.
                        jl = ((jl % Length) + Length) % Length;
                        jr = ((jr % Length) + Length) % Length;
                    }
                    else if (jl >= Length || jr >= Length || jl < 0 || jr < 0)
                        continue;
                    b.Left[jl] += (float)(x.Left[i] * gl);
                    b.Right[jr] += (float)(x.Right[i] * gr);
                }
            }
        }
        if (p.Eq.Length > 0)
            Studio.Eq(b, Loop, p.Eq);
        if (p.Chorus)
            Studio.Chorus(b, Loop);
        if (p.Echo is { } ec)
            Studio.PingPong(b, Loop, ec.beats * 60 / Bpm, ec.fb, ec.mix);
        // Levelled after the effects, so that these don't shift the loudness of the part; the
        // automation below then moves it on purpose.
        b.Amplify(p.Lufs - Meter.Lufs(b));
        if (p.Auto.Count > 0)
        {
            var au = p.Auto.OrderBy(x => x.beat).ToList();
            var k = 0;
            for (var i = 0; i < Length; i++)
            {
                var bt = i / (double)Units.Rate * Bpm / 60;
                // Stops at the last point not after this beat. Of points on the same beat the last
                // one counts, and the distance divided by below is never zero.
                while (k < au.Count - 1 && au[k + 1].beat <= bt)
                    k++;
                // Before the first point and after the last one their values hold; in between, the
                // level glides from one to the next.
                var v =
                    k == au.Count - 1 || bt < au[0].beat
                        ? au[bt < au[0].beat ? 0 : k].db
                        : Units.Lerp(au[k].db, au[k + 1].db, Units.Smooth((bt - au[k].beat) / (au[k + 1].beat - au[k].beat)));
                var m = Units.Gain(v);
                b.Left[i] *= (float)m;
                b.Right[i] *= (float)m;
            }
        }
        return b;
    }

    public Wave Render()
    {
        var dry = new Wave(Length);
        var send = new Wave(Length);
        for (var k = 0; k < Parts.Count; k++)
        {
            var s = Stem(Parts[k]);
            // The send is taken from the finished stem, so automation fades the part in the room
            // as well.
            var g = Units.Gain(Parts[k].Send);
            for (var i = 0; i < Length; i++)
            {
                dry.Left[i] += s.Left[i];
                dry.Right[i] += s.Right[i];
                send.Left[i] += (float)(s.Left[i] * g);
                send.Right[i] += (float)(s.Right[i] * g);
            }
        }
        var wet = Room.Run(send, Loop, RoomCut, RoomTop);
        for (var i = 0; i < Length; i++)
        {
            dry.Left[i] += wet.Left[i];
            dry.Right[i] += wet.Right[i];
        }
        Studio.Eq(dry, Loop, [Equaliser.HighPass(27, .6), .. MasterEq]);
        // Brought to a fixed loudness first, so that the glue threshold means the same however
        // loud the parts add up.
        dry.Amplify(-18 - Meter.Lufs(dry));
        Studio.Glue(dry, Loop, GlueThreshold, GlueRatio, 25, 260);
        // Limiting can take away loudness, so level and limit take turns. The limiter comes last,
        // which puts the ceiling before the exact target.
        for (var it = 0; it < 3; it++)
        {
            dry.Amplify(Target - Meter.Lufs(dry));
            Studio.Limit(dry, Loop, Ceiling);
        }
        if (!Loop)
        {
            // Runs backwards from the last sample, which becomes 0, up to full level 1.3 seconds
            // earlier. The song has to be at least that long.
            var f = (int)(1.3 * Units.Rate);
            for (var i = 0; i < f; i++)
            {
                var m = (float)(.5 - .5 * Math.Cos(Math.PI * i / f));
                dry.Left[Length - 1 - i] *= m;
                dry.Right[Length - 1 - i] *= m;
            }
        }
        else
        {
            // The circle is cut where both channels pass zero, so that a first start is clean, too.
            var best = 0;
            var bv = 9.0;
            for (var i = 1; i < 1300; i++)
            {
                // Half of the sample before is counted too, so that a quiet pair wins over a
                // single crossing at full swing.
                var v = Math.Abs(dry.Left[i]) + Math.Abs(dry.Right[i]) + .5 * (Math.Abs(dry.Left[i - 1]) + Math.Abs(dry.Right[i - 1]));
                if (v < bv)
                {
                    bv = v;
                    best = i;
                }
            }
            // The samples before the cut move to the end, so the length and the seam of the loop
            // stay as they were.
            dry = new Wave([.. dry.Left[best..], .. dry.Left[..best]], [.. dry.Right[best..], .. dry.Right[..best]]);
        }
        return dry;
    }
}
