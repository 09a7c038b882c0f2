using Engine.Maths;
using Engine.Motion;
using Engine.Objects;

namespace Game.Screens;

/// <param name="StartPosition">In the space of the whole screen.</param>
/// <param name="EndPosition">In the space of all screens.</param>
/// <param name="Asset">The picture.</param>
/// <param name="View">The screen that ends when the first one has arrived.</param>
public record CityEffectItemData(float3 StartPosition, float3 EndPosition, string Asset, CommonFlyEffectListUIView View);

/// <summary>A flying icon. It jumps aside, then flies to the counter and fades out.</summary>
public class CityEffectItemBusiness : CityEffectItemBusinessBase<CityEffectItemData>
{
    /// <summary>The largest distance of the jump on each axis.</summary>
    private const int Spread = 100;

    // Seconds.
    private const float SpringTime = 0.3f, FlyTime = 0.5f, FadeTime = 0.2f;

    private Tween? _way;

    private Transform Place => m_Panel.Transform!.Parent!;

    protected override void OnRefresh()
    {
        base.OnRefresh();
        if (data == null)
            return;
        Stop();
        Place.LocalPosition = data.StartPosition;
        m_Icon.Asset = data.Asset;
        var aside = new float3(SharedRandom.Next(2 * Spread + 1) - Spread, SharedRandom.Next(2 * Spread + 1) - Spread, 0);
        _way = Place.TweenLocalPosition(data.StartPosition + aside, SpringTime).OnComplete(Fly);
    }

    protected override void OnEnd()
    {
        base.OnEnd();
        Stop();
    }

    private void Fly() => _way = new TweenSequence()
        .Append(Place.TweenPosition(data!.EndPosition, FlyTime))
        .Insert(FlyTime - FadeTime, m_Panel.Transform!.TweenScale(0, FadeTime))
        .Insert(FlyTime - FadeTime, Tween.Run(1, 0, FadeTime, Fade))
        .OnComplete(data.View.Close);

    /// <summary>Ends the animation and resets the icon, since the cell is used again.</summary>
    private void Stop()
    {
        _way?.Kill();
        _way = null;
        m_Panel.Transform!.LocalScale = new(1);
        Fade(1);
    }

    private void Fade(float opacity) => m_Icon.Color = m_Icon.Color with { W = opacity };
}
