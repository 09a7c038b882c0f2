using Engine.Memory;
using Framework.Actions;
using Framework.World;

namespace Framework.Ai;

/// <summary>The calls that the action of a leaf needs.</summary>
[Flags]
public enum NativeActionUpdateRequire
{
    Update = 1 << NativeActionUpdateIntent.Update,
    Enter = 1 << NativeActionUpdateIntent.Enter,
    Exit = 1 << NativeActionUpdateIntent.Exit,
}

/// <summary>A task that can be compiled. It becomes a leaf with a native action.</summary>
public unsafe interface INativeBehaviorNode
{
    /// <summary>The size of the action's body.</summary>
    int DataBytes { get; }

    NativeActionUpdateRequire UpdateRequires { get; }

    /// <summary>Writes the function, the options and the body of the action.</summary>
    void InitializeNative(NativeBehaviorNode* record, in NativeActionCreateEssential essential);
}

/// <summary>A task that runs a native action.</summary>
/// <remarks>In a tree of the main thread it keeps an action of its own while it runs, and needs the variables of the tree.</remarks>
public abstract unsafe class NativeActionTask : BehaviorTask, INativeBehaviorNode
{
    [NonSerialized] private NativeAction* _action;

    public abstract int DataBytes { get; }

    public virtual NativeActionUpdateRequire UpdateRequires => NativeActionUpdateRequire.Update;

    public abstract void InitializeNative(NativeBehaviorNode* record, in NativeActionCreateEssential essential);

    public override void OnStart()
    {
        var essential = GetVariable<SharedBuildBehaviorContext>(SharedBehaviorHelper.BuilderKey).Essential;
        var slots = NativeAction.Need(DataBytes, NativeAction.SIZE);
        _action = NativeMemory.AllocateZeroed<NativeAction>(slots, AllocatorKind.Persistent);
        InitializeNative((NativeBehaviorNode*)_action, new(essential.Tick, essential.RuntimeType, _action + slots));
        _Update(NativeActionUpdateIntent.Enter);
    }

    public override TaskReturn OnUpdate() => (TaskReturn)_Update(NativeActionUpdateIntent.Update);

    public override void OnEnd()
    {
        // The start may have failed.
        if (_action == null)
            return;
        try { _Update(NativeActionUpdateIntent.Exit); }
        finally
        {
            NativeMemory.Free(_action, AllocatorKind.Persistent);
            _action = null;
        }
    }

    private NativeActionNodeReturn _Update(NativeActionUpdateIntent intent)
    {
        if (((int)UpdateRequires & 1 << (int)intent) == 0)
            return NativeActionNodeReturn.Succeed;
        var context = GetVariable<SharedBehaviorContext>(SharedBehaviorHelper.ContextKey).Data;
        var world = GetVariable<SharedBehaviorEx>(SharedBehaviorHelper.ExKey).Data;
        return NativeActionEx.Invoke(_action, &context->Track, world, intent);
    }
}

/// <summary>
/// A task with a native action of its own. A new one is a partial class that derives from this one, and has the authored fields with their
/// defaults.
/// </summary>
public abstract unsafe class NativeBehaviorNode<T> : NativeActionTask where T : unmanaged, INativeAction
{
    public override int DataBytes => sizeof(T);

    public override void InitializeNative(NativeBehaviorNode* record, in NativeActionCreateEssential essential)
    {
        const NativeActionUpdateRequire both = NativeActionUpdateRequire.Enter | NativeActionUpdateRequire.Exit;
        record->Invoke = NativeActionEntry<T>.Function;
        record->Options = (UpdateRequires & both) != 0 ? NativeBehaviorOptions.EnterAndExit : 0;
        InitializeNativeData(ref *record->Body<T>(), essential);
    }

    /// <inheritdoc cref="NativeInstantWrapper{T}.SetNativeData"/>
    protected abstract void InitializeNativeData(ref T data, in NativeActionCreateEssential essential);
}

/// <summary>A task that runs a skill's action, with the wrapper that skills use.</summary>
public abstract unsafe class NativeInstantSkillNode<T, TWrapper> : NativeActionTask
    where T : unmanaged, INativeAction where TWrapper : NativeInstantWrapper<T>
{
    public TWrapper? Wrapper;

    public override int DataBytes => sizeof(T);

    public override void InitializeNative(NativeBehaviorNode* record, in NativeActionCreateEssential essential)
    {
        var wrapper = Wrapper ?? throw new NullReferenceException($"{GetType().Name} has no {nameof(Wrapper)}.");
        wrapper.CreateNative((NativeAction*)record, essential);
    }
}
