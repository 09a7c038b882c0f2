using Engine.Entities;
using Engine.Maths;
using Framework.World;

namespace Framework.Actions;

/// <summary>
/// The body of a compiled action: a plain value with its parameters, which never changes while it runs, since all routines share it.
/// </summary>
public interface INativeAction
{
    NativeActionNodeReturn Execute(in NativeActionCall call);
}

/// <summary>One call of an action: who calls it, what for, and what it can reach.</summary>
public readonly unsafe ref struct NativeActionCall(
    NativeAction* action, NativeTrackRuntime* track, NativeActionEx* context, NativeActionUpdateIntent intent)
{
    public readonly NativeAction* Action = action;
    public readonly NativeTrackRuntime* Track = track;
    public readonly NativeActionEx* Context = context;
    public readonly NativeActionUpdateIntent Intent = intent;

    public CombatTime Time => Context->Time;

    public CombatTick Tick => Context->Tick;

    public EntityAccessor Accessor => Context->Accessor;

    /// <summary>The value of a parameter.</summary>
    public T Get<T>(in Variable<T> variable) where T : unmanaged => Context->GetVariable(Track, variable);

    /// <summary>Writes a result. Without an address it is dropped.</summary>
    public void Set<T>(BlackboardAccessor accessor, T value) where T : unmanaged => Context->SetBlackboard(Track, accessor, value);

    /// <summary>The entity that a parameter names. Null only where the parameter is left empty, or for level Nullable.</summary>
    public EntityNode* GetEntity(Variable<EntitySelector> entity, EntityRequireLevel level = EntityRequireLevel.NotNull) =>
        Context->GetEntity(Track, entity, level);

    /// <summary>A component of the entity that a parameter names, to read and to change.</summary>
    public ref T GetComponent<T>(Variable<EntitySelector> entity) where T : unmanaged, IEntityComponent =>
        ref *Accessor.Get<T>(GetEntity(entity));

    /// <summary>What the action kept when it was last called. It belongs to this run of the routine.</summary>
    public T ReadData<T>() where T : unmanaged => Track->ReadCurrentData<T>();

    public void KeepData<T>(T value) where T : unmanaged => Track->SetCurrentData(value);

    /// <summary>Calls another action, whatever its time is.</summary>
    public NativeActionNodeReturn Invoke(NativeAction* action, NativeActionUpdateIntent intent) =>
        NativeActionEx.Invoke(action, Track, Context, intent);

    public XorShift GetRandom() => Context->GetRandom(Action, Track);
}
