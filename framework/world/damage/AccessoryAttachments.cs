using System.Runtime.CompilerServices;
using Engine.Entities;

namespace Framework.World;

/// <summary>An effect of an accessory on its bearer, with its data and the functions that apply it.</summary>
public unsafe struct AccessoryAttachment : IEntityBufferElement
{
    public const int PayloadSize = 36;

    /// <summary>The effect's own number; 0 before it is attached. Templates skip effects with a number below 0.</summary>
    public int Instance;
    private fixed byte _payload[PayloadSize];

    // The functions take the attachment, the accessory, its bearer, and access to their components.

    /// <summary>The function for a reset, or null.</summary>
    public delegate*<AccessoryAttachment*, EntityNode*, EntityNode*, EntityAccessor*, void> OnReset;
    public delegate*<AccessoryAttachment*, EntityNode*, EntityNode*, EntityAccessor*, void> OnAttach;
    public delegate*<AccessoryAttachment*, EntityNode*, EntityNode*, EntityAccessor*, void> OnDetach;

    public static AccessoryAttachment Create<T>(T payload,
        delegate*<AccessoryAttachment*, EntityNode*, EntityNode*, EntityAccessor*, void> onAttach,
        delegate*<AccessoryAttachment*, EntityNode*, EntityNode*, EntityAccessor*, void> onDetach,
        delegate*<AccessoryAttachment*, EntityNode*, EntityNode*, EntityAccessor*, void> onReset = null) where T : unmanaged
    {
        var attachment = new AccessoryAttachment { OnAttach = onAttach, OnDetach = onDetach, OnReset = onReset };
        *attachment.Read<T>() = payload;
        return attachment;
    }

    /// <summary>The address of the effect's data. The attachment must lie in native memory.</summary>
    public T* Read<T>() where T : unmanaged
    {
        if (sizeof(T) > PayloadSize)
            throw new ArgumentException($"{typeof(T).Name} is too large for an accessory: {sizeof(T)} bytes");
        return (T*)Unsafe.AsPointer(ref _payload[0]);
    }
}
