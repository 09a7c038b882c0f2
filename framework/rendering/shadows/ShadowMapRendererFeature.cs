using Engine.Drawing;
using Engine.Objects;

namespace Framework.Rendering;

/// <summary>
/// Draws what the sun sees into "_MyShadowMap", where lit surfaces look up whether they are covered. What stands still is drawn only after
/// a change, what moves is drawn over it in each frame.
/// </summary>
public sealed class ShadowMapRendererFeature : CustomRendererFeature
{
    /// <summary>Draws whatever casts a shadow.</summary>
    public const string CasterShader = "ShadowCaster";

    internal const TextureFilter DepthFilter = TextureFilter.Bilinear;
    private const string Packed = "_PACK_SHADOW_MAP_ON";

    private static readonly int EdgeMin = ShaderProperty.Id("_EdgeMin");
    private static readonly int EdgeMax = ShaderProperty.Id("_EdgeMax");

    private StaticCasterPass _staticCasterPass = null!;
    private DynamicCasterPass _dynamicCasterPass = null!;

    /// <summary>Draws all casters in place of their own materials.</summary>
    public Material? casterMaterial;

    /// <summary>Blurs what stands still, with one pass across and one up.</summary>
    public Material? softerMaterial;

    public static TextureFormat DepthFormat { get; private set; } = TextureFormat.Rg16;

    /// <summary>Quick pictures read only the first number.</summary>
    internal static TextureFormat MapFormat => Pipeline.IsQuick && DepthFormat == TextureFormat.Rg16 ? TextureFormat.R16 : DepthFormat;

    public override void Create()
    {
        casterMaterial ??= new(Shader.Find(CasterShader)!);
        softerMaterial ??= new(Shader.Find("ShadowSofter")!);
        _staticCasterPass = new(casterMaterial, softerMaterial) { Event = InjectionPoint.BeforeOpaques, Require = Require };
        _dynamicCasterPass = new(casterMaterial) { Event = InjectionPoint.BeforeOpaques, Require = Require };
        DepthFormat = Pipeline.CanDrawInto(TextureFormat.Rg16) ? TextureFormat.Rg16
            : Pipeline.CanDrawInto(TextureFormat.Rg16Signed) ? TextureFormat.Rg16Signed
            : TextureFormat.Rgba8;
        ShaderGlobals.SetKeyword(Packed, DepthFormat == TextureFormat.Rgba8);
    }

    public override void AddPasses(CameraFrame frame)
    {
        frame.Add(_staticCasterPass);
        frame.Add(_dynamicCasterPass);
    }

    /// <summary>Draws what the baker sees on these layers, also what casts its shadow into the camera's view from outside.</summary>
    private static void DrawCasters(
        CommandList commands, CameraFrame frame, Culling casters, Material material, uint layers, float2 edgeFade)
    {
        var baker = ShadowMapBaker.Instance!;
        material.SetFloat(EdgeMin, edgeFade.X);
        material.SetFloat(EdgeMax, edgeFade.Y);
        frame.Collect(casters, baker.ViewMatrix, baker.ProjectionMatrix, layers);
        commands.DrawRenderers(casters, new() { OverrideMaterial = material, Queues = (0, Culling.LastOpaqueQueue), CastersOnly = true });
    }

    private sealed class StaticCasterPass(Material overrideMaterial, Material SofterMaterial) : CustomRenderPass
    {
        private static readonly int StaticTarget = ShaderProperty.Id("_StaticCasterTarget");
        private static readonly int TempForSofter = ShaderProperty.Id("_TempForSofter");

        private readonly TargetId staticTargetMap = TargetId.Temporary(StaticTarget);
        private readonly Culling _casters = new();

        private bool CanExecute => CanRun() && ShadowMapBaker.Instance is not null && ShadowMapBaker.StaticDirty;

        public override void OnCameraSetup(CommandList commands, CameraFrame frame)
        {
            if (!CanExecute)
                return;
            var description = ShadowMapBaker.Instance!.Description;
            commands.GetTemporary(StaticTarget, description);
            commands.GetTemporary(TempForSofter, description);
            ConfigureTarget(staticTargetMap);
            ConfigureClear(ClearFlags.Colour, default);
        }

        public override void Execute(CameraFrame frame)
        {
            if (!CanExecute)
                return;
            ShadowMapBaker.StaticDirty = false;
            frame.HasNewShadows = true;
            var baker = ShadowMapBaker.Instance!;
            var commands = CommandList.Take("StaticCaster");
            DrawCasters(commands, frame, _casters, overrideMaterial, baker.StaticLayerMask, baker.StaticEdgeFade);
            commands.Blit(staticTargetMap, baker.TextureStatic);
            for (var i = 0; i < baker.StaticSoft; i++)
            {
                commands.Blit(baker.TextureStatic, TargetId.Temporary(TempForSofter), SofterMaterial, 0);
                commands.Blit(TargetId.Temporary(TempForSofter), baker.TextureStatic, SofterMaterial, 1);
            }
            // Not only when the camera is done: what moves is drawn into the last one next. A new one would take long to make.
            commands.ReleaseTemporary(TempForSofter);
            commands.ReleaseTemporary(StaticTarget);
            frame.Submit(commands);
            commands.Return();
        }
    }

    private sealed class DynamicCasterPass(Material overrideMaterial) : CustomRenderPass
    {
        private static readonly int ShadowMap = ShaderProperty.Id("_MyShadowMap");

        /// <summary>Lies where there is no map. It is of the same kind, or drivers would need other programs there.</summary>
        private Texture2D? _noMap;

        private readonly TargetId shadowMap = TargetId.Temporary(ShadowMap);
        private readonly Culling _casters = new();

        private bool CanExecute => CanRun() && ShadowMapBaker.Instance is not null;

        public override void Configure(CommandList commands, CameraFrame frame)
        {
            if (!CanExecute)
                return;
            commands.GetTemporary(ShadowMap, ShadowMapBaker.Instance!.Description);
            ConfigureTarget(shadowMap);
        }

        public override void Execute(CameraFrame frame)
        {
            if (!CanExecute)
                return;
            var baker = ShadowMapBaker.Instance!;
            var commands = CommandList.Take("DynamicCaster");
            commands.Blit(baker.TextureStatic, shadowMap);
            DrawCasters(commands, frame, _casters, overrideMaterial, baker.DynamicLayerMask, baker.DynamicEdgeFade);
            frame.MovingShadows = (_casters, baker.ViewMatrix);
            frame.Submit(commands);
            commands.Return();
        }

        public override void OnCameraCleanup(CommandList commands)
        {
            commands.ReleaseTemporary(ShadowMap);
            if (_noMap?.Format != MapFormat)
            {
                Lifetime.Destroy(_noMap);
                _noMap = new(2, 3, MapFormat) { Name = "No shadows", Filter = DepthFilter };
            }
            commands.SetGlobal(ShadowMap, _noMap);
        }
    }
}
