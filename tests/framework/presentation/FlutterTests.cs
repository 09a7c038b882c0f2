/*
 * Checks the numbers that float up when a unit is hit: which hits are shown, in which style, for
 * how long and where. Hits come in by two ways: the helper Hit puts an event straight into the
 * system's queue, while two tests write into the hit list of the world, which knows the victim's
 * camp and position. Texts.Count tells how many texts are in the air. The font lacks some letters
 * on purpose, so the error about a missing letter tells which style was chosen.
 */
using Engine.Drawing;
using Engine.Entities;
using Engine.Objects;
using Framework.Presentation;
using Framework.Tests.World;
using Framework.World;
using Tests.Shared;

namespace Framework.Tests.Presentation;

public sealed class FlutterTests : IDisposable
{
    /// <summary>
    /// Set up before the stage and disposed of after it.
    /// </summary>
    private readonly EntityKinds _kinds = new();
    private readonly WorldStage _stage;

    /// <summary>
    /// The font has eleven letters, the digits and a plus. The formats with *, ! and ? therefore
    /// end in an error that names the letter, while the default style and the one for regained
    /// health can be shown.
    /// </summary>
    public FlutterTests()
    {
        var fonts = new HudTextFonts
        {
            FontShader = Shader.Find("Hud/Number"),
            Characters = [.. "0123456789+".Select(letter =>
                new HudTextCharacter { Key = letter, Rect = new(0, 0, letter == '+' ? 20 : 10, 16) })],
            Fonts = [new() { Name = "number", Count = 11 }],
            Animations = [new() { Name = "rise", Duration = 0.8f }],
        };
        var style = new FlutterStyle { FontName = "number", AnimationName = "rise" };
        _stage = new(new FlutterSystemWrapper
        {
            Asset = new(BodyStage.Add(7002, fonts)),
            Filter = HitClassifyFilter.Damages | HitClassifyFilter.RegainHp,
            IgnoreStatus = HitStatus.Missed,
            DefaultStyle = style,
            Styles = [
                // Without statuses a style is for no hit. This one would lack its letter.
                new() { ClassifyFilter = HitClassifyFilter.Damages,
                    Style = new() { FontName = "number", AnimationName = "rise", Format = "{0}*" } },
                new() { ClassifyFilter = HitClassifyFilter.RegainHp, StatusFilter = HitStatus.Nothing,
                    Style = new() { FontName = "number", AnimationName = "rise", Format = "+{0}" } },
                new() { ClassifyFilter = HitClassifyFilter.Damages, StatusFilter = HitStatus.Critical,
                    Style = new() { FontName = "number", AnimationName = "rise", Format = "{0}!" } },
                new() { ClassifyFilter = HitClassifyFilter.Damages, StatusFilter = HitStatus.Nothing,
                    CampFilter = EntityCampFilterAbsolute.CampB,
                    Style = new() { FontName = "number", AnimationName = "rise", Format = "{0}?" } },
            ],
        });
    }

    /// <summary>
    /// Fetched from the world, which creates the system from the wrapper that the stage was given.
    /// </summary>
    private FlutterSystem Texts => _stage.World.GetEcsSystem<FlutterSystem>()!;

    public void Dispose()
    {
        _stage.Dispose();
        _kinds.Dispose();
    }

    /// <summary>
    /// An empty format gives the bare number, and a value of 0 leaves the number out. The last case
    /// would be longer: the bracket, seven digits, the slash and seven digits make 16, and the rest
    /// is cut off.
    /// </summary>
    [Theory]
    [InlineData(25, "", "25")]
    [InlineData(25, "+{0}", "+25")]
    [InlineData(0, "{0}!", "!")]
    [InlineData(1234567, "[{0}/{0}/{0}]", "[1234567/1234567")]
    public void A_format_takes_the_number_in_and_ends_at_16_letters(int value, string format, string expected) =>
        Assert.Equal(expected, FlutterSystem.Compose(new char[HudTextFonts.Letters], value, format));

    [Fact]
    public void A_font_gets_the_letters_that_it_lacked()
    {
        // The count is set to the four letters that follow. The text is "12!", which needs the
        // mark that the font did not have before.
        Texts.Font!.Fonts[0].Count = 4;
        Texts.Font.SetCharacters([.. "012!".Select(letter => new HudTextCharacter { Key = letter, Rect = new(0, 0, 10, 16) })]);
        Hit(HitClassify.Physics, 12, HitStatus.Critical);
        _stage.Tick();
        Assert.Equal(1, Texts.Count);
    }

    [Fact]
    public void Texts_float_for_their_time_and_what_is_not_to_be_seen_is_not()
    {
        Hit(HitClassify.Physics, 12);
        Hit(HitClassify.RegainHp, 7);
        // This class of hit is not in the filter, and the next one has the status to be ignored,
        // so two of the four hits are shown.
        Hit(HitClassify.Coin, 7);
        Hit(HitClassify.Physics, 7, HitStatus.Missed);
        _stage.Tick();
        Assert.Equal(2, Texts.Count);
        // A critical hit takes the style with "!", which the font lacks: the error is logged, and
        // the count stays at 2.
        Hit(HitClassify.Physics, 7, HitStatus.Critical);
        _stage.Tick();
        Assert.Equal("HudText Asset doesn't have char !", _stage.ReadError());
        _stage.World.Stop(this);
        // These frames last 3 seconds, far longer than the 0.8 of a text. The texts must still be
        // there afterwards, as the world is stopped and their time stands still with it.
        for (var i = 0; i < 60; i++)
            _stage.RunFrame(0.05);
        _stage.World.Resume(this);
        _stage.Tick(2);
        Assert.Equal(2, Texts.Count);
        _stage.Tick(22);
        Assert.Equal(0, Texts.Count);
    }

    [Fact]
    public unsafe void Losses_of_the_player_look_other_than_those_of_his_enemies()
    {
        var values = _stage.World.Values;
        // The stage's world has no list of hits of its own here, so the test makes one, frees it,
        // and sets it back to default so that no freed memory stays in the world.
        values->Hits = new(4);
        Strike(EntityCamp.CampA);
        Assert.Equal(1, Texts.Count);
        // The style with "?" is for damage to this camp. The victim before got the default style,
        // which has its letters and so raised the count.
        Strike(EntityCamp.CampB);
        Assert.Equal("HudText Asset doesn't have char ?", _stage.ReadError());
        values->Hits.Dispose();
        values->Hits = default;

        // The hit goes into the list for the next frame, since the tick moves the frame on before
        // the hits are read. It is cleared afterwards, so that it is not shown a second time.
        void Strike(EntityCamp camp)
        {
            var victim = _stage.Node(_stage.Create(new Translation()));
            victim->Classify = new(camp);
            var hits = values->Hits.GetHits(values->Time.Frame + 1);
            var blow = new HitResult(HitClassify.Physics, 0, HitFunctionType.MinusResources, EntityResourceType.Hp, 0, 7);
            hits.Add(new Hit { To = victim, Result = blow });
            _stage.Tick();
            hits.Clear();
        }
    }

    [Fact]
    public unsafe void A_number_begins_above_the_head_when_the_blow_falls()
    {
        var device = new RecordingDevice();
        Pipeline.Start(device);
        var camera = new GameObject("Camera").AddComponent<Camera>();
        var values = _stage.World.Values;
        values->Hits = new(4);
        // The head is 5 above a unit that stands at a height of 1, so the number has to begin at
        // (3, 6, 0).
        var giant = _stage.Create(new Translation { Value = new(3, 1, 0) });
        _stage.Set(giant, new ActorStaticDummies { Head = new() { Offset = new(0, 5, 0) } });
        // Lets some time pass, so that the time of birth is not 0 and can be told from a value
        // that was left unset.
        _stage.Tick(10);
        var blow = new HitResult(HitClassify.Physics, 0, HitFunctionType.MinusResources, EntityResourceType.Hp, 0, 7);
        var hits = values->Hits.GetHits(values->Time.Frame + 1);
        hits.Add(new Hit { To = _stage.Node(giant), Result = blow });
        _stage.Tick();
        hits.Clear();
        var now = _stage.World.fTime;
        // Drops the draws so far. Winding by 0 then draws the number without moving the time on,
        // so its birth and the shader's present must be the same.
        device.Forget();
        _stage.Wind(0);
        // Everything is taken down before the checks, so that a failed one leaves no running
        // pipeline to the next test.
        Pipeline.Stop();
        Lifetime.DestroyNow(camera.GameObject);
        values->Hits.Dispose();
        values->Hits = default;

        var number = Assert.Single(device.Draws, draw => draw.Call.Material.Shader.Name == "Hud/Number");
        Assert.Equal(new(3, 6, 0), number.Matrices[0].Translation);
        Assert.Equal(now, number.Arrays[ShaderProperty.Id("INS_font_anima_birth_duration")][2]);
        Assert.Equal(now, number.Call.Material.GetFloat(ShaderProperty.Id("_Now")));
    }

    [Fact]
    public void Fast_hits_on_one_unit_are_summed_up_every_half_second()
    {
        const int Burning = 5, Other = 6;
        // The first hit is shown at once and the 13 that follow within half a second are held
        // back, so there is still one text.
        for (var i = 0; i < 14; i++)
        {
            Hit(HitClassify.Fire, 3, target: Burning);
            _stage.Tick();
        }
        Assert.Equal(1, Texts.Count);
        Hit(HitClassify.Fire, 3, target: Other);
        Hit(HitClassify.Fire, 3, HitStatus.Killed, Burning);
        _stage.Tick();
        // In the end there are four texts: the first hit, the one on the other unit, the killing
        // one and the sum of those held back. Three of them are out by now, so neither another
        // unit nor a death is lost in the sum.
        Assert.Equal(3, Texts.Count);
        _stage.Tick(3);
        Assert.Equal(4, Texts.Count);
        // All have been shown: nothing follows, and the next hit is seen at once.
        _stage.Tick(60);
        Assert.Equal(0, Texts.Count);
        Hit(HitClassify.Fire, 3, target: Burning);
        _stage.Tick();
        Assert.Equal(1, Texts.Count);
    }

    [Fact]
    public void More_hits_than_there_is_room_for_harm_nothing_and_leave_no_garbage()
    {
        // 60 rounds of 30 hits make 1800, more than the upper bound below, so the storage is full
        // or in steady use before memory is measured.
        for (var i = 0; i < 60; i++)
            Rain();
        Garbage.AssertNone(Rain);
        Assert.InRange(Texts.Count, 200, 1023);

        void Rain()
        {
            for (var i = 0; i < 30; i++)
                Hit(HitClassify.Fire, 1999, target: i % 3);
            _stage.Wind(1 / 30.0);
            _stage.World.Update();
        }
    }

    /// <summary>
    /// Queues an event without a place or a victim in the world; the target is a mere number, by
    /// which the system tells units apart when it sums up hits.
    /// </summary>
    private void Hit(HitClassify classify, float value, HitStatus status = HitStatus.Nothing, int target = 0) => Texts.Events.Enqueue(
        default, new(classify, 0, HitFunctionType.MinusResources, EntityResourceType.Hp, status, value), target: target);
}
