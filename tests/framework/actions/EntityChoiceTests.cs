/*
 * Covers actions that decide or choose: conditions about the fighter, searches among his children,
 * and counts or weighted draws. Conditions are judged by whether the track fails. Searches pass
 * the entity found on through the track to a second action that marks it, and draws are compared
 * by the numbers written to the track. Each case starts on a new stage.
 */
using Framework.World;

namespace Framework.Tests.Actions;

public sealed class EntityChoiceTests : IDisposable
{
    private readonly ActionStage _stage = new();

    public void Dispose() => _stage.Dispose();

    /// <summary>The fighter has 60 of 100 life, the numbers 3 and 8, and stands on the side of camp B.</summary>
    [Theory]
    [InlineData("SkillEntityExistConditionAction", "", true)]
    [InlineData("SkillEntityExistConditionAction", """, "Entity": { "Scope": "Track" } """, false)]
    [InlineData("SkillActorStatusCondition", """, "StatusMask": "Moving, Fighting" """, true)]
    [InlineData("SkillActorStatusCondition", """, "StatusMask": "Moving, Fighting", "Have": "All" """, false)]
    [InlineData("SkillActorStatusCondition", """, "StatusMask": "Moving, Fighting", "Have": "None" """, false)]
    [InlineData("SkillEntityClassifyCondition", "", true)]
    [InlineData("SkillEntityClassifyCondition", """, "Filter": [{ "$type": "EntityCampFilterSegment", "Value": "CampA" }] """, false)]
    [InlineData("SkillActorResourcesNumberComparerAction", """, "Compare": "Less", "Times": 0.5 """, false)]
    [InlineData("SkillActorResourcesNumberComparerAction", """, "Compare": "Less", "Times": 0.5, "Plus": 11 """, true)]
    [InlineData("SkillGetEntityCustomDataAction", """, "CustomData": 8 """, true)]
    [InlineData("SkillGetEntityCustomDataAction", """, "CustomData": 5, "CompareType": "Greater", "Inverse": true """, false)]
    [InlineData("SkillGetEntityCustomDataAction", """, "CustomData": 5, "Inverse": true """, true)]
    public void A_condition_holds_or_fails(string condition, string fields, bool holds)
    {
        // Half of the maximum of 100 is 50, and 60 is not less than that. With Plus 11 the limit
        // is 61, and the condition holds.
        _stage.World.Set(_stage.Me, new EntityResources { Hp = 60 });
        _stage.World.Set(_stage.Me, new EntityNumber(new() { MAX_HP = 100 }));
        var statuses = default(ActorStatusComponent);
        // Only Moving is set. By default one status of the mask is enough, All also wants
        // Fighting, and None is broken by Moving.
        statuses.Set(ActorStatusType.Moving, true);
        _stage.World.Set(_stage.Me, statuses);
        // The numbers stay on the fighter between plays. Of 3 and 8, one is greater than 5, so
        // Inverse turns that answer into a failure; none equals 5, so there Inverse holds.
        foreach (var number in new[] { 3, 8 })
            _stage.Play($$"""{ "$type": "SkillAddEntityCustomDataAction", "Value": {{number}} }""");
        Assert.Equal(holds ? "" : "Failed", _stage.Play($$"""{ "$type": "{{condition}}"{{fields}} }"""));
    }

    /// <summary>The fighter has a skill and two shots; the second is the newest.</summary>
    [Theory]
    [InlineData("SkillGetEntityByIdAction", """ "Id": "1003" """, 0)]
    [InlineData("SkillGetEntityByIdAction", """ "Id": "1009" """, null)]
    [InlineData("SkillSelectSubEntityAction", "", 1)]
    [InlineData("SkillSelectSubEntityAction", """ "Includes": "Members" """, null)]
    [InlineData("SkillSelectSubEntityByIdAction", """ "Asset": "1003" """, 1)]
    [InlineData("SkillSelectSubEntityByIdAction", "", null)]
    public void An_action_finds_an_entity(string action, string fields, int? shot)
    {
        // The index in the cases follows this order. Looking up by id finds the older shot, while
        // selecting among the children starts with the newest.
        var shots = new[] { _stage.Spawn(ActionStage.Shot, _stage.Me), _stage.Spawn(ActionStage.Shot, _stage.Me) };
        // Ids of new entities are not known beforehand, so the kill marks whichever was found with
        // a timer of 3. If the search finds nothing, the text is just "Failed": the kill changes
        // nothing on the fighter.
        var result = _stage.Play($$"""
            { "$type": "{{action}}", {{(fields == "" ? "" : fields + ",")}} "Write": { "Scope": "Track" } },
            { "$type": "SkillKillAction", "Entity": { "Scope": "Track" }, "Delta": 3 }
            """);
        Assert.Equal(shot == null, result == "Failed");
        if (shot != null)
            Assert.Equal(3, _stage.World.Get<EntityLived>(shots[shot.Value]).Timer);
    }

    /// <summary>
    /// Index 7 among three assets wraps to 7 % 3 = 1, or stops at the last without Loop. Weight 0
    /// loses against weight 1, but is drawn when it stands alone. NoRepeat ends when the choices
    /// run out, so one asset is written though three are asked for. The authored count of 4 lies
    /// outside a Min of 6 and a Max of 3, and Min wins.
    /// </summary>
    [Theory]
    [InlineData("SkillGetEntitySubCountAction", "", "[0] 6")]
    [InlineData("SkillGetEntitySubCountAction", """ "Includes": "Members" """, "")]
    [InlineData("SkillSelectEntityAssetAction", """ "Assets": ["1005", "1006", "1007"], "Index": 7 """, "[0] 1006")]
    [InlineData("SkillSelectEntityAssetAction", """ "Assets": ["1005", "1006", "1007"], "Index": 7, "Loop": false """, "[0] 1007")]
    [InlineData("RandomEntityActionWrapper", """ "Entities": [{ "data": "1005", "weight": 0 }, { "data": "1006", "weight": 1 }] """,
        "[0] 1006")]
    [InlineData("SkillRandomEntitiesAction", """ "Entities": [{ "data": "1005", "weight": 0 }], "Count": 2 """, "[0] 1005, [1] 1005")]
    [InlineData("SkillRandomEntitiesAction", """ "Entities": [{ "data": "1005", "weight": 0 }], "Count": 3, "Options": "NoRepeat" """,
        "[0] 1005")]
    [InlineData("SkillRandomEntitiesByEntityDataAction", """ "Count": 20 """, "[0] 1003")]
    [InlineData("SkillRandomByEntityDataAction", "", "[0] 4")]
    [InlineData("SkillRandomByEntityDataAction", """ "Min": 6, "Max": 3 """, "[0] 6")]
    public void An_action_counts_or_draws(string action, string fields, string written)
    {
        // The sub count adds up the counts of the children and not their number: 1 for the skill
        // and 5 for this shot make 6.
        _stage.World.Set(_stage.Spawn(ActionStage.Shot, _stage.Me), new EntityCount(5));
        Assert.Equal(written, _stage.PlayOne(action, fields));
    }
}
