using System.Runtime.CompilerServices;
using Engine.Memory;
using Framework.Actions;
using Framework.Base;
using Framework.World;

namespace Framework.Ai;

/// <summary>The names of the variables by which the tasks of a tree know its world. Whoever starts the tree sets them.</summary>
public static class SharedBehaviorHelper
{
    public const string ContextKey = "Context";
    public const string ExKey = "Ex";
    public const string BuilderKey = "Builder";
    public const string SceneKey = "SceneNode";
}

/// <summary>What the native actions of a tree share. Whoever makes it disposes it; content can't.</summary>
public sealed unsafe class SharedBehaviorContext : SharedVariable, IDisposable
{
    public SharedBehaviorContext(EntityAbbr master = default)
    {
        Data = (NativeBehaviorContext*)NativeMemory.AllocateZeroed(NativeBehaviorContext.SIZE, sizeof(ulong), AllocatorKind.Persistent);
        SetMaster(master);
    }

    public NativeBehaviorContext* Data { get; private set; }

    /// <summary>Lets the tree act for this entity.</summary>
    public void SetMaster(EntityAbbr entity)
    {
        Data->SetMaster(entity);
        Data->Track.Initialize(&Data->Context, 0);
    }

    public override object? GetValue() => null;

    public override void SetValue(object? value) { }

    public void Dispose()
    {
        if (Data != null)
            NativeMemory.Free(Data, AllocatorKind.Persistent);
        Data = null;
    }
}

/// <summary>What the native actions see of the world. Trees that share the variable see all changes.</summary>
public sealed unsafe class SharedBehaviorEx : SharedVariable
{
    /// <summary>Actions are handed its address.</summary>
    private readonly NativeActionEx[] _value = GC.AllocateArray<NativeActionEx>(1, pinned: true);

    public NativeActionEx* Data => (NativeActionEx*)Unsafe.AsPointer(ref _value[0]);

    public override object GetValue() => _value[0];

    public override void SetValue(object? value) => _value[0] = (NativeActionEx)value!;
}

/// <summary>The world for which native actions are made.</summary>
public sealed unsafe class SharedBuildBehaviorContext : SharedVariable
{
    public CombatWorld? World { get; set; }

    public NativeActionCreateEssential Essential => World == null ? default : new(World.Tick, World.RuntimeType, null);

    public override object? GetValue() => World;

    /// <summary>Takes nothing but a world.</summary>
    public override void SetValue(object? value) => World = value as CombatWorld ?? World;
}

/// <summary>The node that started the tree. From there tasks find screens and managers.</summary>
public sealed class SharedRunnableNode : SharedVariable
{
    public RunnableNode? Context { get; set; }

    public override object? GetValue() => Context;

    /// <summary>Takes nothing but a node.</summary>
    public override void SetValue(object? value) => Context = value as RunnableNode ?? Context;
}
