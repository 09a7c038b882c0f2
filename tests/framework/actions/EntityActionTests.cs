using Engine.Entities;
using Framework.World;

namespace Framework.Tests.Actions;

public sealed unsafe class EntityActionTests : IDisposable
{
    private readonly ActionStage _stage = new();

    public void Dispose() => _stage.Dispose();

    [Theory]
    [InlineData("""{ "$type": "SkillKillAction", "Delta": 3 }""", "Timer 3")]
    [InlineData("""{ "$type": "SkillKillAction", "Delta": 3000 }""", "")]
    [InlineData("""{ "$type": "SkillDisposeAction", "Entity": "Master" }""", "Disposing 8")]
    [InlineData("""{ "$type": "SkillResetEntityAction" }""", "Disposing -1")]
    [InlineData("""{ "$type": "SkillResurgenceAction" }""", "Failed")]
    [InlineData("""{ "$type": "SkillAddEntityCustomDataAction", "Value": 5 }""", "Data 5")]
    [InlineData("""{ "$type": "SkillAddEntityCustomDataAction" }""", "")]
    [InlineData("""
        { "$type": "SkillAddEntityCustomDataAction", "Value": 5 }, { "$type": "SkillAddEntityCustomDataAction", "Value": 3 },
        { "$type": "SkillAddEntityCustomDataAction", "Value": 5 }, { "$type": "SkillAddEntityCustomDataAction", "Value": 7 },
        { "$type": "SkillRemoveEntityCustomDataAction", "Value": 5 }
        """, "Data 7 3")]
    [InlineData("""{ "$type": "SkillSetEntityLevelAction", "Write": { "Scope": "Track", "Index": 2 } }""", "Level 1, [2] 1")]
    [InlineData("""{ "$type": "SkillSetEntityLevelAction", "Level": 8, "Plus": 5, "Max": 10 }""", "Level 10")]
    [InlineData("""{ "$type": "SkillSetEntityNumberAction", "Type": "Attack", "Value": 7.5 }""", "Attack 7.5")]
    [InlineData("""{ "$type": "SkillSetEntityTranslationAction", "Position": [1, 2, 3] }""", "Position (1 2 3)")]
    [InlineData("""{ "$type": "SkillSetEntityRotationAction", "Value": [0, 90, 0] }""", "Euler (0 90 0)")]
    [InlineData("""{ "$type": "SkillSetEntityRotationByForwardAction", "Value": [1, 0, 0] }""", "Euler (0 90 0)")]
    [InlineData("""{ "$type": "SkillSetEntityRotationByForwardAction", "Value": [0, 1, 0] }""", "Euler (270 0 0)")]
    [InlineData("""{ "$type": "SkillSetEntityRotationByForwardAction", "Value": [0, 0, 0] }""", "")]
    public void An_action_changes_the_fighter(string action, string changes) => Assert.Equal(changes, _stage.Play(action));

    [Theory]
    [InlineData(1, "Failed")]
    [InlineData(2, "Timer -100")]
    public void The_dead_come_back_until_their_last_tick(int timer, string changes)
    {
        var lived = default(EntityLived);
        lived.Born(0, 0);
        lived.UpdateState(false, new(0, 9, 0));
        lived.UpdateState(false, new(0, 9, 0));
        lived.ResetTimer(timer);
        Assert.Equal(EntityLiveState.Dead, lived.State);
        _stage.World.Set(_stage.Me, lived);
        Assert.Equal(changes, _stage.Play("""{ "$type": "SkillResurgenceAction" }"""));
    }

    [Fact]
    public void A_reset_reaches_all_that_belong_to_one_even_in_a_circle()
    {
        var banner = _stage.Spawn(ActionStage.Fighter, _stage.Me);
        var tassel = _stage.Spawn(ActionStage.Fighter, banner);
        _stage.World.Node(banner)->AddMember(_stage.World.Node(_stage.Me), true);

        _stage.Play("""{ "$type": "SkillResetEntityAction", "IncludeMembers": true }""");
        Assert.Equal([-1, -1, -1], new[] { _stage.Me, banner, tassel }.Select(Disposing));
        _stage.Play("""{ "$type": "SkillResetEntityAction", "IncludeChildren": false }""");
        Assert.Equal([-2, -1, -1], new[] { _stage.Me, banner, tassel }.Select(Disposing));

        int Disposing(Entity entity) => _stage.World.Node(entity)->Disposing;
    }
}
