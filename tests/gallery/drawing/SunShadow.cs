/*
 * Draws the shadow casters from the sun's side into a temporary texture, blurs it and leaves it
 * with its matrices in shader globals for the opaque pass that follows. Create fixes the pass's
 * moment, AddPasses queues it for each camera, Configure gets and clears the texture, and Execute
 * fills it. The light is read anew in each Execute, so a sun that has moved is followed.
 */
using Engine.Drawing;
using Engine.Maths;

namespace Gallery.Tests.Drawing;

/// <summary>The least that gives a scene shadows: what the sun sees of all casters, drawn anew for each camera.</summary>
public sealed class SunShadow(Daylight light, float3 middle, float halfSize) : RendererFeature
{
    private const float Far = 80;
    private const float Bias = 0.03f;

    private readonly Pass _pass = new(light, middle, halfSize);

    public override void Create() => _pass.Event = InjectionPoint.BeforeOpaques;

    public override void AddPasses(CameraFrame frame) => frame.Add(_pass);

    private sealed class Pass(Daylight light, float3 middle, float halfSize) : RenderPass
    {
        private static readonly int Map = ShaderProperty.Id("_MyShadowMap");

        private static readonly int Between = ShaderProperty.Id("_ShadowBetween");
        private static readonly TargetDescription Size = new(2048, 2048, TextureFormat.Rg16);

        private readonly Material _blur = new(Shader.Find("Blur")!);
        private readonly Material _caster = new(Shader.Find("ShadowCaster")!);
        private readonly Culling _casters = new();

        public override void Configure(CommandList commands, CameraFrame frame)
        {
            commands.GetTemporary(Map, Size);
            ConfigureTarget(TargetId.Temporary(Map));
            ConfigureClear(ClearFlags.Colour, default);
        }

        public override void Execute(CameraFrame frame)
        {
            _blur.SetFloat(ShaderProperty.Id("_Sigma"), 1.5f);
            var sun = Mathematics.Normalise(light.Sun);
            // The eye stands half of Far from the middle, towards the sun, so casters up to 40
            // units before or behind the middle are within range.
            var view = float4x4.Transformation(middle + sun * (Far / 2), Mathematics.LookRotation(-sun, new(0, 1, 0)), float3.One).Inverse();
            // An orthographic box: halfSize to either side maps to -1 and 1, and depth 0 to 80
            // does the same, so the middle, at depth 40, comes out at 0.
            var projection = new float4x4(new(1 / halfSize, 0, 0, 0), new(0, 1 / halfSize, 0, 0), new(0, 0, 2 / Far, 0), new(0, 0, -1, 1));
            ShaderGlobals.Set(ShaderProperty.Id("_MyShadowV"), view);
            ShaderGlobals.Set(ShaderProperty.Id("_MyShadowP"), projection);
            ShaderGlobals.Set(ShaderProperty.Id("_MyShadowVP"), projection * view);
            // The bias is given in world units and divided by Far to become a share of the depth
            // range: 0.03 / 80 = 0.000375.
            ShaderGlobals.Set(ShaderProperty.Id("_MyShadowParameter"), new float4(1, 0, Bias / Far, 1 / Far));
            ShaderGlobals.Set(ShaderProperty.Id("_MyShadowColor"), Colour.Black);

            frame.Collect(_casters, view, projection, uint.MaxValue);
            var commands = CommandList.Take("Shadows");
            commands.DrawRenderers(_casters, new() { OverrideMaterial = _caster, CastersOnly = true });
            commands.GetTemporary(Between, Size);
            // Material pass 0 writes to the second texture and pass 1 writes back, so the blurred
            // result ends up under the name the shaders read.
            commands.Blit(TargetId.Temporary(Map), TargetId.Temporary(Between), _blur, 0);
            commands.Blit(TargetId.Temporary(Between), TargetId.Temporary(Map), _blur, 1);
            frame.Submit(commands);
            commands.Return();
        }
    }
}
