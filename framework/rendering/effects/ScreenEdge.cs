using Engine.Drawing;
using Engine.Machine;
using Engine.Objects;

namespace Framework.Rendering;

/// <summary>Colours the edge of the picture for a moment, as when the base is struck, and beats faintly while there is danger.</summary>
public sealed class ScreenEdge : Behaviour
{
    /// <summary>Too weak to be seen. With it the first frame makes the edge's program, and not the first blow.</summary>
    private const float Unseen = 1e-6f;

    [NonSerialized] private ScreenEdgePass? _pass;
    [NonSerialized] private float _flash, _beat;
    [NonSerialized] private bool _isPrepared;

    /// <summary>How strong the flash is, and for how many seconds it is seen.</summary>
    public float Strength = 0.3f, Seconds = 0.4f;

    /// <summary>How strong a beat is, and how many seconds it takes.</summary>
    public float BeatStrength = 0.12f, BeatSeconds = 0.9f;

    /// <summary>Whether the edge beats.</summary>
    public bool IsInDanger { get; set; }

    public bool IsFlashing => _flash > 0;

    public void Flash() => _flash = 1;

    protected override void OnLateFrame()
    {
        _flash = MathF.Max(0, _flash - GameTime.Delta / Seconds);
        _beat = IsInDanger ? (_beat + GameTime.Delta / BeatSeconds) % 1 : 0;
        var weight = MathF.Max(Strength * _flash * _flash, IsInDanger ? BeatStrength * (0.5f + 0.5f * MathF.Cos(_beat * MathF.Tau)) : 0);
        if (!_isPrepared)
            weight = MathF.Max(weight, Unseen);
        if (weight > 0)
            _pass ??= BlitScreenManager.Instance.AddSingleton<ScreenEdgePass>(BlitQueue.BeforeUI);
        else
            Remove();
        if (_pass == null)
            return;
        _pass.Weight = weight;
        _isPrepared = true;
    }

    protected override void OnDisabled() => Remove();

    private void Remove()
    {
        if (_pass != null)
            BlitScreenManager.Instance.RemovePass(_pass);
        _pass = null;
    }
}

/// <summary>Draws the coloured edge over the finished picture.</summary>
public sealed class ScreenEdgePass : BlitScreenSubPass
{
    private static readonly int Progress = ShaderProperty.Id("_Progress");

    private Material _edge = null!;

    public override void OnCreate() => _edge = new(Shader.Find("ScreenEdge")!);

    public override void OnExecute(IScreenBlitRenderer renderer)
    {
        _edge.SetFloat(Progress, Weight);
        renderer.Blit(default, renderer.Sources, _edge);
    }

    public override void OnDestroy() => Lifetime.DestroyNow(_edge);
}
