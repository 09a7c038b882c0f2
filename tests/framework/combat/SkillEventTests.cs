/*
 * Runs skills in a small simulated world and checks which events launch them, in which frame and
 * how often. A test writes kinds as JSON into a SkillStage, spawns them, brings an event about and
 * ticks; the actions leave notes of the form frame:number, which are compared with the expected
 * frames. The notes are static, unlike the stage: ActionNotes.Read hands them out and empties
 * them, ActionNotes.All leaves them in place. Spawn and Give tick once themselves, so a frame
 * number taken before such a call is one behind afterwards. Authored seconds run at 30 ticks each,
 * so 0.1 is three ticks.
 */
using Engine.Entities;
using Framework.Tests.Actions;
using Framework.World;
using static Framework.Tests.Combat.SkillStage;

namespace Framework.Tests.Combat;

public sealed unsafe class SkillEventTests : IDisposable
{
    private const int Skill = 2000;

    /// <summary>
    /// xunit makes a new instance of the class for each test case, so no world is shared between
    /// cases.
    /// </summary>
    private readonly SkillStage _stage = new();

    public void Dispose() => _stage.Dispose();

    /// <summary>
    /// The trigger's diameter of 10 reaches 5 from the tower, so an enemy at 20 is out and one at 3
    /// is in. The timer of 0.1 s is three ticks, hence a shot in the second, fifth and eighth tick
    /// after the move.
    /// </summary>
    [Fact]
    public void A_tower_shoots_at_who_is_within_its_reach()
    {
        _stage.Write(1001, """
            { "$type": "ActorEntityWrapper" }, { "$type": "PhysicsTriggerCylinderWrapper", "Diameter": 10, "Height": 4, "Capacity": 1 }
            """, """
            { "Asset": { "data": { "Name": "Bolt", "components": [ { "$type": "EntityStaticWrapper" },
                { "$type": "LauncherWrapper", "data": { "Action": { "_Actions": [
                  { "$type": "NativeActionSequence", "Apply2": "Target", "_Actions": [
                    { "$type": "SkillSpawnEntityAction", "Entity": { "Asset": "1003" }, "Parent": "Master", "Target": "My" } ] } ] } } },
                { "$type": "LauncherEventListenerWrapper", "Listen": "Parent", "Events": "ON_COLLISION_UPDATE", "Timer": 0.1 } ] } } }
            """);
        _stage.Write(1002, """{ "$type": "ActorEntityWrapper" }, { "$type": "PhysicsBodyCylinderWrapper" }""");
        _stage.Write(1003, """{ "$type": "TargetTriggerWrapper" }""");

        _stage.Spawn(1001);
        var enemy = _stage.Spawn(1002);
        _stage.Stage.Set(enemy, new Translation { Value = new(20, 0, 0) });
        Assert.Equal([0, 0, 0], CountShots(3));
        // The shot at whom it has just noticed is there in the next tick.
        _stage.Stage.Set(enemy, new Translation { Value = new(3, 0, 0) });
        Assert.Equal([0, 1, 1, 1, 2, 2, 2, 3], CountShots(8));
        _stage.Stage.Set(enemy, new Translation { Value = new(20, 0, 0) });
        Assert.Equal([3, 3, 3, 3], CountShots(4));

        // Lazy: the ticks run only while Assert.Equal walks the sequence. Shots are told by their
        // TargetTrigger, so a Hero, which has one too, must not be spawned here.
        IEnumerable<int> CountShots(int ticks)
        {
            var shots = _stage.Stage.Entities.GetQuery(new QueryDescription().All(CombatSystem.RO<TargetTrigger>()));
            for (var i = 0; i < ticks; i++)
            {
                _stage.Stage.Tick();
                yield return shots.Count;
            }
        }
    }

    /// <summary>
    /// The hero comes back 0.1 s after its death, so one kill and 12 ticks lead through both dying
    /// and resurgence. The expected frame is read from the node's own state while ticking.
    /// </summary>
    [Theory]
    [InlineData("ON_BIRTH", EntityLiveState.Born)]
    [InlineData("ON_DEATH", EntityLiveState.Dying)]
    [InlineData("ON_RESURGENCE", EntityLiveState.Resurgence)]
    public void The_moments_of_a_life_are_heard_in_their_frame(string type, EntityLiveState state)
    {
        _stage.WriteSkill(Skill, Track(Note(1)), "", Listener("Parent", type));
        var hero = _stage.Spawn(Hero);
        var expected = "";
        // One that comes as late as this has missed the birth.
        _stage.Spawn(Skill, hero);
        var lived = _stage.Stage.Get<EntityLived>(hero);
        lived.Kill(0);
        _stage.Stage.Set(hero, lived);
        for (var i = 0; i < 12; i++)
        {
            _stage.Stage.Tick();
            if (_stage.Stage.Node(hero)->LiveState == state)
                expected = $"{_stage.Frame}:1";
        }
        Assert.Equal(expected, ActionNotes.Read());
        // Keeps the other two cases from passing with nothing expected and nothing heard.
        Assert.Equal(state == EntityLiveState.Born, expected == "");
    }

    [Theory]
    [InlineData(null, true)]
    [InlineData("Succeed", true)]
    [InlineData("Failed", false)]
    public void A_skill_that_comes_with_its_owner_hears_the_birth_if_its_condition_holds(string? answer, bool isLaunched)
    {
        var condition = answer == null ? "" : $$"""
            , { "$type": "LauncherConditionWrapper",
                "data": { "Action": { "_Actions": [ { "$type": "ReturnActionWrapper", "Return": "{{answer}}" } ] } } }
            """;
        _stage.Write(1001, """{ "$type": "ActorEntityWrapper" }""", $$"""
            { "Asset": { "data": { "Id": 2001, "components": [ { "$type": "EntityStaticWrapper" },
                { "$type": "LauncherWrapper", "data": { "Action": { "_Actions": [ {{Track(Note(1))}} ] } } }
                {{Listener("Parent", "ON_BIRTH")}} {{condition}} ] } } }
            """);
        var hero = _stage.Spawn(1001);
        // Without this the Failed case would also pass if the nested skill had never been spawned.
        Assert.Equal(2001, _stage.Stage.Node(hero)->ChildRoot.By(_stage.Stage.Node(hero), safety: false)->Id);
        // The hero is born in the tick after Spawn returns. The three ticks beyond that show that
        // the birth is heard once.
        var born = _stage.Frame + 1;
        _stage.Stage.Tick(4);
        Assert.Equal(isLaunched ? $"{born}:1" : "", ActionNotes.Read());
    }

    /// <summary>
    /// Each relative is killed in turn and may have Attack 3 afterwards only if it is the one
    /// named. The skill has an EntityNumberWrapper so that, as Self, it has an Attack to write.
    /// </summary>
    [Theory]
    [InlineData("Parent")]
    [InlineData("Self")]
    [InlineData("Group")]
    public void A_skill_listens_to_and_acts_for_whom_it_names(string whom)
    {
        // The track's actions are the master's.
        _stage.WriteSkill(Skill, Track("""{ "$type": "SkillSetEntityNumberAction", "Type": "Attack", "Value": 3 }"""), "", $$"""
            , { "$type": "EntityNumberWrapper" }
            , { "$type": "LauncherEventListenerWrapper", "Listen": "{{whom}}", "Operator": "{{whom}}", "Events": "ON_DEATH" }
            """);
        var (parent, group) = (_stage.Spawn(Hero), _stage.Spawn(Hero));
        var skill = _stage.Spawn(Skill, parent, group);
        _stage.Stage.Tick(2);
        foreach (var (name, entity) in new[] { ("Parent", parent), ("Group", group), ("Self", skill) })
        {
            _stage.Stage.World.Values->Accessor.GetLived(_stage.Stage.Node(entity))->Kill(0);
            _stage.Stage.Tick();
            Assert.Equal(name == whom ? 3 : 0, _stage.Stage.Get<EntityNumber>(entity).Value.Attack);
        }
    }

    /// <summary>
    /// The contact is written by hand, with frames relative to the one about to run. An enter is
    /// heard one frame after it happened, not two. An update is heard when the contact's age fits
    /// the timer: at 0.1 s, or three ticks, an age of 6 is heard and 7 is not. With a timer of one
    /// tick, enter and update fall together and launch twice.
    /// </summary>
    [Theory]
    [InlineData("ON_COLLISION_ENTER", -1, -1, 0, 1)]
    [InlineData("ON_COLLISION_ENTER", -2, -1, 0, 0)]
    [InlineData("ON_COLLISION_EXIT", -9, 0, 0, 1)]
    [InlineData("ON_COLLISION_EXIT", -1, -1, 0, 0)]
    [InlineData("ON_COLLISION_UPDATE", -6, -1, 0.1f, 1)]
    [InlineData("ON_COLLISION_UPDATE", -7, -1, 0.1f, 0)]
    [InlineData("ON_COLLISION_ENTER, ON_COLLISION_UPDATE", -1, -1, 1 / 30f, 2)]
    public void Contacts_are_heard(string type, int begin, int end, float timer, int times)
    {
        var hero = _stage.Spawn(Hero);
        // Lets the hero live long enough that a contact begun nine frames back still falls within
        // its life.
        _stage.Stage.Tick(10);
        _stage.Give(hero, Skill, TargetTrack(Note(1)), "", Listener("Parent", type, timer));
        var frame = _stage.Frame + 1;
        _stage.Stage.Entities.GetBuffer<CollisionEvent>(hero).Add(
            new() { Enter = frame + begin, Exit = end < 0 ? -1 : frame - 1, To = hero });
        _stage.Stage.Tick();
        Assert.Equal(times, ActionNotes.All.Count);
    }

    /// <summary>
    /// The first tick lands the strike. The second launches the listener, which takes the damage
    /// into the track's scope and from there into the master's Attack, where the test can read it.
    /// </summary>
    [Fact]
    public void The_damage_of_the_last_frame_can_be_read()
    {
        var (hero, enemy) = (_stage.Spawn(Hero), _stage.Spawn(Hero));
        _stage.Stage.Set(enemy, new EntityResources { Hp = 100 });
        var strike = _stage.Give(hero, 2001, TargetTrack("""{ "$type": "HitActionWrapper", "Value": 60 }"""));
        _stage.Give(hero, Skill, TargetTrack("""
            { "$type": "SkillGetDamageAction", "Write": { "Scope": "Track" } },
            { "$type": "SkillSetEntityNumberAction", "Entity": "Master", "Type": "Attack", "Value": { "Scope": "Track" } }
            """), "", Listener("Parent", "ON_HIT"));
        _stage.Ask(strike, hero, enemy);
        _stage.Stage.Tick(2);
        Assert.Equal(60, _stage.Stage.Get<EntityNumber>(hero).Value.Attack);
    }

    /// <summary>
    /// The enemy has 100 Hp and a strike takes 60. The first leaves 40, so only 1 and 3 are heard;
    /// the second kills, so 2 joins them. Sorting keeps the order among skills within a frame out
    /// of the check.
    /// </summary>
    [Fact]
    public void Hits_are_heard_by_both_sides_in_the_next_frame()
    {
        var hero = _stage.Spawn(Hero);
        var enemy = _stage.Spawn(Hero);
        _stage.Give(hero, 2001, TargetTrack(Note(1)), "", Listener("Parent", "ON_HIT"));
        _stage.Give(hero, 2002, TargetTrack(Note(2)), "", Listener("Parent", "ON_KILL"));
        _stage.Give(enemy, 2003, TargetTrack(Note(3)), "", Listener("Parent", "ON_STURCT"));
        var strike = _stage.Give(hero, Skill, TargetTrack("""{ "$type": "HitActionWrapper", "Value": 60 }"""));
        _stage.Stage.Set(enemy, new EntityResources { Hp = 100 });

        for (var i = 0; i < 2; i++)
        {
            _stage.Ask(strike, hero, enemy);
            _stage.Stage.Tick();
            Assert.Equal("", ActionNotes.Read());
            _stage.Stage.Tick();
            var heard = i == 0 ? new[] { 1, 3 } : [1, 2, 3];
            Assert.Equal(heard.Select(skill => $"{_stage.Frame}:{skill}"), ActionNotes.All.Order());
            ActionNotes.Read();
        }
    }

    /// <summary>
    /// 0.2 s are six ticks, so the timer alone gives birth + 6 and birth + 12. The bounce and the
    /// reset fall together into birth + 5, yield a single note and do not shift the timer.
    /// </summary>
    [Fact]
    public void Timers_bounces_and_resets_launch_one_instance()
    {
        var hero = _stage.Spawn(Hero);
        var birth = _stage.Frame;
        var skill = _stage.Give(hero, Skill, Track(Note(1)), "", Listener("Parent", "ON_TIMER, ON_REFLECTION, ON_RESET", 0.2f));
        _stage.Stage.Tick(3);
        Assert.Equal("", ActionNotes.Read());
        _stage.Stage.Set(hero, new PhysicsReflectionCounter { ReflectedFrame = birth + 5 });
        _stage.Stage.Node(skill)->SetReset();
        _stage.Stage.Tick();
        Assert.Equal($"{birth + 5}:1", ActionNotes.Read());
        _stage.Stage.Tick(7);
        Assert.Equal($"{birth + 6}:1 {birth + 12}:1", ActionNotes.Read());
    }

    /// <summary>
    /// Both kinds announce their birth, but the filter passes only TypeId 5. Kind 1002 is born
    /// while Spawn(1001) ticks, and 1001 one tick later, which is Frame - 1 at the end, so a note
    /// for 1002 would show an earlier frame.
    /// </summary>
    [Fact]
    public void The_events_of_the_world_are_filtered()
    {
        _stage.Write(1001, """{ "$type": "ActorEntityWrapper" }""", life: """, "Options": "RaiseBirthSystemEvent", "TypeId": 5""");
        _stage.Write(1002, """{ "$type": "ActorEntityWrapper" }""", life: """, "Options": "RaiseBirthSystemEvent", "TypeId": 6""");
        _stage.Kinds.Read("""
            { "$type": "EntityFilterCombinationAsset", "$id": 3000, "data": { "_filters": [ { "MatchType": "TypeId", "TypeId": 5 } ] } }
            """);
        var hero = _stage.Spawn(Hero);
        _stage.Give(hero, Skill, Track(Note(1)), "", """
            , { "$type": "LauncherEventListenerWrapper", "Listen": "System", "SystemEvents": "EntityBirth", "Filter": "3000" }
            """);
        _stage.Spawn(1002);
        _stage.Spawn(1001);
        _stage.Stage.Tick(2);
        Assert.Equal($"{_stage.Frame - 1}:1", ActionNotes.Read());
    }

    /// <summary>
    /// A timer of 0.034 s comes down to one tick, so 200 ticks offer 200 launches. At 50 percent
    /// about 100 are expected, and the bounds leave chance plenty of room.
    /// </summary>
    [Theory]
    [InlineData(100, 200, 200)]
    [InlineData(50, 60, 140)]
    [InlineData(0, 0, 5)]
    public void Events_count_as_often_as_authored(float probability, int least, int most)
    {
        var hero = _stage.Spawn(Hero);
        _stage.Give(hero, Skill, Track(Note(1)), "", Listener("Parent", "ON_TIMER", 0.034f, probability));
        _stage.Stage.Tick(200);
        Assert.InRange(ActionNotes.All.Count, least, most);
    }

    [Theory]
    [InlineData(3600, 100, "A listener's timer goes from 0 to 2184 s, not to 3600.")]
    [InlineData(1, 150, "A probability goes from 0 to 100 percent, not to 150.")]
    public void A_listener_that_would_hear_something_else_is_refused(float timer, float probability, string problem)
    {
        _stage.WriteSkill(Skill, Track(Note(1)), "", Listener("Self", "ON_TIMER", timer, probability));
        // Goes to the spawner directly, because the stage's Spawn asserts that the entity can be
        // found, which does not suit one that is refused.
        _stage.Stage.World.EntitySystem.Spawner.Spawn(Skill).Finish();
        _stage.Stage.Tick();
        Assert.Contains(_stage.Stage.Errors, error => error.Contains(problem));
        _stage.Stage.Errors.Clear();
    }

    /// <summary>
    /// The first skill has no parent to listen to. The second listens to itself, so its error is a
    /// different one, about Lived, and names its kind too. Neither launches, as the empty notes
    /// show.
    /// </summary>
    [Fact]
    public void Who_listens_to_nobody_is_named_once()
    {
        var lonely = _stage.Give(default, Skill, Track(Note(1)), "", Listener("Parent", "ON_TIMER"));
        _stage.Stage.Tick(2);
        Assert.Contains($"Entity{lonely} Listen Parent Is Null", _stage.Stage.ReadError());
        var noHands = _stage.Give(default, 2001, Track(Note(1)), "", Listener("Self", "ON_TIMER", 0.034f));
        _stage.Stage.Tick(2);
        Assert.Contains($"Entity{noHands}:2001 Lived", _stage.Stage.ReadError());
        Assert.Equal("", ActionNotes.Read());
    }
}
