/*
 * Tests two things that make units aim at each other: the rule by which one locks another, and a
 * target that is set on an object in a scene. The first test works on plain values without a
 * world. The second writes two providers through the spawner and reads the targets after one tick.
 */
using Engine.Entities;
using Engine.Memory;
using Engine.Objects;
using Framework.Ai;
using Framework.Tests.Combat;
using Framework.Tests.World;
using Framework.World;

namespace Framework.Tests.Ai;

public sealed unsafe class AiPresetTests
{
    [Theory]
    [InlineData(AiOptions.Lockable, AiOptions.BeLockable, true, true, true)]
    [InlineData(AiOptions.Lockable, AiOptions.BeLockable, true, false, false)]
    [InlineData(AiOptions.Lockable, AiOptions.BeLockable, false, true, false)]
    [InlineData(AiOptions.BeLockable, AiOptions.BeLockable, true, true, false)]
    [InlineData(AiOptions.Lockable, AiOptions.Lockable, true, true, false)]
    public void Two_units_lock_each_other_when_both_aim_and_both_may(AiOptions mine, AiOptions its, bool iAim, bool itAims, bool locks)
    {
        EntityAbbr me = new Entity(1, 1), it = new Entity(2, 1);
        var (my, other) = (new AiSettingsComponent(mine, 5), new AiSettingsComponent(its, 5));
        // A lock needs both to aim at each other, the locking side to be Lockable and the other
        // BeLockable. Two units with the same single flag do not lock.
        var (master, target) = (new EntityTargetPar(me, iAim ? it : default), new EntityTargetPar(it, itAims ? me : default));
        Assert.Equal(locks, my.IsLocking(other, master, target));
        // Asks the same question from the other side, so the two targets change places.
        Assert.Equal(locks, other.IsLocked(my, target, master));
    }

    [Fact]
    public void Who_stands_in_a_scene_can_aim_at_another_from_the_beginning()
    {
        using var skills = new SkillStage();
        var hunter = new GameObject("hunter").AddComponent<ActorProvider>();
        var prey = new GameObject("prey").AddComponent<ActorProvider>();
        (hunter.Entity, prey.Entity) = (EntityKinds.Reference(SkillStage.Hero), EntityKinds.Reference(SkillStage.Hero));
        hunter.AssignInstanceId(51);
        prey.AssignInstanceId(52);
        hunter.GameObject.AddComponent<EntityTargetModifier>().Target = new() { Entity = prey };
        prey.GameObject.AddComponent<EntityTargetModifier>().Target = new();

        var world = skills.Stage.World;
        // Declared after the stage and so disposed before it, while the serializers it was given
        // still exist.
        using var writer = new EntitySnapWriter(EntitySnapWriter.IdealSize, AllocatorKind.Persistent, world.Values->Serializers);
        // The hunter is written before its target exists. Both are created in the same tick, and
        // the reference to 52 has to be resolved all the same.
        hunter.Create(writer, world.EntitySystem.Spawner);
        prey.Create(writer, world.EntitySystem.Spawner);
        skills.Stage.Tick();
        var ids = world.Values->Nodes.IdEntities;
        Assert.Equal(new(ids[52]), skills.Stage.Get<EntityTarget>(ids[51]));
        Assert.Equal(default, skills.Stage.Get<EntityTarget>(ids[52]));
    }
}
