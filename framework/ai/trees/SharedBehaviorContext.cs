using System.Runtime.CompilerServices;
using Engine.Memory;
using Framework.Actions;
using Framework.Base;
using Framework.World;

namespace Framework.Ai;

/// <summary>The names of the variables that give tasks access to the world. Whoever starts the tree sets them.</summary>
public static class SharedBehaviorHelper
{
    public const string ContextKey = "Context";
    public const string ExKey = "Ex";
    public const string BuilderKey = "Builder";
    public const string SceneKey = "SceneNode";
}

/// <summary>The data that the native actions of a tree share. Whoever creates it must dispose it. Content can't contain it.</summary>
public sealed unsafe class SharedBehaviorContext : SharedVariable, IDisposable
{
    public SharedBehaviorContext(EntityAbbr master = default)
    {
        Data = (NativeBehaviorContext*)NativeMemory.AllocateZeroed(NativeBehaviorContext.SIZE, sizeof(ulong), AllocatorKind.Persistent);
        SetMaster(master);
    }

    public NativeBehaviorContext* Data { get; private set; }

    /// <summary>Sets the entity that the tree acts for.</summary>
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

/// <summary>The native actions' view of the world. It is shared by all trees that have the variable.</summary>
public sealed unsafe class SharedBehaviorEx : SharedVariable
{
    /// <summary>The value is pinned, because actions get its address.</summary>
    private readonly NativeActionEx[] _value = GC.AllocateArray<NativeActionEx>(1, pinned: true);

    public NativeActionEx* Data => (NativeActionEx*)Unsafe.AsPointer(ref _value[0]);

    public override object GetValue() => _value[0];

    public override void SetValue(object? value) => _value[0] = (NativeActionEx)value!;
}

/// <summary>The world for which native actions are compiled.</summary>
public sealed unsafe class SharedBuildBehaviorContext : SharedVariable
{
    public CombatWorld? World { get; set; }

    public NativeActionCreateEssential Essential => World == null ? default : new(World.Tick, World.RuntimeType, null);

    public override object? GetValue() => World;

    /// <summary>Sets the world. Values of other types are ignored.</summary>
    public override void SetValue(object? value) => World = value as CombatWorld ?? World;
}

/// <summary>The node that started the tree, from which tasks find screens and managers.</summary>
public sealed class SharedRunnableNode : SharedVariable
{
    public RunnableNode? Context { get; set; }

    public override object? GetValue() => Context;

    /// <summary>Sets the node. Values of other types are ignored.</summary>
    public override void SetValue(object? value) => Context = value as RunnableNode ?? Context;
}
