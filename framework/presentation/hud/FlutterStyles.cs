using Engine.Content;
using Framework.Base;
using Framework.World;

namespace Framework.Presentation;

/// <summary>The look of a number that floats up.</summary>
[Authored]
public class FlutterStyle
{
    public string FontName = "";
    public string AnimationName = "";
    public float4 Color = Engine.Drawing.Colour.White;

    /// <summary>The gap between letters in texels.</summary>
    public float FontGap;

    /// <summary>The text, with {0} for the number. If it is empty, the number stands alone.</summary>
    public string Format = "";

    /// <summary>The limits of the random offset in units.</summary>
    public float2 OffsetMin, OffsetMax;

    /// <summary>The limits of the random size, relative to the size of the texture on a screen with a height of 1080 pixels.</summary>
    public float2 ScaleMin = float2.One, ScaleMax = float2.One;
}

/// <summary>The style for certain hits. Until both the classes and the statuses are set, it is for none.</summary>
[Authored]
public class HitStyle
{
    public HitClassifyFilter ClassifyFilter;

    /// <summary>The statuses that the hit must have, all of them. No hit has everything.</summary>
    public HitStatus StatusFilter = HitStatus.Everything;

    /// <summary>The camp of the entity that was hit.</summary>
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

/// <summary>Keeps the fonts of a node loaded, and knows the styles for hits. It creates no component.</summary>
public class HudFlutterManagerWrapper : SettingsOnlyWrapper, IAssetCollector
{
    public HudTextAssetReference Asset = new();
    public HitClassifyFilter Filter = (HitClassifyFilter)(-1);
    public HitStatus IgnoreStatus;
    public FlutterStyle DefaultStyle = new();
    public HitStyle[] Styles = [];

    public void CollectAssets(List<AssetReference> assets) => assets.Add(Asset);

    public FlutterStyle FindClassifyStyle(HitClassify classify) =>
        Array.Find(Styles, style => HitClassifyHelper.IsClassify(classify, style.ClassifyFilter))?.Style ?? DefaultStyle;
}
