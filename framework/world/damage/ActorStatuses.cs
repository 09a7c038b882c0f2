using Engine.Entities;
using Framework.Base;

namespace Framework.World;

/// <summary>The statuses of an actor. Each has a counter, and is on while the counter is above 0.</summary>
public enum ActorStatusType
{
    Dead,
    CannotMove,
    CannotRotate,
    CannotAttack,
    InterruptSkill,
    ImmuneDamage,
    ImmuneDeath,
    NotDetected,
    NotBeTriggerred,
    Invisibility,
    Unselectable,
    Candidate,
    Selected,
    Fighting,
    Moving,
    Angry,
    UnderConstruction,
    CompletionOfConstruction,
    RefuseFighting,
    InvalidateVision,
    BuildWorking,
    BuildCanUpgrade1,
    BuildCanUpgrade2,
    CannotRecoverMp,
    ConstructionProcess,
    ConstructionProcess2,
    MAX_NONE,
}

[Flags]
public enum ActorStatusMask
{
    Dead = 1 << ActorStatusType.Dead,
    CannotMove = 1 << ActorStatusType.CannotMove,
    CannotRotate = 1 << ActorStatusType.CannotRotate,
    CannotAttack = 1 << ActorStatusType.CannotAttack,
    InterruptSkill = 1 << ActorStatusType.InterruptSkill,
    ImmuneDamage = 1 << ActorStatusType.ImmuneDamage,
    ImmuneDeath = 1 << ActorStatusType.ImmuneDeath,
    NotDetected = 1 << ActorStatusType.NotDetected,
    NotBeTriggerred = 1 << ActorStatusType.NotBeTriggerred,
    Invisibility = 1 << ActorStatusType.Invisibility,
    Unselectable = 1 << ActorStatusType.Unselectable,
    Candidate = 1 << ActorStatusType.Candidate,
    Selected = 1 << ActorStatusType.Selected,
    Fighting = 1 << ActorStatusType.Fighting,
    Moving = 1 << ActorStatusType.Moving,
    Angry = 1 << ActorStatusType.Angry,
    UnderConstruction = 1 << ActorStatusType.UnderConstruction,
    CompletionOfConstruction = 1 << ActorStatusType.CompletionOfConstruction,
    RefuseFighting = 1 << ActorStatusType.RefuseFighting,
    InvalidateVision = 1 << ActorStatusType.InvalidateVision,
    BuildWorking = 1 << ActorStatusType.BuildWorking,
    BuildCanUpgrade1 = 1 << ActorStatusType.BuildCanUpgrade1,
    BuildCanUpgrade2 = 1 << ActorStatusType.BuildCanUpgrade2,
    CannotRecoverMp = 1 << ActorStatusType.CannotRecoverMp,
    ConstructionProcess = 1 << ActorStatusType.ConstructionProcess,
    ConstructionProcess2 = 1 << ActorStatusType.ConstructionProcess2,
}

/// <summary>A point of an actor that others aim at or shoot from.</summary>
public enum ActorStaticDummyType { ROOT, Head, Chest, Shoot }

/// <summary>The rotation that such a point follows.</summary>
public enum ActorStaticDummyFollowType { None, Rotation, Facing }

/// <summary>The position of such a point relative to the actor.</summary>
public struct ActorStaticDummy
{
    public float3 Offset;
    public ActorStaticDummyFollowType Follow;
}

/// <summary>
/// The counters of an actor's statuses. A status is on while its counter is above 0. Several jobs may change them at once.
/// </summary>
public unsafe struct ActorStatusComponent : IEntityComponent
{
    public const int Capacity = (int)ActorStatusType.MAX_NONE;
    public const int Size = Capacity * sizeof(int);
    private const uint All = (1u << Capacity) - 1;

    private fixed int _counters[Capacity];

    public readonly int NotDetected => this[ActorStatusType.NotDetected];

    public readonly int RefuseFighting => this[ActorStatusType.RefuseFighting];

    public readonly bool CanMove => HasNone(ActorStatusType.Dead) && HasNone(ActorStatusType.CannotMove);

    private readonly int this[ActorStatusType type] => _counters[Check((int)type)];

    public readonly bool HasStatus(ActorStatusType type) => this[type] > 0;

    public readonly bool HasNone(ActorStatusType type) => !HasStatus(type);

    /// <summary>A bit for each status that is on.</summary>
    public readonly uint GetMask()
    {
        var mask = 0u;
        for (var i = 0; i < Capacity; i++)
        {
            if (_counters[i] > 0)
                mask |= 1u << i;
        }
        return mask;
    }

    public readonly bool HasAny(ActorStatusMask mask) => (GetMask() & (uint)mask) != 0;

    public readonly bool HasAll(ActorStatusMask mask) => ((uint)mask & All & ~GetMask()) == 0;

    public void Set(ActorStatusType type, bool on) => ForceSet(type, on ? 1 : 0);

    public void ForceSet(ActorStatusType type, int value) => _Set((int)type, value);

    public void _Set(int type, int value) => Interlocked.Exchange(ref _counters[Check(type)], value);

    public void Add(ActorStatusType type, int level) => Interlocked.Add(ref _counters[Check((int)type)], level);

    /// <summary>Subtracts what was added before. A result below 0 is logged.</summary>
    public void Remove(int entityId, ActorStatusType type, int level)
    {
        var left = Interlocked.Add(ref _counters[Check((int)type)], -level);
        if (left < 0)
            Log.Error($"Remove {entityId}'s status {type} by level {level} is out of exist {left + level}");
    }

    /// <summary>Subtracts the value, or all of the counter if that is less.</summary>
    public void ForceSubtract(ActorStatusType type, int value)
    {
        ref var counter = ref _counters[Check((int)type)];
        var taken = Math.Min(value, Volatile.Read(ref counter));
        if (Interlocked.Add(ref counter, -taken) < 0)
            Log.Error("ForceSubtract Out of 0");
    }

    private static int Check(int type) => (uint)type < Capacity ? type : throw new IndexOutOfRangeException();
}
