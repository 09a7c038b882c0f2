using Engine.Entities;

namespace Framework.World;

public enum EntityLiveState { Uninitialized, Born, Resurgence, Alive, Dying, Dead, Disposing }

[Flags]
public enum EntityLiveStateMask
{
    Uninitialized = 1,
    Born = 2,
    Resurgence = 4,
    Alive = 8,
    Dying = 16,
    Dead = 32,
    Disposing = 64,
}

/// <summary>Special rules for an entity's life, and the events that it raises.</summary>
[Flags]
public enum EntityOptions
{
    Unknown = 1,
    /// <summary>Changes the inventory version of the parent when the entity comes or goes.</summary>
    CachedInventory = 2,
    ReserveSnapshot = 4,
    DisposeChildren = 8,
    DisposeMember = 16,
    /// <summary>A disposal takes one from a stack and restarts its life time, until the stack is used up.</summary>
    MinusAndResetTime = 32,
    /// <summary>The entity is resurrected instead of being disposed.</summary>
    Resuscitable = 64,
    Resetable = 128,
    RaiseSpawningSystemEvent = 256,
    RaiseBirthSystemEvent = 512,
    RaiseDeathSystemEvent = 1024,
    RaiseResurgenceSystemEvent = 2048,
    RaiseDisposingSystemEvent = 4096,
}

/// <summary>What happens when a parent would get a second child with the same config.</summary>
public enum EntityExclusion { Independent, ResetTime, Replace, Addition, AdditionTime, Exclude }

/// <summary>The state that an entity must have to be found.</summary>
public enum EntityRequireLevel { Nullable, NotNull, NotDispose, MustAlive }

/// <summary>
/// What the game needs to know of an entity without its components. The nodes of a world lie in one array, ordered by entity index, which
/// never moves. Others keep pointers to them, and find further nodes by the difference of the indexes.
/// </summary>
public partial struct EntityNode
{
    /// <summary>The amount that one request for disposal adds, up to <see cref="TOBE_DISPOSE"/> in all.</summary>
    private const int Request = 8;
    public const int TOBE_DISPOSE = 256;
    public const int TOBE_THRESHOLD = 512;
    public const int DISPOSED = 65536;
    public const int DISPOSED_THRESHOLD = 131072;

    public Entity Entity;
    public AccessorIndex Accessor;
    private int _disposing;

    public EntityAbbr Parent;
    public EntityAbbr ChildRoot;
    public EntityAbbr PrevSibling;
    public EntityAbbr NextSibling;
    public int InventoryVersion;

    public EntityAbbr Group;
    public EntityAbbr MemberRoot;
    public EntityAbbr PrevMate;
    public EntityAbbr NextMate;
    public int MemberVersion;

    /// <summary>The id of the entity's config.</summary>
    public int Id;
    public int TypeId;
    public int Instance;
    public EntityClassify Classify;
    public EntityLiveState LiveState;
    public EntityOptions Options;

    /// <summary>
    /// The counter for disposals. Below 0 a reset is requested, above 0 a disposal, which has been done from <see cref="DISPOSED"/> on.
    /// </summary>
    public readonly int Disposing => _disposing;

    public readonly bool NeedDispose => _disposing > 0;

    public readonly bool Disposed => _disposing >= DISPOSED;

    public readonly bool IsReset => _disposing < 0;

    /// <summary>Requests the disposal, which overrides earlier and later resets.</summary>
    public void SetDispose()
    {
        int seen, asked;
        do
        {
            seen = Volatile.Read(ref _disposing);
            asked = Math.Max(seen, 0) + Request;
            if (asked > TOBE_DISPOSE)
                return;
        }
        while (Interlocked.CompareExchange(ref _disposing, asked, seen) != seen);
    }

    public void SetReset()
    {
        int seen;
        do
        {
            seen = Volatile.Read(ref _disposing);
            if (seen is 1 or DISPOSED)
                return;
        }
        while (Interlocked.CompareExchange(ref _disposing, seen - 1, seen) != seen);
    }

    public void SetAlive() => _disposing = 0;

    /// <summary>Adds to the counter. If that would reach the threshold, nothing changes and the result is false.</summary>
    public bool SetDisposed(int value, int threshold)
    {
        if (Interlocked.Add(ref _disposing, value) < threshold)
            return true;
        Interlocked.Add(ref _disposing, -value);
        return false;
    }

    public readonly bool IsValidate(Entity entity) => Entity == entity && !Disposed;

    public readonly bool IsValidate(EntityAbbr entity) => entity == Entity && !Disposed;

    public readonly bool HasOptions(EntityOptions options) => (Options & options) != 0;

    public override readonly string ToString() => $"EntityNode({Entity.Index},{Entity.Version},Id={Id},Dispose={_disposing})";
}
