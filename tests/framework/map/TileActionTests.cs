/*
 * Plays skills that search, take and change tiles, and checks that the map and its occupiers
 * agree. A building is recorded twice, as the Rect of its TileOccupier and as Occupied on the
 * tiles it covers, and the tests compare the two. The first test plays its actions on an
 * ActionStage; the others use a TileStage, where WriteSkill registers a kind from JSON, Ask spawns
 * it and Launch makes it act, in that order.
 */
using Engine.Entities;
using Engine.Maths;
using Framework.Combat;
using Framework.Map;
using Framework.Tests.Actions;
using Framework.World;

namespace Framework.Tests.Map;

public sealed unsafe class TileActionTests
{
    private const int Skill = 1103;

    private static readonly ICombatSystemWrapper[] Skills = [new SkillSystemWrapper { Capacity = 256 }, new DamageSystemWrapper()];

    /// <summary>Somebody on tile 2,1 looks left out right, who faces as it says; the map is 6 tiles wide and 4 deep.</summary>
    [Theory]
    [InlineData(TileDirection.Up, "Start: [1, 0]", "3,1")]
    [InlineData(TileDirection.Left, "Start: [1, 0]", "2,2")]
    [InlineData(TileDirection.Bottom, "Start: [1, 0]", "1,1")]
    [InlineData(TileDirection.Up, "Start: [0, 0]", "Failed")]
    [InlineData(TileDirection.Up, "Start: [1, 0], Count: [3, 1]", "4,1")]
    [InlineData(TileDirection.Left, "Space: Absolute, Start: [1, 1], Count: [3, 3]", "2,0")]
    [InlineData(TileDirection.Up, "Space: Absolute, Start: [1, 2], Count: [3, 3]", "Failed")]
    public void A_place_is_found_around_who_looks_for_it(TileDirection direction, string fields, string place)
    {
        using var stage = new ActionStage(new TiledMapInitializeSystemWrapper());
        var sketch = Enumerable.Repeat("......", 4).ToArray();
        stage.Kinds.Add(TileStage.Ground, new EntityStaticWrapper(),
            new ActorEntityWrapper(), new TiledMapWrapper { data = TileStage.Read(sketch) });
        var ground = stage.Spawn(TileStage.Ground);
        var map = stage.World.Get<TiledMap>(ground).Map;
        // Start turns with who looks: [1, 0] is one tile along x for Up, along y for Left and back
        // along x for Bottom, which leads from 2,1 to 3,1, 2,2 and 1,1. [0, 0] is the tile he
        // stands on, which is occupied, so the search fails.
        var rect = new TiledRect(ground, direction, new int2(2, 1), new int2(1, 1));
        stage.World.Set(stage.Me, new TileOccupier { MapEntity = ground, Rect = rect });
        map.Occupy(rect, stage.Me);
        stage.Spawn(ActionStage.Shot); // From then on the world finds the new component.

        // Makes JSON of the short form. Space needs quotes round its value too, Start and Count
        // only round their names.
        fields = string.Join(", ", fields.Split(", ").Select(part => part.Replace("Space: Absolute", "\"Space\": \"Absolute\"")))
            .Replace("Start:", "\"Start\":").Replace("Count:", "\"Count\":");
        var result = stage.Play($$"""
            { "$type": "SkillSearchTileRectAction", {{fields}}, "Write": { "Scope": "Track" } },
            { "$type": "SkillResetOccupierTiledRectAction", "Rect": { "Scope": "Track" } }
            """);
        Assert.Equal(place == "Failed", result.Contains("Failed"));
        var now = stage.World.Get<TileOccupier>(stage.Me).Rect;
        Assert.Equal(place == "Failed" ? "2,1" : place, $"{now.Min.x},{now.Min.y}");
        Assert.Equal((EntityAbbr)stage.Me, map[now.Min]->Occupied);
    }

    [Fact]
    public void Many_who_look_in_one_tick_get_places_of_their_own()
    {
        // The 16 by 12 tiles hold 96 buildings of 2 by 1 at most, so 200 seekers can't all
        // succeed.
        const int Seekers = 200, Places = 96;
        using var stage = new TileStage([.. Enumerable.Repeat(new string('.', 16), 12)], workers: 4, Skills);
        WriteSkill(stage, $$"""
            { "$type": "SkillSearchTileRectInMapAction",
              "Require": { "patternSize": [2, 1], "tileSize": [2, 1] }, "Write": { "Scope": "Track" } },
            { "$type": "SkillSpawnEntityAction", "Entity": "{{TileStage.Building}}", "Camp": "FixedA", "Postprocess": [
                { "$type": "EntityTiledRectPostprocessorAction", "Rect": { "Scope": "Track" } } ] }
            """);
        var seekers = Enumerable.Range(0, Seekers).Select(_ => stage.Ask(Skill)).ToArray();
        stage.World.Tick(2);
        // All are launched for the same frame, so they compete for the same free tiles in one
        // tick, with four workers.
        foreach (var seeker in seekers)
            Launch(stage, stage.World.World.EntitySystem.Nodes.IdEntities[seeker], stage.MapEntity, default);
        stage.World.Tick(2);

        var owners = new Dictionary<EntityAbbr, int>();
        foreach (var tile in stage.Map.Tiles)
        {
            if (tile.Occupied.NotNull)
                owners[tile.Occupied] = owners.GetValueOrDefault(tile.Occupied) + 1;
        }
        Assert.InRange(owners.Count, Places / 2, Places);
        // Had two buildings been given the same tile, one of them would count fewer than two. The
        // next check finds buildings that exist without owning a tile.
        Assert.All(owners.Values, count => Assert.Equal(2, count));
        Assert.Equal(owners.Count, CountBuildings(stage));
    }

    /// <summary>Buildings come, go, move and turn, also to where others stand.</summary>
    [Theory]
    [InlineData(1)]
    [InlineData(2)]
    public void Tiles_stay_true_whatever_happens(int seed)
    {
        using var stage = new TileStage([.. Enumerable.Repeat(new string('.', 12), 9)], Skills);
        WriteSkill(stage, """{ "$type": "SkillResetOccupierTiledRectAction" }""");
        var skill = stage.Find(stage.Ask(Skill));
        var random = new Random(seed);
        var standing = new Dictionary<Entity, TiledRect>();
        var moves = 0;
        for (var i = 0; i < 5000; i++)
        {
            var rect = stage.Rect(random.Next(-1, 12), random.Next(9),
                random.Next(1, 4), random.Next(1, 4), (TileDirection)random.Next(4));
            // An index beyond those standing gives default and so a new building: with 10 standing
            // 20 of 30 draws build, with 30 none, so there are no more than that.
            var someone = standing.Keys.ElementAtOrDefault(random.Next(30));
            if (someone == default)
            {
                // Asked before the building is listed, or it would be in its own way. One that
                // finds no room still exists, with an empty rect.
                var isFree = IsFree(default, rect);
                standing.Add(stage.Build(rect), isFree ? rect : TiledRect.Empty);
            }
            else if (random.Next(4) == 0)
            {
                stage.Remove(someone);
                standing.Remove(someone);
                stage.World.Tick(2);
            }
            else
            {
                if (random.Next(10) == 0)
                    rect = TiledRect.Empty;
                // A Min.x below 0 takes the building off the map, which is possible wherever
                // others stand. An impossible move is tried once in 20 and must change nothing, so
                // standing keeps the old rect.
                var isPossible = rect.Min.x < 0 || IsFree(someone, rect);
                // Each that isn't fills the log.
                if (!isPossible && random.Next(20) != 0)
                    continue;
                if (isPossible)
                    standing[someone] = rect.Min.x < 0 ? TiledRect.Empty : rect;
                Launch(stage, skill, someone, rect);
                stage.World.Tick();
                moves++;
            }
            stage.World.Errors.Clear();
            Compare();
        }
        Assert.True(moves > 1000);

        // Max belongs to the rect, so two overlap when neither begins after the other ends, on
        // both axes: x 2 to 4 and x 4 to 5 share column 4. The mover is left out, as it may slide
        // over its own tiles.
        bool IsFree(Entity mover, TiledRect rect) => !rect.IsEmpty && !rect.OutOfBounds(stage.Map.Cells) && !standing.Any(other =>
            other.Key != mover && !other.Value.IsEmpty && other.Value.Min.x <= rect.Max.x && rect.Min.x <= other.Value.Max.x
            && other.Value.Min.y <= rect.Max.y && rect.Min.y <= other.Value.Max.y);

        void Compare()
        {
            // Tiles that nobody has stay default, so the last loop also finds what a building left
            // behind. The index goes row by row: with 12 columns tile 3,2 is 3 + 2 * 12 = 27.
            var expected = new EntityAbbr[stage.Map.Count];
            foreach (var (entity, rect) in standing)
            {
                Assert.Equal(rect.IsEmpty ? TiledRect.Empty : rect, stage.World.Get<TileOccupier>(entity).Rect);
                if (rect.IsEmpty)
                    continue;
                Assert.Equal(stage.Map.RectCenter(rect), stage.World.Get<Translation>(entity).Value);
                for (int y = rect.Min.y; y <= rect.Max.y; y++)
                {
                    for (int x = rect.Min.x; x <= rect.Max.x; x++)
                        expected[x + y * stage.Map.Cells.x] = entity;
                }
            }
            for (var i = 0; i < expected.Length; i++)
                Assert.Equal(expected[i], stage.Map[i]->Occupied);
        }
    }

    /// <summary>
    /// With two dollar signs only double braces are filled in, and single ones stay JSON. This has
    /// to run before Skill is first asked for.
    /// </summary>
    private static void WriteSkill(TileStage stage, string actions) => stage.Kinds.Read($$"""
        { "$type": "EntityDataAsset", "$id": {{Skill}}, "data": { "components": [ { "$type": "EntityStaticWrapper" },
            { "$type": "LauncherWrapper", "data": { "Action": { "_Actions": [
                { "$type": "NativeActionSequence", "_Actions": [ {{actions}} ] } ] } } } ] } }
        """);

    private static void Launch(TileStage stage, Entity skill, Entity master, TiledRect rect)
    {
        var input = stage.World.Get<LauncherInput>(skill);
        // The launch is due in the next frame, so a caller has to tick before there is a result to
        // see.
        input.Launch(master, stage.World.World.Time.Frame + 1, rect, []);
        stage.World.Set(skill, input);
    }

    private static int CountBuildings(TileStage stage) =>
        stage.World.Entities.GetQuery(new QueryDescription().NotDisposing().All<TileOccupier>()).Count;
}
