namespace Engine.Canvas;

/// <summary>Fades everything below its object as one, and can keep touches from it.</summary>
public sealed class CanvasGroup : UiBehaviour
{
    public float Alpha { get; set; } = 1;

    /// <summary>Whether the group's controls take touches. If not, touches go through to what lies behind.</summary>
    public bool BlocksRaycasts { get; set; } = true;

    /// <summary>Whether the group takes all touches and does nothing with them.</summary>
    public bool SwallowsTouches { get; set; }
}
