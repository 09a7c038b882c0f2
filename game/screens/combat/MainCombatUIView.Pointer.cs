using Engine.Canvas;
using Framework.Ui;
using Orvek.UIControls;

namespace Game.Screens;

// What the player's fingers do on the map, on the console and on the bonds.
public partial class MainCombatUIView : IUiDoubleTouchEventHandler
{
    public override void OnPointer(string key, UiPointerEventType type, PointerEventData? data) { }

    public void OnDoubleTouch(string key, UiDoubleTouchEventType type, DoubleTouchEventData data) { }

    /// <summary>Takes the card that the player holds along with the finger.</summary>
    public void DragProp(float2 position) { }

    /// <summary>Plays the card that the player holds.</summary>
    public void UseProp(float2 position) { }

    /// <summary>The screen has opened.</summary>
    private void StartPointer() { }

    /// <summary>Comes with each frame: the player can't hold a card when the fight is over.</summary>
    private void UpdatePointer() { }

    /// <summary>The screen closes.</summary>
    private void EndPointer() { }
}
