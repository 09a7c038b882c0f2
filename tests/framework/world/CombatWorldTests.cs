/*
 * Runs whole combat worlds on a WorldStage and checks when their systems are created, ticked,
 * rendered and destroyed, and how real time becomes ticks. Tick goes straight through a number of
 * ticks, while RunFrame passes seconds, from which the world works out how many ticks are due. The
 * note systems write what happens to them into the static Notes, which Read returns and empties.
 * As this log outlives a test, some tests read it once just to clear it, before or after their own
 * work.
 */
using System.Text;
using Engine.Content;
using Engine.Entities;
using Engine.Memory;
using Framework.World;
using Tests.Shared;

namespace Framework.Tests.World;

public unsafe class CombatWorldTests
{
    [Theory]
    [InlineData(0)]
    [InlineData(8)]
    public void Systems_work_on_the_living_in_every_tick(int workers)
    {
        using var stage = new WorldStage(new AgingSystemWrapper { Step = 2 }, new CensusSystemWrapper { Interval = 3 })
        {
            Workers = workers,
        };
        var people = Enumerable.Range(0, 900).Select(level => stage.Create(new EntityLevel(level))).ToArray();
        var census = stage.World.GetEcsSystem<CensusSystem>()!;

        stage.Tick(2);
        // Levels 0 to 899 have grown by 2 in each of two ticks, which makes 4 to 903. The census,
        // due every third tick, hasn't counted yet.
        Assert.Equal(Enumerable.Range(4, 900), people.Select(one => stage.Get<EntityLevel>(one).Value));
        Assert.Equal(0, census.Count);

        // In the third tick the ageing stands still and the census counts. Turning AiSystem on
        // again is enough to bring the ageing back, so that is the tag it goes by.
        stage.World.SetSystemsEnabled(SystemTagMask.AiSystem | SystemTagMask.SkillPassiveProcessor, false);
        stage.Tick();
        Assert.Equal(4, stage.Get<EntityLevel>(people[0]).Value);
        Assert.Equal(900, census.Count);

        stage.World.SetSystemsEnabled(SystemTagMask.AiSystem, true);
        stage.Tick();
        Assert.Equal(6, stage.Get<EntityLevel>(people[0]).Value);
        // The mask starts with all bits set, so only the one still turned off is missing.
        Assert.Equal(~(int)SystemTagMask.SkillPassiveProcessor, stage.World.GetSingleton<SystemEnabledComponent>().Value);
    }

    [Fact]
    public void All_systems_are_there_before_the_first_is_created_and_run_in_the_order_of_their_wrappers()
    {
        Notes.Read();
        var data = new CombatWorldData
        {
            groups =
            {
                new CombatOutputGroupWrapper { systems = { new FirstNoteWrapper(), new NativeNoteWrapper(), new LastNoteWrapper() } },
                new CombatInputGroupWrapper { m_Enabled = false, systems = { new AgingSystemWrapper() } },
                new CombatInitializeGroupWrapper { systems = { new EmptyNoteWrapper(), new PlayedNoteWrapper() } },
            },
        };
        Notes.Read(); // what the tests before have left
        using (var stage = new WorldStage(CombatRuntimeType.Simulation, data))
        {
            // The first system already finds the last one while it is being created, so all
            // instances exist before any create runs.
            Assert.Equal("first-finds-LastNote create-first create-native create-last", Notes.Read());
            stage.Tick();
            // Input comes before the ticks of all systems and rendering after them. A frame of no
            // time brings no tick but is still rendered.
            Assert.Equal("input-last tick-first tick-native tick-last render-first", Notes.Read());
            stage.RunFrame(0);
            Assert.Equal("render-first", Notes.Read());

            // FindSystem also accepts a base type and gives the first match in order, while
            // GetEcsSystem wants the exact type and gives null for Note.
            Assert.Same(stage.World.FindSystem<FirstNote>(), stage.World.FindSystem<Note>());
            Assert.Null(stage.World.GetEcsSystem<Note>());
            Assert.Equal(1, stage.World.GetSingleton<EntityLevel>().Value);
            Assert.Same(stage.World, stage.Entities.GetManaged<WorldNodeContext>(stage.World.Singleton)!.Value);
            Assert.False(stage.Entities.Has<EntityTarget>(stage.World.Singleton));
        }
        // Checked behind the using block, as the systems are destroyed with the stage, in the
        // reverse order of their creation.
        Assert.Equal("destroy-last destroy-native destroy-first", Notes.Read());
    }

    [Fact]
    public void A_system_that_throws_loses_its_turn_alone()
    {
        using var stage = new WorldStage(new FirstNoteWrapper(), new LastNoteWrapper());
        Notes.Read();
        stage.World.GetEcsSystem<FirstNote>()!.Doing = () => throw new InvalidOperationException("No time.");

        stage.Tick(2);
        // The failing system has its turn again in the second tick, and the others run in both.
        Assert.Equal("input-last tick-first tick-last render-first input-last tick-first tick-last render-first", Notes.Read());
        Assert.Contains("No time.", stage.ReadError());
    }

    /// <summary>At 20 ticks a second.</summary>
    [Theory]
    [InlineData(1, new[] { 0.05 }, 1, 0)]
    [InlineData(1, new[] { 0.03, 0.03, 0.03 }, 1, 0.8)]
    [InlineData(1, new[] { 0.5, 0.04 }, 2, 0.8)]
    [InlineData(4, new[] { 0.05, 0.08 }, 10, 0.4)]
    [InlineData(0.0005f, new[] { 0.05, 0.05 }, 0, 0)]
    public void Ticks_come_with_time(float speed, double[] frames, int ticks, double rest)
    {
        using var stage = new WorldStage(CombatRuntimeType.Normal, new() { TickRate = 20 });
        stage.World.PlaySpeed = speed;
        foreach (var frame in frames)
            stage.RunFrame(frame);

        Assert.Equal(ticks, stage.World.Time.Frame);
        Assert.Equal(ticks, stage.World.GetSingleton<CombatTime>().Frame);
        Assert.Equal(rest, stage.World.Interpolate, 0.0001);
        Assert.Equal(frames[^1], stage.World.RealDelta, 0.0001);
    }

    [Fact]
    public void A_world_that_stands_still_takes_no_time()
    {
        using var stage = new WorldStage(new FirstNoteWrapper());
        // Pauses from within the second tick. A frame of 0.1 seconds is worth three ticks here, so
        // the third must not follow.
        stage.World.GetEcsSystem<FirstNote>()!.Doing = () =>
        {
            if (stage.World.Time.Frame == 2)
                stage.World.Pause(this);
        };
        stage.RunFrame(0.1);
        Assert.Equal(2, stage.World.Time.Frame);
        // Five seconds while paused bring no tick, and Delta is cut to 0.1. After Resume this time
        // isn't made up for: the short frame behind it brings no tick either.
        stage.RunFrame(5);
        Assert.Equal(0.1f, stage.World.Delta);
        stage.World.Resume(this);
        stage.RunFrame(0.01);
        Assert.Equal(2, stage.World.Time.Frame);
        Assert.Equal(0.01f, stage.World.RealDelta);
        Notes.Read();
    }

    /// <summary>How many times as fast as real time the world runs after two others have dealt with it.</summary>
    [Theory]
    [InlineData("menu stops, menu resumes", 1)]
    [InlineData("hint stops, menu stops, hint resumes", 0)]
    [InlineData("hint stops, menu stops, menu resumes", 0)]
    [InlineData("hint stops, menu stops, menu resumes, hint resumes", 1)]
    [InlineData("menu stops, menu stops, menu resumes", 1)]
    [InlineData("menu stops, hint resumes", 0)]
    [InlineData("hint resumes, menu stops", 0)]
    [InlineData("hint pauses, menu stops, menu resumes", 0)]
    [InlineData("hint freezes, menu stops, menu resumes", 0)]
    [InlineData("hint freezes, menu pauses, hint resumes", 0)]
    [InlineData("speed 3, hint stops, menu stops, hint resumes, menu resumes", 3)]
    [InlineData("speed 3, menu pauses, menu resumes", 3)]
    [InlineData("speed 3, hint freezes, menu stops, speed 2, hint resumes, menu resumes", 2)]
    [InlineData("menu stops, speed 0, menu resumes", 0)]
    public void Only_who_has_stopped_a_world_lets_it_go_on(string deeds, int speed)
    {
        using var stage = new WorldStage(CombatRuntimeType.Normal, new() { TickRate = 20 });
        foreach (var deed in deeds.Split(", "))
        {
            // Split makes new strings, so "menu" in two deeds is equal but not the same object:
            // holders are told apart by equality. For "speed 3" the second word is the number,
            // which ends up in the default branch.
            var (who, what) = (deed.Split(' ')[0], deed.Split(' ')[1]);
            switch (what)
            {
                case "stops": stage.World.Stop(who); break;
                case "pauses": stage.World.Pause(who); break;
                case "freezes": stage.World.Freeze(who); break;
                case "resumes": stage.World.Resume(who); break;
                default: stage.World.PlaySpeed = int.Parse(what); break;
            }
            stage.RunFrame(0.01);
        }
        // Taken after the deeds, as their own short frames may already have brought a tick. The 20
        // frames below last one second, so at rate 20 the difference is 20 times the speed.
        var before = stage.World.Time.Frame;
        for (var i = 0; i < 20; i++)
            stage.RunFrame(0.05);
        Assert.Equal(speed * 20, stage.World.Time.Frame - before);
        Assert.Equal(speed > 0, stage.World.IsRunning);
    }

    [Fact]
    public void A_world_ends_in_the_midst_of_its_tick()
    {
        using var stage = new WorldStage(new FirstNoteWrapper(), new LastNoteWrapper());
        Notes.Read();
        // The world ends while its first system ticks: the last one gets no turn, nothing is
        // rendered, and the systems are destroyed at once. The stage is disposed after that as
        // well, and this must do no harm.
        stage.World.GetEcsSystem<FirstNote>()!.Doing = stage.End;
        stage.RunFrame(0.1);
        Assert.Equal("input-last tick-first destroy-last destroy-first", Notes.Read());
    }

    [Theory]
    [InlineData(0)]
    [InlineData(8)]
    public void A_frame_leaves_no_garbage(int workers)
    {
        using var stage = new WorldStage(new AgingSystemWrapper(), new CensusSystemWrapper()) { Workers = workers };
        stage.Create(new EntityLevel(1));
        // Runs long enough beforehand that what is allocated only at the start isn't measured.
        stage.Tick(50);
        stage.Wind(0.1);
        Garbage.AssertNone(stage.World.Update);
        // 50 ticks before and 3 in the measured update, 0.1 seconds at 30 a second. This makes
        // sure that the update had work to do.
        Assert.Equal(53, stage.World.Time.Frame);
    }

    /// <summary>
    /// Cut towards zero and not rounded: 0.99 * 30 = 29.7 becomes 29, and -1.5 becomes -1.
    /// </summary>
    [Theory]
    [InlineData(0.1f, 3)]
    [InlineData(0.99f, 29)]
    [InlineData(-0.05f, -1)]
    public void Seconds_of_content_become_whole_ticks(float seconds, int ticks) =>
        Assert.Equal(ticks, new CombatTick(30).Convert2Frame(seconds));

    [Fact]
    public void A_life_has_its_phases()
    {
        using var stage = new WorldStage(new FirstNoteWrapper());
        var system = stage.World.GetEcsSystem<FirstNote>()!;
        // A created entity has EntityLived and is active. With EntitySpawning it counts as
        // spawning instead, and without EntityLived as being disposed of. NotDispose takes the
        // first two together.
        var old = stage.Create(new EntityLevel());
        var born = stage.Create(new EntityLevel());
        stage.Set(born, new EntitySpawning());
        var gone = stage.Create(new EntityLevel());
        stage.Entities.Remove<EntityLived>(gone);

        Assert.Equal([old], Find(system.ActiveQueryRO<EntityLevel>()));
        Assert.Equal([born], Find(system.SpawningQueryRO<EntityLevel>()));
        Assert.Equal([gone], Find(system.DisposingQueryRO<EntityLevel>()));
        Assert.Equal([old, born], Find(system.NotDispose(CombatSystem.RO<EntityLevel>())));
        // Excludes the level that all three have, so nothing is found. The access asked for makes
        // no difference: queries for reading and for writing are equal.
        Assert.Empty(Find(system.ActiveQuery(CombatSystem.EX<EntityLevel>())));
        Assert.Equal(system.ActiveQueryRO<EntityLevel>(), system.ActiveQuery(CombatSystem.RW<EntityLevel>()));
        Notes.Read();

        static Entity[] Find(EntityQuery query)
        {
            var found = query.ToArray(AllocatorKind.Temporary);
            // Copied into an array of its own, because the found memory is given back before the
            // return.
            var entities = new Span<Entity>(found.GetArray, found.Count).ToArray();
            found.Dispose();
            return entities;
        }
    }

    [Fact]
    public void Content_describes_a_world()
    {
        // Both must be registered before the text is read, as its types are looked up by bare
        // name, and the ageing wrapper isn't in the same assembly as the world.
        ContentAssembly.Register(typeof(CombatWorld).Assembly);
        ContentAssembly.Register(typeof(WorldStage).Assembly);
        var json = """
            {
              "$type": "CombatWorldAsset",
              "data": {
                "Name": "Field",
                "TickRate": 20,
                "groups": [
                  { "$type": "CombatSimulationGroupWrapper", "systems": [ { "$type": "AgingSystemWrapper", "Step": 3 } ] }
                ]
              }
            }
            """;
        var authored = AuthoredValue.Parse(Encoding.UTF8.GetBytes(json), "field.json");
        var asset = (CombatWorldAsset)new RecordReader(new NoAssets()).ReadAsset(authored);
        using var stage = new WorldStage(CombatRuntimeType.Normal, asset.data);
        var entity = stage.Create(new EntityLevel(1));
        stage.Tick(2);
        // 1 + 2 * 3: the step from the text has reached the system, and so has the tick rate
        // below.
        Assert.Equal(7, stage.Get<EntityLevel>(entity).Value);
        Assert.Equal(20, stage.World.Tick.Rate);
    }
}
