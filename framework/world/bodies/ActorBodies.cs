using System.Runtime.CompilerServices;

namespace Framework.World;

/// <summary>What an appearance takes over from its entity, and how long an effect lives.</summary>
[Flags]
public enum AppearanceOptions
{
    Position = 1,
    Rotation = 2,
    Scale = 4,
    Speed = 8,
    HeadRotation = 16,
    SpeedY = 32,
    SpeedZ = 64,
    Moving = 128,
    StartMoveEvent = 256,
    Important = 65536,
    /// <summary>Skills may show presentations on the body.</summary>
    Presentable = 131072,
    IgnorePlaySpeed = 262144,
    Renewable = 524288,
    OnlyOncePosition = 1048576,
    OnlyOnceRotation = 2097152,
    OnlyOnceScale = 4194304,
    OnlyOnceHeadRotation = 8388608,
    NeedContextAlive = 268435456,
    NeedContextDead = 536870912,

    FX = Position | Rotation | Scale,
    FXMap = FX | Important,
    Role = FX | Moving | Important,
    Equipment = FX | Important,
}

/// <summary>The position, scale and rotations of an actor.</summary>
public struct ActorTransform
{
    public float3 Position;
    public float Scale;
    public Quaternion Rotation;

    /// <summary>The rotation of the head or the weapon.</summary>
    public Quaternion Facing;
}

/// <summary>Tells a body to start or stop a presentation, or what happened to its entity.</summary>
public readonly record struct PresentationEvent(short Index, ushort Instance, ushort Speed, ushort Target)
{
    public const int SIZE = 8;

    /// <summary>The normal speed, in percent.</summary>
    public const int NormalSpeed = 100;
    private const int LifeEvents = -100;

    public bool IsActorEvent => Index < 0;

    public EntityEventType EventType => (EntityEventType)(Index - LifeEvents);

    public bool IsRun => Speed != 0;

    public static PresentationEvent Run(int index, int instance, int speed, int target) =>
        new((short)index, (ushort)instance, (ushort)speed, (ushort)target);

    public static PresentationEvent Stop(int index, int instance) => Run(index, instance, 0, 0);

    public static PresentationEvent RunEvent(EntityEventType type) => Run((int)type + LifeEvents, ushort.MaxValue, NormalSpeed, 0);
}

/// <summary>
/// The events for a body since it was last drawn. Several jobs may add at once. Beginnings beyond the capacity are lost, and make room for
/// ends: what never ends would stay.
/// </summary>
public struct PresentationEvents
{
    public const int Capacity = 16;

    private Events _events;
    public int Count;

    public readonly PresentationEvent this[int index] => (uint)index < (uint)Count ? _events[index] : throw new IndexOutOfRangeException();

    public void Add(PresentationEvent added)
    {
        var index = Interlocked.Increment(ref Count) - 1;
        if (index < Capacity)
        {
            _events[index] = added;
            return;
        }
        Interlocked.Decrement(ref Count);
        for (var i = Capacity - 1; i >= 0 && !added.IsRun; i--)
        {
            var last = _events[i];
            if (last.IsRun && TryReplace(ref _events[i], last, added))
                return;
        }
    }

    private static bool TryReplace(ref PresentationEvent place, PresentationEvent last, PresentationEvent added)
    {
        var seen = Unsafe.BitCast<PresentationEvent, long>(last);
        return Interlocked.CompareExchange(
            ref Unsafe.As<PresentationEvent, long>(ref place), Unsafe.BitCast<PresentationEvent, long>(added), seen) == seen;
    }

    public void Clear() => Count = 0;

    [InlineArray(Capacity)]
    private struct Events
    {
        private PresentationEvent _00;
    }
}

/// <summary>
/// The native part of a body, through which jobs and the drawn body exchange data. Its address is fixed while the body lives.
/// </summary>
public struct ActorBodyNative
{
    /// <summary>The id of the body's config. If it is 0, the body vanishes together with its entity.</summary>
    public int Id;
    public int Level;
    public EntityAbbr Entity;

    /// <summary>The transform for this frame, interpolated between the last two ticks.</summary>
    public ActorTransform Transform;
    public PresentationEvents Events;
    public AppearanceOptions Options;

    /// <summary>A bit for each <see cref="ActorStatusType"/>.</summary>
    public uint Status;
    public float3 Offset;

    /// <summary>The remaining parts of the life, of the trailing life bar, and of the mana.</summary>
    public float4 Values;
    public float Velocity;
    public float3 LocalScale;

    /// <summary>The seconds since the entity was disposed, or 0.</summary>
    public float Disposing;
    private int _instanceGetter;
    public bool Reset;

    /// <summary>Initialises a zeroed record.</summary>
    public void Initialize(int id, EntityAbbr entity)
    {
        Id = id;
        Entity = entity;
        LocalScale = float3.One;
    }

    /// <summary>Whether any of these options is set.</summary>
    public readonly bool HasOptions(AppearanceOptions options) => (Options & options) != 0;

    /// <summary>A new number for the run of a presentation.</summary>
    public ushort GetInstance() => (ushort)Interlocked.Increment(ref _instanceGetter);
}

/// <summary>A number that floats up from a place, such as the damage of a hit.</summary>
public struct FlutterEvent
{
    public float3 Position;
    public EntityCamp Camp;
    public HitResult Value;

    /// <summary>The instance id of the entity that was hit, or 0.</summary>
    public int Target;
}
