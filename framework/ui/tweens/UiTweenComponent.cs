using Engine.Canvas;
using Engine.Motion;
using Engine.Objects;

namespace Framework.Ui;

/// <summary>An element that can play a movement, for views to play it by its key.</summary>
public interface IUiPlayable
{
    void Play(FinishedCallback? finished);
}

/// <summary>Plays a tween on elements of a view.</summary>
public class UiTweenComponent : UiBehaviour, IUiPlayable
{
    private UiTweenContext? _player;

    /// <summary>Seconds: enough to stand where the tween begins.</summary>
    private const float Moment = 0.001f;

    /// <summary>Frames to wait for until the start has been seen: the one that brings up a view may last longer than the tween.</summary>
    private int _unseenFrames;

    public string Key = "";

    /// <summary>What the tween moves: several, one, or without any its own object.</summary>
    public Transform[] targets = [];
    public Transform? target;

    public UiTweenAsset? Asset;
    public float Speed = 1;
    public AutoPlayMode Mode;
    public bool Repeat;

    public bool IsPlaying => _player?.IsPlaying == true;

    private UiTweenContext player =>
        _player ??= new(targets.Length > 0 ? targets : [target ?? Transform], Asset?.data?.Action, null, null);

    public void Play(FinishedCallback? finished) => player.Play(Speed, Repeat, finished);

    public void Stop() => player.Stop();

    public void OverPlay() => player.OverPlay();

    protected override void OnEnabled()
    {
        if (Mode != AutoPlayMode.OnEnable)
            return;
        Play(null);
        _unseenFrames = 2;
    }

    protected override void OnLateFrame()
    {
        _player?.Tick(_unseenFrames > 0 ? Moment : float.MaxValue);
        _unseenFrames = Math.Max(0, _unseenFrames - 1);
    }

    protected override void OnDisabled() => _player?.Stop();

    protected override void OnDestroyed()
    {
        base.OnDestroyed();
        _player?.Destroy();
    }
}

/// <summary>Plays the clip of its object and tells when it has ended.</summary>
public class UiAnimation : UiBehaviour, IUiPlayable
{
    private ClipPlayer? _animation;
    private FinishedCallback? _callback;

    [NonSerialized]
    private bool _playing;

    public AutoPlayMode AutoPlay { get; set; }

    public void Play(FinishedCallback? finished)
    {
        Stop();
        _animation?.Play();
        _playing = true;
        _callback = finished;
    }

    public void Stop()
    {
        if (!_playing)
            return;
        _animation?.Stop();
        Finish();
    }

    protected override void OnCreated()
    {
        _animation = GetComponent<ClipPlayer>();
        if (_animation != null)
            _animation.PlaysWhenEnabled = false;
    }

    protected override void OnEnabled()
    {
        if (AutoPlay == AutoPlayMode.OnEnable)
            Play(null);
    }

    protected override void OnLateFrame()
    {
        if (_playing && _animation is not { IsPlaying: true })
            Finish();
    }

    protected override void OnDisabled() => Stop();

    private void Finish()
    {
        _playing = false;
        var callback = _callback;
        _callback = null;
        callback?.Invoke(this);
    }
}
