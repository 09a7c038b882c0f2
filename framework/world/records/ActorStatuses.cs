using System.Runtime.CompilerServices;
using Engine.Entities;

namespace Framework.World;

/// <summary>What may be the matter with an actor. Each is counted, and is on while its counter is above 0.</summary>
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

/// <summary>With what such a point turns.</summary>
public enum ActorStaticDummyFollowType { None, Rotation, Facing }

/// <summary>Where such a point is, seen from the actor.</summary>
public struct ActorStaticDummy
{
    public float3 Offset;
    public ActorStaticDummyFollowType Follow;
}

/// <summary>How many things cause each status of an actor: it is on while there is one.</summary>
[InlineArray(Capacity)]
public struct ActorStatusComponent : IEntityComponent
{
    public const int Capacity = (int)ActorStatusType.MAX_NONE;
    public const int Size = Capacity * sizeof(int);

    private int _first;

    public readonly bool HasStatus(ActorStatusType type) => this[(int)type] > 0;

    public void Set(ActorStatusType type, bool on) => Interlocked.Exchange(ref this[(int)type], on ? 1 : 0);
}
