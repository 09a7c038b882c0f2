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

    private readonly EntityKinds _kinds = new();

    public SkillStage(int capacity = 32, int workers = 0)
    {
        Stage = new(new EntityTemplateSystemWrapper(), new CombatSpawnSystemWrapper(), new PhysicsCollectionSystemWrapper(),
            new CollisionSystemWrapper(), new SkillSystemWrapper { Capacity = capacity })
        {
            Workers = workers,
        };
        Write(Hero, """{ "$type": "ActorEntityWrapper" }, { "$type": "EntityResourceWrapper" }""");
        ActionNotes.Read();
    }

    public WorldStage Stage { get; }

    public int Frame => Stage.World.Time.Frame;

    /// <summary>A track on the master, with these actions.</summary>
    public static string Track(string actions) => $$"""{ "$type": "NativeActionSequence", "_Actions": [ {{actions}} ] }""";

    public static string Note(int id, string more = "") => $$"""{ "$type": "Note", "Id": {{id}}{{more}} }""";

    /// <summary>Authors a kind.</summary>
    public void Write(int id, string components, string children = "") => _kinds.Read($$"""
        { "$type": "EntityDataAsset", "data": { "Id": {{id}}, "Name": "Kind {{id}}",
            "components": [ { "$type": "EntityStaticWrapper" }, {{components}} ], "NestedChildren": [ {{children}} ] } }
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
    public Entity Spawn(int kind, Entity parent = default)
    {
        var spawner = Stage.World.EntitySystem.Spawner;
        var request = spawner.Spawn(kind, spawner.TaskIdentityGetter.Get(), new EntitySerialized((EntityAbbr)parent), default);
        request.Finish();
        Stage.Tick();
        Assert.True(Stage.World.Values->Nodes.TryGet(new EntitySerialized(request.InstanceId), out var node, EntityRequireLevel.NotNull));
        return node->Entity;
    }

    /// <summary>Asks for a skill in the next tick.</summary>
    public void Ask(Entity skill, Entity master, params EntityAbbr[] targets)
    {
        var input = Stage.Get<LauncherInput>(skill);
        input.Launch(master, Frame + 1, new float4(1, 2, 3, 4), targets);
        Stage.Set(skill, input);
    }

    public int CountRunning(Entity skill) => Stage.Entities.GetBuffer<LaunchedRoutine>(skill).Length;

    public void Dispose()
    {
        Stage.Dispose();
        _kinds.Dispose();
    }
}
