using Engine.Canvas;
using Framework.Services;
using Framework.Ui;

namespace Orvek.UIControls;

public enum UiSoundTrigger { OnShow, OnHide, OnPointerDown, OnPointerUp, OnPointerClick }

/// <summary>Plays a sound when the screen shows or hides, or when its object is pressed.</summary>
public class UiSound : UiRunnableComponent, IPointerDownHandler, IPointerUpHandler, IPointerClickHandler
{
    public UiSoundTrigger Trigger = UiSoundTrigger.OnPointerDown;
    public AudioAssetReference Sound = "";
    public float Volume = 1;

    public override void OnStart() => Play(UiSoundTrigger.OnShow);

    public override void OnEnd() => Play(UiSoundTrigger.OnHide);

    public void OnPointerDown(PointerEventData data) => Press(UiSoundTrigger.OnPointerDown);

    public void OnPointerUp(PointerEventData data) => Press(UiSoundTrigger.OnPointerUp);

    /// <summary>The end of a drag is no click that anybody wants to hear.</summary>
    public void OnPointerClick(PointerEventData data)
    {
        if (!data.IsDragging)
            Press(UiSoundTrigger.OnPointerClick);
    }

    /// <summary>A control that is switched off keeps silent.</summary>
    private void Press(UiSoundTrigger trigger)
    {
        if (GetComponent<Selectable>() is not { IsInteractable: false })
            Play(trigger);
    }

    private void Play(UiSoundTrigger trigger)
    {
        if (trigger == Trigger && Sound.Guid.Length > 0)
            AudioManager.Instance?.PlayUI(Sound.Guid, Volume);
    }
}
