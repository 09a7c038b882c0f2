using Engine.Canvas;
using Engine.Objects;
using Game.Modes;
using Orvek.UIControls;

namespace Game.Screens;

/// <summary>What a finger does while the player places a building: it drags the building, or the view beside it.</summary>
/// <param name="building">The building.</param>
/// <param name="camera">The view over the city.</param>
/// <param name="isPressed">Whether the finger is still down that has taken up the building.</param>
internal sealed class BuildingDrag(HeldBuilding building, CityCamera camera, bool isPressed)
{
    /// <summary>The height of the buttons that hang under the building, in units of the interface.</summary>
    private const float ButtonDepth = 200;

    /// <summary>The least distances of these buttons to the edges, which keep them off the screen's own buttons.</summary>
    private const float ButtonsLeft = 500, ButtonsRight = 140, ButtonsTop = 16;

    /// <summary>Whether the next click ends a drag or a long press, and so doesn't cancel the placement.</summary>
    private bool _dragOperation = isPressed;

    public HeldBuilding Held => building;

    /// <summary>Where the buttons hang: under the building, but off the screen's own buttons.</summary>
    /// <param name="place">Where the building is seen.</param>
    /// <param name="room">The area over the city.</param>
    public static float3 PlaceButtons(float3 place, Rect room) => new(
        Math.Clamp(place.X, room.Min.X + ButtonsLeft, room.Max.X - ButtonsRight),
        Math.Clamp(place.Y, room.Min.Y + CityCamera.LowerRow + ButtonDepth, room.Max.Y - ButtonsTop), 0);

    /// <summary>
    /// Follows the finger. When it lets go, that comes in this order: the end of its drag, the end of its press, and a click, also after a
    /// drag or a long press.
    /// </summary>
    /// <returns>False for a tap beside the building, which cancels the placement.</returns>
    public bool Follow(UiPointerEventType type, PointerEventData finger)
    {
        switch (type)
        {
            case UiPointerEventType.Down:
                // A drag that ended over a button had no click.
                _dragOperation = false;
                break;
            case UiPointerEventType.BeginDrag:
                building.BeginDrag(finger.Position);
                break;
            case UiPointerEventType.Dragging:
                _dragOperation = true;
                if (!building.Drag(finger.Position))
                    camera.Follow(finger);
                break;
            case UiPointerEventType.EndDrag:
                building.EndDrag(finger.Position);
                break;
            // After a drag that has moved the view, it stays where the player has put it.
            case UiPointerEventType.Up when !camera.HasFollowed:
                ShowWhole();
                break;
            case UiPointerEventType.Click when _dragOperation:
                _dragOperation = false;
                break;
            case UiPointerEventType.Click:
                return building.DraggingCheck(finger.Position);
        }
        return true;
    }

    /// <summary>Moves the view as far as needed to show the building with its buttons.</summary>
    public void ShowWhole() => camera.Approach(building.Ground, ButtonDepth);
}
