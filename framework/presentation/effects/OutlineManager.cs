/*
 * Outlines renderers by recording one list of draw commands and submitting it while the main
 * camera renders. Callers register a renderer and get an element with its own material; LateUpdate
 * records a draw for each registered element, and the feature's pass submits the result. Manager,
 * feature and pass share the same command list, so rerecording it needs no new pass. Initialize
 * must run before OnStart, which adds the feature that Initialize creates to the pipeline; OnEnd
 * takes it out again.
 */
using Engine.Drawing;
using Engine.Objects;
using Framework.Base;
using Framework.World;

namespace Framework.Presentation;

public class OutlineManagerWrapper : ConfigurableComponentWrapper<OutlineManager>, ICombatRuntimeTypeFilter
{
    public bool CanRun(CombatRuntimeType type) => type != CombatRuntimeType.Simulation;
}

/// <summary>Draws outlines around renderers, in the view of the main camera.</summary>
public class OutlineManager : ConfigurableComponent<OutlineManagerWrapper>, IInitializable, ILateUpdate, IDestroyable
{
    /// <summary>The number of shifted copies that form an outline.</summary>
    private const int Copies = 8;

    private static readonly int s_Color = ShaderProperty.Id("_Color");
    private static readonly int s_Width = ShaderProperty.Id("_Width");

    private readonly List<OutlineRendererElement> _elements = [];
    private readonly List<OutlineRendererElement> _recyles = [];
    private readonly CommandList _commandBuffer = new("Outlines");
    private OutlineFeature _feature = null!;

    /// <summary>
    /// Whether the draw commands must be updated. This is so in every frame once there was an outline, since renderers move.
    /// </summary>
    private bool bDirty;

    /// <summary>The outlines that are drawn.</summary>
    internal IReadOnlyList<OutlineRendererElement> Elements => _elements;

    /// <param name="color">The line's colour.</param>
    /// <param name="width">The width in pixels.</param>
    /// <param name="renderer">The renderer to outline.</param>
    public OutlineRendererElement RegisterOutline(float4 color, float width, Renderer renderer)
    {
        // Takes the last recycled element, whose material is reused; only with an empty pool is a
        // new element, and so a new material, made. Removing a new element from the pool then does
        // nothing.
        var element = _recyles is [.., var free] ? free : new();
        _recyles.Remove(element);
        element.Update(color, width);
        element.Renderer = renderer;
        _elements.Add(element);
        bDirty = true;
        return element;
    }

    public void UnRegisterOutlines(OutlineRendererElement element)
    {
        // A second call for the same element ends here. Otherwise it would enter the pool twice,
        // and two later outlines could share one element and overwrite each other's renderer and
        // colour.
        if (!_elements.Remove(element))
            return;
        element.Renderer = null;
        _recyles.Add(element);
        bDirty = true;
    }

    public void Initialize() => _feature = new(_commandBuffer);

    public override void OnStart()
    {
        base.OnStart();
        Pipeline.Add(_feature);
    }

    public void LateUpdate()
    {
        if (!bDirty)
            return;
        // Without this, each frame's draws would be added to those of the frames before.
        _commandBuffer.Clear();
        foreach (var element in _elements)
        {
            // A renderer can be destroyed while still registered; its element is skipped but stays
            // listed until it is unregistered.
            if (!Lifetime.IsMissing(element.Renderer))
                _commandBuffer.DrawRenderer(element.Renderer, element.Material, Copies);
        }
    }

    public override void OnEnd()
    {
        base.OnEnd();
        Pipeline.Remove(_feature);
    }

    public void Destroy()
    {
        // Pooled elements keep their materials, so both lists have to be walked before they are
        // cleared.
        foreach (var element in _elements.Concat(_recyles))
            Lifetime.Destroy(element.Material);
        _elements.Clear();
        _recyles.Clear();
        _commandBuffer.Clear();
    }

    /// <summary>The outline of one renderer.</summary>
    public sealed class OutlineRendererElement
    {
        public Material Material { get; } = new(Shader.Find("Hidden/Common_Outline")!);
        public Renderer? Renderer { get; internal set; }

        public void Update(float4 color, float width)
        {
            Material.SetColour(s_Color, color);
            Material.SetFloat(s_Width, width);
        }
    }

    private sealed class OutlineFeature(CommandList commands) : RendererFeature
    {
        private readonly OutlinePass _pass = new(commands);

        public override void Create() { }

        public override void AddPasses(CameraFrame frame)
        {
            if (frame.Camera == Camera.Main)
                frame.Add(_pass);
        }
    }

    private sealed class OutlinePass(CommandList commands) : RenderPass
    {
        public override void Execute(CameraFrame frame) => frame.Submit(commands);
    }
}
