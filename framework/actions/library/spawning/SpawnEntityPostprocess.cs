using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;
using Engine.Content;
using Engine.Jobs;
using Framework.Base;
using Framework.World;

namespace Framework.Actions;

/// <summary>Adds something that is special about a new entity to the request for it.</summary>
public interface ISpawnEntityPostprocess
{
    void Execute(in NativeActionCall call, EntitySnapWriter writer);
}

/// <summary>The function by which the request for an entity is handed to a compiled post-processor.</summary>
public unsafe delegate void SpawnEntityPostprocessDelegate(void* data, in NativeActionCall call, EntitySnapWriter writer);

/// <summary>The head of a compiled post-processor. Its data follow, and right behind them the next one.</summary>
[StructLayout(LayoutKind.Sequential, Pack = 1)]
public unsafe struct SpawnEntityPostprocessRecord
{
    public nint Function;

    /// <summary>With the head.</summary>
    public int Size;

    /// <summary>Returns the next one.</summary>
    internal SpawnEntityPostprocessRecord* Run(in NativeActionCall call, EntitySnapWriter writer)
    {
        var record = (SpawnEntityPostprocessRecord*)Unsafe.AsPointer(ref this);
        ((delegate*<void*, in NativeActionCall, EntitySnapWriter, void>)Function)(record + 1, call, writer);
        return (SpawnEntityPostprocessRecord*)((byte*)record + Size);
    }
}

[Authored]
public unsafe interface ISpawnEntityPostprocessWrapper
{
    /// <summary>The size of its record.</summary>
    int Bytes { get; }

    /// <summary>Writes its record and returns the size.</summary>
    int Create(void* record);
}

public class SpawnEntityPostprocessList : PolySerializedList<ISpawnEntityPostprocessWrapper>;

/// <summary>An authored post-processor.</summary>
public abstract unsafe class SpawnEntityPostprocessWrapper<T> : ISpawnEntityPostprocessWrapper where T : unmanaged, ISpawnEntityPostprocess
{
    private static readonly nint Function = StaticFunction.GetPointer(new SpawnEntityPostprocessDelegate(Execute));

    public int Bytes => sizeof(SpawnEntityPostprocessRecord) + sizeof(T);

    /// <summary>The authored fields as the action needs them.</summary>
    protected abstract T Data { get; }

    public int Create(void* record)
    {
        var head = (SpawnEntityPostprocessRecord*)record;
        *head = new() { Function = Function, Size = Bytes };
        Unsafe.WriteUnaligned(head + 1, Data);
        return Bytes;
    }

    private static void Execute(void* data, in NativeActionCall call, EntitySnapWriter writer) =>
        Unsafe.ReadUnaligned<T>(data).Execute(call, writer);
}
