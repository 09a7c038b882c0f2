/*
 * Draws chosen layers in a pass of their own, with settings that can replace those of the
 * materials. Create builds the pass, whose DrawSettings and clear values are fixed from then on,
 * so changed layers, materials, depth or stencil need another Create. Pass names, field of view
 * and offset are read from the shared settings at each draw. AddPasses renews the event for each
 * frame, Configure asks for the clear and Execute draws.
 */
using Engine.Content;
using Engine.Drawing;
using Engine.Maths;

namespace Framework.Rendering;

/// <summary>Which objects are drawn, when, and what is drawn otherwise than their materials say.</summary>
[Authored]
public sealed class RenderObjectsSettings
{
    public string ProfilerTag = "RenderObjects";
    public InjectionPoint Event = InjectionPoint.AfterOpaques;
    public bool IsTransparent;
    public uint LayerMask;

    /// <summary>The passes of the materials' shaders.</summary>
    public string[] PassNames = [Shader.ForwardTag];

    public Material? OverrideMaterial;
    public int OverrideMaterialPassIndex;

    public bool OverrideDepthState;
    public CompareFunction DepthCompareFunction = CompareFunction.LessEqual;
    public bool EnableWrite = true;

    public bool OverrideStencilState;
    public int StencilReference;
    public CompareFunction StencilCompareFunction = CompareFunction.Always;
    public StencilOperation PassOperation, FailOperation, ZFailOperation;

    /// <summary>Whether the objects are drawn with another field of view, in degrees, and from a place beside the camera's.</summary>
    public bool OverrideCamera;
    public float CameraFieldOfView = 60;
    public float3 CameraOffset;
}

/// <summary>Draws the objects of some layers again or with other settings, and can clear the picture or its depth before.</summary>
public sealed class RenderObjectsWithClearFeature : CustomRendererFeature
{
    private RenderObjectsWithClearPass _renderObjectsPass = null!;

    public RenderObjectsSettings Settings = new();
    public ClearFlags Clear;
    public float4 ClearColor;

    /// <summary>Whether the scene leaves these layers out, so that only this feature shows them.</summary>
    public bool IsAlone;

    public override void Create()
    {
        OwnLayers = IsAlone ? Settings.LayerMask : 0;
        // The pipeline has nothing before the pre-passes.
        if (Settings.Event < InjectionPoint.BeforePrePasses)
            Settings.Event = InjectionPoint.BeforePrePasses;
        // The event is left out here because AddPasses sets it before the pass is handed to a
        // frame.
        _renderObjectsPass = new(Settings) { Clear = Clear, ClearColor = ClearColor, Require = Require };
    }

    public override void AddPasses(CameraFrame frame)
    {
        _renderObjectsPass.Event = TimeOf(Settings.Event);
        frame.Add(_renderObjectsPass);
    }

    private sealed class RenderObjectsWithClearPass(RenderObjectsSettings settings) : CustomRenderPass
    {
        /// <summary>
        /// The two queue ranges meet without overlapping: opaque ends at LastOpaqueQueue and
        /// transparent starts one above. Transparent objects go back to front so that nearer ones
        /// blend over farther ones. A null depth or stencil leaves that state to the materials.
        /// </summary>
        private readonly DrawSettings _draw = new()
        {
            LayerMask = settings.LayerMask,
            Queues = settings.IsTransparent ? (Culling.LastOpaqueQueue + 1, int.MaxValue) : (0, Culling.LastOpaqueQueue),
            Order = settings.IsTransparent ? DrawOrder.BackToFront : DrawOrder.FrontToBack,
            OverrideMaterial = settings.OverrideMaterial,
            OverridePass = settings.OverrideMaterialPassIndex,
            Depth = settings.OverrideDepthState ? (settings.DepthCompareFunction, settings.EnableWrite) : null,
            Stencil = settings.OverrideStencilState
                ? new(settings.StencilReference, settings.StencilCompareFunction,
                    settings.PassOperation, settings.FailOperation, settings.ZFailOperation)
                : null,
        };

        public ClearFlags Clear;
        public float4 ClearColor;

        public override void Configure(CommandList commands, CameraFrame frame)
        {
            // Execute makes the same test. Without it here, a feature that nobody wants would
            // still clear the target.
            if (CanRun())
                ConfigureClear(Clear, ClearColor);
        }

        public override void Execute(CameraFrame frame)
        {
            if (!CanRun())
                return;
            var commands = CommandList.Take(settings.ProfilerTag);
            var (view, projection) = (frame.Camera.View, frame.Camera.Projection);
            // The offset is multiplied in after the view, so it shifts the objects along the
            // camera's axes and not the world's. An offset of 1 in x moves them one unit along the
            // view's x axis, as if the camera stood one unit the other way.
            if (settings.OverrideCamera)
                commands.SetView(float4x4.Transformation(settings.CameraOffset, Quaternion.Identity, float3.One) * view,
                    WithFieldOfView(projection));
            // All objects finish one pass name before the next begins, and an empty list draws
            // nothing.
            foreach (var name in settings.PassNames)
                commands.DrawRenderers(frame.Seen, _draw with { Tag = name });
            // Later draws would otherwise keep the shifted view and the other field of view.
            if (settings.OverrideCamera)
                commands.SetView(view, projection);
            frame.Submit(commands);
            commands.Return();
        }

        private float4x4 WithFieldOfView(float4x4 projection)
        {
            // A perspective projection holds scale / aspect in c0.X and scale in c1.Y, so their
            // quotient is width by height. For 60 degrees the scale is 1 / tan 30° = 1.732, and at
            // 16:9 c0.X becomes 0.974. The other two columns stay, which keeps depths comparable
            // with those of the scene.
            var aspect = projection.c1.Y / projection.c0.X;
            var scale = 1 / MathF.Tan(settings.CameraFieldOfView * 0.5f * Mathematics.DegreesToRadians);
            return projection with { c0 = new(scale / aspect, 0, 0, 0), c1 = new(0, scale, 0, 0) };
        }
    }
}
