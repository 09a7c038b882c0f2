namespace Framework.World;

/// <summary>The class of a hit, which decides about modifiers and texts, but not about what is added or subtracted.</summary>
public enum HitClassify
{
    Unknown,
    Physics,
    Magic,
    Fire,
    Poisoning,
    RegainHp,
    RegainMp,
    RegainEnergy,
    RegainFury,
    Coin,
    Diamond,
    ConsumeHp,
    ConsumeMp,
    ConsumeEnergy,
    ConsumeFury,
    ConsumeCoin,
    ConsumeDiamond,
    MAX,
}

[Flags]
public enum HitClassifyFilter
{
    Unknown = 1 << HitClassify.Unknown,
    Physics = 1 << HitClassify.Physics,
    Magic = 1 << HitClassify.Magic,
    Fire = 1 << HitClassify.Fire,
    Poisoning = 1 << HitClassify.Poisoning,
    RegainHp = 1 << HitClassify.RegainHp,
    RegainMp = 1 << HitClassify.RegainMp,
    RegainEnergy = 1 << HitClassify.RegainEnergy,
    RegainFury = 1 << HitClassify.RegainFury,
    Coin = 1 << HitClassify.Coin,
    Diamond = 1 << HitClassify.Diamond,
    ConsumeHp = 1 << HitClassify.ConsumeHp,
    ConsumeMp = 1 << HitClassify.ConsumeMp,
    ConsumeEnergy = 1 << HitClassify.ConsumeEnergy,
    ConsumeFury = 1 << HitClassify.ConsumeFury,
    ConsumeCoin = 1 << HitClassify.ConsumeCoin,
    ConsumeDiamond = 1 << HitClassify.ConsumeDiamond,
    Damages = Physics | Magic | Fire | Poisoning,
}

public static class HitClassifyHelper
{
    public static bool IsClassify(HitClassify classify, HitClassifyFilter filter) => ((int)filter & (1 << (int)classify)) != 0;
}

/// <summary>Parts of a hit that are skipped.</summary>
[Flags]
public enum HitOptions
{
    NoHitFury = 1,
    NoHurtFury = 2,
    NoHitModifer = 4,
    NoHurtModifer = 8,
    NoText = 16,
    NoHitEvent = 32,
    NoHurtEvent = 64,
    NoHostility = 128,
}

/// <summary>The outcome of a hit.</summary>
[Flags]
public enum HitStatus { Nothing = 0, Missed = 1, Critical = 2, Killed = 4, Immune = 8, Everything = -1 }

public enum HitFunctionType { PlusResources, MinusResources }

/// <summary>The type and the amount of a hit. It takes two slots of a blackboard.</summary>
public struct HitResult
{
    private const int ResMask = 63;

    private readonly byte _classify;
    private byte _options;
    private readonly byte _function;
    private byte _status;

    /// <summary>The amount; after the hit was applied, what modifiers and shields have left of it.</summary>
    public float Value;

    public HitResult(HitClassify classify, HitOptions options, HitFunctionType function, EntityResourceType resource,
        HitStatus status, float value)
    {
        _classify = (byte)classify;
        _options = (byte)options;
        _function = (byte)((int)resource + (int)function * (ResMask + 1));
        _status = (byte)status;
        Value = value;
    }

    public readonly HitClassify Classify => (HitClassify)_classify;

    public readonly HitOptions Options => (HitOptions)_options;

    public readonly HitStatus Status => (HitStatus)_status;

    public readonly HitFunctionType FunctionType => (HitFunctionType)(_function / (ResMask + 1));

    public readonly EntityResourceType ResourceType => (EntityResourceType)(_function & ResMask);

    public readonly bool HasStatus(HitStatus status) => (_status & (byte)status) != 0;

    public readonly bool HasOptions(HitOptions options) => (_options & (byte)options) != 0;

    public void AddStatus(HitStatus status) => _status |= (byte)status;

    public void AddOptions(HitOptions options) => _options |= (byte)options;
}

/// <summary>An effect of one entity on another, made by a skill and applied in the same frame.</summary>
public unsafe struct Hit
{
    public int Frame;
    public EntityNode* From;
    public EntityNode* To;

    /// <summary>The sum that the attacker's modifiers add.</summary>
    public float HitPlus;
    public float HitTimes;
    public HitResult Result;
}
