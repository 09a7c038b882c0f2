using Engine.Entities;
using Framework.Tests.Actions;
using static Framework.Tests.Combat.SkillStage;

namespace Framework.Tests.Combat;

public sealed class SkillTests
{
    private const int Strike = 2000;

    [Fact]
    public void A_skill_is_launched_in_the_frame_that_a_request_names()
    {
        using var stage = new SkillStage();
        stage.WriteSkill(Strike, Track(Note(1)));
        var hero = stage.Spawn(Hero);
        var skill = stage.Spawn(Strike, hero);

        stage.Ask(skill, hero);
        var asked = stage.Frame + 1;
        stage.Stage.Tick(3);
        Assert.Equal($"{asked}:1", ActionNotes.Read());
    }

    [Fact]
    public void A_tower_shoots_at_who_comes_within_its_reach()
    {
        using var stage = new SkillStage();
        stage.Write(1001, """
            { "$type": "ActorEntityWrapper" }, { "$type": "PhysicsTriggerCylinderWrapper", "Diameter": 10, "Height": 4, "Capacity": 1 }
            """, """
            { "Asset": { "data": { "Name": "Bolt", "components": [ { "$type": "EntityStaticWrapper" },
                { "$type": "LauncherWrapper", "data": { "Action": { "_Actions": [
                    { "$type": "NativeActionSequence", "_Actions": [ { "$type": "Note", "Id": 7 } ] } ] } } },
                { "$type": "LauncherEventListenerWrapper", "Listen": "Parent", "Events": "ON_COLLISION_ENTER" } ] } } }
            """);
        stage.Write(1002, """{ "$type": "ActorEntityWrapper" }, { "$type": "PhysicsBodyCylinderWrapper" }""");

        stage.Spawn(1001);
        var enemy = stage.Spawn(1002);
        stage.Stage.Set(enemy, new Translation { Value = new(20, 0, 0) });
        stage.Stage.Tick(5);
        Assert.Equal("", ActionNotes.Read());
        stage.Stage.Set(enemy, new Translation { Value = new(3, 0, 0) });
        var entered = stage.Frame + 1;
        stage.Stage.Tick(5);
        Assert.Equal($"{entered + 1}:7", ActionNotes.Read());
    }
}
