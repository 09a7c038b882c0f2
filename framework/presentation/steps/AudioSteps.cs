using Engine.Content;
using Framework.Actions;
using Framework.Assets;
using Framework.Base;
using Framework.Services;

namespace Framework.Presentation;

/// <summary>Plays a sound on a body. Without a duration of its own the step lasts as long as the sound.</summary>
public class RpPlayAudio : RpAbstractAction, IAssetCollector
{
    public AudioInformation Info = new();

    public RpPlayAudio() => m_Duration = 0;

    public override RpType Type => RpType.Audio;
    public override RpOverlapType Overlap => RpOverlapType.ValueAccumulation;

    public void CollectAssets(List<AssetReference> assets)
    {
        if (Info.Asset.NotNull())
            assets.Add(Info.Asset);
    }

    public override IActionRuntime Runtime() => new PlayAudioRuntime<RpPlayAudio>(this, static (step, body) =>
        AudioManager.Instance!.Play(step.Info.Asset.AssetGuid(), body, step.Info.Type, step.Info.Setting, 0));
}

/// <summary>Plays the sound of an event on a body.</summary>
public class RpPlayAudioByEvent : RpAbstractAction, IAssetCollector
{
    public string AudioEvent = "";
    public AudioType AudioType = AudioType.FXEffect;

    public RpPlayAudioByEvent() => m_Duration = 0;

    public override RpType Type => RpType.Audio;
    public override RpOverlapType Overlap => RpOverlapType.ValueAccumulation;

    public void CollectAssets(List<AssetReference> assets)
    {
        if (AudioManager.Instance is { } audio && audio.GetAudioInfo(AudioEvent, out var info) && info.Asset.NotNull())
            assets.Add(info.Asset);
    }

    public override IActionRuntime Runtime() => new PlayAudioRuntime<RpPlayAudioByEvent>(this, static (step, body) =>
        AudioManager.Instance!.PlayByEvent(step.AudioEvent, body, step.AudioType));
}

/// <summary>Plays music in place of that of the scene, as long as the body is there.</summary>
public class RpPlayMusic : RpAbstractAction, IAssetCollector
{
    public AudioAssetReference Asset = "";

    public RpPlayMusic() => m_Duration = float.MaxValue;

    public override RpType Type => RpType.Audio;
    public override RpOverlapType Overlap => RpOverlapType.ValueAccumulation;

    public void CollectAssets(List<AssetReference> assets) => assets.Add(Asset);

    public override IActionRuntime Runtime() => new Run(this);

    private sealed class Run(RpPlayMusic data) : RpAbstractActionRuntime<RpPlayMusic>(data)
    {
        private BackgroundMusicManager? _music;

        protected override bool Enter(IRpContext context)
        {
            _music = context.System.World.FindComponent<BackgroundMusicManager>(true);
            _music?.SetTheme(data.Asset);
            return _music != null;
        }

        protected override void Leave(IRpContext context)
        {
            _music?.SetTheme(null);
            _music = null;
        }
    }
}

internal sealed class PlayAudioRuntime<T>(T data, Func<T, ActorBody, int> play) : RpAbstractActionRuntime<T>(data) where T : IRpAction
{
    /// <summary>The seconds for which the step outlasts its sound.</summary>
    private const float Rest = 0.1f;

    /// <summary>The duration in seconds while the length of the sound is unknown.</summary>
    private const float Unknown = 1000;

    /// <summary>The duration in seconds if the sound isn't available.</summary>
    private const float Nothing = 0.00001f;

    private int _sound;
    private bool _followsSound;

    protected override bool Enter(IRpContext context)
    {
        _sound = AudioManager.Instance == null ? 0 : play(data, context.Body);
        _followsSound = Duration <= 0;
        if (_followsSound)
            OverrideDuration = FindDuration();
        return true;
    }

    protected override void Show(IRpContext context, float part)
    {
        if (_followsSound && OverrideDuration > Unknown)
            OverrideDuration = FindDuration();
    }

    protected override void Leave(IRpContext context)
    {
        // A step that lasts as long as its sound only ends before it if the body goes. The sound is heard to its end.
        if (!_followsSound || AudioManager.Instance?.Find(_sound) is { Loops: true })
            AudioManager.Instance?.Stop(_sound, 0);
        _sound = 0;
    }

    private float FindDuration() => AudioManager.Instance?.Find(_sound) is { } sound ? sound.Duration + Rest : Nothing;
}
