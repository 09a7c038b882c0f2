using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;
using Engine.Content;
using Engine.Jobs;
using Framework.Base;
using Framework.World;

namespace Framework.Actions;

/// <summary>Writes a component of a new entity into the request for it.</summary>
public interface ISpawnEntityPostprocess
{
    void Execute(in NativeActionCall call, EntitySnapWriter writer);
}

/// <summary>The signature by which a compiled post-processor is called.</summary>
public unsafe delegate void SpawnEntityPostprocessDelegate(void* data, in NativeActionCall call, EntitySnapWriter writer);

/// <summary>The header of a compiled post-processor. Its data follow, and then the next header.</summary>
[StructLayout(LayoutKind.Sequential, Pack = 1)]
public unsafe struct SpawnEntityPostprocessRecord
{
    public nint Function;

    /// <summary>The size, including the header.</summary>
    public int Size;

    /// <summary>Runs the post-processor and returns the next one.</summary>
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
    /// <summary>The size of the compiled record.</summary>
    int Bytes { get; }

    /// <summary>Writes the compiled record and returns its size.</summary>
    int Create(void* record);
}

public class SpawnEntityPostprocessList : PolySerializedList<ISpawnEntityPostprocessWrapper>;

/// <summary>The authored form of a post-processor.</summary>
public abstract unsafe class SpawnEntityPostprocessWrapper<T> : ISpawnEntityPostprocessWrapper where T : unmanaged, ISpawnEntityPostprocess
{
    private static readonly nint Function = StaticFunction.GetPointer(new SpawnEntityPostprocessDelegate(Execute));

    public int Bytes => sizeof(SpawnEntityPostprocessRecord) + sizeof(T);

    /// <summary>The authored fields in their compiled form. The build writes it for partial classes (<c>tools/actions</c>).</summary>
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
