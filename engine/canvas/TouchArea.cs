namespace Engine.Canvas;

/// <summary>Takes touches and shows nothing: for what must be easier to hit than it looks.</summary>
public sealed class TouchArea : Graphic
{
    protected override void Fill(CanvasMesh mesh) { }
}
