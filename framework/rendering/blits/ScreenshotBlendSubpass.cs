/*
 * Freezes one picture and blends it with those that follow. OnCreate takes the texture and the
 * material, the first OnExecute only fills the texture, later ones blend by the current Weight,
 * and OnDestroy gives both back.
 */
using Engine.Drawing;
using Engine.Objects;

namespace Framework.Rendering;

/// <summary>Keeps the picture of its first frame and mixes it into all later ones.</summary>
public sealed class ScreenshotBlendSubpass : BlitScreenSubPass
{
    private static readonly int MainTexWeight = ShaderProperty.Id("_Progress");

    private Material blendMaterial = null!;
    private RenderTexture Screenshot = null!;
    private bool _taked;

    public override void OnCreate()
    {
        _taked = false;
        Screenshot = RenderTexture.TakeTemporary(new(Display.Width, Display.Height));
        blendMaterial = new(Shader.Find("Blit/Blend")!);
    }

    public override void OnExecute(IScreenBlitRenderer renderer)
    {
        // This frame ends after the copy, as blending a picture with itself would show nothing
        // new.
        if (!_taked)
        {
            _taked = true;
            renderer.Blit(renderer.Sources, Screenshot);
            return;
        }
        blendMaterial.SetFloat(MainTexWeight, Weight);
        renderer.Blit(Screenshot, renderer.Sources, blendMaterial);
    }

    public override void OnDestroy()
    {
        RenderTexture.ReturnTemporary(Screenshot);
        Lifetime.DestroyNow(blendMaterial);
    }
}
