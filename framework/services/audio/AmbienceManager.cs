using Engine.Content;
using Framework.Actions;
using Framework.Base;

namespace Framework.Services;

public class AmbienceManagerWrapper : ConfigurableComponentWrapper<AmbienceManager>, IAssetCollector
{
    public AudioAssetReference Asset = "";

    public void CollectAssets(List<AssetReference> assets) => AssetCollectorHelper.Collect(assets, [Asset]);
}

/// <summary>Lets the sound of a place run under the music while its node runs.</summary>
public class AmbienceManager : ConfigurableComponent<AmbienceManagerWrapper>
{
    private const float FadeSeconds = 2;

    private int _playing;

    public override void OnStart()
    {
        base.OnStart();
        if (AudioManager.Instance is { } audio)
            _playing = audio.Play(data.Asset.Guid, null, AudioType.Ambience, new() { Volume = 1, Pitch = 1, Loop = true }, FadeSeconds);
    }

    /// <summary>Fades it out, so that its end comes when there is nothing left to cut.</summary>
    public void FadeOut()
    {
        AudioManager.Instance?.Stop(_playing, FadeSeconds);
        _playing = 0;
    }

    public override void OnEnd()
    {
        base.OnEnd();
        AudioManager.Instance?.Stop(_playing, 0);
    }
}
