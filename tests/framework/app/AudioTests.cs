/*
 * Plays sounds, scene music and ambience against a test catalog that hands out a clip only when a
 * test answers for it. A test asks for a sound, answers with a silent clip of one second, moves
 * time on with Run and then checks which clips the catalog still holds or how the scene's audio
 * source is set. Clock, catalog and host object belong to one test case, since xunit builds the
 * class anew for each. The class is also the register that the audio manager asks for the settings
 * of an event.
 */
using Engine.Content;
using Engine.Objects;
using Engine.Sound;
using Engine.Tests;
using Framework.Base;
using Framework.Map;
using Framework.Presentation;
using Framework.Services;
using Framework.Tests.Presentation;
using Framework.Tests.World;
using Framework.World;

namespace Framework.Tests.App;

public sealed class AudioTests : IDisposable, IAudioInfoRegister
{
    private readonly FastClock _clock = new();
    private readonly TestCatalog _catalog = new();
    private readonly GameObject _host = new("Audio");
    private readonly AudioManager _audio;

    public AudioTests() => _audio = _host.AddComponent<AudioManager>();

    /// <summary>
    /// Takes down in the reverse order of creation: the host goes first with its audio manager,
    /// while the catalog and the clock are still there.
    /// </summary>
    public void Dispose()
    {
        Lifetime.DestroyNow(_host);
        _catalog.Dispose();
        _clock.Dispose();
    }

    [Fact]
    public void A_clip_that_comes_after_its_sound_was_stopped_is_given_back_and_heard_by_nobody()
    {
        // The sound is stopped before its clip was answered, so the request may still be open.
        _audio.Stop(_audio.PlaySound("late clip", 1), 0);
        var next = _audio.PlaySound("next", 1);
        // The request may have been dropped with the sound; only one that is still open can be
        // answered.
        if (_catalog.IsAwaited("late clip"))
            _catalog.Answer("late clip", MakeClip());
        // A sound without a clip reports float.MaxValue as its duration. Any other value here
        // would mean that the late clip had gone to the wrong sound.
        Assert.Equal(float.MaxValue, _audio.Find(next)!.Duration);

        _catalog.Answer("next", MakeClip());
        // The clip lasts one second, and the range leaves a little room above it.
        Assert.InRange(_audio.Find(next)!.Duration, 1, 1.2f);
        _audio.Stop(next, 0);
        Run(1);
        // Nothing may be held at the end, neither the clip of the stopped sound nor that of
        // "next".
        Assert.Empty(_catalog.Held);
    }

    [Fact]
    public void Music_goes_on_when_it_is_asked_for_again_and_fades_when_another_begins()
    {
        var city = _audio.PlayBGM("city", 1, 0, loop: true, restart: false, fadeout: 1);
        _catalog.Answer("city", MakeClip());
        Run(3);
        // The same number comes back because the piece is still playing: it loops, so three
        // seconds do not end a clip of one second.
        Assert.Equal(city, _audio.PlayBGM("city", 1, 0, loop: true, restart: false, fadeout: 1));

        // "combat" never gets its clip in this test, so the fade of "city" must go on without
        // waiting for it.
        var combat = _audio.PlayBGM("combat", 1, 0, loop: true, restart: false, fadeout: 5);
        Assert.NotEqual(city, combat);
        // Looks at the old piece twice: half a second into the change it is still heard, and after
        // 5.5 seconds, past the fade of five, it is over.
        Run(0.5);
        Assert.True(_audio.IsPlaying(city));
        Run(5);
        Assert.False(_audio.IsPlaying(city));
        _audio.StopBGM(0);
        Assert.False(_audio.IsPlaying(combat));
    }

    [Fact]
    public void A_theme_takes_the_place_of_the_scenes_music_until_it_is_over()
    {
        _clock.IsSteady = true;
        var music = MakeMusic("combat");
        // Two clips of the same content but separate objects, so that Assert.Same can tell which
        // one is held.
        var (combat, boss) = (MakeClip(), MakeClip());
        music.OnStart();
        _catalog.Answer("combat", combat);
        music.SetTheme("boss");
        _catalog.Answer("boss", boss);
        Run(2);
        // Only the boss's clip is left, so that of "combat" was given back during the two seconds.
        Assert.Same(boss, Assert.Single(_catalog.Held).UntypedResult);
        music.SetTheme(null);
        Run(2);
        Assert.Empty(_catalog.Held);
        music.Update();
        // The clip of "combat" went back when the theme began, so the piece is asked for again and
        // needs a second answer.
        _catalog.Answer("combat", combat);
        Run(3);
        Assert.Same(combat, Assert.Single(_catalog.Held).UntypedResult);
    }

    [Fact]
    public unsafe void A_boss_is_heard_where_he_walks_and_his_engine_and_his_music_end_with_him()
    {
        const int boss = 3010;
        using var stage = new BodyStage();
        var music = MakeMusic("combat");
        stage.Stage.World.AddComponent(music);
        // The chain runs from the kind to the sounds: kind 3010 carries asset 8002, which on
        // ON_BIRTH plays asset 8001, which starts the theme and the looping engine.
        var comes = BodyStage.Add(8001, new PresentationData
        {
            Actions =
            {
                new RpPlayMusic { Asset = "boss" },
                new RpPlayAudio { Info = new() { Asset = "engine", Setting = new() { Volume = 1, Pitch = 1, Loop = true } } },
            },
        });
        var events = BodyStage.Add(8002, new EventRpData { Events = [new() { Index = EntityEventType.ON_BIRTH, Asset = new(comes) }] });
        stage.AddKind(boss, new BodyPresentationWrapper { EventRpAsset = new(events) });
        var entity = stage.Spawn(boss, velocity: new(0, 0, 1, 3));
        stage.Stage.Tick(60);
        // No clip has been answered yet, so a sound counts as playing from the moment it is asked
        // for.
        Assert.Equal("boss engine", Playing());
        _catalog.Answer("engine", MakeClip());
        stage.Stage.Tick(60);
        // Makes sure that the boss has really moved; had he stayed at the origin, a source that
        // never follows could pass the next check.
        Assert.True(stage.Bodies[0].Position.Z > 1);
        // It may be a tick behind.
        Assert.InRange(float3.Distance(stage.Bodies[0].Position, Scenes.Find("AudioSource")!.Transform.Position), 0, 0.2f);

        // Node gives a pointer into the world, which is why the method is unsafe. Once the entity
        // is gone, neither "engine" nor "boss" may be left among the playing sounds.
        stage.Stage.Node(entity)->SetDispose();
        stage.Stage.Tick(60);
        music.Update();
        Assert.Equal("combat", Playing());

        // Tries the sound numbers 0 to 999 and joins the assets in the order of their numbers, so
        // "boss engine" also says that the music was asked for first.
        string Playing() => string.Join(' ', Enumerable.Range(0, 1000).Where(_audio.IsPlaying).Select(sound => _audio.Find(sound)!.Asset));
    }

    /// <summary>
    /// The same piece is taken over without a new clip, so one is held after 2.3 seconds. Another
    /// piece begins while the old one still fades, so two are held, and a second later one.
    /// </summary>
    [Theory]
    [InlineData("title", 2)]
    [InlineData("combat", 1)]
    public void Music_goes_on_while_scenes_change(string next, int heard)
    {
        _clock.IsSteady = true;
        var (old, ambience) = (MakeMusic("combat"), (AmbienceManager)new AmbienceManagerWrapper { Asset = "wind" }.Create());
        old.OnStart();
        ambience.OnStart();
        _catalog.Answer("combat", MakeClip());
        _catalog.Answer("wind", MakeClip());
        Run(3);

        // Hand-over and fade are asked for before OnEnd, so the sounds outlive the managers that
        // began them: half a second later both clips are still held.
        old.HandOver();
        ambience.FadeOut();
        // A boss who goes with the scene gives its music back.
        old.SetTheme(null);
        old.OnEnd();
        ambience.OnEnd();
        Run(0.5);
        Assert.Equal(2, _catalog.Held.Count());

        MakeMusic(next).OnStart();
        if (next != "combat")
            _catalog.Answer(next, MakeClip());
        Run(1.8);
        Assert.Equal(heard, _catalog.Held.Count());
        Run(1);
        Assert.Single(_catalog.Held);
    }

    [Theory]
    [InlineData(CombatRuntimeType.Normal, true)]
    [InlineData(CombatRuntimeType.Simulation, false)]
    public void Only_worlds_and_maps_that_are_seen_have_music(CombatRuntimeType type, bool isHeard)
    {
        // One wrapper configures both the world and the map, so both are checked with the same
        // component. In a simulation it must be missing from both.
        var music = new BackgroundMusicManagerWrapper();
        using var stage = new WorldStage(type, new() { components = { music } });
        var map = new MapNode(1, new() { components = { music } }, type);
        map.Initialize();
        Assert.Equal(isHeard, stage.World.GetComponent<BackgroundMusicManager>() != null);
        Assert.Equal(isHeard, map.GetComponent<BackgroundMusicManager>() != null);
    }

    [Fact]
    public void Each_piece_of_the_scenes_music_is_heard_twice_before_the_next()
    {
        _clock.IsSteady = true;
        var pieces = new BackgroundMusicManagerWrapper { Musics = [new() { Asset = "day" }, new() { Asset = "night" }] };
        var music = (BackgroundMusicManager)pieces.Create();
        music.OnStart();
        _catalog.Answer("day", MakeClip());
        // After 1.8 seconds the clip is in its second pass, so "night" must not be asked for. At
        // 2.1 seconds two passes are over, and the next Update asks for it.
        Run(1.8);
        music.Update();
        Assert.False(_catalog.IsAwaited("night"));
        Run(0.3);
        music.Update();
        Assert.True(_catalog.IsAwaited("night"));
    }

    /// <summary>With the settings of a plain effect a shot was twenty times quieter than it should be.</summary>
    [Fact]
    public void A_sound_of_the_world_is_as_loud_as_it_is_registered()
    {
        _audio.SetAudioInfoRegister(this);
        _audio.PlayByEvent("shot", _audio, AudioType.FXEffect);
        _catalog.Answer("shot", MakeClip());
        var source = Scenes.Find("AudioSource")!.GetComponent<AudioSource>()!;
        // These four values are those that GetAudioInfo hands out; TwoThree arrives as the
        // SpatialBlend of the source.
        Assert.Equal(0.8f, source.Volume);
        Assert.Equal(0.5f, source.SpatialBlend);
        Assert.Equal(8, source.MinDistance);
        Assert.Equal(60, source.MaxDistance);
    }

    [Fact]
    public void A_sound_of_the_interface_is_as_loud_as_its_screen_says_and_leaves_the_music_alone()
    {
        (_audio.BgmMixer, _audio.MenuMixer) = (new(), new());
        _audio.SetAudioInfoRegister(this);
        _audio.PlayUIByEvent("click", 0.5f);
        _catalog.Answer("click", MakeClip());
        var source = Scenes.Find("AudioSource")!.GetComponent<AudioSource>()!;
        // The registered volume times the one asked for: 0.8 * 0.5 = 0.4.
        Assert.Equal(0.4f, source.Volume);
        // Each mixer is an object of its own, so this shows that the sound goes to the menu's and
        // not to the music's.
        Assert.Same(_audio.MenuMixer, source.Group);
    }

    /// <summary>
    /// Gives the same settings for whatever event is asked for and uses the event's name as the
    /// asset, which is why the tests answer for "shot" and "click".
    /// </summary>
    bool IAudioInfoRegister.GetAudioInfo(string eventName, out AudioInfo info)
    {
        info = new(eventName, new() { Volume = 0.8f, Pitch = 1, TwoThree = 0.5f, MinDistance = 8, MaxDistance = 60 });
        return true;
    }

    [Fact]
    public void A_sound_stands_still_while_the_program_is_minimised()
    {
        var sound = _audio.PlaySound("long", 1);
        _catalog.Answer("long", MakeClip());
        Run(0.1);
        var heard = _audio.Find(sound)!.Time;
        // The frame runs while paused, and the time is read only after the pause has ended, so
        // resuming must not add the missed time either.
        FrameLoop.SetPaused(true);
        FrameLoop.Run();
        FrameLoop.SetPaused(false);
        Assert.Equal(heard, _audio.Find(sound)!.Time);
    }

    /// <summary>
    /// Makes a manager that belongs to no scene, so the tests call OnStart, Update and OnEnd
    /// themselves.
    /// </summary>
    private static BackgroundMusicManager MakeMusic(string piece) =>
        (BackgroundMusicManager)new BackgroundMusicManagerWrapper { Musics = [new() { Asset = piece }] }.Create();

    /// <summary>A second of silence.</summary>
    private static AudioClip MakeClip()
    {
        const int rate = 8000;
        using var file = new MemoryStream();
        using var writer = new BinaryWriter(file);
        writer.Write("RIFF"u8);
        // The RIFF length counts all that follows its own eight bytes: 36 bytes of headers and
        // 16000 of samples.
        writer.Write(36 + rate * 2);
        writer.Write("WAVEfmt "u8);
        // The format block as five little-endian integers, two of which pack a pair of 16-bit
        // fields: its length 16, PCM with one channel, 8000 samples a second, 16000 bytes a
        // second, and 2 bytes a sample with 16 bits.
        foreach (var number in (ReadOnlySpan<int>)[16, 1 | 1 << 16, rate, rate * 2, 2 | 16 << 16])
            writer.Write(number);
        writer.Write("data"u8);
        writer.Write(rate * 2);
        writer.Write(new byte[rate * 2]);
        var kind = AssetKind.Find(".wav")!;
        // Takes the way of a real asset: the kind for ".wav" first prepares the bytes and then
        // creates the clip from them.
        return (AudioClip)kind.Create(kind.Prepare(file.ToArray(), "clip.wav"), null!);
    }

    /// <summary>
    /// Runs sixty frames for each second, so Run(0.5) makes 30; a part of a frame counts as a whole
    /// one. The frame loop comes before the drivers in each frame.
    /// </summary>
    private static void Run(double seconds)
    {
        for (var frame = 0; frame < seconds * 60; frame++)
        {
            FrameLoop.Run();
            DriverHelper.Update();
        }
    }
}
