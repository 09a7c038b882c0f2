/*
 * Plays authored JSON actions on an ActionStage and checks the entities that their spawns make.
 * Play returns the blackboard changes as text, and a spawn is at first only a snap in the spawner.
 * The world has to tick before the entity exists and Newest can find it among the children of Me.
 * Tests that only count spawns look at the snaps and need no tick.
 */
using Engine.Entities;
using Engine.Maths;
using Framework.World;

namespace Framework.Tests.Actions;

public sealed unsafe class SpawnActionTests : IDisposable
{
    private readonly ActionStage _stage = new();

    public void Dispose() => _stage.Dispose();

    /// <summary>A tower's shot: from its muzzle towards the target, on the tower's side.</summary>
    [Fact]
    public void A_new_entity_has_all_that_its_spawn_adds()
    {
        // The returned text begins with slot 3, where the spawn writes its entity. Master has to
        // be Me on this stage, or Newest would not find the shot.
        Assert.StartsWith("[3] #", _stage.Play("""
            { "$type": "SkillSetEntityTranslationAction", "Position": [0, 0, 0] },
            { "$type": "SkillSetBlackboardFloat3Action", "Index": { "Scope": "Track", "Index": 0 }, "Value": [0, 0, 0] },
            { "$type": "SkillSpawnEntityAction", "Entity": "1003", "Parent": "Master", "Group": "Launcher", "Target": "Launcher",
              "Camp": "ParentInverse", "Write": { "Scope": "Track", "Index": 3 }, "Postprocess": [
                { "$type": "EntityPositionPostprocessorAction", "Position": [1, 2, 3] },
                { "$type": "EntityLevelDataPostprocessorAction", "Value": 4 },
                { "$type": "EntityCustomDataPostprocessorAction", "Value": 6 },
                { "$type": "EntityTimeDataPostprocessorAction", "Life": 50 },
                { "$type": "EntityVelocityPostprocessorAction", "Vector": [5, 0, 0], "Normalize": true, "Speed": 12 }
            ] }
            """));
        _stage.World.Tick();

        var shot = Newest();
        Assert.Equal(ActionStage.Shot, _stage.World.Node(shot)->Id);
        Assert.Equal(EntityCamp.CampA, _stage.World.Node(shot)->Classify.Camp);
        // Group and Target are both the launcher, so comparing them with each other is enough.
        Assert.Equal(_stage.World.Get<EntityTarget>(shot).Value, _stage.World.Node(shot)->Group);
        Assert.Equal(new(1, 2, 3), _stage.World.Get<Translation>(shot).Value);
        // The vector (5, 0, 0) is normalized to (1, 0, 0), and the speed of 12 goes into the
        // fourth component.
        Assert.Equal(new(1, 0, 0, 12), _stage.World.Get<Velocity>(shot).Value);
        // No postprocessor sets a rotation here. The yaw follows from the velocity: forward is +Z
        // at 0 degrees, so a flight along +X is 90.
        Assert.Equal(90, Mathematics.ToEuler(_stage.World.Get<Rotation>(shot).Value).Y, 3);
        Assert.Equal(4, _stage.World.Get<EntityLevel>(shot).Value);
        Assert.Equal(50, _stage.World.Get<EntityTimeData>(shot).Life);
        Assert.Equal(6, Assert.Single(_stage.World.Entities.GetBuffer<EntityCustomData>(shot).AsSpan().ToArray()).Value);
    }

    /// <summary>
    /// The three numbers under Quaternion are angles in degrees. A forward of -Z turns the entity
    /// by 180, while a vector of length zero has no direction and must leave the rotation at 0
    /// instead of spoiling it with a division by zero.
    /// </summary>
    [Theory]
    [InlineData("""{ "$type": "EntityRotationPostprocessorAction", "Quaternion": [0, 30, 0] }""", 30f)]
    [InlineData("""{ "$type": "EntityRotationByForwardPostprocessorAction", "Vector": [0, 0, -1] }""", 180f)]
    [InlineData("""{ "$type": "EntityRotationByForwardPostprocessorAction", "Vector": [0, 0, 0] }""", 0f)]
    [InlineData("""{ "$type": "EntityVelocityPostprocessorAction", "Vector": [0, 0, 0], "Normalize": true }""", 0f)]
    public void A_new_entity_is_turned_as_its_spawn_says(string postprocessor, float yaw)
    {
        _stage.Play($$"""{ "$type": "SkillSpawnEntityAction", "Entity": "1003", "Parent": "My", "Postprocess": [{{postprocessor}}] }""");
        _stage.World.Tick();
        Assert.Equal(yaw, Mathematics.ToEuler(_stage.World.Get<Rotation>(Newest()).Value).Y, 3);
        // In the last case a zero vector is normalized, and the velocity must stay zero as well.
        Assert.Equal(default, _stage.World.Get<Velocity>(Newest()).Value);
    }

    /// <summary>
    /// A count of 5 still gives one entity and a count of 0 gives none. Nothing is spawned either
    /// when the group is the launcher, which was disposed of before, or when no entity is named.
    /// </summary>
    [Theory]
    [InlineData("""{ "Asset": "1003" }""", 1, "My", 1)]
    [InlineData("""{ "Asset": "1003" }""", 5, "My", 1)]
    [InlineData("""{ "Asset": "1003" }""", 0, "My", 0)]
    [InlineData("""{ "Asset": "1003" }""", 1, "Launcher", 0)]
    [InlineData("{}", 1, "My", 0)]
    public void One_entity_is_spawned_unless_it_would_belong_to_one_that_goes(string kind, int count, string group, int spawned)
    {
        // This has to come before the spawn, which must find its launcher already going.
        _stage.Play("""{ "$type": "SkillDisposeAction", "Entity": "Launcher" }""");
        var changes = _stage.Play($$"""
            { "$type": "SkillSpawnEntityAction", "Entity": {{kind}}, "Count": {{count}}, "Parent": "My", "Group": "{{group}}",
              "Write": { "Scope": "Track", "Index": 3 } }
            """);
        // The blackboard and the spawner must agree: no change in the text means that slot 3 got
        // no entity, and then no snap may be waiting.
        Assert.Equal(spawned, changes.Length > 0 ? 1 : 0);
        Assert.Equal(spawned, _stage.World.World.EntitySystem.Spawner.Snaps.SnapCount);
    }

    [Fact]
    public void Actions_leave_no_garbage()
    {
        // The actions feed each other, so their order counts: the dummy's position goes to slot 0
        // and is the spawn's position, and the random choice goes to slot 5 and is its entity.
        // With a single candidate the choice is certain.
        Assert.Equal(0, _stage.CountGarbage("""
            { "$type": "SkillGetActorDummyAction", "Dummy": "Shoot", "WritePosition": { "Scope": "Track" } },
            { "$type": "SkillSelectSubEntityAction", "Write": { "Scope": "Track", "Index": 4 } },
            { "$type": "SkillResetEntityAction" },
            { "$type": "SkillConsumeItemAction", "Items": [{ "Id": 1002, "Count": 1 }], "FailedOption": "ConsumeRemain" },
            { "$type": "SkillRandomEntitiesAction", "Entities": [{ "data": "1003", "weight": 1 }],
              "Write": { "Scope": "Track", "Index": 5 } },
            { "$type": "SkillSpawnEntityAction", "Entity": { "Scope": "Track", "Index": 5 }, "Parent": "My", "Postprocess": [
                { "$type": "EntityPositionPostprocessorAction", "Position": { "Scope": "Track" } },
                { "$type": "EntityVelocityPostprocessorAction", "Vector": [1, 0, 0], "Speed": 12 }
            ] }
            """));
        // One play of this list leaves one snap, so 200 show that it was played again and again up
        // to its last action. Without this, actions that gave up early would also leave no
        // garbage.
        Assert.Equal(200, _stage.World.World.EntitySystem.Spawner.Snaps.SnapCount);
    }

    /// <summary>
    /// Takes the first child of Me, so it relies on new children standing at the front, and it
    /// finds only what was spawned with Me as parent.
    /// </summary>
    private Entity Newest()
    {
        foreach (EntityNode* child in _stage.World.Node(_stage.Me)->Children)
            return child->Entity;
        // A missing spawn fails here, before a default entity could be mistaken for a result.
        throw new InvalidOperationException("Nobody was spawned.");
    }
}
