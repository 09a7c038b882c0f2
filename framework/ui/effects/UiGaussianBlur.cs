using Engine.Canvas;
using Engine.Drawing;
using Engine.Machine;
using Engine.Objects;
using Framework.Rendering;

namespace Orvek.UIControls;

/// <summary>Lies behind a popup: while it is enabled, the picture below the interface is blurred, or this area shows it blurred.</summary>
public sealed class UiGaussianBlur : Graphic
{
    private const float ShortestFade = 0.01f;

    private GaussianBlurSubpass? _pass;
    private Texture? _blurTexture;
    private float _timer;
    private float _blend;

    public BlitQueue Queue = BlitQueue.BeforeUI;

    /// <summary>How often the picture is blurred.</summary>
    public int Count = 4;

    /// <summary>How much of the blur shows in the end, and after how many seconds.</summary>
    public float Blend = 1, FadeIn = 0.5f;

    /// <summary>Whether the blurred picture is drawn here only, in place of the whole screen's.</summary>
    public bool Render2Image;

    public override Texture? MainTexture => _blurTexture;

    protected override void OnEnabled()
    {
        _pass = BlitScreenManager.Instance.AddSingleton<GaussianBlurSubpass>(Queue);
        if (_pass is null)
            return;
        _pass.Count = Count;
        _blend = FadeIn > ShortestFade ? 0 : Blend;
        _pass.Weight = Render2Image ? 0 : _blend;
        _timer = 0;
        if (Render2Image)
            _blurTexture = _pass.Observer;
        SetVerticesDirty();
    }

    protected override void OnFrame()
    {
        _timer += GameTime.Delta;
        if (FadeIn <= ShortestFade || _pass is null)
            return;
        _blend = Blend * MathF.Min(_timer, FadeIn) / FadeIn;
        _pass.Weight = Render2Image ? 0 : _blend;
        if (Render2Image)
            SetVerticesDirty();
    }

    protected override void OnDisabled()
    {
        if (_pass is null)
            return;
        _blurTexture = null;
        BlitScreenManager.Instance.RemovePass(_pass);
        _pass = null;
    }

    protected override void Fill(CanvasMesh mesh)
    {
        if (!Render2Image || _blurTexture is null)
            return;
        var colour = Colour with { W = Colour.W * _blend };
        mesh.AddQuad(PixelAdjustedRect, new Rect(0, 0, 1, 1), colour, colour);
    }
}
