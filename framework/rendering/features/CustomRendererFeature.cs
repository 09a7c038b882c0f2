using Engine.Content;
using Engine.Drawing;

namespace Framework.Rendering;

/// <summary>What scenes can ask for. It is drawn only while somebody wants it.</summary>
public enum CustomRenderFeatureRequirement { CustomShadowCaster, Top3DUI, TiledBound, Footprint, Distortion, SSOutline, MAX_NONE }

[Flags]
public enum CustomRenderFeatureRequirementMask
{
    CustomShadowCaster = 1 << CustomRenderFeatureRequirement.CustomShadowCaster,
    Top3DUI = 1 << CustomRenderFeatureRequirement.Top3DUI,
    TiledBound = 1 << CustomRenderFeatureRequirement.TiledBound,
    Footprint = 1 << CustomRenderFeatureRequirement.Footprint,
    Distortion = 1 << CustomRenderFeatureRequirement.Distortion,
    SSOutline = 1 << CustomRenderFeatureRequirement.SSOutline,
}

/// <summary>A feature whose passes run only while one of its requirements is wanted. Without requirements they always run.</summary>
[Authored]
public abstract class CustomRendererFeature : RendererFeature
{
    public CustomRenderFeatureRequirementMask Require;

    /// <summary>
    /// Whether quick pictures, which have no glow anyhow and may be smaller than the window, get this when they are finished: as sharp as
    /// the window.
    /// </summary>
    public bool StaysSharp;

    /// <summary>When a pass with this event runs in the present picture.</summary>
    protected InjectionPoint TimeOf(InjectionPoint authored) =>
        StaysSharp && Pipeline.IsQuick ? InjectionPoint.AfterPostProcessing : authored;
}

public abstract class CustomRenderPass : RenderPass
{
    public CustomRenderFeatureRequirementMask Require;

    public bool CanRun() => GlobalRenderFeatureSetting.Require(Require, any: true);
}

public static class RenderingUtility
{
    /// <summary>Whether the player looks through this camera.</summary>
    public static bool IsGameCamera(CameraFrame frame) => frame.Camera.Kind is CameraKind.Game or CameraKind.Vr;
}
