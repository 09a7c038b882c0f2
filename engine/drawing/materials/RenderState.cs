namespace Engine.Drawing;

public enum BlendFactor
{
    Zero, One, SourceColour, OneMinusSourceColour, SourceAlpha, OneMinusSourceAlpha,
    TargetColour, OneMinusTargetColour, TargetAlpha, OneMinusTargetAlpha,
}

public enum BlendOperation { Add, Subtract, ReverseSubtract, Minimum, Maximum }

/// <summary>Which sides of a surface are left out.</summary>
public enum CullMode { None, Front, Back }

public enum CompareFunction { Never, Less, Equal, LessEqual, Greater, NotEqual, GreaterEqual, Always }

public enum StencilOperation { Keep, Zero, Replace, Invert }

[Flags]
public enum ColourChannels { None = 0, Red = 1, Green = 2, Blue = 4, Alpha = 8, All = 15 }

/// <summary>Compares the bits of the reference with what is stored, and says what is stored afterwards.</summary>
public readonly record struct StencilState(
    int Reference, CompareFunction Compare, StencilOperation Pass, StencilOperation Fail = StencilOperation.Keep,
    StencilOperation DepthFail = StencilOperation.Keep, int ReadMask = 255, int WriteMask = 255)
{
    public static readonly StencilState None = new(0, CompareFunction.Always, StencilOperation.Keep);
}

/// <summary>
/// What the device does with the pixels of a surface besides colouring them. Materials hold it as plain numbers under the names
/// below, so that code can change each of them at any time.
/// </summary>
public readonly record struct RenderState(
    BlendFactor Source, BlendFactor Target, BlendFactor SourceAlpha, BlendFactor TargetAlpha, BlendOperation Blend,
    CullMode Cull, CompareFunction Depth, bool WritesDepth, StencilState Stencil, ColourChannels Channels)
{
    private static readonly int SourceId = ShaderProperty.Id("_SrcFactor");
    private static readonly int TargetId = ShaderProperty.Id("_DstFactor");
    private static readonly int SourceAlphaId = ShaderProperty.Id("_SrcFactorA");
    private static readonly int TargetAlphaId = ShaderProperty.Id("_DstFactorA");
    private static readonly int BlendId = ShaderProperty.Id("_BlendOp");
    private static readonly int CullId = ShaderProperty.Id("_CullMode");
    private static readonly int DepthId = ShaderProperty.Id("_ZTest");
    private static readonly int WritesDepthId = ShaderProperty.Id("_ZWrite");
    private static readonly int StencilId = ShaderProperty.Id("_StencilWrite");
    private static readonly int StencilTestId = ShaderProperty.Id("_StencilTest");
    private static readonly int ChannelsId = ShaderProperty.Id("ColorMask");

    /// <summary>An opaque surface. What is mixed by its opacity leaves no hole in that of the picture.</summary>
    public static readonly RenderState Default = new(
        BlendFactor.One, BlendFactor.Zero, BlendFactor.One, BlendFactor.OneMinusSourceAlpha, BlendOperation.Add,
        CullMode.Back, CompareFunction.LessEqual, true, StencilState.None, ColourChannels.All);

    /// <summary>The default value of each state, whose enumeration also says what the numbers mean.</summary>
    private static readonly Dictionary<int, Enum> Defaults = new()
    {
        [SourceId] = BlendFactor.One,
        [TargetId] = BlendFactor.Zero,
        [SourceAlphaId] = BlendFactor.One,
        [TargetAlphaId] = BlendFactor.OneMinusSourceAlpha,
        [BlendId] = BlendOperation.Add,
        [CullId] = CullMode.Back,
        [DepthId] = CompareFunction.LessEqual,
        [WritesDepthId] = Switch.On,
        [StencilId] = StencilBits.None,
        [StencilTestId] = StencilBits.None,
        [ChannelsId] = ColourChannels.All,
    };

    /// <summary>Whether the surface takes the place of what was there, opacity included.</summary>
    internal bool Replaces =>
        (Source, Target, SourceAlpha, Blend) == (BlendFactor.One, BlendFactor.Zero, BlendFactor.One, BlendOperation.Add)
        && TargetAlpha is BlendFactor.Zero or BlendFactor.OneMinusSourceAlpha;

    private enum Switch { Off, On }

    /// <summary>What the bits of the stencil are for.</summary>
    [Flags]
    private enum StencilBits { None = 0, Outline = 1, NoDecal = 2, User3 = 4, User4 = 8 }

    /// <summary>The number of a state that neither the material nor its shader sets; null for all other properties.</summary>
    internal static float? DefaultOf(int property) => Defaults.TryGetValue(property, out var value) ? Convert.ToInt32(value) : null;

    /// <summary>The number of a state that a file names by its member; null where that is none.</summary>
    internal static float? Parse(int property, string member) =>
        Defaults.TryGetValue(property, out var value) && Enum.TryParse(value.GetType(), member, out var parsed)
            ? Convert.ToInt32(parsed)
            : null;

    internal static RenderState Read(Material material)
    {
        var (written, tested) = (material.GetInt(StencilId), material.GetInt(StencilTestId));
        var stencil = written != 0 ? new(written, CompareFunction.Always, StencilOperation.Replace, WriteMask: written)
            // A tested material is drawn only where all of these bits are set.
            : tested != 0 ? new StencilState(tested, CompareFunction.Equal, StencilOperation.Keep, ReadMask: tested)
            : StencilState.None;
        return new(
            (BlendFactor)material.GetInt(SourceId), (BlendFactor)material.GetInt(TargetId),
            (BlendFactor)material.GetInt(SourceAlphaId), (BlendFactor)material.GetInt(TargetAlphaId),
            (BlendOperation)material.GetInt(BlendId), (CullMode)material.GetInt(CullId),
            (CompareFunction)material.GetInt(DepthId), material.GetInt(WritesDepthId) != 0,
            stencil,
            (ColourChannels)material.GetInt(ChannelsId));
    }
}
