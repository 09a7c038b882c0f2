/*
 * Plays authored actions that change, spend or read the state of one fighter, and compares the
 * stage's list of changed values with the expected text. An empty text means that the actions
 * succeeded without changing a listed value, while "Failed" means that the track failed. Where
 * that list is not enough, as for bodies, counts of other entities or a reset that spreads, tests
 * read the world itself. Cases do not share state, since each gets a new stage.
 */
using Engine.Entities;
using Engine.Maths;
using Framework.World;

namespace Framework.Tests.Actions;

public sealed unsafe class EntityActionTests : IDisposable
{
    private readonly ActionStage _stage = new();

    public void Dispose() => _stage.Dispose();

    /// <summary>
    /// A kill with a Delta of 3000 changes nothing, where 3 brings the timer to 3. After 5, 3, 5
    /// and 7 are added and 5 is removed, no 5 is left, and the last number fills the gap: 7 3.
    /// Level 8 plus 5 would be 13 and is capped at 10. Looking straight up gives a pitch of 270,
    /// and a forward of zero length has no direction, so the rotation stays.
    /// </summary>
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

    /// <summary>
    /// The body's Id is cleared to 0 when it is taken along, and keeps its 7 otherwise.
    /// </summary>
    [Theory]
    [InlineData("true", 0)]
    [InlineData("false", 7)]
    public void Whoever_is_disposed_takes_his_body_along_or_not(string takes, int body)
    {
        // The shared stage gives no body component, so this test builds a stage of its own.
        using var stage = new ActionStage([new ShownWrapper()]);
        var shown = new ActorBodyNative { Id = 7 };
        // The component points to a local variable. It has to outlive the stage's use of it, which
        // it does because the stage is disposed before the method returns.
        stage.World.Set(stage.Me, new ActorBodyComponent { Body = &shown });
        stage.Play($$"""{ "$type": "SkillDisposeAction", "DisposeBody": {{takes}} }""");
        Assert.Equal(body, shown.Id);
    }

    /// <summary>
    /// Count starts at 1, so adding 4 and consuming 2 leaves 3. A price above the stock fails
    /// without taking anything, but ConsumeRemain empties the stock and succeeds. Life given stays
    /// within 0 and the maximum: 90 + 50 ends at 100, 90 - 200 at 0. Coins stop at the largest int,
    /// where 5 more would overflow.
    /// </summary>
    [Theory]
    [InlineData("""{ "$type": "SkillAddCountAction", "Value": 4 }, { "$type": "SkillConsumeCountAction", "Value": 2 }""", "Count 3")]
    [InlineData("""{ "$type": "SkillConsumeCountAction", "Value": 5 }""", "Failed")]
    [InlineData("""{ "$type": "SkillConsumeCountAction", "Value": 5, "FailedOption": "ConsumeRemain" }""", "Count 0")]
    [InlineData("""{ "$type": "SkillConsumeHealthAction", "Value": 4 }""", "Mp 6")]
    [InlineData("""{ "$type": "SkillConsumeHealthAction", "Consume": "Hp", "Value": 91 }""", "Failed")]
    [InlineData("""{ "$type": "SkillSpawnResourceAction", "Type": "Hp", "Value": 50 }""", "Hp 100")]
    [InlineData("""{ "$type": "SkillSpawnResourceAction", "Type": "Hp", "Value": -200 }""", "Hp 0")]
    [InlineData("""{ "$type": "SkillSpawnResourceAction", "Type": "Coin", "Value": 2147483647 }""", "Coin 2147483647")]
    public void An_action_gives_and_takes(string action, string changes)
    {
        _stage.World.Set(_stage.Me, new EntityResources { Hp = 90, Mp = 10, Coin = 5 });
        // A maximum of 100.5 caps the whole number of life at 100.
        _stage.World.Set(_stage.Me, new EntityNumber(new() { MAX_HP = 100.5f }));
        Assert.Equal(changes, _stage.Play(action));
    }

    /// <summary>
    /// Nobody has item 9. Exit therefore takes nothing, although the four shots would cover the
    /// three asked for. ConsumeRemain skips the missing item and takes three shots, both from the
    /// newer stack and one from the older.
    /// </summary>
    [Theory]
    [InlineData("Exit", "Failed", 2, 2)]
    [InlineData("ConsumeRemain", "", 1, 0)]
    public void Things_are_taken_only_if_all_are_there_or_any_will_do(string option, string result, int older, int newer)
    {
        var things = new[] { _stage.Spawn(ActionStage.Shot, _stage.Me), _stage.Spawn(ActionStage.Shot, _stage.Me) };
        Array.ForEach(things, thing => _stage.World.Set(thing, new EntityCount(2)));
        Assert.Equal(result, _stage.Play($$"""
            { "$type": "SkillConsumeItemAction", "FailedOption": "{{option}}",
              "Items": [{ "Id": {{ActionStage.Shot}}, "Count": 3 }, { "Id": 9, "Count": 1 }] }
            """));
        Assert.Equal([older, newer], things.Select(thing => _stage.World.Get<EntityCount>(thing).Value));
    }

    /// <summary>The fighter stands at (10, 0, 0), looks to +x and aims to -z.</summary>
    [Theory]
    [InlineData("SkillGetEntityIdAction", "", "[0] 1001")]
    [InlineData("SkillGetEntityLevelAction", "", "[0] 6")]
    [InlineData("SkillGetPositionAction", "", "[0] 10")]
    [InlineData("SkillGetVelocityAction", "", "[2] 1, [3] 8")]
    [InlineData("SkillGetRotationAction", "", "[1] 0.707, [3] 0.707")]
    [InlineData("SkillGetEulerAction", "", "[1] 90")]
    [InlineData("SkillGetRotationForwardAction", "", "[0] 1")]
    [InlineData("SkillGetFacingAction", "", "[1] 1")]
    [InlineData("SkillGetFacingEulerAction", "", "[1] 180")]
    [InlineData("SkillGetFacingForwardAction", "", "[2] -1")]
    [InlineData("SkillGetActorDummyPositionAction", """ "Dummy": "Shoot" """, "[0] 10, [1] 1, [2] -1")]
    [InlineData("SkillGetActorDummyOffsetAction", """ "Dummy": "Chest" """, "[1] 1")]
    [InlineData("SkillGetEntityCountAction", """ "Value": 2.9 """, "[0] 3")]
    [InlineData("SkillGetEntityNumberAction", """ "Type": "Attack", "Value": 2 """, "[0] 15")]
    [InlineData("SkillGetEntityNumberAction", """ "Type": "MAX_NONE", "Calculator": "Plus", "Value": 5 """, "[0] 5")]
    [InlineData("SkillGetEntityResourceAction", """ "Calculator": "Minus", "Value": 10 """, "[0] -3")]
    [InlineData("SkillGetEntityTargetAction", "", "Failed")]
    [InlineData("SkillGetEntityTargetAction", """ "Inverse": true """, "")]
    public void An_action_reads_from_the_fighter(string action, string fields, string written)
    {
        // Only places that differ from zero are named, so "[0] 10" also says that y and z are 0.
        // Rotations take four places: a quarter turn about y is 0.707 in [1] and [3]. Value
        // multiplies Attack by default, 7.5 * 2 = 15, and MAX_NONE reads as 0, so Plus 5 gives 5.
        // A resource may be read below zero: 7 - 10 = -3.
        SetUp();
        Assert.Equal(written, _stage.PlayOne(action, fields));
    }

    /// <summary>
    /// Results with several parts need places that do not overlap: a position fills three from its
    /// index, a rotation four. Without a Dummy the forward follows the rotation, +x. An offset of 2
    /// along the facing moves (10, 0, 0) to (10, 0, -2). Half of 999 is cut to 499 as an int and
    /// stays 499.5 as a float.
    /// </summary>
    [Theory]
    [InlineData("""
        { "$type": "SkillGetActorDummyAction", "Dummy": "Shoot", "WritePosition": { "Scope": "Track" },
          "WriteRotation": { "Scope": "Track", "Index": 4 }, "WriteForward": { "Scope": "Track", "Index": 8 } }
        """, "[0] 10, [1] 1, [2] -1, [5] 1, [10] -1")]
    [InlineData("""{ "$type": "SkillGetActorDummyAction", "WriteForward": { "Scope": "Track" } }""", "[0] 1")]
    [InlineData("""
        { "$type": "GetActorForwardOffset", "Type": "Facing", "Offset": [0, 0, 2], "WritePosition": { "Scope": "Track" },
          "WriteForward": { "Scope": "Track", "Index": 4 } }
        """, "[0] 10, [2] -2, [6] -1")]
    [InlineData("""
        { "$type": "SkillGetEntityLivedTimeAction", "WriteTime": { "Scope": "Track" }, "WriteFrame": { "Scope": "Track", "Index": 1 } },
        { "$type": "SkillGetEntityTimeAction", "Value": 0.5, "WriteInt": { "Scope": "Track", "Index": 2 },
          "WriteFloat": { "Scope": "Track", "Index": 3 } }
        """, "[0] 999, [1] 999, [2] 499, [3] 499.5")]
    public void An_action_reads_several_things_at_once(string action, string written)
    {
        SetUp();
        Assert.Equal(written, _stage.Play(action));
    }

    /// <summary>
    /// Rotation and facing point in different directions, so an action that reads the wrong one of
    /// them gives another text.
    /// </summary>
    private void SetUp()
    {
        _stage.World.Set(_stage.Me, new EntityLevel(6));
        _stage.World.Set(_stage.Me, new Translation { Value = new(10, 0, 0) });
        _stage.World.Set(_stage.Me, new Velocity(new(0, 0, 1, 8)));
        _stage.World.Set(_stage.Me, new Rotation { Value = Mathematics.FromEuler(new(0, 90, 0)) });
        // This quaternion is a half turn about y, which turns forward from +z to -z.
        _stage.World.Set(_stage.Me, new Facing(new(0, 1, 0, 0)));
        _stage.World.Set(_stage.Me, new EntityNumber(new() { Attack = 7.5f }));
        _stage.World.Set(_stage.Me, new EntityResources { Hp = 7 });
    }

    /// <summary>
    /// With one tick left it is too late. With two, the timer is set to -100, and the state is not
    /// yet another one in that frame.
    /// </summary>
    [Theory]
    [InlineData(1, "Failed")]
    [InlineData(2, "Timer -100")]
    public void The_dead_come_back_until_their_last_tick(int timer, string changes)
    {
        var lived = default(EntityLived);
        lived.Born(0, 0);
        lived.UpdateState(false, new(0, 9, 0));
        // One update is not enough to be dead; the second gets there. The assertion below guards
        // this, because resurrecting the living fails too and would hide a broken setup in the
        // first case.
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
        // Closes the circle: the fighter owns the banner as a child, and the banner has him as a
        // member.
        _stage.World.Node(banner)->AddMember(_stage.World.Node(_stage.Me), true);

        _stage.Play("""{ "$type": "SkillResetEntityAction", "IncludeMembers": true }""");
        // A reset lowers Disposing by one, so -1 everywhere shows that nobody was reached twice,
        // not even the fighter at the end of the circle. Children are included unless told
        // otherwise, as the second action does: only the fighter goes on to -2.
        Assert.Equal([-1, -1, -1], new[] { _stage.Me, banner, tassel }.Select(Disposing));
        _stage.Play("""{ "$type": "SkillResetEntityAction", "IncludeChildren": false }""");
        Assert.Equal([-2, -1, -1], new[] { _stage.Me, banner, tassel }.Select(Disposing));

        int Disposing(Entity entity) => _stage.World.Node(entity)->Disposing;
    }

    private sealed class ShownWrapper : EmptyComponentWrapper<ActorBodyComponent>;
}
