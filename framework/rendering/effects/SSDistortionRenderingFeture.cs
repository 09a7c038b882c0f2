/*
 * Bends the picture in two passes that share the texture "_SSBump". After the transparent objects,
 * the first draws the distorting layers into that texture, which it makes if there is none. Before
 * post-processing, the second copies the picture aside and draws it back through applyMaterial.
 * Both get the same Require, so they are switched together.
 */
using Engine.Drawing;

namespace Framework.Rendering;

/// <summary>Bends the picture where distorting objects stand, such as hot air or a shock wave, and where footprints lie.</summary>
public sealed class SSDistortionRenderingFeture : CustomRendererFeature
{
    private SSDistortionObjectsRenderingPass _pass = null!;
    private SSDistortionApplyPass _apply = null!;

    /// <summary>The distorting objects. Nothing else draws them.</summary>
    public uint filterMask = Layers.Mask("Distortion");

    /// <summary>Draws the picture "_BeforePostprocessColor" as "_SSBump" bends it.</summary>
    public Material? applyMaterial;

    public override void Create()
    {
        OwnLayers = filterMask;
        applyMaterial ??= new(Shader.Find("Distortion/Apply")!);
        _pass = new(filterMask) { Event = InjectionPoint.AfterTransparents, Require = Require };
        _apply = new() { Event = InjectionPoint.BeforePostProcessing, Require = Require };
    }

    public override void AddPasses(CameraFrame frame)
    {
        frame.Add(_pass);
        // Handed over for each frame, so a material that is replaced after Create is used without
        // creating the passes again.
        _apply.applyMaterial = applyMaterial!;
        frame.Add(_apply);
    }

    private sealed class SSDistortionObjectsRenderingPass(uint layers) : CustomRenderPass
    {
        private static readonly int Bump = ShaderProperty.Id("_SSBump");
        /// <summary>
        /// Half in each channel is what a newly made bump texture holds wherever no object is
        /// drawn.
        /// </summary>
        private static readonly float4 Flat = new(0.5f);

        public override void Configure(CommandList commands, CameraFrame frame)
        {
            if (!CanRun())
                return;
            // Footprints may have been drawn into it. Without them it has to be made.
            if (ShaderGlobals.GetTexture(Bump) is null)
            {
                // Half the picture's size on each side: 1920 by 1080 gives 960 by 540. Math.Max
                // keeps a side of one pixel from becoming zero.
                commands.GetTemporary(Bump, new(Math.Max(1, frame.Width / 2), Math.Max(1, frame.Height / 2)));
                // Asked for only with a new texture, because clearing one that exists would erase
                // what was drawn into it before.
                ConfigureClear(ClearFlags.Colour, Flat);
            }
            ConfigureTarget(TargetId.Temporary(Bump));
        }

        public override void Execute(CameraFrame frame)
        {
            if (!CanRun())
                return;
            var commands = CommandList.Take(nameof(SSDistortionObjectsRenderingPass));
            // Where distorting objects overlap, the nearer one is drawn last.
            commands.DrawRenderers(frame.Seen, new() { LayerMask = layers, Order = DrawOrder.BackToFront });
            frame.Submit(commands);
            commands.Return();
        }
    }

    private sealed class SSDistortionApplyPass : CustomRenderPass
    {
        private static readonly int Before = ShaderProperty.Id("_BeforePostprocessColor");

        public Material applyMaterial = null!;

        public override void OnCameraSetup(CommandList commands, CameraFrame frame)
        {
            // An HDR picture can hold values above 1, which the 8-bit format would cut off in the
            // copy.
            if (CanRun())
                commands.GetTemporary(Before, new(frame.Width, frame.Height, frame.IsHdr ? TextureFormat.RgbaHalf : TextureFormat.Rgba8));
        }

        public override void Execute(CameraFrame frame)
        {
            if (!CanRun())
                return;
            var commands = CommandList.Take("SSDistortionApply");
            // The copy comes first because the next draw writes to the colour target and so can't
            // also read from it.
            commands.Blit(frame.ColourTarget, TargetId.Temporary(Before));
            commands.Blit(TargetId.Temporary(Before), frame.ColourTarget, applyMaterial);
            frame.Submit(commands);
            commands.Return();
        }

        public override void OnCameraCleanup(CommandList commands) => commands.ReleaseTemporary(Before);
    }
}
