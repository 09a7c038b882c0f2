using Engine.Objects;

namespace Engine.Drawing;

/// <summary>Plays one effect by itself, as pictures in a mesh, for whoever draws it elsewhere than in the world.</summary>
public sealed class EffectBaker(Effect effect)
{
    private static readonly EffectPainter Painter = new() { IsFlat = true };

    private EffectStage.Playing _playing = new() { Effect = effect, Seed = 1, Stopped = float.MaxValue, Tint = Colour.White };

    /// <summary>
    /// Writes the moment as a viewer sees it who looks in this direction, and goes on to the next. The effect stands round the origin,
    /// turned and sized like the object. A colour's alpha is how much of what lies behind is covered; without it, light is added.
    /// </summary>
    public void Bake(Mesh into, Transform source, float3 sight, float seconds)
    {
        into.Clear();
        if (_playing.IsOver)
            return;
        _playing.Turn = source.Rotation;
        _playing.Scale = source.LossyScale.X;
        Painter.Begin(sight);
        Painter.Paint(ref _playing, isDust: false);
        Painter.Paint(ref _playing, isDust: true);
        Painter.Fill(into);
        _playing.Age += seconds;
    }
}
