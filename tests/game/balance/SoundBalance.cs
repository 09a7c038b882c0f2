using Engine.Machine;
using Engine.Sound;
using Framework.Services;

namespace Game.Tests;

/// <summary>Listens to fights, and prints how loud their parts are, as broadcasters measure it (in LUFS).</summary>
public sealed class SoundBalance : IDisposable
{
    private readonly PlainFights _fights = new();

    public void Dispose() => _fights.Dispose();

    [Fact(Explicit = true)]
    public void PrintLoudness()
    {
        foreach (var name in (Environment.GetEnvironmentVariable("LEVELS") ?? "").Split(' '))
        {
            var audio = AudioManager.Instance!;
            var all = Listen(name, []);
            var fight = Listen(name, [audio.BgmMixer!, audio.AmbienceMixer!]);
            var music = Listen(name, [audio.FXMixer!, audio.MenuMixer!, audio.AmbienceMixer!]);
            BalanceTable.Write($"{name,-7}{all,7:0.0}{fight,7:0.0}{music,7:0.0}");
        }
    }

    /// <summary>How loud a whole fight is while some groups are silent.</summary>
    private double Listen(string name, MixerGroup[] silent)
    {
        var gains = Array.ConvertAll(silent, group => group.Gain);
        Array.ForEach(silent, group => group.Gain = 0);
        using var tape = new Tape();
        using (SoundOutput.Open(tape))
            _fights.Play(_fights.Find(name), PlainPlayer.Beginner with { Speed = 1 }, run: 1);
        for (var i = 0; i < silent.Length; i++)
            silent[i].Gain = gains[i];
        return tape.Loudness;
    }

    /// <summary>Takes down what is played in the game's time, however fast that goes.</summary>
    private sealed class Tape : ISoundDevice
    {
        /// <summary>Below this, in LUFS, nothing counts as sound.</summary>
        private const double Silence = -70;

        /// <summary>The blocks of a moment, which lasts 0.4 s.</summary>
        private const int Moment = 69;

        private readonly float[] _block = new float[Mixer.BlockLength];
        private readonly Ear _left = new(), _right = new();
        private readonly List<double> _powers = [];
        private double _heard = GameTime.Clock.Seconds;

        /// <summary>The average of all moments that aren't far quieter than the rest.</summary>
        public double Loudness
        {
            get
            {
                var audible = _powers.Chunk(Moment).Select(moment => moment.Average()).Where(power => ToLoudness(power) > Silence).ToList();
                var floor = audible.Count == 0 ? 0 : audible.Average() / 10;
                return ToLoudness(audible.Where(power => power > floor).DefaultIfEmpty().Average());
            }
        }

        public void BeginFrame()
        {
            for (; _heard < GameTime.Clock.Seconds; _heard += Mixer.BlockLength / 2 / (double)Mixer.Rate)
            {
                SoundOutput.Mixer.Render(_block);
                var power = 0.0;
                for (var i = 0; i < _block.Length; i += 2)
                    power += Math.Pow(_left.Hear(_block[i]), 2) + Math.Pow(_right.Hear(_block[i + 1]), 2);
                _powers.Add(power * 2 / _block.Length);
            }
        }

        public void Dispose() { }

        private static double ToLoudness(double power) => -0.691 + 10 * Math.Log10(power + 1e-12);
    }

    /// <summary>Weighs tones as people hear them: less of the lowest, more of the highest. The numbers are those of ITU-R BS.1770.</summary>
    private sealed class Ear
    {
        private readonly Filter _head = new(1.5308412, -2.6509800, 1.1690791, -1.6636551, 0.7125954);
        private readonly Filter _bass = new(1, -2, 1, -1.9891696, 0.9891990);

        public double Hear(double sample) => _bass.Pass(_head.Pass(sample));
    }

    private sealed class Filter(double b0, double b1, double b2, double a1, double a2)
    {
        private double _first, _second;

        public double Pass(double sample)
        {
            var result = b0 * sample + _first;
            _first = b1 * sample - a1 * result + _second;
            _second = b2 * sample - a2 * result;
            return result;
        }
    }
}
