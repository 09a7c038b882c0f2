namespace Framework.World;

public enum HitModiferType { Plus, Times }

public enum HurtModiferType
{
    Plus,
    Times,
    /// <summary>A shield with a limited amount.</summary>
    Absorb,
}

// The data of each kind of attachment. None is larger than 36 bytes.

/// <summary>Changes the hits that the bearer makes.</summary>
public struct AccessoryHitModifer
{
    public HitModiferType Type;
    public HitClassifyFilter ApplyMask;
    public float Value;

    /// <summary>The number of hits that are still changed.</summary>
    public int Remain;
}

/// <summary>Changes the hits that the bearer takes.</summary>
public struct AccessoryHurtModifer
{
    public HurtModiferType Type;
    public HitClassifyFilter ApplyMask;
    public float Value;
    public int Remain;
}

public struct AccessoryNumber
{
    public EntityNumberGain Gain;

    /// <summary>The amount that was added, and is subtracted at the end.</summary>
    public float Value;
}

public struct AccessoryStatusAttachment
{
    public ActorStatusType Type;
    public int Layer;
}

/// <summary>Shows up to four presentations on the bearer's body.</summary>
public unsafe struct AccessoryPresentationAttachment
{
    public const int MAX = 4;

    /// <summary>Pairs of a presentation's index and the number of its run.</summary>
    public fixed ushort Entries[16];

    /// <summary>The number of entries. All other kinds of data end before it, and leave zeros there.</summary>
    public int Count;

    public readonly bool IsShown => Count is > 0 and <= MAX;
}
