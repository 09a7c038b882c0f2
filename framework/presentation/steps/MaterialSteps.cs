/*
 * Changes the materials or renderers of a body for the length of a step: render state, one
 * animated number, whole materials, or the visibility of parts by name. Each step class holds the
 * authored values, and its nested Run does the work. Enter saves what it finds and applies the
 * change, and Leave writes the saved values back, though the animated number returns only if
 * ExitRestore is set. The saved lists belong to the Run, so Leave relies on the Enter before it.
 * Only a CommonAppearance is handled; with another one, Enter finds nothing to change.
 */
using Engine.Drawing;
using Engine.Maths;
using Framework.Actions;
using Framework.Assets;
using Framework.Base;
using Framework.Rendering;

namespace Framework.Presentation;

/// <summary>Changes the render state of a body's materials. It has no effect on instanced models.</summary>
public class RpMaterialSettings : RpAbstractAction
{
    /// <summary>
    /// The order must match GetValues entry by entry, since both are read with the same index:
    /// entry 5 is the cull mode in both. The length is also the number of values that Run saves for
    /// each material.
    /// </summary>
    private static readonly int[] Properties = [
        MaterialConstant._SrcFactor, MaterialConstant._DstFactor, MaterialConstant._SrcFactorA, MaterialConstant._DstFactorA,
        MaterialConstant._BlendOp, MaterialConstant._CullMode, MaterialConstant._ZTest, MaterialConstant._ZWrite,
        MaterialConstant._StencilWrite, MaterialConstant.ColorMask,
    ];

    /// <summary>
    /// The defaults describe an opaque surface: the source replaces the destination, depth is
    /// tested and written, and back faces are culled.
    /// </summary>
    public int Queue = 2000;
    public BlendFactor SrcColor = BlendFactor.One, DestColor = BlendFactor.Zero;
    public BlendFactor SrcAlpha = BlendFactor.One, DestAlpha = BlendFactor.Zero;
    public BlendOperation BlendOp = BlendOperation.Add;
    public CullMode CullMode = CullMode.Back;
    public CompareFunction ZTest = CompareFunction.LessEqual;
    public bool ZWrite = true;
    public StencilMask StencilWrite;
    public int ColorMask = (int)ColourChannels.All;

    public override RpType Type => RpType.MaterialSettings;
    public override RpOverlapType Overlap => RpOverlapType.Replace;

    public override IActionRuntime Runtime() => new Run(this);

    /// <summary>
    /// ZWrite becomes 1 or 0 because the values are written with SetInt.
    /// </summary>
    private int[] GetValues() => [
        (int)SrcColor, (int)DestColor, (int)SrcAlpha, (int)DestAlpha, (int)BlendOp,
        (int)CullMode, (int)ZTest, ZWrite ? 1 : 0, (int)StencilWrite, ColorMask,
    ];

    private sealed class Run(RpMaterialSettings data) : RpAbstractActionRuntime<RpMaterialSettings>(data)
    {
        /// <summary>
        /// Taken once when the runtime is made, so later changes to these fields of the step don't
        /// reach this run; Queue is read from the step in Enter instead.
        /// </summary>
        private readonly int[] _values = data.GetValues();
        private readonly List<(Material Material, int Queue)> _materials = [];

        /// <summary>The original values, ten for each material.</summary>
        private readonly List<int> _origins = [];

        protected override bool Enter(IRpContext context)
        {
            _materials.Clear();
            _origins.Clear();
            foreach (var material in (context.Body.Appearance?.Appearance as CommonAppearance)?.Materials ?? [])
            {
                // A destroyed material must be skipped before anything is added, since Leave finds
                // the material of a value by its position.
                if (material.IsDestroyed)
                    continue;
                _materials.Add((material, material.RenderQueue));
                material.RenderQueue = data.Queue;
                for (var i = 0; i < Properties.Length; i++)
                {
                    _origins.Add(material.GetInt(Properties[i]));
                    material.SetInt(Properties[i], _values[i]);
                }
            }
            return _materials.Count > 0;
        }

        protected override void Leave(IRpContext context)
        {
            // Ten values in a row belong to one material: index 23 is property 3 of material 2,
            // both counted from zero.
            for (var i = 0; i < _origins.Count; i++)
                _materials[i / Properties.Length].Material.SetInt(Properties[i % Properties.Length], _origins[i]);
            foreach (var (material, queue) in _materials)
                material.RenderQueue = queue;
        }
    }
}

/// <summary>Animates a number of a body's materials. It has no effect on instanced models.</summary>
public abstract class RpMaterialFloat : RpAbstractAction
{
    /// <summary>The shader keyword that is needed, or an empty string.</summary>
    public string Keyword = "";
    public float Value;

    /// <summary>Whether the number is restored at the end.</summary>
    public bool ExitRestore;

    /// <summary>The progress to the new value over time.</summary>
    public TimeVibrate Vibrate = new() { Type = VibrateType.LinerInOut, Period = 0.5f };

    public override RpType Type => RpType.MaterialSettings;
    public override RpOverlapType Overlap => RpOverlapType.ToTop;
    public abstract int Property { get; }

    public override IActionRuntime Runtime() => new Run(this);

    private sealed class Run(RpMaterialFloat data) : RpAbstractActionRuntime<RpMaterialFloat>(data)
    {
        private readonly List<(Material Material, float Origin, bool KeywordOpened)> _materials = [];

        protected override bool Enter(IRpContext context)
        {
            _materials.Clear();
            foreach (var material in (context.Body.Appearance?.Appearance as CommonAppearance)?.Materials ?? [])
            {
                if (material.IsDestroyed || !material.Has(data.Property))
                    continue;
                // The number and the keyword's state are read before the keyword is switched on,
                // so that Leave can tell whether this step did it. An empty keyword is never
                // switched, whatever state is saved here.
                _materials.Add((material, material.GetFloat(data.Property), material.IsKeywordEnabled(data.Keyword)));
                if (data.Keyword.Length > 0)
                    material.SetKeyword(data.Keyword, true);
            }
            return _materials.Count > 0;
        }

        protected override void Show(IRpContext context, float part)
        {
            // Each material starts from its own number: with an origin of 0.2, a Value of 1 and a
            // progress of 0.5 it gets 0.6.
            var way = data.Vibrate.Evaluate(Duration * part);
            foreach (var (material, origin, _) in _materials)
                material.SetFloat(data.Property, Mathematics.Lerp(origin, data.Value, way));
        }

        protected override void Leave(IRpContext context)
        {
            // Without ExitRestore the loop runs over an empty list: the last number stays on the
            // materials, and so does the keyword that it needs.
            foreach (var (material, origin, keywordOpened) in data.ExitRestore ? _materials : [])
            {
                material.SetFloat(data.Property, origin);
                if (data.Keyword.Length > 0 && !keywordOpened)
                    material.SetKeyword(data.Keyword, false);
            }
            _materials.Clear();
        }
    }
}

/// <summary>Blends from one texture to another.</summary>
public class RpMaterialTextureLerp : RpMaterialFloat
{
    public override int Property => MaterialConstant.TEX_LERP;
}

/// <summary>Replaces the materials of a body. It has no effect on instanced models.</summary>
public class RpReplaceMaterials : RpAbstractAction, IInitializable
{
    /// <summary>The material for all parts, which has priority over the list.</summary>
    public Material? _material;
    public Material[] materials = [];

    public override RpType Type => RpType.ReplaceMaterial;
    public override RpOverlapType Overlap => RpOverlapType.ToTop;

    /// <summary>
    /// Turns the single material into a list of one, so that Run only has to know the list. Until
    /// this has run, _material has no effect; the skill wrappers call it through IInitializable.
    /// </summary>
    public void Initialize() => materials = _material == null ? materials : [_material];

    public override IActionRuntime Runtime() => new Run(this);

    private sealed class Run(RpReplaceMaterials data) : RpAbstractActionRuntime<RpReplaceMaterials>(data)
    {
        private readonly List<(Renderer Renderer, Material[] Origin)> _renderers = [];

        protected override bool Enter(IRpContext context)
        {
            _renderers.Clear();
            if (context.Body.Appearance?.Appearance is not CommonAppearance common)
                return false;
            foreach (var renderer in common.Renderers)
                Replace(renderer);
            foreach (var renderer in common.Skins)
                Replace(renderer);
            return _renderers.Count > 0;
        }

        protected override void Leave(IRpContext context)
        {
            foreach (var (renderer, origin) in _renderers)
                renderer.SharedMaterials = origin;
        }

        private void Replace(Renderer renderer)
        {
            // Saves the renderer's whole array, as the new list may have fewer or more entries
            // than the old one.
            _renderers.Add((renderer, renderer.SharedMaterials));
            renderer.SharedMaterials = data.materials;
        }
    }
}

/// <summary>Shows or hides the parts of a body with a certain name. It has no effect on instanced models.</summary>
public class RpSwitchRender : RpAbstractAction
{
    public string Name = "";
    public bool Open;

    public override RpType Type => RpType.SwitchRender;
    public override RpOverlapType Overlap => RpOverlapType.Replace;

    public override IActionRuntime Runtime() => new Run(this);

    private sealed class Run(RpSwitchRender data) : RpAbstractActionRuntime<RpSwitchRender>(data)
    {
        private readonly List<(Renderer Renderer, bool Origin)> _renderers = [];

        /// <summary>
        /// Goes on even if the appearance isn't a common one or no part has the name, unlike the
        /// other steps here, which give up if they found nothing to change.
        /// </summary>
        protected override bool Enter(IRpContext context)
        {
            _renderers.Clear();
            if (context.Body.Appearance?.Appearance is not CommonAppearance common)
                return true;
            foreach (var renderer in common.Skins)
                Switch(renderer);
            foreach (var renderer in common.Renderers)
                Switch(renderer);
            return true;
        }

        protected override void Leave(IRpContext context)
        {
            foreach (var (renderer, origin) in _renderers)
                renderer.Enabled = origin;
        }

        private void Switch(Renderer renderer)
        {
            // The name must match exactly, including case; if several parts share it, they are all
            // switched.
            if (renderer.GameObject.Name != data.Name)
                return;
            _renderers.Add((renderer, renderer.Enabled));
            renderer.Enabled = data.Open;
        }
    }
}
