namespace Engine.Canvas;

/// <summary>Shows what lies below its object only inside its area, and keeps touches out of the rest.</summary>
public sealed class RectMask : UiBehaviour
{
}
