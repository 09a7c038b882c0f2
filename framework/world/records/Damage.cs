using Engine.Entities;
using Engine.Memory;

namespace Framework.World;

/// <summary>The hits that an entity makes, by their places among those of the frame. All jobs may write to it at once.</summary>
public struct ActorHit : IEntityComponent
{
    public SafetyIndices Write;

    /// <summary>Those of the last frame that others may react to.</summary>
    public SafetyIndices History;
}

/// <summary>The hits that an entity takes, in the same way.</summary>
public struct ActorHurt : IEntityComponent
{
    public SafetyIndices Write;
    public SafetyIndices History;
}

/// <summary>The hits of this frame and of the last one. Copies are the same buffers.</summary>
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

/// <summary>A change of hits that an accessory has given to an entity.</summary>
public interface IGivenModifer : IEntityBufferElement
{
    /// <summary>The attachment that gave it.</summary>
    int InstanceId { get; }
}

/// <summary>Changes the hits that an entity makes, as often as it can.</summary>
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

    /// <summary>False when it has been used up.</summary>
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

/// <summary>Changes the hits that an entity takes, or takes them in its place.</summary>
public struct HurtModifer(int instanceId, int priority, HurtModiferType type, HitClassifyFilter applyMask, float value, int remain)
    : IGivenModifer
{
    public int InstanceId { get; } = instanceId;

    public readonly int Priority = priority;
    public HurtModiferType Type = type;
    public HitClassifyFilter ApplyMask = applyMask;

    /// <summary>What a shield can still take.</summary>
    public float Value = value;
    public int Remain = remain;

    public readonly bool CanApply(HitClassify classify) =>
        Type != HurtModiferType.Absorb && HitClassifyHelper.IsClassify(classify, ApplyMask);

    public readonly bool CanAbsorb(HitClassify classify) =>
        Type == HurtModiferType.Absorb && HitClassifyHelper.IsClassify(classify, ApplyMask);

    /// <summary>False when it has been used up. Shields stay as they are.</summary>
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

    /// <summary>Takes what it can of a hit; false when it has been used up. Only shields do.</summary>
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

/// <summary>What somebody has done to an entity.</summary>
/// <param name="Entity">The attacker.</param>
/// <param name="Value">What its hits have taken in all.</param>
/// <param name="Timer">The frame of the last one.</param>
public record struct HostilityRecord(EntityAbbr Entity, int Value, int Timer) : IEntityBufferElement;

/// <summary>Marks who remembers its attackers.</summary>
public struct Hostility : IEntityComponent
{
    /// <summary>The most that it remembers.</summary>
    public const int Retention = 3000;
}
