using Engine.Content;
using Engine.Memory;
using Engine.Objects;
using Framework.Assets;
using Framework.Base;
using Framework.World;

namespace Framework.Presentation;

/// <summary>A visible object of a world.</summary>
public interface IBody
{
    int InstanceId { get; set; }
}

public abstract class AbstractBody : IBody
{
    public virtual int InstanceId { get; set; }

    /// <summary>The speed of the body relative to its world.</summary>
    public float PlaySpeed { get; protected set; }
}

/// <summary>A part of a body, such as its model, its animator or its health bar.</summary>
public interface IActorBodyComponent
{
    ActorBody Body { get; }
    void SetContext(ActorBody body);

    /// <summary>Called once, when all parts of the body have been created.</summary>
    void OnInitialize();

    /// <summary>Called each time an entity gets the body.</summary>
    void OnStart();
    void OnStop();

    /// <summary>Called when the body is put away for reuse.</summary>
    void OnReset();

    /// <param name="delta">The seconds of game time since the last update.</param>
    /// <param name="playSpeed">The speed of the world multiplied by that of the body.</param>
    void OnUpdate(float delta, float playSpeed);
    void OnDestroy();
}

/// <summary>The authored settings of a body component, which create one for each body.</summary>
[Authored]
public interface IActorBodyComponentWrapper
{
    /// <summary>Creates the component; null if the settings are empty.</summary>
    IActorBodyComponent? Create();
}

/// <summary>A body component that reacts when its entity is reset.</summary>
public interface IEntityReset
{
    void OnEntityReset();
}

/// <summary>Animates a body. Parameters are identified by their ids.</summary>
public interface IBodyAnimator
{
    bool HasTrigger(int id);
    void SetTrigger(int id);
    void ResetTrigger(int id);
    void SetBool(int id, bool value);
    void SetFloat(int id, float value);
    float GetFloat(int id);
}

public abstract class AbstractActorBodyComponent : IActorBodyComponent
{
    public ActorBody Body { get; private set; } = null!;

    public void SetContext(ActorBody body) => Body = body;

    public virtual void OnInitialize() { }

    public virtual void OnUpdate(float delta, float playSpeed) { }

    public virtual void OnDestroy() { }

    public virtual void OnStart() { }

    public virtual void OnStop() { }

    public virtual void OnReset() { }
}

/// <summary>A body component with the settings of the wrapper that created it.</summary>
public abstract class AbstractActorBodyComponent<TWrapper>(TWrapper data) : AbstractActorBodyComponent
{
    public readonly TWrapper data = data;
}

/// <summary>The visible body of an entity. It is also a point at the entity's position, on which other things can be mounted.</summary>
public unsafe class ActorBody : AbstractBody, IDummy, IReset, IDestroyable
{
    private readonly List<IActorBodyComponent> _components = [];
    private ActorBodyNative* _native;

    /// <summary>A copy of the last state, for those who hold the body after its entity is gone.</summary>
    private ActorBodyNative _last;

    /// <summary>The handle of the body's native part; empty once that is gone.</summary>
    public VersionedIndex Index { get; private set; }
    public ActorBodyInfo Info { get; private set; } = null!;
    public ActorBodySystem System { get; private set; } = null!;

    /// <summary>The last component that animates the body.</summary>
    public IBodyAnimator? Animator { get; private set; }

    /// <summary>The last component that is an appearance.</summary>
    public BodyAppearance? Appearance { get; private set; }

    public bool SupportAnimator => Animator != null;

    public ref ActorBodyNative Native => ref _native == null ? ref _last : ref *_native;

    /// <summary>The entity, or none once it is gone.</summary>
    public EntityAbbr Entity => Native.Entity;
    public int Level => Native.Level;
    public float3 ActorPosition => Native.Transform.Position + Native.Offset;
    public Quaternion ActorRotation => Native.Transform.Rotation;
    public Quaternion Facing => Native.Transform.Facing;
    public float3 Offset { get => Native.Offset; set => Native.Offset = value; }
    public float3 LocalScale { get => Native.LocalScale; set => Native.LocalScale = value; }

    /// <inheritdoc cref="ActorBodyNative.Disposing"/>
    public float Disposing { get => Native.Disposing; set => Native.Disposing = value; }
    public bool TobeRemoved => Disposing > Info.DelayDispose;

    /// <summary>The real time of the last frame in seconds.</summary>
    public float RealDelta => System.World.RealDelta;

    public virtual DummyId DummyId => DummyId.ROOT;
    public virtual float3 Position => ActorPosition;
    public virtual Quaternion Rotation => ActorRotation;
    public virtual float3 Scale => Native.Transform.Scale * Native.LocalScale;
    public virtual bool Visible { get; set; }

    public bool HasOptions(AppearanceOptions options) => Native.HasOptions(options);

    public void SetPlaySpeed(float value) => PlaySpeed = value;

    public void Initialize(ActorBodyInfo info, ActorBodySystem system)
    {
        Info = info;
        PlaySpeed = 1;
        System = system;
        foreach (var wrapper in info.components)
        {
            if (wrapper.Create() is not { } component)
                continue;
            Appearance = component as BodyAppearance ?? Appearance;
            Animator = component as IBodyAnimator ?? Animator;
            component.SetContext(this);
            _components.Add(component);
        }
        foreach (var component in _components)
            component.OnInitialize();
    }

    /// <summary>Connects the body to the native part of another entity.</summary>
    public void Bind(ActorBodyNative* native, VersionedIndex index)
    {
        _native = native;
        Index = index;
    }

    /// <summary>Disconnects the body from its native part, which will soon belong to another one.</summary>
    public void Release()
    {
        _last = Native;
        _native = null;
        Index = default;
    }

    public void Start()
    {
        Visible = true;
        foreach (var component in _components)
            component.OnStart();
    }

    public void Update(float delta, float worldSpeed)
    {
        if (Native.Reset)
        {
            Native.Reset = false;
            EntityReset();
        }
        foreach (var component in _components)
            component.OnUpdate(delta, PlaySpeed * worldSpeed);
    }

    public void EntityReset()
    {
        foreach (var component in _components)
            (component as IEntityReset)?.OnEntityReset();
    }

    public void Stop()
    {
        foreach (var component in _components)
            component.OnStop();
    }

    public virtual void Reset()
    {
        foreach (var component in _components)
            component.OnReset();
    }

    public virtual void Destroy()
    {
        foreach (var component in _components)
            component.OnDestroy();
        _components.Clear();
    }

    /// <summary>
    /// A point of the body's model. This is the body itself if the model has no points at all, and null if it only lacks this one.
    /// </summary>
    public IDummy? GetDummy(DummyId id)
    {
        if (Appearance?.Appearance?.Dummies is not { } points)
            return this;
        if (points[id] is not TransformDummy { Transform: var place } || !Lifetime.IsMissing(place))
            return points[id];
        Log.Warn("TransformDummy Transform Is Null {0}:{1}", points, id);
        return this;
    }

    /// <summary>The name of the entity's kind, and the entity.</summary>
    public override string ToString()
    {
        var isThere = System.Nodes.TryGet(Entity, out var node, EntityRequireLevel.NotNull);
        return $"{(isThere ? ConfigsManager.Instance.Read<EntityData>(node->Id)?.Name : null)} {Entity}";
    }
}
