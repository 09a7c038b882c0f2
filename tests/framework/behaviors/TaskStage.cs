/*
 * Runs short behavior trees, written as JSON, against a small world of two enemies, a fighter and
 * his skill, and reports as text what changed. The constructor fills the world; Start turns tasks
 * into a tree and begins it, and Tick copies the world's current values into the data shared with
 * the trees and ticks one tree. Play joins these, comparing a Look from before the tick with one
 * from after it. Trees started on one stage share its host, context and blackboard, so what one
 * writes is still there for the next.
 */
using System.Runtime.CompilerServices;
using System.Text;
using System.Text.RegularExpressions;
using Engine.Content;
using Engine.Entities;
using Engine.Memory;
using Engine.Objects;
using Framework.Actions;
using Framework.Ai;
using Framework.Tests.World;
using Framework.World;

namespace Framework.Tests.Behaviors;

/// <summary>
/// Plays authored tasks for a fighter, and tells what has come of it. He has a skill, sees a near enemy and a far one, and was hurt by the
/// far one.
/// </summary>
public sealed unsafe class TaskStage : IDisposable
{
    /// <summary>Passes the far enemy alone.</summary>
    public const int OnlyFar = 3001;
    /// <summary>
    /// Serves both as the kind that Far is created with and as the TypeId that the filter matches,
    /// so the two must stay equal.
    /// </summary>
    private const int FarKind = 7;

    private readonly GameObject _host = new("tasks");
    private readonly SharedBehaviorContext _context;
    private readonly SharedBehaviorEx _ex = new();
    /// <summary>
    /// Lies outside the managed heap because the skill's Operational component keeps its bare
    /// address. It has to stay in place until Dispose frees it.
    /// </summary>
    private readonly Operation* _operation = NativeMemory.AllocateZeroed<Operation>(1, AllocatorKind.Persistent);
    private readonly Dictionary<string, Entity> _entities = [];

    public TaskStage(params ICombatSystemWrapper[] systems)
    {
        World = new(systems);
        // Kinds comes from a property initializer, which runs before this body, so the filter can
        // be read before an entity exists.
        Kinds.Read($$"""
            { "$type": "EntityFilterCombinationAsset", "$id": {{OnlyFar}},
              "data": { "_filters": [ { "MatchType": "TypeId", "TypeId": {{FarKind}} } ] } }
            """);
        Me = Add("Me", 5, default, default);
        Near = Add("Near", 6, new(3, 0, 0), default);
        Far = Add("Far", FarKind, new(0, 0, 20), default);
        Skill = Add("Skill", 8, default, Me);
        // The OnlyFar filter compares the TypeId of the node, so it is written here by hand.
        World.Node(Far)->TypeId = FarKind;
        World.Set(Skill, new RoutineLauncher { Priority = 5 });
        World.Set(Skill, new LauncherInput());
        *_operation = new() { MaxDistance = 2.5f };
        // Me and Near stand 3 apart, more than the MaxDistance of 2.5, yet the tests expect Near
        // to be in attack range. Moving either or changing the distance can turn those answers.
        World.Set(Skill, new Operational(_operation));
        See(Me, Near, Far);
        World.Entities.Add<HostilityRecord>(Me);
        World.Entities.GetBuffer<HostilityRecord>(Me).Add(new(Far, 1, 1));
        _context = new(Me);
        // Tasks that need Near without first choosing him read slot 8. It is filled before a tree
        // starts, so it does not show up among the changes.
        Track->Blackboard.Set(8, (EntityAbbr)Near);
    }

    public EntityKinds Kinds { get; } = new();
    public WorldStage World { get; }
    public Entity Me { get; }
    public Entity Near { get; }
    public Entity Far { get; }
    public Entity Skill { get; }

    /// <summary>Whether the trees are started with a world.</summary>
    public bool HasWorld { get; set; } = true;

    /// <summary>
    /// Writing through this reference changes the very memory that the skill's component points to.
    /// </summary>
    public ref Operation Operation => ref *_operation;

    public NativeTrackRuntime* Track => &_context.Data->Track;

    /// <summary>Makes one entity see others, and no one else.</summary>
    public void See(Entity entity, params ReadOnlySpan<Entity> others)
    {
        World.Entities.Add<ActorSensorTarget>(entity);
        var seen = World.Entities.GetBuffer<ActorSensorTarget>(entity);
        foreach (var other in others)
            seen.Add(new(other));
    }

    /// <summary>Puts the fighter on the ground, and gives him what the systems of motion need.</summary>
    public void LetWalk(float3 place)
    {
        World.Set(Me, new Translation { Value = place });
        World.Set(Me, new NavigationAgent { AreaMask = 1 });
        World.Set(Me, new EntityAbilitySwitch(0, EntitySwitchableAbility.Movement));
        World.Set(Me, new Movement { MaxAcceleration = 10_000, MaxSpeed = 20, ResistanceFactor = 300 });
        World.Set(Me, new Acceleration());
        World.Set(Me, new Velocity());
    }

    /// <summary>A run of these tasks, one after another. <c>$Name</c> stands for the type of a task.</summary>
    public BehaviorTree Start(string tasks)
    {
        // Both assemblies are made known before parsing, so that tasks of the framework and of the
        // tests can be named by type in the JSON.
        ContentAssembly.Register(typeof(BehaviorTask).Assembly);
        ContentAssembly.Register(typeof(TaskStage).Assembly);
        // The three variables come first because Look reads just the first three. Trimming the end
        // lets a fragment such as ChooseNear, which ends in a comma and a space, stand alone or
        // before another one.
        var json = $$"""
            { "$type": "BehaviorTreeAsset", "Variables": [
                { "$type": "SharedInt", "$key": "int" }, { "$type": "SharedFloat", "$key": "float" },
                { "$type": "SharedVector3", "$key": "vector" } ],
              "Root": { $SequenceTask, "Children": [ {{tasks.TrimEnd(' ', ',')}} ] } }
            """;
        // Turns $WaitActionNode into "$type": "WaitActionNode"; in the replacement, $$ is a plain
        // dollar sign. A name must end in Node, Task, Condition or Path to be found, which leaves
        // $type, $key and $ref alone.
        json = Regex.Replace(json, @"\$(\w+(Node|Task|Condition|Path))", "\"$$type\": \"$1\"");
        var authored = AuthoredValue.Parse(Encoding.UTF8.GetBytes(json), "tasks.json");
        var source = (BehaviorTreeAsset)new RecordReader(new NoAssets()).ReadAsset(authored);
        // Another tree is added to the same host with each start, so several can run side by side
        // until Dispose destroys the host.
        var run = _host.AddComponent<BehaviorTree>();
        run.Source = Lifetime.Instantiate(source);
        run.SetVariable(SharedBehaviorHelper.ContextKey, _context);
        run.SetVariable(SharedBehaviorHelper.ExKey, _ex);
        // HasWorld is read only here, so it must be set before Start. The scene variable below
        // gets the world either way.
        run.SetVariable(SharedBehaviorHelper.BuilderKey, new SharedBuildBehaviorContext { World = HasWorld ? World.World : null });
        run.SetVariable(SharedBehaviorHelper.SceneKey, new SharedRunnableNode { Context = World.World });
        run.Begin();
        return run;
    }

    /// <summary>
    /// Leaves the time of the world where it is: a test that needs frames to pass calls World.Tick
    /// itself.
    /// </summary>
    public void Tick(BehaviorTree run)
    {
        World.Refresh();
        var values = World.World.Values;
        *_ex.Data = new() { Time = values->Time, Tick = values->Tick, Nodes = values->Nodes, Accessor = values->Accessor };
        run.Tick();
    }

    /// <summary>Ticks the tasks once, and names the answer and each value that is another one then.</summary>
    public string Play(string tasks)
    {
        var run = Start(tasks);
        var before = Look(run);
        Tick(run);
        // Pairs are equal when key and text are, so only values with a new text remain, in the
        // order Look added them. If slot 0 goes from 0 to Near, the result is "Success, [0] Near".
        // A value that changes and returns within the tick is not seen.
        var changes = Look(run).Except(before).Select(value => $"{value.Key} {value.Value}");
        return string.Join(", ", changes.Prepend($"{run.Status}"));
    }

    /// <summary>
    /// The host goes first, so that its trees end while their context and world still exist.
    /// </summary>
    public void Dispose()
    {
        Lifetime.DestroyNow(_host);
        _context.Dispose();
        NativeMemory.Free(_operation, AllocatorKind.Persistent);
        World.Dispose();
        Kinds.Dispose();
    }

    /// <summary>
    /// All four entities get the same components, since tasks and Look read them from more than one
    /// entity. The name is kept so that Write can print it in place of a number.
    /// </summary>
    private Entity Add(string name, int kind, float3 place, Entity parent)
    {
        var entity = World.Create(kind, parent);
        World.Node(entity)->LiveState = EntityLiveState.Alive;
        World.Set(entity, new Translation { Value = place });
        World.Set(entity, new Rotation { Value = Quaternion.Identity });
        World.Set(entity, new MiniPhysicsBody { Shape = new() { Type = PhysicsShapeType.Sphere, Values = float3.One } });
        // Tests count on these numbers: an Attack of 7 doubled gives 14, 50 of 100 Hp is exactly
        // half, taking 51 is one too many, and adding 51 stops at 100.
        World.Set(entity, new EntityNumber(new() { MAX_HP = 100, Attack = 7 }));
        World.Set(entity, new EntityResources { [EntityResourceType.Hp] = 50 });
        World.Set(entity, new EntityLevel(4));
        World.Set(entity, new EntityTarget());
        World.Set(entity, new AiSettingsComponent(AiOptions.Lockable | AiOptions.BeLockable, 5));
        World.Set(entity, new AiStateComponent());
        World.Set(entity, new AiLaunchComponent());
        World.Set(entity, new SoloTaskComponent());
        World.Set(entity, new ActorStatusComponent());
        World.Set(entity, new ActorSensor(9, -1, default, 1, 0, 0, 16));
        World.Set(entity, new MotionSteering());
        World.Set(entity, new PathFindingComponent { QueryId = -1 });
        World.Set(entity, new OccupyWorkEntity());
        World.Set(entity, new RobotEntity());
        World.Set(entity, new TechnologyTreeEntity(1, CityWorkState.Working, 0));
        _entities[name] = entity;
        return entity;
    }

    private Dictionary<string, string> Look(BehaviorTree run)
    {
        var launch = World.Get<AiLaunchComponent>(Me);
        var steering = World.Get<MotionSteering>(Me);
        var input = World.Get<LauncherInput>(Skill);
        var values = new Dictionary<string, string>
        {
            ["Target"] = Write((int)World.Get<EntityTarget>(Me).Value.Value),
            ["NearTarget"] = Write((int)World.Get<EntityTarget>(Near).Value.Value),
            ["State"] = $"{World.Get<AiStateComponent>(Me).State}",
            ["Launch"] = $"{launch.Status} {Write((int)launch.Intent.Value)}",
            ["Solo"] = $"{World.Get<SoloTaskComponent>(Me).SoloInstance}",
            ["Move"] = Write(steering.Running),
            ["Position"] = Write(World.Get<Translation>(Me).Value),
            ["Hp"] = $"{World.Get<EntityResources>(Me)[EntityResourceType.Hp]}",
            ["Attack"] = $"{World.Get<EntityNumber>(Me).Value.Attack}",
            ["Way"] = Write(World.Get<PathFindingComponent>(Me).Task.Preferred),
            ["Pace"] = FormattableString.Invariant($"{World.Get<PathFindingComponent>(Me).MoveSpeed}"),
            ["Speed"] = FormattableString.Invariant($"{World.World.PlaySpeed}"),
            ["Work"] = $"{World.Get<RobotEntity>(Me).WorkState}",
            ["Dead"] = string.Join(' ', _entities.Where(one => World.Get<ActorStatusComponent>(one.Value).HasStatus(0))
                .Select(one => one.Key)),
            ["Input"] = $"{input.Frame - World.World.Time.Frame} {Write((int)input.Master.Value)} {input.Count} {Write(input.Vector)}",
        };
        // A vector fills neighbouring slots, one for each component, so (4, 6) written at slot 0
        // appears as [0] 4 and [1] 6.
        for (var i = 0; i < 16; i++)
            values[$"[{i}]"] = Write(Track->Blackboard.Get<int>(i));
        // Stops before the context and the other variables that Start adds. Type names serve as
        // keys, which works because the three types differ.
        foreach (var variable in run.Source!.Variables.Take(3))
            values[variable.GetType().Name] = FormattableString.Invariant($"{variable.GetValue()}");
        return values;
    }

    private static string Write(float4 value) =>
        FormattableString.Invariant($"({value.X:0.##} {value.Y:0.##} {value.Z:0.##} {value.W:0.##})");

    private static string Write(float3 value) => FormattableString.Invariant($"({value.X:0.##} {value.Y:0.##} {value.Z:0.##})");

    /// <summary>Entities, small whole numbers and floats lie side by side there.</summary>
    private string Write(int value)
    {
        const int Small = 1000;
        // Widening to long keeps Math.Abs from overflowing on int.MinValue, which is the bit
        // pattern of the float -0.
        if (Math.Abs((long)value) < Small)
            return $"{value}";
        // Without a match the default pair has a null Key, and the bits are read as a float:
        // 1077936128 is printed as 3.
        var entity = _entities.FirstOrDefault(one => (int)((EntityAbbr)one.Value).Value == value);
        return entity.Key ?? FormattableString.Invariant($"{Unsafe.BitCast<int, float>(value):0.###}");
    }
}
