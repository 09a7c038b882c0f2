using Engine.Content;
using Engine.Objects;

namespace Engine.Drawing;

/// <summary>What a layer shows. The first ones are the pictures of the effects' texture, row by row.</summary>
public enum EffectShape
{
    Glow, Star, Spark, Ring,
    Beam, Shade, Scorch, Flame,
    Arrow, Tile, Cross, Target,
    Plus, Swirl, Disc, Chevron,
    /// <summary>A bent line to the target, drawn anew twenty times a second. A beam is a straight one.</summary>
    Arc,
    /// <summary>A band behind an effect that is moved.</summary>
    Trail,
    /// <summary>A solid ball of smoke or dust.</summary>
    Puff,
    /// <summary>A solid splinter.</summary>
    Chip,
}

/// <summary>
/// What is seen of a shot, a hit, a death or a mark on the ground: light and matter in layers. <see cref="EffectStage"/> plays it. Its
/// z axis points where it is directed.
/// </summary>
public sealed class Effect : ScriptableAsset
{
    public EffectLayer[] Layers = [];

    /// <summary>How far the camera shakes, in units, and for how many seconds.</summary>
    public float2 Shake;

    /// <summary>The sound event that belongs to it.</summary>
    public string Sound = "";

    [NonSerialized] private (bool Lasts, float Seconds)? _length;

    /// <summary>Whether it goes on until somebody stops it.</summary>
    public bool Lasts => Length.Lasts;

    /// <summary>Seconds until nothing more is seen of it, from its beginning or, where it lasts, from its end.</summary>
    public float Seconds => Length.Seconds;

    private (bool Lasts, float Seconds) Length => _length ??= (
        Array.Exists(Layers, layer => layer.Lasts),
        Layers.Select(layer => (layer.Lasts ? 0 : layer.Time + layer.Over) + layer.LongestLife).DefaultIfEmpty().Max());
}

/// <summary>
/// Particles of one kind, or one line to a target. Where a list has two numbers, each particle gets one between them. Curves have their
/// values at even steps of a particle's life.
/// </summary>
[Authored]
public sealed class EffectLayer
{
    public EffectShape Show;
    public int Count = 1;

    /// <summary>Seconds from the effect's beginning to the first particle, and from that one to the last.</summary>
    public float Time, Over;

    /// <summary>Whether the particles are emitted again and again.</summary>
    public bool Loops;

    /// <summary>How many seconds a particle lives; none where it stays until the effect is stopped.</summary>
    public float[] Life = [];

    /// <summary>The width of a particle in units, and how that changes during its life.</summary>
    public float[] Size = [1], Grow = [1];

    public float4[] Colour = [Drawing.Colour.White];

    /// <summary>Whether the layer takes the colour that the effect is started with.</summary>
    public bool Tinted;

    /// <summary>The brightness, and how much of it is left during a particle's life.</summary>
    public float Light = 1;
    public float[] Fade = [1, 0];

    /// <summary>How much a picture covers what lies behind; at 0 it is added to that. A body gives off that much light.</summary>
    public float Mix;

    /// <summary>The place where particles are born: within this radius of it, or just on that circle.</summary>
    public float3 At;
    public float Round, Edge;

    /// <summary>The direction in which particles fly, and by how many degrees beside it.</summary>
    public float3 Way = new(0, 1, 0);
    public float Cone;

    /// <summary>Units a second.</summary>
    public float[] Speed = [0];

    /// <summary>Units a second, each second, downwards.</summary>
    public float Gravity;

    /// <summary>The part of the speed that is lost in a second.</summary>
    public float Drag;

    /// <summary>Whether the pictures lie on the ground and don't face the camera.</summary>
    public bool Flat;

    /// <summary>Whether the pictures are also seen where something stands before them.</summary>
    public bool InFront;

    /// <summary>How much longer than wide a particle is for each unit of its speed.</summary>
    public float Stretch;

    /// <summary>The turn of a particle in degrees; none for a random one.</summary>
    public float? Turn;

    /// <summary>Degrees a second.</summary>
    public float[] Spin = [0];

    /// <summary>The width of beams, arcs and trails.</summary>
    public float Width;

    /// <summary>Bends for each unit of an arc.</summary>
    public float Kinks;

    internal bool IsLine => Show is EffectShape.Beam or EffectShape.Arc;
    internal bool IsBody => Show is EffectShape.Puff or EffectShape.Chip;
    internal bool Lasts => Loops || Life.Length == 0 || Show == EffectShape.Trail;
    internal float LongestLife => Life.Length == 0 ? 0 : Life[^1];
}
