using Engine.Drawing;

namespace Framework.Rendering;

/// <summary>Draws a material over the whole picture, which alone decides what is seen. It is told the weight.</summary>
public sealed class MaterialBlendPass : BlitScreenSubPass
{
    private int ProgressId = -1;

    /// <summary>The material's property that takes the weight. It has to be set before the first camera draws.</summary>
    public string ProgressName { get; set; } = "_Progress";

    public Material? Material { get; set; }

    public override void OnCreate() => ProgressId = -1;

    public override void OnCameraSetup(IScreenBlitRenderer renderer)
    {
        if (ProgressId == -1)
            ProgressId = ShaderProperty.Id(ProgressName);
    }

    public override void OnExecute(IScreenBlitRenderer renderer)
    {
        if (Material is not { IsDestroyed: false } material)
            return;
        material.SetFloat(ProgressId, Weight);
        renderer.Blit(default, renderer.Sources, material);
    }
}
