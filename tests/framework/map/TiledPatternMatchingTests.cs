/*
 * Checks the system that looks for patterns on the map and gives the skills that own them an input
 * at the place found. Every skill is an entity of its own kind, made by AddSkill with a pattern of
 * one row. The test first lets the buildings settle without a main player, then sets one and reads
 * the LauncherInput of each skill for that frame. Skills compete for buildings by priority, and a
 * building that one has used doesn't serve another.
 */
using Engine.Entities;
using Framework.Map;
using Framework.World;

namespace Framework.Tests.Map;

public sealed unsafe class TiledPatternMatchingTests : IDisposable
{
    private const int FirstSkill = 1200;

    private readonly TileStage _stage = new(["......", "......", "......"], new TiledPatternMatchingSystemWrapper());

    public void Dispose() => _stage.Dispose();

    /// <summary>
    /// Each skill wants some buildings side by side: "2@5" are two of them with priority 5. Buildings stand in the sketch where there is a
    /// b.
    /// </summary>
    [Theory]
    [InlineData("......|.bb...|......", "2@0", "1,1")]
    [InlineData("......|.b....|......", "2@0", "")]
    [InlineData("......|.bbb..|......", "2@0", "1,1")]
    [InlineData("......|.bbb..|......", "2@2 3@5", "- 1,1")]
    [InlineData("......|.bbb..|......", "2@5 3@2", "1,1 -")]
    [InlineData("bb....|......|.bb...", "2@0", "1,0")]
    [InlineData("......|.bb...|......", "1@3 2@1", "1,1 -")]
    public void Skills_are_launched_where_their_patterns_stand(string sketch, string skills, string places)
    {
        // The characters at 0 and 2 are read as digits, so length and priority must each have one
        // digit. Each skill gets its own kind number, counted up from FirstSkill.
        var patterns = skills.Split(' ').Select((skill, i) => AddSkill(FirstSkill + i, skill[0] - '0', skill[2] - '0')).ToArray();
        _stage.World.Tick();
        var rows = sketch.Split('|');
        for (var y = 0; y < rows.Length; y++)
        {
            for (var x = 0; x < rows[y].Length; x++)
            {
                // Rows are turned over as in TileStage.Read, so the last row of the sketch is y =
                // 0.
                if (rows[^(y + 1)][x] == 'b')
                    _stage.Ask(TileStage.Building, TileOccupier.Raw(_stage.Rect(x, y), false));
            }
        }
        _stage.World.Tick(2);
        Assert.All(patterns, pattern => Assert.Equal(0, _stage.World.Get<LauncherInput>(pattern).Frame));

        // Nobody has moved, but now there is somebody for whom the skills act.
        _stage.World.World.SetSingleton(new MainPlayerComponent(_stage.MapEntity));
        _stage.World.Tick();
        var frame = _stage.World.World.Time.Frame;
        // With three buildings, "2@2 3@5" gives all of them to the longer skill. With "2@5 3@2"
        // the shorter one takes 1,1 and 2,1, and the one left over is too few. Of two places that
        // fit, the nearer row wins.
        Assert.Equal(places, string.Join(' ', patterns.Select(Write)));
        _stage.World.Tick();
        // The pattern still stands, but a launch isn't repeated in the next tick.
        Assert.All(patterns, pattern => Assert.True(_stage.World.Get<LauncherInput>(pattern).Frame <= frame));

        string Write(Entity pattern)
        {
            var input = _stage.World.Get<LauncherInput>(pattern);
            // Among several skills a dash keeps each answer at the position of its skill.
            if (!input.HasInput(frame))
                return patterns.Length > 1 ? "-" : "";
            Assert.Equal((EntityAbbr)_stage.MapEntity, input.Master);
            return $"{input.Rect.Min.x},{input.Rect.Min.y}";
        }
    }

    private Entity AddSkill(int kind, int length, int priority)
    {
        // Matches a tile on which anybody stands: "no occupier", inverted. The pattern has no
        // Block, so this one rule holds for its whole length.
        var isTaken = TiledItemMatchOptions.MatchEmptyOccupier | TiledItemMatchOptions.InverseOccupierMatch;
        var pattern = new TiledPatternData
        {
            Priority = priority,
            patternSize = new(length, 1),
            tileSize = new(length, 1),
            Rule0 = new() { Options = isTaken },
        };
        _stage.Kinds.Add(kind, new EntityStaticWrapper(), new TiledPatternWrapper { data = pattern });
        return _stage.Find(_stage.Ask(kind));
    }
}
