/*
 * Plays city actions on a stage whose entities carry the components of robots, debris piles,
 * warehouses and building timers together, so one fighter can take any of these roles. Tests set
 * components on him, his children or his skill, play authored JSON, and compare the text that the
 * stage returns. City components are not part of that text, so their values are read from the
 * world afterwards. A new stage is made for each test case and disposed after it.
 */
using Engine.Entities;
using Framework.World;

namespace Framework.Tests.Actions;

/// <summary>All entities are workplaces, workers, piles and warehouses at once.</summary>
public sealed class CityActionTests : IDisposable
{
    private readonly ActionStage _stage = new([
        new RobotEntityWrapper(), new DebrisPilesEntityWrapper { Time = 2 }, new WarehouseEntityWrapper(),
        new Gives<CityTimer>(), new Gives<ConstructionState>(), new Gives<ConstructionTimer>(),
    ]);

    public void Dispose() => _stage.Dispose();

    [Fact]
    public void Workers_find_their_workplaces()
    {
        // The worker is of the fighter's own kind, 1001, and his child. The skill is the other
        // child, so selecting by 1001 can find only the worker.
        var worker = _stage.Spawn(ActionStage.Fighter, _stage.Me);
        const string Find = """{ "$type": "SkillGetOccupyWorkEntityAction", "Write": { "Scope": "Track", "Index": 3 } }""";
        Assert.Equal("Failed", _stage.Play(Find));
        // Place 3 of the track hands the worker from one action to the next. The last action
        // clears it again; otherwise the worker's id would show up among the changes and the
        // result would not be empty.
        Assert.Equal("", _stage.Play($$"""
            { "$type": "SkillSelectSubEntityByIdAction", "Asset": "1001", "Write": { "Scope": "Track", "Index": 3 } },
            { "$type": "SkillCityRobotOccupyAction", "Robot": { "Scope": "Track", "Index": 3 } },
            { "$type": "SkillSetCityWorkStateEntityAction", "Entity": { "Scope": "Track", "Index": 3 }, "State": "Working" },
            { "$type": "SkillCityWorkStateCondition", "Entity": { "Scope": "Track", "Index": 3 }, "State": "Working" },
            { "$type": "SkillSetBlackboardAction", "Index": { "Scope": "Track", "Index": 3 } }
            """));
        // Occupying links both sides: the workplace knows its worker and the worker his workplace.
        Assert.Equal(worker, _stage.World.Get<OccupyWorkEntity>(_stage.Me).Value);
        Assert.Equal(_stage.Me, _stage.World.Get<OccupyWorkEntity>(worker).Value);
        Assert.Equal(CityWorkState.Working, _stage.World.Get<RobotEntity>(worker).WorkState);
        // The text now holds the id of the entity found, so the test asks only that the action no
        // longer fails.
        Assert.NotEqual("Failed", _stage.Play(Find));
        // Only the worker was set to Working. Without an Entity the condition is not asked of him,
        // and fails.
        Assert.Equal("Failed", _stage.Play("""{ "$type": "SkillCityWorkStateCondition", "State": "Working" }"""));
    }

    [Fact]
    public void A_building_is_worked_on_only_while_there_is_work()
    {
        const string Build = """{ "$type": "SkillBuildingEntityAction" }""";
        // The timer is still at its default here, so there is nothing left to build.
        Assert.Equal("Failed", _stage.Play(Build));
        _stage.World.Set(_stage.Me, new ConstructionTimer { End = 300, Timer = 120 });
        // Current is what remains, 300 - 120 = 180, and Max is the whole 300. Building starts the
        // timer but does not advance it within this frame.
        Assert.Equal("[0] 180, [1] 300", _stage.Play($$"""
            { "$type": "SkillSetBuildActorStatusActionAction", "Type": "UnderConstruction", "work": "Repair" }, {{Build}},
            { "$type": "SkillSelectConstructionTimerEntityCountAction", "Current": { "Scope": "Track" },
              "Max": { "Scope": "Track", "Index": 1 } }
            """));
        Assert.Equal(ConstructionWorkType.Repair, _stage.World.Get<ConstructionState>(_stage.Me).WorkType);
        Assert.True(_stage.World.Get<ConstructionTimer>(_stage.Me).Start);
    }

    [Fact]
    public void A_pile_is_searched_for_its_time()
    {
        // The fighter is a pile, so the check fails unless IsDebrisPilesEntity asks for one.
        Assert.Equal("Failed", _stage.Play("""{ "$type": "SkillCheckDebrisPilesEntityAction" }"""));
        Assert.Equal("", _stage.Play("""
            { "$type": "SkillCheckDebrisPilesEntityAction", "IsDebrisPilesEntity": true },
            { "$type": "SkillSearchDebrisPilesEntityAction" }
            """));
        // The authored Time of 2 becomes an End of 60, which is 30 for each unit.
        Assert.Equal(60, _stage.World.Get<CityTimer>(_stage.Me).End);
        Assert.True(_stage.World.Get<CityTimer>(_stage.Me).Started);
        Assert.Equal(CityWorkState.Working, _stage.World.Get<DebrisPilesEntity>(_stage.Me).State);
    }

    /// <summary>The fighter has two warehouses for item 7, his skill being one of them. The newest is filled first.</summary>
    [Theory]
    [InlineData("""{ "$type": "SkillSpawnWarehouseResourceAction", "ItemKey": 7, "Value": 30, "Surplus": { "Scope": "Track" } }""",
        "[0] 10", 100, 50)]
    [InlineData("""{ "$type": "SkillSpawnWarehouseResourceAction", "ItemKey": 7, "Value": -90 }""", "", 0, 50)]
    [InlineData("""{ "$type": "SkillSpawnWarehouseResourceAction", "ItemKey": 8 }""", "Failed", 80, 50)]
    [InlineData("""{ "$type": "SkillConsumeWarehouseResourcesAction", "NeedItems": [{ "ItemType": 7, "Value": 90 }] }""", "", 0, 40)]
    [InlineData("""{ "$type": "SkillConsumeWarehouseResourcesAction", "NeedItems": [{ "ItemType": 7, "Value": 131 }] }""",
        "Failed", 80, 50)]
    [InlineData("""
        { "$type": "SkillConsumeWarehouseResourcesAction", "FailedOption": "ConsumeRemain",
          "NeedItems": [{ "ItemType": 7, "Value": 131 }] }
        """, "", 0, 0)]
    public void Items_go_into_warehouses_and_out(string action, string result, int newer, int older)
    {
        // Spawned after the skill, this warehouse is the newest and comes first. Giving 30 fills
        // it from 80 to 100 and reports 10 as surplus, while taking 90 empties it; neither passes
        // the rest on to the older one. Consuming does go on: 90 takes 80 here and 10 from the
        // skill, leaving 40. Together they hold 130, so 131 fails and takes nothing, unless
        // ConsumeRemain lets it take what there is.
        var warehouse = _stage.Spawn(ActionStage.Shot, _stage.Me);
        _stage.World.Set(warehouse, new WarehouseEntity { ItemKey = 7, MaxStorageCapacity = 100, CurrentStorage = 80 });
        _stage.World.Set(_stage.Launcher, new WarehouseEntity { ItemKey = 7, MaxStorageCapacity = 100, CurrentStorage = 50 });
        Assert.Equal(result, _stage.Play(action));
        Assert.Equal(newer, _stage.World.Get<WarehouseEntity>(warehouse).CurrentStorage);
        // Surplus is the stock here and not the free room, as the case with 40 left shows. A track
        // starts with zeros and an unchanged place is not named, so the part for an empty
        // warehouse is cut from the expected text.
        Assert.Equal($"[0] {older}, [1] 100".Replace("[0] 0, ", ""), _stage.Play("""
            { "$type": "SkillSelectWarehouseEntityCountAction", "Entity": "Launcher", "Surplus": { "Scope": "Track" },
              "Max": { "Scope": "Track", "Index": 1 } }
            """));
    }

    private class Gives<T> : EmptyComponentWrapper<T> where T : unmanaged, IEntityComponent;
}
