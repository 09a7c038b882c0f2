using Engine.Drawing;
using Framework.Assets;
using Framework.Base;
using Framework.Services;
using Framework.World;

namespace Framework.Presentation;

/// <summary>
/// An appearance that consists only of an effect, with its sound and its shake of the camera. It shows nothing without an <see
/// cref="EffectStage"/>. It is also the source of its sound.
/// </summary>
public class EffectAppearance : AbstractAppearance, IFXLinked, IDummy
{
    private readonly Effect _effect;
    private PlayingEffect _playing;
    private IDummy? _from, _to;
    private float3 _place, _scale;
    private Quaternion _turn = Quaternion.Identity;
    private bool _isStarted;

    public EffectAppearance(AppearanceAsset asset, Effect effect)
    {
        _effect = effect;
        Key = asset.Key;
        Name = effect.Name;
    }

    public override IDummies? Dummies => null;
    public DummyId DummyId => DummyId.ROOT;
    public override string Name { get; set; }

    /// <summary>Allows the effect to start, which it does in the first update with a position.</summary>
    public override void Start()
    {
        Visible = true;
        _isStarted = true;
    }

    public override void Stop()
    {
        _isStarted = false;
        EffectStage.Instance?.Stop(_playing);
        _playing = default;
    }

    public override void Reset()
    {
        base.Reset();
        Stop();
        _from = null;
        _to = null;
    }

    public override void SetAppearanceVariant(AppearanceVariants? variants) { }

    public void Link(IDummy? start, IDummy? end)
    {
        _from = start;
        _to = end;
    }

    protected override void OnVisibleUpdated()
    {
        if (IsSeen || EffectStage.Instance is not { } stage)
            return;
        stage.Stop(_playing);
        // A lasting effect restarts when it becomes visible again.
        if (_effect.Lasts)
            _playing = default;
    }

    protected override void OnTransformUpdated(AppearanceOptions mask)
    {
        if ((mask & AppearanceOptions.Position) != 0)
            _place = Position;
        if ((mask & AppearanceOptions.Rotation) != 0)
            _turn = Rotation;
        _scale = (mask & AppearanceOptions.Scale) != 0 ? Scale : float3.One;
        // With a scale of 0 there is nothing to show yet.
        if (EffectStage.Instance is not { } stage || !_isStarted || !IsSeen || _scale.X == 0)
            return;
        var (from, to) = (_from?.Position ?? _place, _to?.Position);
        if (_playing == default)
        {
            _playing = to is { } target ? stage.Play(_effect, from, target, _scale.X) : stage.Play(_effect, _place, _turn, _scale.X);
            LetFeel();
        }
        else if (to is { } target)
            stage.Move(_playing, from, target);
        else
            stage.Move(_playing, _place, _turn);
    }

    /// <summary>Plays the effect's sound, and shakes the camera if the effect is on the screen.</summary>
    private void LetFeel()
    {
        if (_effect.Sound.Length > 0)
            AudioManager.Instance?.PlayByEvent(_effect.Sound, this, AudioType.FXEffect);
        if (_effect.Shake.X <= 0 || CameraManager.Instance is not { } manager)
            return;
        var camera = manager.Camera;
        var seen = camera.WorldToScreen(_place);
        if (seen.Z > 0 && seen.X >= 0 && seen.X <= camera.PixelWidth && seen.Y >= 0 && seen.Y <= camera.PixelHeight)
            manager.Shake(_effect.Shake.X, _effect.Shake.Y);
    }
}
