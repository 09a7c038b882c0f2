namespace Tools.Sounds;

/// <summary>A soft room. What comes in is spread in time, and goes round on 16 ways that feed each other and damp high tones.</summary>
/// <param name="t60Low">The seconds in which low tones fall by 60 dB.</param>
/// <param name="t60High">The same for high tones.</param>
/// <param name="size">The length of the ways; 1 is a hall.</param>
/// <param name="preMs">The milliseconds until the room answers.</param>
public sealed class Reverb(double t60Low, double t60High, double size, double preMs)
{
    /// <summary>The loudness of the room itself, and of the first echoes.</summary>
    private const double RoomGain = .5, EchoGain = .45;

    /// <summary>What the room answers. In a loop, the beginning hears what the end has left behind.</summary>
    public Wave Run(Wave send, bool loop, double lowCut = 170, double highCut = 7500)
    {
        var answer = new Wave(send.Length);
        var wait = Math.Max(1, (int)(preMs * .001 * Units.Rate));
        var left = new Entrance(wait, [331, 787, 1163, 1741, 2333, 3001], [211, 158, 561, 410], lowCut, highCut);
        var right = new Entrance(wait, [419, 683, 1307, 1613, 2539, 2887], [234, 187, 596, 451], lowCut, highCut);
        var room = new Ways(t60Low, t60High, size, send.Length);
        for (var lap = loop ? 0 : 1; lap < 2; lap++)
        {
            for (var i = 0; i < send.Length; i++)
            {
                var (l, leftEchoes) = left.Take(send.Left[i]);
                var (r, rightEchoes) = right.Take(send.Right[i]);
                var (roomLeft, roomRight) = room.Take(l, r, i);
                if (lap == 0)
                    continue;
                answer.Left[i] = (float)(roomLeft * RoomGain + leftEchoes * EchoGain);
                answer.Right[i] = (float)(roomRight * RoomGain + rightEchoes * EchoGain);
            }
        }
        return answer;
    }

    /// <summary>Gives back each sample after as many others.</summary>
    private sealed class Delay(int length)
    {
        private readonly double[] _samples = new double[length];
        private int _at;

        /// <summary>The sample that is due, whose place is taken next.</summary>
        public double Due => _samples[_at];

        public void Put(double sample)
        {
            _samples[_at] = sample;
            if (++_at == _samples.Length)
                _at = 0;
        }
    }

    /// <summary>What happens to one channel on its way into the room.</summary>
    private sealed class Entrance(int wait, int[] echoes, int[] spreads, double lowCut, double highCut)
    {
        /// <summary>A power of two above the latest echo.</summary>
        private const int Memory = 8192;

        private static readonly double[] EchoGains = [.5, -.42, .36, .3, -.25, .2], SpreadGains = [.7, .7, .6, .6];

        private readonly Equaliser _low = Equaliser.HighPass(lowCut), _high = Equaliser.LowPass(highCut);
        private readonly Delay _wait = new(wait);
        private readonly Delay[] _spreads = Array.ConvertAll(spreads, length => new Delay(length));
        private readonly double[] _past = new double[Memory];
        private int _now;

        /// <summary>The sound that enters the room, and its first echoes from the walls.</summary>
        public (double Sound, double Echoes) Take(double sample)
        {
            var sound = _wait.Due;
            _wait.Put(_high.Pass(_low.Pass(sample)));
            _now = (_now + 1) & (Memory - 1);
            _past[_now] = sound;
            var heard = 0.0;
            for (var k = 0; k < echoes.Length; k++)
                heard += EchoGains[k] * _past[(_now - echoes[k]) & (Memory - 1)];
            // Each of these passes all tones alike, but smears them.
            for (var k = 0; k < _spreads.Length; k++)
            {
                var late = _spreads[k].Due;
                var mixed = sound + SpreadGains[k] * late;
                _spreads[k].Put(mixed);
                sound = late - SpreadGains[k] * mixed;
            }
            return (sound, heard);
        }
    }

    /// <summary>The ways on which sound goes round. Even ones belong to the left channel, odd ones to the right.</summary>
    private sealed class Ways
    {
        private static readonly int[] Lengths =
            [1051, 1193, 1327, 1471, 1609, 1733, 1877, 2003, 2161, 2309, 2459, 2609, 2777, 2953, 3137, 3343];

        private readonly Way[] _ways;
        private readonly double[] _ends = new double[Lengths.Length];

        public Ways(double t60Low, double t60High, double size, int samples)
        {
            _ways = new Way[Lengths.Length];
            for (var k = 0; k < _ways.Length; k++)
            {
                // A whole number of swings, so that a loop closes.
                var swings = Math.Max(1, Math.Round((.11 + .043 * k) * (samples / (double)Units.Rate)));
                _ways[k] = new(Lengths[k] * size, t60Low, t60High, (k & 1) == 0 ? 9 : 0, swings * Math.Tau / samples, k);
            }
        }

        public (double Left, double Right) Take(double left, double right, int time)
        {
            double l = 0, r = 0;
            for (var k = 0; k < _ways.Length; k++)
            {
                var heard = _ways[k].Read(time);
                _ends[k] = _ways[k].Damp(heard);
                if ((k & 1) == 0)
                    l += (k & 2) == 0 ? heard : -heard;
                else
                    r += (k & 2) == 0 ? heard : -heard;
            }
            Mix();
            for (var k = 0; k < _ways.Length; k++)
                _ways[k].Write(_ends[k] * .25 + ((k & 1) == 0 ? left : right) * ((k & 4) == 0 ? .35 : -.35));
            return (l, r);
        }

        /// <summary>Leads the end of each way into the beginnings of all, without a loss (a Hadamard matrix).</summary>
        private void Mix()
        {
            for (var half = 1; half < _ends.Length; half <<= 1)
            {
                for (var first = 0; first < _ends.Length; first += half << 1)
                {
                    for (var k = first; k < first + half; k++)
                        (_ends[k], _ends[k + half]) = (_ends[k] + _ends[k + half], _ends[k] - _ends[k + half]);
                }
            }
        }
    }

    /// <summary>A way whose length sways by some samples, so that no tone rings.</summary>
    private sealed class Way
    {
        private readonly float[] _samples;
        private readonly double _length, _sway, _speed, _phase;

        /// <summary>How much of the last sample and of the new one goes on. High tones lose the most by it.</summary>
        private readonly double _kept, _taken;

        private int _at;
        private double _last;

        public Way(double length, double t60Low, double t60High, double sway, double speed, double phase)
        {
            (_length, _sway, _speed, _phase) = (length, sway, speed, phase);
            _samples = new float[(int)length + 64];
            var low = Math.Pow(10, -3 * length / (Units.Rate * t60Low));
            _kept = FindDamping(low, Math.Pow(10, -3 * length / (Units.Rate * t60High)));
            _taken = low * (1 - _kept);
        }

        public double Read(int time)
        {
            var length = _length + (_sway == 0 ? 0 : _sway * Math.Sin(_speed * time + _phase));
            var whole = (int)length;
            var part = length - whole;
            return At(_at - whole) * (1 - part) + At(_at - whole - 1) * part;
        }

        public double Damp(double sample) => _last = _taken * sample + _kept * _last;

        public void Write(double sample)
        {
            if (++_at == _samples.Length)
                _at = 0;
            _samples[_at] = (float)sample;
        }

        private float At(int place) => _samples[place < 0 ? place + _samples.Length : place];

        /// <summary>The part that has to be kept, so that tones of 5 kHz are left with this much where low ones are.</summary>
        private static double FindDamping(double low, double high)
        {
            var cosine = Math.Cos(Math.Tau * 5000 / Units.Rate);
            var (least, most) = (0.0, .98);
            for (var step = 0; step < 40; step++)
            {
                var kept = (least + most) / 2;
                if (low * (1 - kept) / Math.Sqrt(1 - 2 * kept * cosine + kept * kept) > high)
                    least = kept;
                else
                    most = kept;
            }
            return (least + most) / 2;
        }
    }
}
