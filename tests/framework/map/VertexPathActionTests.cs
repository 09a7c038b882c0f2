/*
 * Checks the skill actions that deal with vertex paths, played from JSON on an ActionStage. One
 * skill looks for a gate whose path is near, keeps it in a track slot, and spawns an enemy whose
 * postprocessor reads the same slot. The other copies the path reference of its master into two
 * slots.
 */
using Framework.Map;
using Framework.Tests.Actions;
using Framework.World;

namespace Framework.Tests.Map;

public sealed unsafe class VertexPathActionTests : IDisposable
{
    private const int Gate = 1010;
    private const int Enemy = 1011;

    private readonly ActionStage _stage = new(new EntityVertexPathInitializeSystemWrapper());

    public void Dispose() => _stage.Dispose();

    [Theory]
    [InlineData(5, true)]
    [InlineData(3, false)]
    public void A_skill_sends_somebody_along_the_way_of_a_gate_that_is_near(int range, bool isNear)
    {
        // Seen from the origin the line passes at a distance of 4, between the two ranges tried,
        // while its ends are more than 9 away. It is the way that has to be near, not a corner of
        // it.
        var path = new VertexPathData { Vertices = [new float3(-9, 0, 4), new float3(9, 0, 4)] };
        // The gate has two paths so that the index 1 given to the enemy is valid and differs from
        // the default.
        _stage.Kinds.Add(Gate, new EntityStaticWrapper(), new VertexPathInternalComponentWrapper
        {
            Items = [new() { Path = path }, new() { Path = path }],
        });
        _stage.Kinds.Add(Enemy, new EntityStaticWrapper(), new VertexPathPatrolWrapper());
        var gate = _stage.Spawn(Gate);

        _stage.Play($$"""
            { "$type": "SkillFindVertexPathEntityAction", "CacheKey": "gates", "MaxRange": {{range}},
              "Write": { "Scope": "Track", "Index": 0 } },
            { "$type": "SkillSpawnEntityAction", "Entity": "{{Enemy}}", "Parent": "My", "Postprocess": [
                { "$type": "EntityVertexPathPostprocessorAction", "Value": { "Scope": "Track", "Index": 0 }, "Index": 1 } ] }
            """);
        _stage.World.Tick();
        var found = false;
        foreach (EntityNode* child in _stage.World.Node(_stage.Me)->Children)
        {
            if (child->Id != Enemy)
                continue;
            found = true;
            var way = _stage.World.Get<VertexPathRefComponent>(child->Entity);
            Assert.Equal((EntityAbbr)gate, way.RefEntity);
            Assert.Equal(1, way.RefIndex);
            Assert.Equal(2, way.Ref.NumPoints);
        }
        // Out of range, the slot gets no gate, and then no enemy appears at all.
        Assert.Equal(isNear, found);
    }

    [Fact]
    public void A_skill_reads_which_way_its_master_follows()
    {
        _stage.World.Set(_stage.Me, new VertexPathRefComponent { RefEntity = new(5), RefIndex = 7 });
        _stage.Spawn(ActionStage.Shot); // From then on the world finds the new component.
        // Different numbers and slots show that entity and index aren't swapped.
        Assert.Equal("[2] 7, [3] 5", _stage.Play("""
            { "$type": "SkillGetVertexPathRefAction",
              "WriteEntity": { "Scope": "Track", "Index": 3 }, "WriteIndex": { "Scope": "Track", "Index": 2 } }
            """));
    }
}
