using Engine.Drawing;
using Framework.Actions;

namespace Framework.Presentation;

/// <summary>Draws an outline around a body. It has no effect on instanced models.</summary>
public class RpOutline : RpAbstractAction
{
    public float4 Color = Colour.Black;

    /// <summary>The width in pixels.</summary>
    public float Width = 1;

    public override RpType Type => RpType.Outline;
    public override RpOverlapType Overlap => RpOverlapType.ToTop;

    public override IActionRuntime Runtime() => new Run(this);

    private sealed class Run(RpOutline data) : RpAbstractActionRuntime<RpOutline>(data)
    {
        /// <summary>
        /// The seconds in which an outline fades in and out. If the step is shorter than three times that, it doesn't fade.
        /// </summary>
        private const float Fade = 0.2f;

        private readonly List<OutlineManager.OutlineRendererElement> _lines = [];
        private OutlineManager? _manager;

        protected override bool Enter(IRpContext context)
        {
            _manager = context.System.World.FindComponent<OutlineManager>(true);
            if (_manager == null || context.Body.Appearance?.Appearance is not CommonAppearance common)
                return false;
            foreach (var renderer in common.Renderers)
                _lines.Add(_manager.RegisterOutline(data.Color, data.Width, renderer));
            foreach (var skin in common.Skins)
                _lines.Add(_manager.RegisterOutline(data.Color, data.Width, skin));
            return _lines.Count > 0;
        }

        protected override void Show(IRpContext context, float part)
        {
            if (Duration <= 3 * Fade)
                return;
            var passed = Duration * part;
            var strength = MathF.Min(1, (part > 0.5f ? Duration - passed : passed) / Fade);
            foreach (var line in _lines)
                line.Update(data.Color with { W = data.Color.W * strength }, data.Width * strength);
        }

        protected override void Leave(IRpContext context)
        {
            foreach (var line in _lines)
                _manager!.UnRegisterOutlines(line);
            _lines.Clear();
        }
    }
}
