/*
 * Plays each asked level three times with different mixer groups muted, and writes one row with
 * the loudness of everything, of the fight without music and ambience, and of the music. Listen
 * opens a Tape as the sound device during a fight, and the Tape renders the mixer into memory in
 * step with the game's clock.
 */
using Engine.Machine;
using Engine.Sound;
using Framework.Services;
using Game.Data;
using Tools.Sounds;

namespace Game.Tests;

/// <summary>Listens to fights, and prints how loud their parts are, as broadcasters measure it (in LUFS).</summary>
public sealed class SoundBalance : IDisposable
{
    private readonly PlainFights _fights = new();

    public void Dispose() => _fights.Dispose();

    [Fact(Explicit = true)]
    public void PrintLoudness()
    {
        foreach (var level in _fights.Asked)
        {
            var audio = AudioManager.Instance!;
            var all = Listen(level, []);
            var fight = Listen(level, [audio.BgmMixer!, audio.AmbienceMixer!]);
            var music = Listen(level, [audio.FXMixer!, audio.MenuMixer!, audio.AmbienceMixer!]);
            BalanceTable.Write($"{PlainFights.Describe(level),-7}{all,7:0.0}{fight,7:0.0}{music,7:0.0}");
        }
    }

    /// <summary>How loud a whole fight is while some groups are silent.</summary>
    private double Listen(ChapterSectionLevelEntityGen level, MixerGroup[] silent)
    {
        // The groups are shared with the next recording, so their gains are kept here and put back
        // after the fight.
        var gains = Array.ConvertAll(silent, group => group.Gain);
        Array.ForEach(silent, group => group.Gain = 0);
        using var tape = new Tape();
        // The same run each time gives the player the same luck, so the three numbers of a level
        // can be compared.
        using (SoundOutput.Open(tape))
            _fights.Play(level, PlainPlayer.Beginner with { Speed = 1 }, run: 1);
        for (var i = 0; i < silent.Length; i++)
            silent[i].Gain = gains[i];
        return tape.Loudness;
    }

    /// <summary>Takes down what is played in the game's time, however fast that goes.</summary>
    private sealed class Tape : ISoundDevice
    {
        private readonly float[] _block = new float[Mixer.BlockLength];
        private readonly List<float> _left = [], _right = [];
        private double _heard = GameTime.Clock.Seconds;

        public double Loudness => Meter.Lufs(new([.. _left], [.. _right]));

        public void BeginFrame()
        {
            // A block holds left and right in turn, so it lasts half its length in samples: 1000
            // floats would be 500 samples a side. Adding whole blocks rather than jumping to the
            // clock carries the remainder into the next frame.
            for (; _heard < GameTime.Clock.Seconds; _heard += Mixer.BlockLength / 2 / (double)Mixer.Rate)
            {
                SoundOutput.Mixer.Render(_block);
                for (var i = 0; i < _block.Length; i += 2)
                {
                    _left.Add(_block[i]);
                    _right.Add(_block[i + 1]);
                }
            }
        }

        public void Dispose() { }
    }
}
