namespace Engine.Canvas;

/// <summary>Takes touches and shows nothing: for what must be easier to hit than it looks.</summary>
public sealed class TouchArea : Graphic
{
    /// <summary>
    /// Whether a press counts as a click on it at once, and goes on to what lies below: for what closes as soon as anything beside it is
    /// touched, without keeping the touch from that.
    /// </summary>
    public bool LetsThrough { get; set; }

    /// <summary>Tells at which points of the screen a touch means what lies below; null if nowhere.</summary>
    [field: NonSerialized]
    public Func<float2, bool>? IsYielding { get; set; }

    public override bool IsHit(float2 screenPoint) => IsYielding?.Invoke(screenPoint) != true;

    protected override void Fill(CanvasMesh mesh) { }
}
