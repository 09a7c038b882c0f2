using System.Runtime.CompilerServices;
using Engine.Entities;
using Engine.Maths;
using Engine.Memory;
using Framework.Actions;
using Framework.Combat;
using Framework.Tests.World;
using Framework.World;
using Tests.Shared;

namespace Framework.Tests.Actions;

/// <summary>Plays authored actions on a fighter, and tells what they have changed. What they spawn is there after a tick.</summary>
public sealed unsafe class ActionStage : IDisposable
{
    public const int Fighter = 1001;
    public const int Skill = 1002;
    public const int Shot = 1003;

    private readonly RoutineStage _routines;

    public ActionStage(params ICombatSystemWrapper[] systems) : this([], systems) { }

    /// <param name="more">Gives all kinds further components.</param>
    /// <param name="systems">Those that the world has besides.</param>
    public ActionStage(IComponentWrapper[] more, params ICombatSystemWrapper[] systems)
    {
        World = new([new EntityTemplateSystemWrapper(), new CombatSpawnSystemWrapper { MaxCount = 64 }, .. systems]);
        IComponentWrapper[] actor =
        [
            new EntityStaticWrapper { LifeTime = 50, Classifies = [new EntityCampSegment { Value = EntityCamp.CampB }] },
            new ActorEntityWrapper(), new EntityCustomNumberWrapper(), new EntityResourceWrapper(), new PhysicsMovementWrapper(),
            new ActorStaticDummiesWrapper(),
            new WeightedSpawnEntityWrapper { Entities = { _list = { new() { data = EntityKinds.Reference(Shot), weight = 2 } } } },
            new WeightedSpawnCountWrapper { Counts = { _list = { new() { data = 4, weight = 1 } } } },
            .. more,
        ];
        foreach (var kind in new[] { Fighter, Skill, Shot })
            Kinds.Add(kind, actor);
        Me = Spawn(Fighter);
        Launcher = Spawn(Skill, Me);
        _routines = new(World, Me, Launcher);
    }

    public EntityKinds Kinds { get; } = new();

    public WorldStage World { get; }

    /// <summary>The master of the routine, on whom its track runs.</summary>
    public Entity Me { get; }

    /// <summary>The fighter's skill.</summary>
    public Entity Launcher { get; }

    public Entity Spawn(int kind, Entity parent = default)
    {
        var request = World.World.EntitySystem.Spawner.Spawn(kind, parent);
        request.Finish();
        World.Tick();
        return Find(request.InstanceId);
    }

    public Entity Find(int instance) => World.World.EntitySystem.Nodes.IdEntities[instance];

    /// <summary>Plays actions in their first frame, and names each value of the fighter and its track that is another one then.</summary>
    public string Play(string actions)
    {
        var before = Look(default);
        var routine = _routines.Launch(RoutineStage.Read(actions));
        _routines.Run();
        var after = Look(routine);
        var code = _routines.GetTrack(routine, 0)->Code;
        var changes = after.Except(before).Select(value => $"{value.Key} {value.Value}");
        return string.Join(", ", changes.Prepend(code.Has(NativeActionCode.Failed) ? "Failed" : "").Where(text => text.Length > 0));
    }

    public void Dispose()
    {
        _routines.Dispose();
        Kinds.Dispose();
    }

    /// <summary>Plays actions once in each of a hundred frames, and tells how much memory that has allocated at last.</summary>
    public long CountGarbage(string actions)
    {
        _routines.Launch(RoutineStage.Read($$"""
            { "$type": "NativeLoopContainer", "m_Duration": 900, "Loop": 900, "_Actions": [{{actions}}] }
            """));
        _routines.RunOnly(100);
        return Garbage.Of(() => _routines.RunOnly(100));
    }

    /// <summary>Plays an action that writes to the first places of its track.</summary>
    public string PlayOne(string action, string fields) =>
        Play($$"""{ "$type": "{{action}}", {{(fields.Length > 0 ? fields + "," : "")}} "Write": { "Scope": "Track" } }""");

    private Dictionary<string, string> Look(VersionedIndex routine)
    {
        var lived = World.Get<EntityLived>(Me);
        var values = new Dictionary<string, string>
        {
            ["Timer"] = $"{lived.Timer}",
            ["State"] = $"{lived.State}",
            ["Disposing"] = $"{World.Node(Me)->Disposing}",
            ["Count"] = $"{World.Get<EntityCount>(Me).Value}",
            ["Level"] = $"{World.Get<EntityLevel>(Me).Value}",
            ["Data"] = string.Join(' ', World.Entities.GetBuffer<EntityCustomData>(Me).AsSpan().ToArray().Select(one => one.Value)),
            ["Position"] = Write(World.Get<Translation>(Me).Value),
            ["Euler"] = Write(Mathematics.ToEuler(World.Get<Rotation>(Me).Value)),
        };
        var numbers = World.Get<EntityNumber>(Me).Value;
        for (var type = EntityNumberTypes.MAX_HP; type < EntityNumberTypes.MAX_NONE; type++)
            values[$"{type}"] = $"{numbers[type]}";
        var resources = World.Get<EntityResources>(Me);
        for (var type = EntityResourceType.Hp; type < EntityResourceType.MAX_NONE; type++)
            values[$"{type}"] = $"{resources[type]}";
        for (var i = 0; i < 16; i++)
            values[$"[{i}]"] = routine.NotNull ? Write(_routines.GetTrack(routine, 0)->Blackboard.Get<int>(i)) : "0";
        return values;
    }

    private static string Write(float3 value) => FormattableString.Invariant($"({value.X:0.##} {value.Y:0.##} {value.Z:0.##})");

    /// <summary>Whole numbers, floats and the ids of new entities lie side by side there. Tests write small numbers only.</summary>
    private static string Write(int value)
    {
        const int Small = 1_000_000;
        if (Math.Abs((long)value) < Small)
            return $"{value}";
        return (value & int.MaxValue) is > 0 and < Small
            ? $"#{value & int.MaxValue}"
            : FormattableString.Invariant($"{MathF.Round(Unsafe.BitCast<int, float>(value), 3) + 0f}");
    }
}
