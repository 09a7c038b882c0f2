using Engine.Canvas;
using Engine.Content;
using Framework.Base;
using Framework.Services;
using Framework.Ui;

namespace Orvek.UIControls;

public enum UiAudioTrigger { OnShow, OnHide, OnPointerDown, OnPointerUp, OnPointerClick }

[Flags]
public enum UiAudioTriggerMask { OnShow = 1, OnHide = 2, OnPointerDown = 4, OnPointerUp = 8, OnPointerClick = 16 }

/// <summary>Plays a named sound when the screen shows or hides, or when a control's event calls it.</summary>
public class UiPlayAudioEvent : UiRunnableComponent
{
    public UiAudioTriggerMask Trigger = UiAudioTriggerMask.OnPointerDown;
    public string AudioEvent = "";
    public float Volume = 1;
    public bool StopOnEnd;

    /// <summary>The last sound that it started.</summary>
    private int _playing;

    public override void OnStart() => Play(UiAudioTrigger.OnShow);

    public override void OnEnd()
    {
        Play(UiAudioTrigger.OnHide);
        if (!StopOnEnd)
            return;
        Log.Debug("StopOnEnd {0}", _playing);
        AudioManager.Instance?.Stop(_playing, 0);
    }

    public void PubClickFunc()
    {
        if (AudioEvent.Length > 0)
            _playing = AudioManager.Instance?.PlayUIByEvent(AudioEvent, Volume) ?? 0;
    }

    private void Play(UiAudioTrigger trigger)
    {
        if (((int)Trigger & 1 << (int)trigger) != 0)
            PubClickFunc();
    }
}

/// <summary>A sound that a screen plays by its place in a list.</summary>
[Authored]
public class AudioUseItem
{
    /// <summary>A note for other authors.</summary>
    public string Desc = "";

    public string AudioEvent = "";
    public float Volume = 1;
    public bool StopOnEnd;
}

/// <summary>The sounds of a screen.</summary>
public class UiAudioUseList : UiRunnableComponent
{
    public List<AudioUseItem> AudioUseItems = [];

    private readonly List<int> _untilEnd = [];

    public void PlayAudio(int index)
    {
        if (index < 0 || index >= AudioUseItems.Count || AudioManager.Instance is not { } audio)
            return;
        var item = AudioUseItems[index];
        var playing = audio.PlayUIByEvent(item.AudioEvent, item.Volume);
        if (item.StopOnEnd)
            _untilEnd.Add(playing);
    }

    public override void OnEnd()
    {
        foreach (var sound in _untilEnd)
            AudioManager.Instance?.Stop(sound, 0);
        _untilEnd.Clear();
    }
}

/// <summary>Plays a named sound when a strip of tabs changes.</summary>
public class UITabAudio : UiBehaviour
{
    public string AudioEvent = "";
    public float Volume = 1;

    public void OnTabUpdateFunc()
    {
        if (AudioEvent.Length > 0)
            AudioManager.Instance?.PlayUIByEvent(AudioEvent, Volume);
    }
}
