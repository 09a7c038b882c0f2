/*
 * Checks how effects are played, moved, stopped and drawn by one EffectStage. Play returns a
 * handle, which Move, Stop and IsPlaying take, and frames of the DrawingStage let time pass. Hit
 * ends by itself, as each of its layers has a life; Shot has a beam without one and lasts until it
 * is stopped.
 */
using Engine.Drawing;
using Engine.Objects;
using Tests.Shared;

namespace Engine.Tests.Drawing;

public sealed class EffectStageTests : IDisposable
{
    private static readonly Effect Hit = new()
    {
        Layers = [
            new() { Show = EffectShape.Star, Life = [0.1f] }, new() { Show = EffectShape.Scorch, Mix = 0.5f, Flat = true, Life = [0.5f] },
            new() { Show = EffectShape.Puff, Count = 3, Life = [0.3f] },
            new() { Show = EffectShape.Chip, Count = 3, Life = [0.3f, 0.4f], Gravity = 9 },
        ],
    };

    private static readonly Effect Shot = new()
    {
        Layers = [new() { Show = EffectShape.Trail, Width = 0.4f, Life = [0.2f] }, new() { Show = EffectShape.Beam, Width = 0.2f }],
    };

    private readonly DrawingStage _stage = new();
    private readonly EffectStage _effects;

    public EffectStageTests()
    {
        var body = DrawingStage.Put(DrawingStage.NewMesh("Body"), DrawingStage.NewMaterial(), default).GameObject;
        // It only serves as a pattern for puffs and chips. Left active it would be drawn itself
        // and spoil the counts of draws.
        body.SetActive(false);
        var host = new GameObject("Effects");
        // Off until Puff and Chip are set, so that the component first becomes active with both in
        // place.
        host.SetActive(false);
        _effects = host.AddComponent<EffectStage>();
        _effects.Puff = body;
        _effects.Chip = body;
        host.SetActive(true);
    }

    public void Dispose() => _stage.Dispose();

    [Fact]
    public void All_effects_of_a_fight_are_three_draws_and_no_garbage()
    {
        var shots = new PlayingEffect[60];
        for (var i = 0; i < shots.Length; i++)
            shots[i] = _effects.Play(Shot, At(i, 0), At(i, 9));
        // Warms up: the measured frames below reuse what these have allocated.
        Fight(60);
        // The number of draws doesn't depend on how many effects play: here 60 shots and the hits
        // of the last frames share three.
        Assert.Equal(3, _stage.Draw().Count);

        _stage.Device.IsRecording = false;
        Garbage.AssertNone(() => Fight(60));

        void Fight(int frames)
        {
            for (var frame = 0; frame < frames; frame++)
            {
                _effects.Play(Hit, At(frame, 5), Quaternion.Identity);
                for (var i = 0; i < shots.Length; i++)
                    _effects.Move(shots[i], At(i, frame * 0.1f), At(i, 9));
                _stage.RunFrame();
            }
        }
    }

    [Fact]
    public void An_effect_ends_by_itself_or_when_it_is_stopped_and_its_trail_still_fades()
    {
        var hit = _effects.Play(Hit, At(0, 5), Quaternion.Identity);
        var shot = _effects.Play(Shot, At(0, 5), At(0, 9));
        for (var i = 0; i < 40; i++)
        {
            _effects.Move(shot, At(i * 0.1f, 5), At(0, 9));
            _stage.RunFrame();
        }
        Assert.False(_effects.IsPlaying(hit));
        Assert.True(_effects.IsPlaying(shot));

        _effects.Stop(shot);
        // Stop ends the beam, but the trail lives on for its 0.2 and is still drawn. Twelve frames
        // later it has faded too.
        Assert.NotEmpty(_stage.Draw());
        for (var i = 0; i < 12; i++)
            _stage.RunFrame();
        Assert.Empty(_stage.Draw());
        Assert.False(_effects.IsPlaying(shot));
    }

    [Fact]
    public void Held_time_holds_effects_and_too_many_of_a_kind_push_out_the_oldest()
    {
        // Without this the hits would be over after at most 0.4, and the count below would say
        // nothing about the limit.
        _effects.Speed = 0;
        var hits = Enumerable.Range(0, 20).Select(i => _effects.Play(Hit, At(i, 5), Quaternion.Identity)).ToArray();
        for (var i = 0; i < 100; i++)
            _stage.RunFrame();

        // Of 20 hits 8 remain, and the newest is among them, so a new effect takes the place of an
        // old one.
        Assert.Equal(8, hits.Count(_effects.IsPlaying));
        Assert.True(_effects.IsPlaying(hits[^1]));
    }

    [Fact]
    public void What_nothing_hides_is_drawn_over_effects_that_began_later()
    {
        _effects.Play(new() { Layers = [new() { Show = EffectShape.Disc, InFront = true, Mix = 1 }] }, At(0, 5), Quaternion.Identity);
        _effects.Play(Hit, At(0, 5), Quaternion.Identity);
        var squares = _stage.Draw().First(draw => draw.Call.Material.Name == "Effects").Call.Mesh.Indices;
        // Vertex 0 belongs to the disc, which was played first. As the very last index it shows
        // that the disc's square is drawn after those of the hit.
        Assert.Equal(0, squares[^1]);
    }

    private static float3 At(float x, float z) => new(x, 0, z);
}
