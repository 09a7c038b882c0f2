/*
 * Plays a whole operation from taking up a skill to letting it go, through the input system of a
 * small world. Begin starts the aiming and returns a pointer, SetPointer moves it over the screen,
 * and ticks of the world evaluate it. Setting the pointer's status or calling EndPlace finishes
 * it, and what was launched is then read from the LauncherInput of the skill. Other tests cover
 * the native record, the search for a body under a ray and the absence of allocations.
 */
using System.Numerics;
using Engine.Drawing;
using Engine.Entities;
using Engine.Input;
using Engine.Maths;
using Engine.Motion;
using Engine.Objects;
using Framework.Combat;
using Framework.Map;
using Framework.Presentation;
using Framework.Tests.Map;
using Framework.World;
using Tests.Shared;

namespace Framework.Tests.Presentation;

/// <summary>A player aims over a map of six by four tiles, in whose middle his hero stands.</summary>
public sealed unsafe class OperationTests : IDisposable
{
    private const int Hero = 1201, Skill = 1202, Enemy = 1203;

    private readonly TileStage _stage = new(["......", "......", "...#..", "......"],
        new TiledMapSelectionSystemWrapper(), new PointerSelectionSystemWrapper(), new AccessoryUseInputSystemWrapper());
    private readonly GameObject _host = new("View");
    private readonly Camera _camera;
    private readonly Entity _hero;
    private readonly Entity _skill;

    public OperationTests()
    {
        // The tests aim in screen pixels, so the size of the screen is fixed before the camera
        // projects anything.
        InputQueue.Resize(1280, 720);
        // The host is inactive while it is put together, so the manager has its virtual camera in
        // the list before it becomes active.
        _host.SetActive(false);
        _camera = _host.AddComponent<Camera>();
        _host.AddComponent<CameraManager>().VirtualCameras.Add(
            new() { VirtualCamera = new GameObject("Virtual", _host).AddComponent<VirtualCamera>() });
        _host.SetActive(true);
        _camera.Transform.Position = new(0, 20, -15);
        // The view runs from (0, 20, -15) straight to the origin, where the hero stands.
        _camera.Transform.Rotation = Mathematics.LookRotation(Mathematics.Normalise(new float3(0, -20, 15)), float3.UnitY);
        _stage.Kinds.Add(Hero, new EntityStaticWrapper(), new ActorEntityWrapper());
        _stage.Kinds.Add(Skill, new EntityStaticWrapper(), new OperatableWrapper());
        // Selectable is what lets an enemy be picked; the hero has no body and cannot get in the
        // way of a ray.
        var body = new PhysicsBodyCylinderWrapper { Diameter = 1, Height = 1, Features = PhysicsBodyFeatures.Selectable };
        _stage.Kinds.Add(Enemy, new EntityStaticWrapper(), new ActorEntityWrapper(), body);
        _hero = _stage.Find(_stage.Ask(Hero));
        _skill = _stage.Find(_stage.Ask(Skill));
    }

    private OperationInputSystem Input => _stage.World.World.GetEcsSystem<OperationInputSystem>()!;

    private TargetSelectionSystem Selection => _stage.World.World.GetEcsSystem<TargetSelectionSystem>()!;

    private LauncherInput Launched => _stage.World.Get<LauncherInput>(_skill);

    private float PlaySpeed => _stage.World.World.PlaySpeed;

    public void Dispose()
    {
        Lifetime.DestroyNow(_host);
        _stage.Dispose();
    }

    [Fact]
    public void The_record_is_made_from_what_is_authored()
    {
        var data = new OperationData { MinRange = 1, MaxRange = 6, Type = OperationType.Point };
        var made = *data.Native;
        Assert.Equal(1, made.MinDistance);
        Assert.Equal(6, made.MaxDistance);
        Assert.Equal(5, made.Ai.PreferredDistance);
        Assert.Equal(0, made.Indicator);
        Assert.Equal(0.985, made.Ai.AllowJitter, 0.001);
        Assert.Equal(1, made.Pointing.AreaMask);
        Assert.Equal(0, made.FitRequire.TileSize.x);
        // The record is made from the type set at that time. It has to be destroyed before the
        // type changes, so that the next access makes a new one.
        data.Destroy();
        data.Type = OperationType.Rect;
        Assert.Equal(0, data.Native->Pointing.AreaMask);
        Assert.Equal(1, data.Native->FitRequire.TileSize.x);
        data.Destroy();
    }

    /// <summary>What a drag from the hero to a point of the ground launches; nothing where that is null.</summary>
    [Theory]
    [InlineData(OperationType.Free, 3, 0, "<0 0 0 0>")]
    [InlineData(OperationType.Direction, 3, 0, "<1 0 0 1>")]
    [InlineData(OperationType.Direction, 0.2f, 0, "<0 0 1 1>")]
    [InlineData(OperationType.Point, -3, 0, "<-1 0 0 3>")]
    [InlineData(OperationType.Point, 5.5f, 0, null)]
    [InlineData(OperationType.Rect, 3, 1, "(4,2)")]
    [InlineData(OperationType.Rect, 1, -1, null)]
    [InlineData(OperationType.Rect, 9, 1, null)]
    [InlineData(OperationType.Target, 3, 0, "enemy")]
    [InlineData(OperationType.Target, -3, 0, null)]
    public void Letting_go_launches_what_was_aimed(OperationType type, float x, float z, string? launched)
    {
        var enemy = Spawn(Enemy, new(3, 0, 0));
        // Both ways to let go must launch the same: a status that the next tick picks up, and
        // EndPlace, which answers within the call.
        foreach (var isAtOnce in new[] { false, true })
        {
            var pointer = Begin(type);
            // The world stands still from Begin on, before any tick has run.
            Assert.Equal(0, PlaySpeed);
            Frame();
            Input.SetPointer(At(x, z));
            Frame();
            // Whether the aim will do is known before letting go.
            Assert.Equal(launched != null, ((SelectionPointer)pointer).Result);
            if (isAtOnce)
            {
                // The finger may slip in the moment in which it is lifted.
                Input.SetPointer(At(x, z));
                Assert.Equal(launched != null, Input.EndPlace());
            }
            else
            {
                pointer.Status = SelectionPointerStatus.Finished;
                Frame();
            }
            Assert.Equal(1, PlaySpeed);
            Assert.Equal(SelectionPointerStatus.None, pointer.Status);
            Assert.Equal(launched, Describe(enemy));
            // Describe takes a frame of zero as no launch, so the first round must not leave its
            // launch behind for the second.
            _stage.World.Set(_skill, default(LauncherInput));
        }
    }

    [Fact]
    public void However_it_ends_nothing_is_left_hanging()
    {
        // The enemy stands at the origin, just where Begin points, so it is selected without any
        // move.
        var enemy = Spawn(Enemy, default);
        var pointer = Begin(OperationType.Target);
        Frame();
        Assert.True(Get(enemy).HasStatus(ActorStatusType.Selected));
        pointer.Status = SelectionPointerStatus.Cancel;
        // Cancelling has to undo the pause and the mark on the enemy, and must launch nothing.
        Frame(2);
        Assert.Equal(1, PlaySpeed);
        Assert.False(Get(enemy).HasStatus(ActorStatusType.Selected));
        Assert.Equal(0, Launched.Frame);

        // A second thing is taken up in place of the first.
        _stage.World.World.PlaySpeed = 2;
        Begin(OperationType.Rect);
        Begin(OperationType.Free);
        Frame();
        Assert.Equal(SelectionRequestStatus.None, _stage.World.World.GetEcsSystem<TiledMapSelectionSystem>()!.Request->Status);
        Input.EndPlace();
        // The speed returns to the 2 from before the first Begin, not to the 0 that the second one
        // found.
        Assert.Equal(2, PlaySpeed);

        // The hero goes while the player aims.
        Input.AllowPause = false;
        pointer = Begin(OperationType.Free);
        _stage.Remove(_hero);
        _stage.World.Tick(3);
        Assert.Equal(2, PlaySpeed);
        Assert.Equal(SelectionPointerStatus.None, pointer.Status);
        // With the hero gone there is nothing to aim from: Begin returns null and EndPlace reports
        // that nothing was launched.
        Assert.Null(Input.Begin(default, _hero, _skill, default, default, false));
        Assert.False(Input.EndPlace());

        ActorStatusComponent Get(Entity entity) => _stage.World.Get<ActorStatusComponent>(entity);
    }

    [Fact]
    public void One_look_finds_the_nearest_body_that_will_do()
    {
        // The bodies are one unit wide and stand 0.6 apart, so they overlap and the ray through Z
        // = 0.7 meets both.
        var (far, near) = (Spawn(Enemy, new(0, 0, 1)), Spawn(Enemy, new(0, 0, 0.4f)));
        var bodies = _stage.World.World.EntitySystem.ActiveQueryRO<EntityClassify, MiniPhysicsBody>();
        var ray = _camera.RayThrough(_camera.WorldToScreen(new(0, 0.5f, 0.7f)).AsVector2());
        Assert.Equal(near, Look(default));
        Assert.Equal(Entity.Null, Look(new(0, new EntityFilterEntry(EntityMatchType.Id, Hero))));
        // Without the Selectable feature the near body no longer counts, and the look goes through
        // it to the far one.
        _stage.World.Set(near, _stage.World.Get<MiniPhysicsBody>(near) with { Features = PhysicsBodyFeatures.Detectable });
        Assert.Equal(far, Look(default));
        // The immediate search must leave no request waiting for a later tick.
        Assert.Equal(SelectionRequestStatus.None, Selection.Request->Status);

        Entity Look(EntityFilterCombination filter) =>
            Selection.SelectSync(bodies, ray, filter, 1000, _stage.World.Node(_hero), selectIfHit: false).Result.Entity;
    }

    [Fact]
    public void Aiming_leaves_no_garbage()
    {
        Begin(OperationType.Rect);
        // A few frames run first, so that what is allocated once at the start is not counted.
        Frame(3);
        Garbage.AssertNone(() =>
        {
            for (var i = 0; i < 20; i++)
            {
                Input.SetPointer(At(i * 0.2f, 1));
                Frame();
            }
        });
    }

    private ISelectionPointer Begin(OperationType type)
    {
        var data = new OperationData { Type = type };
        var pointer = Input.Begin(At(0, 0), _hero, _skill, *data.Native, default, showTiled: false);
        // The record is released as soon as Begin has returned, so the aiming must not go on
        // reading it.
        data.Destroy();
        return pointer!;
    }

    private void Frame(int count = 1) => _stage.World.Tick(count);

    private float2 At(float x, float z) => _camera.WorldToScreen(new(x, 0, z)).AsVector2();

    private Entity Spawn(int kind, float3 place)
    {
        var entity = _stage.Find(_stage.Ask(kind));
        _stage.World.Set(entity, new Translation { Value = place });
        // Nobody sees an entity in its first tick.
        Frame();
        return entity;
    }

    private string? Describe(Entity enemy)
    {
        var input = Launched;
        if (input.Frame == 0)
            return null;
        Assert.Equal((EntityAbbr)_hero, input.Master);
        // The kind of operation decides first, then the number of targets; the vector is read when
        // neither a rectangle nor a target was launched.
        if (input.Operation == OperationType.Rect)
            return $"({input.Rect.Min.x},{input.Rect.Min.y})";
        if (input.Count > 0)
            return input[0] == enemy ? "enemy" : "somebody else";
        var vector = input.Vector;
        return $"<{MathF.Round(vector.X)} {MathF.Round(vector.Y)} {MathF.Round(vector.Z)} {MathF.Round(vector.W)}>";
    }
}
