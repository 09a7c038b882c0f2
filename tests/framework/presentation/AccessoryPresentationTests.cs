/*
 * Checks that buffs spawned as children of a bearer hide its body, or play an effect at it, for as
 * long as one of them is there. Each test registers a kind for the bearer and one or more for the
 * buffs on a BodyStage that also runs the accessory and effect systems. It then spawns the bearer,
 * hangs buffs on it through the spawner and ends them with SetDispose on their nodes. Nothing is
 * checked before a tick has passed, since the systems do their work there.
 */
using Framework.Assets;
using Framework.Combat;
using Framework.Presentation;
using Framework.Tests.World;
using Framework.World;

namespace Framework.Tests.Presentation;

public sealed unsafe class AccessoryPresentationTests : IDisposable
{
    private const int Bearer = 3001;
    private const int Glow = 3002;

    private readonly BodyStage _stage = new(new AccessorySystemWrapper(), new FXSystemWrapper());

    public void Dispose() => _stage.Dispose();

    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void A_buff_is_seen_as_long_as_it_is_there(bool comesWithItsBearer)
    {
        _stage.AddKind(Bearer, new BodyAppearanceWrapper { Asset = new(_stage.AddModel(1)) }, new BodyPresentationWrapper());
        var hidden = new AccessoryPresentationAttachmentWrapper { Actions = [.. Enumerable.Range(0, 6).Select(_ => new RpHide())] };
        _stage.Kinds.Add(Glow, new EntityStaticWrapper(), new AccessoryAttachmentWrapper { data = { hidden } });
        // Has to be set before the bearer is spawned, so that the buff comes along with it and the
        // body is hidden at the first check already.
        if (comesWithItsBearer)
            ConfigsManager.Instance.Read<EntityData>(Bearer)!.Children = [new() { Asset = EntityKinds.Reference(Glow) }];
        var bearer = _stage.Spawn(Bearer);
        _stage.Stage.Tick();
        Assert.Equal(!comesWithItsBearer, _stage.Bodies[0].Visible);
        if (!comesWithItsBearer)
        {
            _stage.Stage.World.EntitySystem.Spawner.Spawn(Glow, bearer).Finish();
        }
        _stage.Stage.Tick(100);
        Assert.False(_stage.Bodies[0].Visible);
        // The kind lists six steps, yet four are expected here, and a hundred ticks with the buff
        // must not add to them.
        Assert.Equal(4, _stage.Bodies.RpRegister!.Actions.Count);

        foreach (EntityNode* child in _stage.Stage.Node(bearer)->Children)
            child->SetDispose();
        _stage.Stage.Tick(2);
        Assert.True(_stage.Bodies[0].Visible);
    }

    /// <summary>A renewed state comes before the old one goes, and another kind of state may have the same effect.</summary>
    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void The_effect_of_a_state_lasts_as_long_as_one_that_has_it(bool firstGoesFirst)
    {
        var effects = _stage.Bodies.FX!;
        _stage.AddKind(Bearer, new BodyAppearanceWrapper { Asset = new(_stage.AddModel(1)) });
        var glow = new AppearanceAssetReference(_stage.AddModel(2));
        // Two kinds with the same effect asset, so that the effect can't be counted by kind.
        foreach (var state in new[] { Glow, Glow + 1 })
        {
            var shown = new AccessoryPresentationAttachmentWrapper { Actions = [new RpPlayFX { Info = new() { Asset = glow } }] };
            _stage.Kinds.Add(state, new EntityStaticWrapper(), new AccessoryAttachmentWrapper { data = { shown } });
        }
        var bearer = _stage.Spawn(Bearer);
        _stage.Stage.Tick();
        // Three states end up on the bearer, two of one kind and one of the other, and together
        // they play one effect.
        foreach (var state in new[] { Glow, Glow, Glow + 1 })
        {
            _stage.Stage.World.EntitySystem.Spawner.Spawn(state, bearer).Finish();
            _stage.Stage.Tick(2);
        }
        for (var left = 3; left > 0; left--)
        {
            Assert.Equal(1, effects.Count);
            // The children are gathered anew in each round, because a tick lies between. They are
            // kept as nint since a pointer can't be a type argument.
            var states = new List<nint>();
            foreach (EntityNode* child in _stage.Stage.Node(bearer)->Children)
                states.Add((nint)child);
            ((EntityNode*)states[firstGoesFirst ? 0 : ^1])->SetDispose();
            _stage.Stage.Tick(3);
        }
        Assert.Equal(0, effects.Count);
    }

    /// <summary>Steps get other numbers in every map, and a save may hold any.</summary>
    [Theory]
    [InlineData(1)]
    [InlineData(0)]
    public void A_buff_from_a_save_shows_what_its_kind_shows(int steps)
    {
        // Takes a number before the hiding step can, so that a record left at its defaults doesn't
        // name that step by luck.
        _stage.Bodies.RpRegister!.GetIndex(new RpScale());
        _stage.AddKind(Bearer, new BodyAppearanceWrapper { Asset = new(_stage.AddModel(1)) }, new BodyPresentationWrapper());
        var hidden = new AccessoryPresentationAttachmentWrapper { Actions = [.. Enumerable.Range(0, steps).Select(_ => new RpHide())] };
        _stage.Kinds.Add(Glow, new EntityStaticWrapper(), new AccessoryAttachmentWrapper { data = { hidden } });
        var bearer = _stage.Spawn(Bearer);
        _stage.Stage.Tick();
        var request = _stage.Stage.World.EntitySystem.Spawner.Spawn(Glow, bearer);
        var forged = default(AccessoryAttachment);
        // A count no buffer could hold. The outcome must follow the kind alone: one step hides the
        // body, none leaves it visible.
        forged.Read<AccessoryPresentationAttachment>()->Count = int.MaxValue;
        // The writer is open only between Spawn and Finish.
        request.Writer.WriteBuffer(&forged, 1);
        request.Finish();
        _stage.Stage.Tick(2);
        Assert.Equal(steps == 0, _stage.Bodies[0].Visible);
    }
}
