using Engine.Entities;
using Engine.Maths;
using Framework.World;

namespace Framework.Actions;

/// <summary>
/// The body of a compiled action: a struct with its parameters. It must not change while running, since all routines share it.
/// </summary>
public interface INativeAction
{
    NativeActionNodeReturn Execute(in NativeActionCall call);
}

/// <summary>One call of an action, with its caller, its reason and access to the world.</summary>
public readonly unsafe ref struct NativeActionCall(
    NativeAction* action, NativeTrackRuntime* track, NativeActionEx* context, NativeActionUpdateIntent intent)
{
    public readonly NativeAction* Action = action;
    public readonly NativeTrackRuntime* Track = track;
    public readonly NativeActionEx* Context = context;
    public readonly NativeActionUpdateIntent Intent = intent;

    public CombatTime Time => Context->Time;

    public CombatTick Tick => Context->Tick;

    public ref readonly EntityAccessor Accessor => ref Context->Accessor;

    /// <summary>The value of a parameter.</summary>
    public T Get<T>(in Variable<T> variable) where T : unmanaged => Context->GetVariable(Track, variable);

    /// <summary>Writes a result. Without an address nothing is written.</summary>
    public void Set<T>(BlackboardAccessor accessor, T value) where T : unmanaged => Context->SetBlackboard(Track, accessor, value);

    /// <summary>The entity that a parameter refers to. It is null only if the parameter is empty, or with the level Nullable.</summary>
    public EntityNode* GetEntity(in Variable<EntitySelector> entity, EntityRequireLevel level = EntityRequireLevel.NotNull) =>
        Context->GetEntity(Track, entity, level);

    /// <summary>A reference to a component of the entity that a parameter refers to.</summary>
    public ref T GetComponent<T>(in Variable<EntitySelector> entity) where T : unmanaged, IEntityComponent =>
        ref *Accessor.Get<T>(GetEntity(entity));

    /// <summary>The data that the action stored in its last call, in this run of the routine.</summary>
    public T ReadData<T>() where T : unmanaged => Track->ReadCurrentData<T>();

    public void KeepData<T>(T value) where T : unmanaged => Track->SetCurrentData(value);

    /// <summary>Calls another action, regardless of its time.</summary>
    public NativeActionNodeReturn Invoke(NativeAction* action, NativeActionUpdateIntent intent) =>
        NativeActionEx.Invoke(action, Track, Context, intent);

    public XorShift GetRandom() => Context->GetRandom(Action, Track);
}
