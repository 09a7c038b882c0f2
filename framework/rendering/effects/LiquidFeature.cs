using Engine.Drawing;

namespace Framework.Rendering;

/// <summary>Draws vessels of liquid: first the walls up to the level, then the surface, which is seen from above.</summary>
public sealed class LiquidFeature : CustomRendererFeature
{
    private LiquidPass m_ScriptablePass = null!;

    public uint LayerMask = Layers.Mask("Liquid");
    public InjectionPoint renderPassEvent = InjectionPoint.AfterOpaques;

    public override void Create() => m_ScriptablePass = new(LayerMask) { Require = Require };

    public override void AddPasses(CameraFrame frame)
    {
        m_ScriptablePass.Event = TimeOf(renderPassEvent);
        frame.Add(m_ScriptablePass);
    }

    /// <summary>A pass that always runs: without such objects it draws nothing.</summary>
    private sealed class LiquidPass(uint layers) : CustomRenderPass
    {
        private const string m_ShaderTagIdList = "LiquidFront", m_ShaderTagIdList2 = "LiquidBack";

        public override void Execute(CameraFrame frame)
        {
            var commands = CommandList.Take("Liquid");
            commands.DrawRenderers(frame.Seen, new() { LayerMask = layers, Tag = m_ShaderTagIdList });
            commands.DrawRenderers(frame.Seen, new() { LayerMask = layers, Tag = m_ShaderTagIdList2 });
            frame.Submit(commands);
            commands.Return();
        }
    }
}
