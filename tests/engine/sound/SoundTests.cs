using System.Buffers.Binary;
using System.Runtime.CompilerServices;
using Engine.Objects;
using Engine.Sound;
using Engine.Tests.Motion;
using Engine.Tests.Objects;
using Tests.Shared;

namespace Engine.Tests.Sound;

public sealed class SoundTests : Stage
{
    public SoundTests()
    {
        // The mix takes a moment to recover from the loud end of another test.
        for (var i = 0; i < 20; i++)
            Hear();
    }

    /// <summary>A WAV file whose samples all have one height, so that the mix can be read off.</summary>
    private static Recording[] Take(float seconds, float height = 0.5f)
    {
        const int header = 44;
        var file = new byte[header + (int)(seconds * Mixer.Rate) * 2];
        "RIFF"u8.CopyTo(file);
        BinaryPrimitives.WriteInt32LittleEndian(file.AsSpan(4), file.Length - 8);
        "WAVEfmt "u8.CopyTo(file.AsSpan(8));
        BinaryPrimitives.WriteInt32LittleEndian(file.AsSpan(16), 16);
        BinaryPrimitives.WriteInt16LittleEndian(file.AsSpan(20), 1);
        BinaryPrimitives.WriteInt16LittleEndian(file.AsSpan(22), 1);
        BinaryPrimitives.WriteInt32LittleEndian(file.AsSpan(24), Mixer.Rate);
        BinaryPrimitives.WriteInt32LittleEndian(file.AsSpan(28), Mixer.Rate * 2);
        BinaryPrimitives.WriteInt16LittleEndian(file.AsSpan(32), 2);
        BinaryPrimitives.WriteInt16LittleEndian(file.AsSpan(34), 16);
        "data"u8.CopyTo(file.AsSpan(36));
        BinaryPrimitives.WriteInt32LittleEndian(file.AsSpan(40), file.Length - header);
        for (var at = header; at < file.Length; at += 2)
            BinaryPrimitives.WriteInt16LittleEndian(file.AsSpan(at), (short)(height * short.MaxValue));
        return Recording.Read(file);
    }

    private static AudioSource Add(AudioClip clip, MixerGroup? group = null, bool loop = false)
    {
        var source = new GameObject("sound").AddComponent<AudioSource>();
        source.Clip = clip;
        source.Group = group;
        source.Loop = loop;
        return source;
    }

    /// <summary>What the speakers would get next, after the block that is already on its way.</summary>
    private static (float Left, float Right) Hear()
    {
        var block = new float[Mixer.BlockLength];
        for (var i = 0; i < 3; i++)
            SoundOutput.Mixer.Render(block);
        return (block[^2], block[^1]);
    }

    [Fact]
    public void Without_a_sound_card_sounds_still_take_their_time()
    {
        var once = Add(new(Take(2)));
        var loop = Add(new(Take(1.5f)), loop: true);
        loop.Pitch = 2;
        once.Time = 0.5f;
        once.Play();
        loop.Play();
        this.Play(1);
        Assert.Equal((2, 1.5f, 0.5f), (once.Clip!.Length, once.Time, loop.Time), Near);
        loop.Time = 1;
        this.Play(0.1);
        Assert.Equal(1.2f, loop.Time, 1e-3f);
        this.Play(0.5);
        Assert.False(once.IsPlaying);
        Assert.True(loop.IsPlaying);
        loop.GameObject.SetActive(false);
        Assert.False(loop.IsPlaying);

        static bool Near((float, float, float) a, (float, float, float) b) =>
            MathF.Abs(a.Item1 - b.Item1) + MathF.Abs(a.Item2 - b.Item2) + MathF.Abs(a.Item3 - b.Item3) < 0.01f;
    }

    [Fact]
    public void A_sound_on_the_right_is_louder_there_and_quieter_from_afar()
    {
        var ears = new GameObject("ears").AddComponent<AudioListener>();
        var source = Add(new(Take(10)), new() { Gain = 0.8f, Parent = new() { Gain = 0.5f } }, loop: true);
        source.Play();
        Assert.Equal(0.2f, Hear().Left, 1e-3f);

        source.SpatialBlend = 1;
        source.MinDistance = 2;
        source.MaxDistance = 20;
        source.Transform.Position = new(4, 0, 0);
        RunFrame();
        var near = Hear();
        Assert.Equal(0.1f, near.Right, 1e-3f);
        Assert.InRange(near.Left, 0.02f, 0.05f);

        source.Transform.Position = new(0, 0, 500);
        RunFrame();
        Assert.Equal((0.02f, 0.02f), Hear(), (a, b) => MathF.Abs(a.Item1 - b.Item1) + MathF.Abs(a.Item2 - b.Item2) < 1e-3f);

        ears.GameObject.SetActive(false);
        RunFrame();
        Assert.Equal(0.2f, Hear().Left, 1e-3f);
    }

    [Fact]
    public void Many_at_once_never_exceed_what_a_sound_card_can_play_and_nothing_jumps()
    {
        var sources = Enumerable.Range(0, 20).Select(_ => Add(new(Take(0.2f, 0.8f)))).ToList();
        var heard = new List<float>();
        var block = new float[Mixer.BlockLength];
        void Render(int blocks)
        {
            for (; blocks > 0; blocks--)
            {
                SoundOutput.Mixer.Render(block);
                heard.AddRange(block);
            }
        }

        Render(2);
        sources.ForEach(source => source.Play());
        Render(10);
        sources.ForEach(source => source.Stop());
        Render(50);
        Assert.InRange(heard.Max(MathF.Abs), 0.8f, 0.9f);
        Assert.Equal(0, heard[^1]);
        var end = heard.FindLastIndex(sample => sample > 0.8f);
        for (var i = end; i < heard.Count - 2; i += 2)
            Assert.InRange(heard[i] - heard[i + 2], 0, 0.01f);
    }

    [Fact]
    public void A_full_group_drops_the_newest_but_never_a_loop_or_what_must_be_heard()
    {
        var (shot, alarm) = (new AudioClip(Take(1)), new AudioClip(Take(1)));
        var group = new MixerGroup
        {
            Voices = 3,
            VoicesOfOneClip = 2,
            Rules = [new() { Clips = [shot], Interval = 0 }, new() { Clips = [alarm], IsVital = true }],
        };
        bool Starts(AudioClip clip, bool loop = false)
        {
            var source = Add(clip, group, loop);
            source.Play();
            return source.IsPlaying;
        }

        Assert.Equal([true, true, false], new[] { Starts(shot), Starts(shot), Starts(shot) });
        Assert.Equal([true, false], new[] { Starts(new(Take(1))), Starts(new(Take(1))) });
        Assert.True(Starts(alarm));
        Assert.True(Starts(new(Take(1)), loop: true));
        this.Play(1.1);
        Assert.True(Starts(shot));
    }

    [Fact]
    public void A_click_restarts_and_one_sound_starts_only_once_in_a_moment()
    {
        var group = new MixerGroup { VoicesOfOneClip = 1, Restarts = true };
        var click = new AudioClip(Take(1));
        var (first, second, third) = (Add(click, group), Add(click, group), Add(click, group));
        first.Play();
        second.Play();
        Assert.True(first.IsPlaying);
        Assert.False(second.IsPlaying);
        this.Play(0.1);
        third.Play();
        Assert.False(first.IsPlaying);
        Assert.True(third.IsPlaying);
    }

    [Fact]
    public void Music_steps_back_behind_a_great_moment()
    {
        var music = Add(new(Take(10, 0.8f)), new() { GainBehind = 0.5f }, loop: true);
        music.Play();
        Assert.Equal(0.8f, Hear().Left, 1e-3f);
        var roar = Add(new(Take(0.5f, 0)));
        roar.Group = new() { Rules = [new() { Clips = [roar.Clip!], StandsOut = true }] };
        roar.Play();
        this.Play(0.3);
        Assert.Equal(0.4f, Hear().Left, 1e-3f);
        this.Play(1.5);
        Assert.Equal(0.8f, Hear().Left, 1e-3f);

        music.Group!.Level = 0.25f;
        RunFrame();
        Assert.InRange(Hear().Left, 0.6f, 0.8f);
        this.Play(0.5);
        Assert.Equal(0.2f, Hear().Left, 1e-3f);
    }

    [Fact]
    public void Recordings_of_one_sound_stand_in_one_file_take_turns_and_are_decoded_when_heard()
    {
        var file = Path.Combine(AppContext.BaseDirectory, "../../../../content/sound/effects/coins.ogg");
        var recordings = Recording.Read(File.ReadAllBytes(file));
        var coins = new AudioClip(recordings);
        Assert.Equal(3, recordings.Length);
        Assert.DoesNotContain(recordings, IsDecoded);

        var played = Enumerable.Range(0, 50).Select(_ => coins.Next()).ToList();
        Assert.Equal(3, played.Distinct().Count());
        Assert.DoesNotContain(played.Zip(played.Skip(1)), pair => pair.First == pair.Second);
        Assert.True(SpinWait.SpinUntil(() => Array.TrueForAll(recordings, IsDecoded), Waiting.Patience));

        // Whoever asks for samples has them decoded.
        static bool IsDecoded(Recording recording) => recording.Open().Read(0, recording.Count).Length == recording.Count;
    }

    [Fact]
    public void Music_is_decoded_as_it_plays_and_goes_on_wherever_it_is_put()
    {
        var file = File.ReadAllBytes(Path.Combine(AppContext.BaseDirectory, "../../../../content/sound/ambience/amb_title.ogg"));
        var music = Recording.Read(file)[0];
        var whole = new short[music.Count * music.Channels];
        new VorbisDecoder(file).Read(whole);
        var samples = music.Open();
        foreach (var (from, count) in new[] { (0, 300), (258, 300), (600_000, 5000), (604_000, 300), (music.Count - 9, 300), (2, 300) })
        {
            Assert.True(SpinWait.SpinUntil(() => samples.Read(from, count).Length > 0, Waiting.Patience));
            var expected = whole.AsSpan(from * 2, Math.Min(count, music.Count - from) * 2);
            Assert.Equal(expected, samples.Read(from, count));
        }
    }

    [Fact]
    public void Music_that_turns_out_to_be_broken_is_silent_from_there_on()
    {
        var file = File.ReadAllBytes(Path.Combine(AppContext.BaseDirectory, "../../../../content/sound/ambience/amb_title.ogg"));
        var music = Recording.Read(file)[0].Open();
        Assert.True(SpinWait.SpinUntil(() => music.Read(0, 300).Length > 0, Waiting.Patience));
        file.AsSpan(file.Length / 4).Clear();

        Assert.Equal(new short[music.Read(0, 2_000_000).Length], music.Read(0, 2_000_000));
    }

    [Theory]
    [InlineData(2534, 2604)] // amid a page
    [InlineData(3984, 8242)] // a whole page
    [InlineData(8242, 10936)] // the last one
    public void A_sound_that_lacks_a_part_is_refused(int from, int to)
    {
        var file = File.ReadAllBytes(Path.Combine(AppContext.BaseDirectory, "../../../../content/sound/effects/star_2.ogg"));
        Assert.Single(Recording.Read(file));
        Assert.Throws<InvalidDataException>(() => Recording.Read([.. file[..from], .. file[to..]]));
    }

    /// <summary>Sources stay for their next sound, and a piece of music takes 24 MB.</summary>
    [Fact]
    public void A_source_that_has_ended_keeps_no_sound_in_memory()
    {
        var source = Add(null!);
        var music = PlayOnce();
        // Another thread may still be about to let go of it, since it was decoded there.
        Assert.True(SpinWait.SpinUntil(IsGone, Waiting.Patience));

        bool IsGone()
        {
            GC.Collect();
            return !music.IsAlive;
        }

        [MethodImpl(MethodImplOptions.NoInlining)]
        WeakReference PlayOnce()
        {
            var recordings = Take(10);
            source.Clip = new(recordings);
            source.Play();
            this.Play(1);
            Lifetime.DestroyNow(source.Clip);
            source.Stop();
            source.Clip = null;
            this.Play(0.1);
            return new(recordings[0]);
        }
    }

    [Fact]
    public void Playing_makes_no_garbage()
    {
        _ = new GameObject("ears").AddComponent<AudioListener>();
        var source = Add(new(Take(0.05f)), new() { Rules = [new()] });
        source.SpatialBlend = 1;
        Add(new(Take(1)), loop: true).Play();
        for (var i = 0; i < 5; i++)
            PlayAgain();
        Garbage.AssertNone(() =>
        {
            for (var i = 0; i < 20; i++)
                PlayAgain();
        });

        void PlayAgain()
        {
            source.Play();
            this.Play(0.1);
        }
    }
}
