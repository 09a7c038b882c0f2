namespace Framework.World;

public enum HitModiferType { Plus, Times }

public enum HurtModiferType
{
    Plus,
    Times,
    /// <summary>A shield that takes so much.</summary>
    Absorb,
}

// What each kind of accessory does to the one that it is on. None is larger than 36 bytes.

/// <summary>Changes the hits that somebody makes.</summary>
public struct AccessoryHitModifer
{
    public HitModiferType Type;
    public HitClassifyFilter ApplyMask;
    public float Value;

    /// <summary>How often it does so.</summary>
    public int Remain;
}

/// <summary>Changes the hits that somebody takes.</summary>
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

    /// <summary>What it has added, to be taken away again.</summary>
    public float Value;
}

public struct AccessoryStatusAttachment
{
    public ActorStatusType Type;
    public int Layer;
}

/// <summary>Shows up to four things on the body.</summary>
public unsafe struct AccessoryPresentationAttachment
{
    public const int MAX = 4;

    /// <summary>The number of what is shown, and that of its run.</summary>
    public fixed ushort Entries[16];
    private int _count;

    /// <summary>Never more than there is room for, whatever a save says.</summary>
    public int Count { readonly get => Math.Min(_count, MAX); set => _count = value; }
}
