namespace Tools.Sounds;

/// <summary>Soft room: input diffusion, 16 delay lines in a Hadamard feedback network, damping by frequency.</summary>
public sealed class Reverb
{
    private const int M = 16;
    private readonly double low;
    private readonly double high;
    private readonly double size;
    private readonly double pre;

    public Reverb(double t60Low, double t60High, double size, double preMs)
    {
        low = t60Low;
        high = t60High;
        this.size = size;
        pre = preMs;
    }

    public Wave Run(Wave send, bool loop, double lowCut = 170, double highCut = 7500)
    {
        var n = send.N;
        var o = new Wave(n);
        int[] bas = [1051, 1193, 1327, 1471, 1609, 1733, 1877, 2003, 2161, 2309, 2459, 2609, 2777, 2953, 3137, 3343];
        var line = new float[M][];
        var pos = new int[M];
        var A = new double[M];
        var B = new double[M];
        var z = new double[M];
        var len = new double[M];
        var v = new double[M];
        var T = n / (double)Units.Rate;
        var lfo = new double[M];
        for (var k = 0; k < M; k++)
        {
            len[k] = bas[k] * size;
            line[k] = new float[(int)len[k] + 64];
            var g0 = Math.Pow(10, -3 * len[k] / (Units.Rate * low));
            var gh = Math.Pow(10, -3 * len[k] / (Units.Rate * high));
            var w = Math.Tau * 5000 / Units.Rate;
            var lo = 0.0;
            var hi = .98; // one-pole lowpass whose loss at 5 kHz gives the short decay
            for (var it = 0; it < 40; it++)
            {
                var a = (lo + hi) / 2;
                var mag = g0 * (1 - a) / Math.Sqrt(1 - 2 * a * Math.Cos(w) + a * a);
                if (mag > gh)
                    lo = a;
                else
                    hi = a;
            }
            A[k] = (lo + hi) / 2;
            B[k] = g0 * (1 - A[k]);
            lfo[k] = Math.Max(1, Math.Round((.11 + .043 * k) * T)) * Math.Tau / n;
        }
        int[] ap = [211, 158, 561, 410];
        double[] ag = [.7, .7, .6, .6];
        var al = new double[4][];
        var ar = new double[4][];
        var ai = new int[4];
        var aj = new int[4];
        for (var k = 0; k < 4; k++)
        {
            al[k] = new double[ap[k]];
            ar[k] = new double[ap[k] + 23 + 6 * k];
        }
        var PD = Math.Max(1, (int)(pre * .001 * Units.Rate));
        var pw = 0;
        var pl = new double[PD];
        var pr = new double[PD];
        var E = 8192;
        var ew = 0;
        var el = new double[E];
        var er = new double[E];
        int[] tl = [331, 787, 1163, 1741, 2333, 3001];
        int[] tr = [419, 683, 1307, 1613, 2539, 2887];
        double[] tg = [.5, -.42, .36, .3, -.25, .2];
        var h1 = Equaliser.Hp(lowCut);
        var h2 = Equaliser.Hp(lowCut);
        var l1 = Equaliser.Lp(highCut);
        var l2 = Equaliser.Lp(highCut);
        for (var lap = loop ? 0 : 1; lap < 2; lap++)
            for (var i = 0; i < n; i++)
            {
                var x = l1.Do(h1.Do(send.L[i]));
                var y = l2.Do(h2.Do(send.R[i]));
                var px = pl[pw];
                var py = pr[pw];
                pl[pw] = x;
                pr[pw] = y;
                if (++pw == PD)
                    pw = 0;
                ew = (ew + 1) & (E - 1);
                el[ew] = px;
                er[ew] = py;
                var e1 = 0.0;
                var e2 = 0.0;
                for (var k = 0; k < 6; k++)
                {
                    e1 += tg[k] * el[(ew - tl[k]) & (E - 1)];
                    e2 += tg[k] * er[(ew - tr[k]) & (E - 1)];
                }
                x = px;
                y = py;
                for (var k = 0; k < 4; k++)
                {
                    var d = al[k][ai[k]];
                    var u = x + ag[k] * d;
                    al[k][ai[k]] = u;
                    x = d - ag[k] * u;
                    if (++ai[k] == al[k].Length)
                        ai[k] = 0;
                    d = ar[k][aj[k]];
                    u = y + ag[k] * d;
                    ar[k][aj[k]] = u;
                    y = d - ag[k] * u;
                    if (++aj[k] == ar[k].Length)
                        aj[k] = 0;
                }
                var ol = 0.0;
                var or = 0.0;
                for (var k = 0; k < M; k++)
                {
                    var q = line[k];
                    var L = q.Length;
                    var dd = len[k] + ((k & 1) == 0 ? 9 * Math.Sin(lfo[k] * i + k) : 0);
                    var di = (int)dd;
                    var fr = dd - di;
                    var p = pos[k] - di;
                    if (p < 0)
                        p += L;
                    var p2 = p - 1;
                    if (p2 < 0)
                        p2 += L;
                    var s = q[p] * (1 - fr) + q[p2] * fr;
                    z[k] = B[k] * s + A[k] * z[k];
                    v[k] = z[k];
                    if ((k & 1) == 0)
                        ol += (k & 2) == 0 ? s : -s;
                    else
                        or += (k & 2) == 0 ? s : -s;
                }
                for (var h = 1; h < M; h <<= 1)
                    for (var a = 0; a < M; a += h << 1)
                        for (var c = a; c < a + h; c++)
                        {
                            var p = v[c];
                            var r = v[c + h];
                            v[c] = p + r;
                            v[c + h] = p - r;
                        }
                for (var k = 0; k < M; k++)
                {
                    var q = line[k];
                    var inp = ((k & 1) == 0 ? x : y) * ((k & 4) == 0 ? .35 : -.35);
                    if (++pos[k] == q.Length)
                        pos[k] = 0;
                    q[pos[k]] = (float)(v[k] * .25 + inp);
                }
                if (lap == 1)
                {
                    o.L[i] = (float)(ol * .5 + e1 * .45);
                    o.R[i] = (float)(or * .5 + e2 * .45);
                }
            }
        return o;
    }
}
