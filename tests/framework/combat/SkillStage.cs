using Engine.Entities;
using Framework.Combat;
using Framework.Tests.Actions;
using Framework.Tests.World;
using Framework.World;

namespace Framework.Tests.Combat;

/// <summary>
/// A world with skills, as content describes them. There is a hero, of the kind <see cref="Hero"/>; skills are kinds that a test writes
/// and gives to somebody. What they do is noted as "frame:number".
/// </summary>
public sealed unsafe class SkillStage : IDisposable
{
    public const int Hero = 1000;

    /// <param name="capacity">How many skills run at once.</param>
    /// <param name="workers">0 for none.</param>
    /// <param name="minds">Systems that come right before the skills.</param>
    public SkillStage(int capacity = 32, int workers = 0, params ReadOnlySpan<ICombatSystemWrapper> minds)
    {
        Stage = new([
            new EntityTemplateSystemWrapper(), new CombatSpawnSystemWrapper(), new PhysicsCollectionSystemWrapper(),
            new CollisionSystemWrapper(), .. minds, new SkillSystemWrapper { Capacity = capacity }, new DamageSystemWrapper(),
        ])
        {
            Workers = workers,
        };
        Write(Hero, """
            { "$type": "ActorEntityWrapper" }, { "$type": "CombatRoleNumberWrapper", "ReadExcel": false, "data": { "MAX_HP": 100 } },
            { "$type": "TargetTriggerWrapper" }, { "$type": "PhysicsReflectionWrapper" }
            """, life: """, "Options": "Resuscitable, Resetable", "Resurgence": 0.1""");
        ActionNotes.Read();
    }

    public EntityKinds Kinds { get; } = new();

    public WorldStage Stage { get; }

    public int Frame => Stage.World.Time.Frame;

    /// <summary>A track on the master, with these actions.</summary>
    /// <param name="actions">What it does.</param>
    /// <param name="more">Further fields, each with a comma before it.</param>
    public static string Track(string actions, string more = "") =>
        $$"""{ "$type": "NativeActionSequence" {{more}}, "_Actions": [ {{actions}} ] }""";

    /// <summary>A track on each target.</summary>
    public static string TargetTrack(string actions) => Track(actions, """, "Apply2": "Target" """);

    /// <summary>A wrapper that lets a skill hear events.</summary>
    public static string Listener(string whom, string events, float timer = 0, float probability = 100) => $$"""
        , { "$type": "LauncherEventListenerWrapper", "Listen": "{{whom}}", "Events": "{{events}}",
            "Timer": {{timer}}, "Probability": {{probability}} }
        """;

    public static string Note(int id, string more = "") => $$"""{ "$type": "Note", "Id": {{id}} {{more}} }""";

    /// <summary>An action that lasts a minute.</summary>
    public static string Last(int id) => $$"""{ "$type": "LastingNote", "Id": {{id}}, "m_Duration": 60 }""";

    /// <summary>Authors a kind.</summary>
    /// <param name="id">Its number.</param>
    /// <param name="components">Its wrappers.</param>
    /// <param name="children">What comes with it.</param>
    /// <param name="life">Fields of the wrapper that all have, each with a comma before it.</param>
    public void Write(int id, string components, string children = "", string life = "") => Kinds.Read($$"""
        { "$type": "EntityDataAsset", "$id": {{id}}, "data": { "Name": "Kind {{id}}",
            "components": [ { "$type": "EntityStaticWrapper" {{life}} }, {{components}} ], "NestedChildren": [ {{children}} ] } }
        """);

    /// <summary>Authors a skill.</summary>
    /// <param name="id">Its kind.</param>
    /// <param name="tracks">What it does.</param>
    /// <param name="routine">Fields of its routine, each with a comma behind it.</param>
    /// <param name="more">Further wrappers, each with a comma before it.</param>
    public void WriteSkill(int id, string tracks, string routine = "", string more = "") => Write(id, $$"""
        { "$type": "LauncherWrapper", "data": { {{routine}} "Action": { "_Actions": [ {{tracks}} ] } } } {{more}}
        """);

    /// <summary>Makes an entity, which is there when this returns and lives from the next tick on.</summary>
    public Entity Spawn(int kind, Entity parent = default, Entity group = default)
    {
        var request = Stage.World.EntitySystem.Spawner.Spawn(
            kind, new EntitySerialized((EntityAbbr)parent), new EntitySerialized((EntityAbbr)group));
        request.Finish();
        Stage.Tick();
        Assert.True(Stage.World.Values->Nodes.TryGet(new EntitySerialized(request.InstanceId), out var node, EntityRequireLevel.NotNull));
        return node->Entity;
    }

    /// <summary>Writes a skill and gives it to somebody.</summary>
    public Entity Give(Entity owner, int id, string tracks, string routine = "", string more = "")
    {
        WriteSkill(id, tracks, routine, more);
        return Spawn(id, owner);
    }

    /// <summary>Asks for a skill in the next tick.</summary>
    public void Ask(Entity skill, Entity master, params EntityAbbr[] targets)
    {
        var input = Stage.Get<LauncherInput>(skill);
        input.Launch(master, Frame + 1, new float4(1, 2, 3, 4), targets);
        Stage.Set(skill, input);
    }

    public ref ActorStatusComponent Status(Entity entity) => ref *Stage.World.Values->Accessor.GetStatus(Stage.Node(entity));

    public int CountRunning(Entity skill) => Stage.Entities.GetBuffer<LaunchedRoutine>(skill).Length;

    public void Dispose()
    {
        Stage.Dispose();
        Kinds.Dispose();
    }
}
