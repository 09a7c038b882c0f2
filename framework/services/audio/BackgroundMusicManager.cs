using Engine.Content;
using Framework.Actions;
using Framework.Base;
using Framework.World;

namespace Framework.Services;

[Authored]
public class BackgroundMusicInfo
{
    public string Key = "";
    public AudioAssetReference Asset = "";
    public float Volume = 1;
    public float Pitch = 1;
}

public class BackgroundMusicManagerWrapper : ConfigurableComponentWrapper<BackgroundMusicManager>, IAssetCollector, ICombatRuntimeTypeFilter
{
    public BackgroundMusicInfo[] Musics = [];

    public void CollectAssets(List<AssetReference> assets) =>
        AssetCollectorHelper.Collect(assets, Array.ConvertAll(Musics, AssetReference? (music) => music.Asset));

    /// <summary>A world that only works out what would happen is heard by nobody.</summary>
    public bool CanRun(CombatRuntimeType type) => type != CombatRuntimeType.Simulation;
}

/// <summary>Plays its pieces of music in turn while its node runs.</summary>
public class BackgroundMusicManager : ConfigurableComponent<BackgroundMusicManagerWrapper>, IUpdate
{
    private const float FadeSeconds = 2;
    private const float SilenceFadeSeconds = 0.4f;
    private const float ThemeFadeSeconds = 1.2f;
    private const float SwapFadeSeconds = 4;

    /// <summary>How much of the loudness is left during a pause: 6 dB less.</summary>
    private const float PauseLevel = 0.5f;

    /// <summary>How often a piece is heard before the next one takes its place.</summary>
    private const int RoundsOfEach = 2;

    private int _index = -1;
    private int _playing = -1;
    private bool _isSilent;
    private bool _isHandedOver;
    private AudioAssetReference? _theme;

    public override void OnStart()
    {
        base.OnStart();
        _index = -1;
        _isSilent = _isHandedOver = false;
        _theme = null;
        PlayNext();
    }

    /// <summary>
    /// Lets its piece sound on after its end, until the next scene begins its own or goes on with the same. A scene that stays
    /// after all takes it back in the next frame.
    /// </summary>
    public void HandOver()
    {
        _playing = -1;
        _isHandedOver = true;
    }

    /// <summary>Plays a piece in place of its own, which comes back when the last theme has faded.</summary>
    public void SetTheme(AudioAssetReference? theme)
    {
        _theme = theme;
        if (theme == null)
            AudioManager.Instance?.Stop(_playing, ThemeFadeSeconds);
        else if (!_isSilent)
            PlayNext();
    }

    /// <summary>Lets the music fade out for what has some of its own, and begin again afterwards.</summary>
    public void SetSilent(bool isSilent)
    {
        _isSilent = isSilent;
        if (isSilent)
            AudioManager.Instance?.Stop(_playing, SilenceFadeSeconds);
    }

    /// <summary>Lets all music step back while the game stands still.</summary>
    public static void SetPaused(bool isPaused)
    {
        if (AudioManager.Instance?.BgmMixer is { } group)
            group.Level = isPaused ? PauseLevel : 1;
    }

    public void Update()
    {
        _isHandedOver = false;
        if (_isSilent || AudioManager.Instance is not { } audio)
            return;
        if (audio.Find(_playing) is not { IsPlaying: true } piece)
            PlayNext();
        else if (_theme == null && data.Musics.Length > 1 && piece.Rounds >= RoundsOfEach)
            PlayNext(SwapFadeSeconds);
    }

    public override void OnEnd()
    {
        base.OnEnd();
        AudioManager.Instance?.Stop(_playing, 0);
    }

    private void PlayNext(float fade = FadeSeconds)
    {
        if (_isHandedOver || AudioManager.Instance is not { } audio)
            return;
        if (_theme != null)
        {
            _playing = audio.PlayBGM(_theme.Guid, 1, ThemeFadeSeconds, true, false, ThemeFadeSeconds);
            return;
        }
        if (data.Musics.Length == 0)
            return;
        _index = (_index + 1) % data.Musics.Length;
        var music = data.Musics[_index];
        _playing = audio.PlayBGM(music.Asset.Guid, music.Volume, fade, true, false, fade);
    }
}
