using Engine.Drawing;

namespace Framework.Rendering;

/// <summary>
/// Shades the picture with "_HoleTexture", which starts white and into which the objects of two layers are drawn. Where inner ones stand
/// before outer ones there is a hole in the shade.
/// </summary>
public sealed class BoundRenderingFeature : CustomRendererFeature
{
    private BoundRenderingRenderPass m_ScriptablePass = null!;

    /// <summary>The layers of the inner and the outer objects, which nothing else draws.</summary>
    public uint Inner = Layers.Mask("BoundInner"), Outer = Layers.Mask("BoundOuter");

    /// <summary>The material that is drawn over the whole texture before it is used.</summary>
    public Material? BlitMaterial;

    /// <summary>The material that mixes the texture into the picture.</summary>
    public Material? BlendMaterial;

    public override void Create()
    {
        OwnLayers = Inner | Outer;
        BlitMaterial ??= new(Shader.Find("Bound/Blit")!);
        BlendMaterial ??= new(Shader.Find("Bound/Blend")!);
        m_ScriptablePass = new(Inner, Outer, BlitMaterial, BlendMaterial) { Event = InjectionPoint.AfterOpaques, Require = Require };
    }

    public override void AddPasses(CameraFrame frame) => frame.Add(m_ScriptablePass);

    private sealed class BoundRenderingRenderPass(uint inner, uint outer, Material BlitMaterial, Material BlendMaterial) : CustomRenderPass
    {
        private static readonly int targetId = ShaderProperty.Id("_HoleTexture");

        private readonly TargetId _targetIdentifier = TargetId.Temporary(targetId);
        private readonly DrawSettings m_InnerFilter = new() { LayerMask = inner }, m_OuterFilter = new() { LayerMask = outer };

        public override void Configure(CommandList commands, CameraFrame frame)
        {
            if (!CanRun())
                return;
            commands.GetTemporary(targetId, new(frame.Width, frame.Height, DepthBits: 24));
            ConfigureTarget(_targetIdentifier);
            ConfigureClear(ClearFlags.All, Colour.White);
        }

        public override void Execute(CameraFrame frame)
        {
            if (!CanRun())
                return;
            var commands = CommandList.Take("BoundRendering");
            commands.DrawRenderers(frame.Seen, m_InnerFilter);
            commands.DrawRenderers(frame.Seen, m_OuterFilter);
            commands.Blit(default, _targetIdentifier, BlitMaterial);
            commands.Blit(_targetIdentifier, frame.ColourTarget, BlendMaterial);
            frame.Submit(commands);
            commands.Return();
        }

        public override void OnCameraCleanup(CommandList commands) => commands.ReleaseTemporary(targetId);
    }
}
