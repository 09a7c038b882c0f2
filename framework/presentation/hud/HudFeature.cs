using Engine.Drawing;
using Framework.Rendering;

namespace Framework.Presentation;

/// <summary>
/// Draws bars and numbers on the finished picture, so that they have the full sharpness of the window and the colours of the interface.
/// </summary>
public sealed class HudFeature : CustomRendererFeature
{
    private readonly HudPass _pass = new() { Event = InjectionPoint.AfterPostProcessing };

    public override void Create() => OwnLayers = Layers.Mask("Hud");

    public override void AddPasses(CameraFrame frame) => frame.Add(_pass);

    private sealed class HudPass : RenderPass
    {
        private readonly DrawSettings _draw = new() { LayerMask = Layers.Mask("Hud"), Order = DrawOrder.BackToFront };

        public override void Execute(CameraFrame frame)
        {
            var commands = CommandList.Take("Hud");
            commands.DrawRenderers(frame.Seen, _draw);
            frame.Submit(commands);
            commands.Return();
        }
    }
}
