using Engine.Memory;
using Framework.Actions;
using Framework.World;

namespace Framework.Ai;

/// <summary>For what a leaf calls its action.</summary>
[Flags]
public enum NativeActionUpdateRequire
{
    Update = 1 << NativeActionUpdateIntent.Update,
    Enter = 1 << NativeActionUpdateIntent.Enter,
    Exit = 1 << NativeActionUpdateIntent.Exit,
}

/// <summary>A task that compiled trees can have too: it becomes a leaf with a native action.</summary>
public unsafe interface INativeBehaviorNode
{
    /// <summary>The size of the action's body.</summary>
    int DataBytes { get; }

    NativeActionUpdateRequire UpdateRequires { get; }

    /// <summary>Writes function, options and body of the action.</summary>
    void InitializeNative(NativeBehaviorNode* record, in NativeActionCreateEssential essential);
}

/// <summary>
/// A task that does what a native action does. To write another one: a class of this kind with the authored fields and their defaults,
/// which copies them into the action.
/// </summary>
/// <remarks>In a tree of the main thread it keeps an action of its own while it runs, and needs the variables of the tree's world.</remarks>
public abstract unsafe class NativeBehaviorNode<T> : BehaviorTask, INativeBehaviorNode where T : unmanaged, INativeAction
{
    [NonSerialized] private NativeBehaviorNode* _data;

    public int DataBytes => sizeof(T);

    public virtual NativeActionUpdateRequire UpdateRequires => NativeActionUpdateRequire.Update;

    public void InitializeNative(NativeBehaviorNode* record, in NativeActionCreateEssential essential)
    {
        const NativeActionUpdateRequire both = NativeActionUpdateRequire.Enter | NativeActionUpdateRequire.Exit;
        record->Invoke = NativeActionEntry<T>.Function;
        record->Options = (UpdateRequires & both) != 0 ? NativeBehaviorOptions.EnterAndExit : 0;
        InitializeNativeData(ref *record->Body<T>(), essential);
    }

    public override void OnStart()
    {
        var essential = GetVariable<SharedBuildBehaviorContext>(SharedBehaviorHelper.BuilderKey).Essential;
        var bytes = NativeBehaviorNode.HEADER + DataBytes;
        _data = (NativeBehaviorNode*)NativeMemory.AllocateZeroed(bytes, sizeof(ulong), AllocatorKind.Persistent);
        InitializeNative(_data, essential);
        _Update(NativeActionUpdateIntent.Enter);
    }

    public override TaskReturn OnUpdate() => (TaskReturn)_Update(NativeActionUpdateIntent.Update);

    public override void OnEnd()
    {
        // It may have failed to start.
        if (_data == null)
            return;
        try { _Update(NativeActionUpdateIntent.Exit); }
        finally
        {
            NativeMemory.Free(_data, AllocatorKind.Persistent);
            _data = null;
        }
    }

    /// <summary>Copies the authored fields into the body.</summary>
    protected abstract void InitializeNativeData(ref T data, in NativeActionCreateEssential essential);

    private NativeActionNodeReturn _Update(NativeActionUpdateIntent intent)
    {
        if (((int)UpdateRequires & 1 << (int)intent) == 0)
            return NativeActionNodeReturn.Succeed;
        var context = GetVariable<SharedBehaviorContext>(SharedBehaviorHelper.ContextKey).Data;
        var world = GetVariable<SharedBehaviorEx>(SharedBehaviorHelper.ExKey).Data;
        return NativeActionEx.Invoke((NativeAction*)_data, &context->Track, world, intent);
    }

    private TVariable GetVariable<TVariable>(string name) where TVariable : SharedVariable =>
        Tree.GetVariable(name) as TVariable
        ?? throw new NullReferenceException($"{GetType().Name} needs the variable {name} of its tree, a {typeof(TVariable).Name}.");
}
