using System.Numerics;
using Engine.Entities;
using Engine.Memory;
using Framework.Assets;
using Framework.Base;
using Framework.Combat;
using Framework.Map;
using Framework.World;

namespace Framework.Presentation;

/// <summary>The settings of the body system. Simulations don't have it.</summary>
[RunsBehind(
    typeof(SkillSystemWrapper), typeof(DamageSystemWrapper), typeof(PhysicsMovementSystemWrapper),
    typeof(RotationSystemWrapper), typeof(CollisionAvoidingSystemWrapper), typeof(MapMovementSystemWrapper))]
public class ActorBodySystemWrapper : CombatSystemWrapper<ActorBodySystem>, ICombatRuntimeTypeFilter
{
    /// <summary>The most bodies at once, including those whose entities have just gone.</summary>
    public int Capacity = 256;

    public bool CanRun(CombatRuntimeType type) => type != CombatRuntimeType.Simulation;
}

/// <summary>
/// Shows the entities of a world. In each tick, jobs write the state of the entities to the native parts of their bodies. In each frame
/// the bodies follow these, interpolated between the last two ticks. Bodies of removed entities are reused.
/// </summary>
public unsafe class ActorBodySystem : CombatSystem<ActorBodySystemWrapper>, IRenderUpdate
{
    /// <summary>The settings for bodies that can't be created. They show nothing.</summary>
    private static readonly ActorBodyInfo Nothing = new();

    /// <summary>The start of this system's run numbers, above all that skills can use.</summary>
    private const int FirstInstance = ushort.MaxValue + 1;

    private readonly List<ActorBody> _bodies = [];
    private readonly ReusePool<RpInstance, int, IRpAction> _Rpool = new(RpInstanceFactory.Instance);
    private int _lastInstance = FirstInstance;
    private EntityQuery _living, _spawning, _disposing;
    private BodyCreatingJob _create;
    private BodyUpdateJob _update;
    private BodyDisposingJob _dispose;
    private UnmanagedPool<ActorBodyNative> _natives;
    private UnmanagedRingBuffer<VersionedIndex> _creating;
    private ReusePool<ActorBody, int, ActorBodyInfo> _bodyPool = null!;

    /// <summary>The source of appearances. It is null if the map has none, and then nothing is drawn.</summary>
    public HybridAppearanceManager? HAManager { get; private set; }
    public ResourcesCenter? ResManager { get; private set; }
    public HudBloodBarManager HudSystem { get; } = new();
    public PresentationRegister? RpRegister { get; private set; }

    /// <summary>The system for effects; null in worlds without one.</summary>
    public FXSystem? FX { get; private set; }

    public int Count => _bodies.Count;

    /// <summary>The game time that passes for bodies in this frame, in seconds: none while their world is stopped.</summary>
    private float Passed => World.IsRunning ? World.Delta : 0;

    public ActorBody this[int index] => _bodies[index];

    /// <summary>The body of the entity with this index, or null.</summary>
    public ActorBody? FindBody(int entity)
    {
        foreach (var body in _bodies)
        {
            if (body.Entity.NotNull && body.Entity.Index == entity)
                return body;
        }
        return null;
    }

    /// <summary>Gets a run for a step, with the given number, or a new one for 0.</summary>
    public RpInstance GetRpInstance(IRpAction step, int instance)
    {
        var run = _Rpool.Get(step.Id, step)!;
        run.InstanceId = instance == 0 ? ++_lastInstance : instance;
        return run;
    }

    public void RecycleRpInstance(RpInstance? run) => _Rpool.Recycle(run);

    public void RenderUpdate()
    {
        _living.ScheduleBatches(new BodyTransformJob(State) { Progress = World.Interpolate }, State.Dependency).Complete();
        while (_creating.Fetch(out var index))
            Require(index);
        var delta = Passed;
        var gone = 0;
        for (var i = _bodies.Count - 1; i >= 0; i--)
        {
            var body = _bodies[i];
            if (body.Disposing > 0)
                body.Disposing += delta;
            // Those that go are updated once more: what skills have asked for since the last frame is still to be shown.
            World.World.Guard(body, static body => body.Update(body.System.Passed, body.System.World.PlaySpeed));
            if (body.Visible)
                HudBloodGroup.FollowLife(ref body.Native.Values, delta);
            // Jobs write to the native part as long as the entity exists.
            if (!body.TobeRemoved || body.Entity.NotNull)
                continue;
            gone++;
            _bodies[i] = _bodies[^gone];
            _bodies[^gone] = body;
        }
        HudSystem.Update();
        for (; gone > 0; gone--)
            Remove();
    }

    protected override void OnCreate()
    {
        _living = this.NotDispose(RO<ActorBodyComponent>(), RO<Translation>());
        _spawning = this.SpawningQueryRO<ActorBodyComponent>();
        _disposing = this.DisposingQueryRO<ActorBodyComponent>();
        _natives = new(data.Capacity, safety: true);
        _creating = new((int)BitOperations.RoundUpToPowerOf2((uint)data.Capacity), AllocatorKind.Persistent);
        _create = new(State, _natives, _creating);
        _update = new(State);
        _dispose = new(State);
        _bodies.Capacity = data.Capacity;
        _bodyPool = new(new ActorBodyFactory(this));
        FX = World.GetEcsSystem<FXSystem>();
        HAManager = World.FindComponent<HybridAppearanceManager>(true);
        ResManager = World.FindComponent<ResourcesCenter>(true);
        RpRegister = World.FindComponent<PresentationRegister>(true);
    }

    protected override void OnUpdate()
    {
        State.Dispatch(_create, _spawning);
        State.Dispatch(_update with { Frame = Time.Frame }, _living);
        State.Dispatch(_dispose, _disposing);
    }

    protected override void OnDestroy()
    {
        while (_bodies.Count > 0)
            Remove();
        _Rpool.Destroy();
        _bodyPool.Destroy();
        HudSystem.Destroy();
        _creating.Dispose();
        _natives.Dispose();
    }

    /// <summary>Creates the body for a native part.</summary>
    private void Require(VersionedIndex index)
    {
        var native = _natives[index];
        // An id of 0 means that the entity and its body were removed before they were shown.
        var info = native->Id == 0 ? Nothing : ConfigsManager.Instance.Read<ActorBodyInfo>(native->Id);
        if (info == null)
        {
            Log.Error("body {0} is null", native->Id);
            info = Nothing;
        }
        native->Options = info.Mask;
        var body = _bodyPool.Get(info.Key, info)!;
        _bodies.Add(body);
        body.Bind(native, index);
        World.World.Guard(body, static body => body.Start());
    }

    private void Remove()
    {
        var body = _bodies[^1];
        _bodies.RemoveAt(_bodies.Count - 1);
        World.World.Guard(body, static body => body.Stop());
        var index = body.Index;
        body.Release();
        _bodyPool.Recycle(body);
        _natives.RemoveAt(index);
    }
}

/// <summary>Creates the bodies for a system.</summary>
public class ActorBodyFactory(ActorBodySystem system) : IReuseFactory<ActorBody, int, ActorBodyInfo>
{
    public ActorBody Create(int key, ActorBodyInfo info)
    {
        var body = new ActorBody();
        body.Initialize(info, system);
        return body;
    }

    public void Destroy(ActorBody body) => body.Destroy();

    public int IdentifyKey(ActorBody body) => body.Info.Key;
}
