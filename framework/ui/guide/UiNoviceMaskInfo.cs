using Engine.Content;

namespace Framework.Ui;

/// <summary>Where touches pass the guide's mask once it lets any through.</summary>
public enum ClickableAreaType
{
    None = 0,

    /// <summary>In the hole.</summary>
    OnlyMask = 1,

    /// <summary>Everywhere but in the hole.</summary>
    ExceptMask = 2,

    Any = 3,
}

/// <summary>The side of the notice on which its arrow sits.</summary>
public enum ArrowDir
{
    Down = 0,
    Up = 1,
    Left = 2,
    Right = 3,
}

[Flags]
public enum UiNoviceMaskFlags
{
    Nothing = 0,
    ShowMask = 1,
    ShowNotice = 2,
    ShowHandle = 4,

    /// <summary>Says that a touch anywhere leads on.</summary>
    ShowAnyContinue = 8,

    /// <summary>The notice finds its own place above or below the hole.</summary>
    NoticeFollow = 16,

    /// <summary>The hand goes with the hole, and doesn't tap meanwhile.</summary>
    HandleFollow = 32,

    /// <summary>A touch that passes closes the panel.</summary>
    DownContinue = 64,

    ClickLimit = 128,

    Normal = ShowMask | ShowNotice | ShowHandle | HandleFollow | DownContinue,
    NormalWithFollow = Normal | NoticeFollow,
    EverythingWithoutHandle = ShowMask | ShowNotice | ShowAnyContinue | NoticeFollow | DownContinue,
    Everything = -1,
}

/// <summary>
/// What the guide points at, and what it says about that. Two are equal if they differ only in the place of the notice: the panel then
/// goes on with the first one.
/// </summary>
[Authored]
public sealed class UiNoviceMaskInfo : IEquatable<UiNoviceMaskInfo>
{
    private const int HashFactor = 397;

    public string? Notice;

    /// <summary>Where the hole in the mask begins; without it there is no mask, and every touch passes.</summary>
    public MaskTransform? From;

    /// <summary>Where the hole moves to.</summary>
    public MaskTransform? To;

    // The notice, unless it finds its own place: where it is anchored, how far it is from the middle of the hole, and its size.
    public float2 NoticeAnchor = new(0.5f);
    public float2 NoticePosition;
    public float2 NoticeSize = new(400, 300);

    public ArrowDir ArrowPointDir = ArrowDir.Down;

    /// <summary>How far the arrow is from the middle of its side.</summary>
    public float2 NoticeArrowPos = new(0, -175);

    /// <summary>Seconds that the hole takes on its way.</summary>
    public float Duration;

    /// <summary>Seconds for which the hole stays at the end of its way before it sets out again.</summary>
    public float Rest;

    /// <summary>Whether it sets out again whenever it has come.</summary>
    public bool IsLoop;

    public UiNoviceMaskFlags Flags =
        UiNoviceMaskFlags.ShowMask | UiNoviceMaskFlags.ShowNotice | UiNoviceMaskFlags.ShowHandle | UiNoviceMaskFlags.DownContinue;

    public ClickableAreaType ClickableArea = ClickableAreaType.OnlyMask;

    /// <summary>Seconds until the first touch can pass.</summary>
    public float DelayClickable = 2;

    /// <summary>Whether any of these is set.</summary>
    public bool HasFlags(UiNoviceMaskFlags flags) => (Flags & flags) != 0;

    public bool Equals(UiNoviceMaskInfo? other) =>
        other != null && Notice == other.Notice && Equals(From, other.From) && Equals(To, other.To) && Duration.Equals(other.Duration)
        && Flags == other.Flags && ClickableArea == other.ClickableArea && DelayClickable.Equals(other.DelayClickable);

    public override bool Equals(object? obj) => Equals(obj as UiNoviceMaskInfo);

    public override int GetHashCode()
    {
        var hash = Notice?.GetHashCode() ?? 0;
        hash = (hash * HashFactor) ^ (From?.GetHashCode() ?? 0);
        hash = (hash * HashFactor) ^ (To?.GetHashCode() ?? 0);
        hash = (hash * HashFactor) ^ Duration.GetHashCode();
        hash = (hash * HashFactor) ^ (int)Flags;
        hash = (hash * HashFactor) ^ (int)ClickableArea;
        return (hash * HashFactor) ^ DelayClickable.GetHashCode();
    }

    /// <summary>Where the hole of the mask begins or ends its way.</summary>
    [Authored]
    public sealed class MaskTransform : IEquatable<MaskTransform>
    {
        /// <summary>Leaves the hole where it is.</summary>
        public const string Old = "old";

        /// <summary>The unique object that the hole frames, or <see cref="Old"/>. Empty for a place of its own.</summary>
        public string? Key;

        /// <summary>Without an object: where the hole lies on the screen, from 0 to 1 each way.</summary>
        public float2 Anchor = new(0.5f);

        /// <summary>The size of the hole; with an object, by how much the hole is larger than that.</summary>
        public float2 SizeOffset;

        /// <summary>Without an object: how far the middle of the hole is from there.</summary>
        public float2 PosOffset;

        /// <summary>Which of the mask's textures draws the hole: 0 the first, 1 the last.</summary>
        public float Shape;

        public bool Equals(MaskTransform? other) =>
            other != null && Key == other.Key && Anchor == other.Anchor && SizeOffset == other.SizeOffset && PosOffset == other.PosOffset
            && Shape.Equals(other.Shape);

        public override bool Equals(object? obj) => Equals(obj as MaskTransform);

        public override int GetHashCode()
        {
            var hash = (Key?.GetHashCode() ?? 0) * HashFactor;
            hash ^= Anchor.GetHashCode();
            hash = (hash * HashFactor) ^ SizeOffset.GetHashCode();
            hash = (hash * HashFactor) ^ PosOffset.GetHashCode();
            return (hash * HashFactor) ^ Shape.GetHashCode();
        }
    }
}
