using System.Runtime.CompilerServices;
using Engine.Entities;

namespace Framework.World;

/// <summary>Something that an accessory does to the one that it is on, with what it needs to know and the functions that do it.</summary>
public unsafe struct AccessoryAttachment : IEntityBufferElement
{
    public const int PayloadSize = 36;

    /// <summary>0 until it is attached. Below 0 a template leaves it out.</summary>
    public int Instance;
    private fixed byte _payload[PayloadSize];

    // They take the attachment, the accessory, the one that it is on, and access to their components.

    /// <summary>It may be null.</summary>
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

    /// <summary>What it needs to know, at its very place: the attachment must lie in native memory.</summary>
    public T* Read<T>() where T : unmanaged
    {
        if (sizeof(T) > PayloadSize)
            throw new ArgumentException($"{typeof(T).Name} is too large for an accessory: {sizeof(T)} bytes");
        return (T*)Unsafe.AsPointer(ref _payload[0]);
    }
}
