using Engine.Entities;
using Engine.Memory;

namespace Framework.World;

/// <summary>The indexes of the hits that an entity makes in the frame. Several jobs may add at once.</summary>
public struct ActorHit : IEntityComponent
{
    public SafetyIndices Write;

    /// <summary>The hits of the last frame, for skills that react to them.</summary>
    public SafetyIndices History;
}

/// <summary>The indexes of the hits that an entity takes in the frame.</summary>
public struct ActorHurt : IEntityComponent
{
    public SafetyIndices Write;
    public SafetyIndices History;
}

/// <summary>The hits of this frame and of the last one. Copies share the same memory.</summary>
public struct DamageEventBuffer(int capacity) : IEntityComponent
{
    private UnmanagedBuffer<Hit> _hits0 = new(capacity, AllocatorKind.Persistent);
    private UnmanagedBuffer<Hit> _hits1 = new(capacity, AllocatorKind.Persistent);

    public readonly UnmanagedBuffer<Hit> GetHits(int frame) => (frame & 1) != 0 ? _hits1 : _hits0;

    /// <summary>The hits of the frame before this one.</summary>
    public readonly UnmanagedBuffer<Hit> GetHistories(int frame) => GetHits(frame + 1);

    public void Dispose()
    {
        _hits0.Dispose();
        _hits1.Dispose();
    }
}

/// <summary>A change of hits that an accessory gave to an entity.</summary>
public interface IGivenModifer : IEntityBufferElement
{
    /// <summary>The number of the attachment that gave it.</summary>
    int InstanceId { get; }
}

/// <summary>Changes a limited number of the hits that an entity makes.</summary>
public struct HitModifer(int instanceId, int priority, HitModiferType type, HitClassifyFilter applyMask, float value, int remain)
    : IGivenModifer
{
    public int InstanceId { get; } = instanceId;

    public readonly int Priority = priority;
    public HitModiferType Type = type;
    public HitClassifyFilter ApplyMask = applyMask;
    public float Value = value;
    public int Remain = remain;

    public readonly bool CanApply(HitClassify classify) => HitClassifyHelper.IsClassify(classify, ApplyMask);

    /// <summary>Applies the change to the sum and the factor of a hit. False if it is used up.</summary>
    public bool Modify(ref float plus, ref float times, bool consume)
    {
        if (consume)
            Remain--;
        if (Type == HitModiferType.Plus)
            plus += Value;
        else if (Type == HitModiferType.Times)
            times *= Value;
        return Remain > 0;
    }
}

/// <summary>Changes the hits that an entity takes, or absorbs them as a shield.</summary>
public struct HurtModifer(int instanceId, int priority, HurtModiferType type, HitClassifyFilter applyMask, float value, int remain)
    : IGivenModifer
{
    public int InstanceId { get; } = instanceId;

    public readonly int Priority = priority;
    public HurtModiferType Type = type;
    public HitClassifyFilter ApplyMask = applyMask;

    /// <summary>The amount; for a shield, what it can still absorb.</summary>
    public float Value = value;
    public int Remain = remain;

    public readonly bool CanApply(HitClassify classify) =>
        Type != HurtModiferType.Absorb && HitClassifyHelper.IsClassify(classify, ApplyMask);

    public readonly bool CanAbsorb(HitClassify classify) =>
        Type == HurtModiferType.Absorb && HitClassifyHelper.IsClassify(classify, ApplyMask);

    /// <summary>Applies the change to the sum and the factor of a hit. False if it is used up. Shields do nothing here.</summary>
    public bool Modify(ref float plus, ref float times)
    {
        if (Type == HurtModiferType.Absorb)
            return true;
        Remain--;
        if (Type == HurtModiferType.Plus)
            plus += Value;
        else if (Type == HurtModiferType.Times)
            times *= Value;
        return Remain > 0;
    }

    /// <summary>Absorbs as much of a hit as the shield can. False if it is used up. Other changes do nothing here.</summary>
    public bool Absorb(ref HitResult result)
    {
        if (Type != HurtModiferType.Absorb)
            return true;
        var absorbed = float.IsNaN(result.Value) ? Value : Math.Min(Value, result.Value);
        Remain--;
        result.Value -= absorbed;
        Value -= absorbed;
        return Value > 0 && Remain > 0;
    }
}

/// <summary>The damage that an attacker has done to an entity.</summary>
/// <param name="Entity">The attacker.</param>
/// <param name="Value">The sum of the damage.</param>
/// <param name="Timer">The frame of the last hit.</param>
public record struct HostilityRecord(EntityAbbr Entity, int Value, int Timer) : IEntityBufferElement;

/// <summary>Lets an entity remember its attackers.</summary>
public struct Hostility : IEntityComponent
{
    /// <summary>The most attackers that are remembered.</summary>
    public const int Retention = 3000;
}
