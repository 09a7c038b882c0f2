/*
 * Plays a skill action that spawns an entity under the stage's own one, with a single number
 * postprocessor, and checks that the child's numbers are those written in the postprocessor or
 * those set on its master.
 */
using Framework.Tests.Actions;
using Framework.World;

namespace Framework.Tests.Combat;

public unsafe class NumberPostprocessorTests
{
    [Theory]
    [InlineData("""{ "$type": "EntityNumberSpecificPostprocessorAction", "Value2": 7, "Value15": 8 }""", 7, 8)]
    [InlineData("""{ "$type": "EntityNumberPostprocessorAction", "Entity": "Master" }""", 40, 9)]
    public void A_new_entity_has_the_numbers_that_its_spawn_says(string postprocessor, float attack, float last)
    {
        using var stage = new ActionStage();
        stage.World.Set(stage.Me, new EntityNumber(new() { Attack = 40, _15 = 9 }));
        stage.Play($$"""{ "$type": "SkillSpawnEntityAction", "Entity": "1003", "Parent": "My", "Postprocess": [{{postprocessor}}] }""");
        stage.World.Tick();
        foreach (EntityNode* child in stage.World.Node(stage.Me)->Children)
        {
            var numbers = stage.World.Get<EntityNumber>(child->Entity).Value;
            Assert.Equal(attack, numbers.Attack);
            Assert.Equal(last, numbers._15);
            // One child is enough, so Fail is reached only when the master has no children after
            // the tick.
            return;
        }
        Assert.Fail("Nobody was spawned.");
    }
}
