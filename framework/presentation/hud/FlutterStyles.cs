using Engine.Content;
using Framework.World;

namespace Framework.Presentation;

/// <summary>How a number looks that floats up.</summary>
[Authored]
public class FlutterStyle
{
    public string FontName = "";
    public string AnimationName = "";
    public float4 Color = Engine.Drawing.Colour.White;

    /// <summary>In texels, between letters.</summary>
    public float FontGap;

    /// <summary>The text, in which {0} stands for the number. Empty for the number alone.</summary>
    public string Format = "";

    /// <summary>In units, between which it begins beside the place.</summary>
    public float2 OffsetMin, OffsetMax;

    /// <summary>Between which its size is, against that of the texture on a screen of 1080 lines.</summary>
    public float2 ScaleMin = float2.One, ScaleMax = float2.One;
}

/// <summary>The look of some hits.</summary>
[Authored]
public class HitStyle
{
    public HitClassifyFilter ClassifyFilter = (HitClassifyFilter)(-1);

    /// <summary>All of these.</summary>
    public HitStatus StatusFilter;

    /// <summary>Of those who were hit.</summary>
    public EntityCampFilterAbsolute CampFilter = EntityCampFilterAbsolute.Everything;
    public FlutterStyle Style = new();

    public bool Pass(HitClassify classify, HitStatus status, EntityCamp camp) =>
        HitClassifyHelper.IsClassify(classify, ClassifyFilter)
        && (status & StatusFilter) == StatusFilter
        && ((int)CampFilter >> (int)camp & 1) != 0;
}

/// <summary>A style with its font and its animation.</summary>
internal sealed class FlutterStyleInstance(FlutterStyle style, HudTextFonts fonts)
{
    private readonly AnimationData _animation = fonts.GetAnimation(style.AnimationName);

    public FlutterStyle Style { get; } = style;
    public int FontIndex { get; } = fonts.GetFontIndex(style.FontName);
    public int AnimationIndex => _animation.Index;
    public float AnimationDuration => _animation.Duration;
}
