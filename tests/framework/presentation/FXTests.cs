/*
 * Checks how long effects live, where they are and when they are seen, on a small stage with one
 * body at (3, 0, 0). Effects start in three ways: directly through Play or PlayLinked, as widgets
 * that a kind of body carries, and through presentation events that name a registered step. Ticks
 * of the stage let them age, and Effects.Count tells how many are left.
 */
using Engine.Drawing;
using Engine.Objects;
using Framework.Assets;
using Framework.Base;
using Framework.Presentation;
using Framework.World;
using Tests.Shared;

namespace Framework.Tests.Presentation;

public sealed unsafe class FXTests : IDisposable
{
    private const int Runner = 3001;

    private readonly BodyStage _stage = new(new FXSystemWrapper());
    private readonly AppearanceAssetReference _glow;
    private readonly ActorBody _body;

    public FXTests()
    {
        // One model serves as the effect in nearly all the tests, so that two effects count as the
        // same one.
        _glow = new(_stage.AddModel(2));
        _stage.AddKind(Runner, new BodyAppearanceWrapper { Asset = new(_stage.AddModel(1)) });
        _stage.Spawn(Runner, new(3, 0, 0));
        _body = _stage.Bodies[0];
    }

    /// <summary>
    /// It exists because the stage was built with an FXSystemWrapper.
    /// </summary>
    private FXSystem Effects => _stage.Bodies.FX!;

    public void Dispose() => _stage.Dispose();

    [Fact]
    public void Of_one_effect_there_is_one_on_each_point_unless_it_is_important()
    {
        var first = Play(AppearanceOptions.FX)!;
        // The same effect still runs on the same point, so this call starts nothing and returns
        // null.
        Assert.Null(Play(AppearanceOptions.FX));
        Assert.NotNull(Play(AppearanceOptions.FXMap));
        _stage.Stage.Tick(20);
        // Renewing reuses the object but not its number. Stop with the number from before must
        // therefore leave the renewed effect alone, which the count of 1 below shows.
        var old = first.InstanceId;
        Assert.Same(first, Play(AppearanceOptions.FX | AppearanceOptions.Renewable));
        Effects.Stop(old);
        _stage.Stage.Tick(20);
        // The important one lasted a second, the other one does so since it was renewed.
        Assert.Equal(1, Effects.Count);
        _stage.Stage.Tick(20);
        Assert.Equal(0, Effects.Count);
        // With the old effects gone the point is free again.
        Assert.NotNull(Play(AppearanceOptions.FX));
    }

    [Fact]
    public void What_is_mounted_on_a_body_follows_its_level_and_goes_with_it()
    {
        const int lamp = 3002;
        // The first widget is there at any level, the second from level 0 to 2.
        _stage.AddKind(lamp, new BodyWidgetsWrapper { Widgets = [new() { Asset = _glow }] },
            new BodyMultLevelWidgetsWrapper { Widgets = [new() { Asset = _glow, Levels = new(0, 2) }] });
        // The second round shows that a body of the same kind begins with both widgets again,
        // whatever the one before had been through.
        for (var i = 0; i < 2; i++)
        {
            var entity = _stage.Spawn(lamp);
            Assert.Equal(2, Effects.Count);
            var body = _stage.Bodies.FindBody(entity.Index)!;
            // Level 3 lies outside the range, and the reset makes the body look at its level
            // again: one of the two effects goes.
            body.Native.Level = 3;
            body.EntityReset();
            Assert.Equal(1, Effects.Count);
            _stage.Stage.Node(entity)->SetDispose();
            _stage.Stage.Tick();
            Assert.Equal(0, Effects.Count);
        }
    }

    [Fact]
    public void It_follows_its_body_and_is_seen_only_as_it_may_be()
    {
        var effect = Play(AppearanceOptions.FXMap | AppearanceOptions.NeedContextAlive)!;
        _stage.Stage.Tick();
        Assert.Equal(new float3(3, 0, 0), effect.Appearance.Position);
        Assert.True(effect.Appearance.Visible);
        // The effect asked for a living context, so the death of its body hides it at the next
        // update.
        _body.Native.Status |= (uint)ActorStatusMask.Dead;
        effect.Update(1, 1);
        Assert.False(effect.Appearance.Visible);
    }

    /// <summary>The next one gets the model of who has gone.</summary>
    [Fact]
    public void A_beam_stays_where_its_target_was_last()
    {
        var target = _stage.Spawn(Runner, new(0, 0, 5));
        var body = _stage.Bodies[1];
        var (from, to) = (_body.GetDummy(DummyId.CHEST), body.GetDummy(DummyId.CHEST));
        var beam = Effects.PlayLinked(_glow.GetAssetIdentity(), _body, from, to, 9, 1, target: body)!;
        _stage.Stage.Tick();
        // Several ticks pass before the new body appears at z = -7. If the beam still read the old
        // body's model, its end would jump there from z = 5.
        _stage.Stage.Node(target)->SetDispose();
        _stage.Stage.Tick(3);
        _stage.Spawn(Runner, new(0, 0, -7));
        _stage.Stage.Tick();
        Assert.Equal(new(0, 0, 5), beam.Link!.Position);
    }

    /// <summary>
    /// The first case is a slanted beam of length 5. In the other two the direction is parallel to
    /// the up axis, where a rotation made from forward and up has no side to go by.
    /// </summary>
    [Theory]
    [InlineData(3, 0, 4)]
    [InlineData(0, -5, 0)]
    [InlineData(0, 5, 0)]
    public void A_tiled_beam_reaches_its_other_end_also_straight_up_and_down(float x, float y, float z)
    {
        var (from, to) = (new float3(1, 2, 3), new float3(1 + x, 2 + y, 3 + z));
        var model = new GameObject("beam");
        var tile = new GameObject("tile", model).AddComponent<MeshRenderer>();
        tile.SharedMaterial = new(Shader.Find("Lit")!);
        model.AddComponent<FXLinkedTile>()._tiles = [tile];
        var key = new AppearanceAssetReference(_stage.AddModel(3, model)).GetAssetIdentity();
        var beam = Effects.PlayLinked(key, null, Point(from), Point(to), 1, 1)!;
        _stage.Stage.Tick();
        FrameLoop.Run();
        // The length goes into the scale along Z, so the point one unit ahead in the model's own
        // space has to be the other end.
        var end = ((CommonAppearance)beam.Appearance).Asset.Transform.ToWorld(float3.UnitZ);
        Assert.Equal(0, float3.Distance(to, end), 0.001f);

        static StaticDummy Point(float3 place) => new(DummyId.ROOT, place, Quaternion.Identity, float3.One);
    }

    [Fact]
    public void Effects_stand_still_with_their_world()
    {
        var dust = new GameObject("Dust").AddComponent<MeshRenderer>();
        (dust.Mesh, dust.SharedMaterial) = (new() { Positions = [default, float3.UnitY, float3.UnitX] }, new(Shader.Find("Lit")!));
        var host = new GameObject("Effects");
        // The stage of effects wakes up only after both of its models have been set.
        host.SetActive(false);
        var stage = host.AddComponent<EffectStage>();
        (stage.Puff, stage.Chip) = (dust.GameObject, dust.GameObject);
        host.SetActive(true);
        _stage.Stage.World.PlaySpeed = 0;
        _stage.Stage.RunFrame(0.01);
        Assert.Equal(0, stage.Speed);
        Lifetime.DestroyNow(host);
        Lifetime.DestroyNow(dust.GameObject);
    }

    [Fact]
    public void A_step_ends_its_effect_and_a_thousand_effects_leave_no_garbage()
    {
        var step = new RpPlayFX { Info = new() { Asset = _glow }, m_Duration = 0.05f };
        // Looking up the index also registers the step. It is the first one on this stage, so it
        // gets the index 0 that Flash names.
        _stage.Bodies.RpRegister!.GetIndex(step);
        _stage.AddKind(Runner + 1, new BodyPresentationWrapper());
        _stage.Spawn(Runner + 1);
        // These rounds fill the pools and buffers, so that the one that is measured finds them
        // ready.
        for (var i = 0; i < 1000; i++)
            Flash();
        Garbage.AssertNone(Flash);
        // The step lasts 0.05 seconds, less than these four ticks, so even the latest effect is
        // over.
        _stage.Stage.Tick(4);
        Assert.Equal(0, Effects.Count);

        void Flash()
        {
            _stage.Bodies[1].Native.Events.Add(PresentationEvent.Run(0, 1, 100, 0));
            _stage.Stage.Tick();
        }
    }

    [Fact]
    public void An_effect_that_two_steps_share_lasts_as_long_as_the_longer_one()
    {
        _stage.AddKind(Runner + 1, new BodyPresentationWrapper());
        _stage.Spawn(Runner + 1);
        // Both events fall into the same tick on the same point. The longer step renews the effect
        // of the shorter one: a single effect is left, which outlasts 25 ticks but not 35.
        foreach (var seconds in new[] { 0.2f, 1 })
        {
            var step = new RpPlayFX { Info = new() { Asset = _glow, Mask = AppearanceOptions.Renewable }, m_Duration = seconds };
            _stage.Bodies[1].Native.Events.Add(PresentationEvent.Run(_stage.Bodies.RpRegister!.GetIndex(step), 1, 100, 0));
        }
        _stage.Stage.Tick(25);
        Assert.Equal(1, Effects.Count);
        _stage.Stage.Tick(10);
        Assert.Equal(0, Effects.Count);
    }

    /// <summary>
    /// Plays the same effect on the same point with the same length, so that the options alone
    /// decide; null means that it was refused.
    /// </summary>
    private FXBody? Play(AppearanceOptions options) => Effects.Play(_glow, _body, _body.GetDummy(DummyId.CHEST), 1, 1, options);
}
