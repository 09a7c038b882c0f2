namespace Tools.Sounds;

public readonly record struct Chord(double Beat, double Dur, string Name, int[] V, int Bass);

public static class Theory
{
    private static readonly Dictionary<char, int> Let = new()
    {
        ['C'] = 0,
        ['D'] = 2,
        ['E'] = 4,
        ['F'] = 5,
        ['G'] = 7,
        ['A'] = 9,
        ['B'] = 11,
    };

    private static (int pc, int used) Root(string s)
    {
        var p = Let[s[0]];
        var i = 1;
        while (i < s.Length && (s[i] == '#' || s[i] == 'b'))
        {
            p += s[i] == '#' ? 1 : -1;
            i++;
        }
        return ((p + 12) % 12, i);
    }

    public static int Pitch(string s)
    {
        var p = Let[s[0]];
        var i = 1;
        while (s[i] == '#' || s[i] == 'b')
        {
            p += s[i] == '#' ? 1 : -1;
            i++;
        }
        return p + 12 * (int.Parse(s[i..]) + 1);
    }

    private static readonly Dictionary<string, int[]> Q = new()
    {
        [""] = [0, 4, 7],
        ["m"] = [0, 3, 7],
        ["5"] = [0, 7],
        ["add9"] = [0, 4, 7, 2],
        ["madd9"] = [0, 3, 7, 2],
        ["maj7"] = [0, 4, 7, 11],
        ["maj9"] = [0, 4, 7, 11, 2],
        ["7"] = [0, 4, 7, 10],
        ["9"] = [0, 4, 7, 10, 2],
        ["m7"] = [0, 3, 7, 10],
        ["m9"] = [0, 3, 7, 10, 2],
        ["m11"] = [0, 3, 7, 10, 5],
        ["sus4"] = [0, 5, 7],
        ["sus2"] = [0, 2, 7],
        ["7sus4"] = [0, 5, 7, 10],
        ["9sus4"] = [0, 5, 7, 10, 2],
        ["6"] = [0, 4, 7, 9],
        ["m6"] = [0, 3, 7, 9],
        ["69"] = [0, 4, 7, 9, 2],
        ["dim"] = [0, 3, 6],
        ["m7b5"] = [0, 3, 6, 10],
        ["maj7#11"] = [0, 4, 7, 11, 6],
        ["7b9"] = [0, 4, 7, 10, 1],
    };

    /// <summary>Pitch classes (root first) and bass pitch class.</summary>
    public static (int[] pcs, int bass) Tones(string s)
    {
        var b = "";
        var k = s.IndexOf('/');
        if (k > 0)
        {
            b = s[(k + 1)..];
            s = s[..k];
        }
        var (r, u) = Root(s);
        var p = Q[s[u..]].Select(x => (r + x) % 12).ToArray();
        return (p, b == "" ? r : Root(b).pc);
    }

    /// <summary>The nearest good voicing of a chord to the one before: little movement, no mud below, no cluster on top.</summary>
    public static int[] Voice(
        string chord,
        int[]? prev,
        int count,
        int lo,
        int hi,
        bool rootless = false,
        List<(int m, double w)>? mel = null,
        bool same = false
    )
    {
        var (pcs, bass) = Tones(chord);
        var use = pcs.ToList();
        if (rootless && use.Count > count)
            use.RemoveAt(0);
        int[] best = [];
        var bc = 1e9;
        var cur = new int[count];
        void Go(int i, int from)
        {
            if (i == count)
            {
                var c = 0.0;
                var have = cur.Select(x => x % 12).ToHashSet();
                for (var k = 0; k < pcs.Length; k++)
                    if (!have.Contains(pcs[k]))
                        c +=
                            k == 1 ? 9
                            : k == 0 ? (rootless ? 0 : 5)
                            : k == 2 ? 2
                            : 5;
                c += (count - have.Count) * 1.5;
                for (var k = 1; k < count; k++)
                {
                    var g = cur[k] - cur[k - 1];
                    if (g == 1)
                        c += cur[k] < 66 ? 9 : 4;
                    if (g == 2)
                        c += cur[k] < 60 ? 5 : .7;
                    if (g == 3 && cur[k] < 52)
                        c += 3;
                    if (g == 4 && cur[k] < 50)
                        c += 2;
                    if (g > 9)
                        c += (g - 9) * (k == 1 ? .6 : 1.5);
                }
                if (cur[^1] - cur[^2] == 1)
                    c += 5;
                for (var k = 0; k < count; k++)
                    for (var q = k + 1; q < count; q++)
                        if (cur[q] - cur[k] == 13)
                            c += 9;
                if (mel != null)
                    foreach (var (m, w) in mel)
                        foreach (int x in cur)
                        {
                            var g = Math.Abs(m - x);
                            if (g is 1 or 13)
                                c += 13 * w;
                            if (g == 0)
                                c += .6 * w;
                            if (x > m + 2)
                                c += .5 * w;
                        }
                if (prev != null)
                {
                    for (var k = 0; k < count; k++)
                        c += Math.Abs(cur[k] - prev[Math.Min(k, prev.Length - 1)]) * .65;
                    c += Math.Abs(cur[^1] - prev[^1]) * .4;
                    if (cur[0] == prev[0] && !same)
                        c += 1.8;
                    if (cur.SequenceEqual(prev) && !same)
                        c += 7;
                    else if (cur.Count(x => !prev.Contains(x)) == 1 && !same)
                        c += 2;
                }
                c += Math.Abs(cur.Average() - (lo + hi) / 2.0) * .35;
                if (c < bc)
                {
                    bc = c;
                    best = (int[])cur.Clone();
                }
                return;
            }
            for (var m = from; m <= hi; m++)
                if (pcs.Contains(m % 12))
                {
                    cur[i] = m;
                    Go(i + 1, m + 1);
                }
        }
        Go(0, lo);
        return best;
    }

    /// <summary>"Dadd9:4 Gmaj9:4" -> spans with voicings.</summary>
    public static List<Chord> Prog(
        double beat,
        string text,
        int count,
        int lo,
        int hi,
        int bassLo = 36,
        bool rootless = false,
        params Part[] melody
    )
    {
        var o = new List<Chord>();
        var pb = bassLo + 5;
        int[]? prev = null;
        var was = "";
        List<(int, double)> Mel(double b, double d) =>
            melody
                .SelectMany(p => p.Notes)
                .Select(n => ((int)n.Midi, Math.Min(Math.Min(n.Beat + n.Dur, b + d) - Math.Max(n.Beat, b), 2) / 1.2))
                .Where(x => x.Item2 > .3)
                .ToList();
        foreach (var w in text.Split([' ', '|', '\n', '\r', '\t'], StringSplitOptions.RemoveEmptyEntries))
        {
            var c = w.LastIndexOf(':');
            var n = w[..c];
            var d = double.Parse(w[(c + 1)..], System.Globalization.CultureInfo.InvariantCulture);
            prev = Voice(n, prev, count, lo, hi, rootless, Mel(beat, d), n == was);
            was = n;
            var b = Tones(n).bass;
            var m = bassLo + ((b - bassLo) % 12 + 12) % 12;
            if (m + 12 - pb < pb - m && m + 12 <= bassLo + 14)
                m += 12;
            pb = m;
            o.Add(new(beat, d, n, prev, m));
            beat += d;
        }
        return o;
    }
}
