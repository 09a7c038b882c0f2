using System.Runtime.CompilerServices;
using Engine.Maths;

namespace Engine.Drawing;

/// <summary>Where an effect has been of late, the last place first.</summary>
[InlineArray(Length)]
internal struct EffectTrack
{
    public const int Length = 12;

    /// <summary>The place, and the effect's age when it was there.</summary>
    private float4 _first;
}

/// <summary>
/// Finds what effects show at a moment, and collects it: squares that face the camera or lie on the ground, in one mesh, and bodies.
/// </summary>
internal sealed class EffectPainter
{
    private const int MostSquares = 1200, MostBodies = 400;
    private const int PicturesInRow = 4;

    /// <summary>The part of a picture at its border that isn't shown: smaller copies of the texture mix it with its neighbours.</summary>
    private const float Border = 0.02f;

    /// <summary>Above the ground, in units.</summary>
    private const float Lift = 0.04f;

    /// <summary>How far from the camera a picture is drawn that nothing hides, as a part of its distance.</summary>
    private const float Nearness = 0.5f;

    /// <summary>How often a second an arc is drawn anew, and how far its bends lie beside the line.</summary>
    private const float ArcRate = 20, ArcReach = 0.9f;

    private readonly float3[] _positions = new float3[MostSquares * 4];
    private readonly float4[] _colours = new float4[MostSquares * 4];
    private readonly float2[] _uv = new float2[MostSquares * 4];
    private readonly int[] _indices = new int[MostSquares * 6];

    /// <summary>The corners in the order of drawing: of what covers the ground, what only adds light, and what nothing hides.</summary>
    private readonly List<int> _laid = new(MostSquares * 6), _added = new(MostSquares * 6), _inFront = [];
    private int _count;
    private float3 _sight, _right, _up;
    private float3? _eye;

    /// <summary>Whether puffs and chips are drawn as pictures, too.</summary>
    public bool IsFlat { get; init; }

    /// <summary>Puffs and chips.</summary>
    public EffectBodies[] Bodies { get; } = [new(MostBodies), new(MostBodies)];

    /// <param name="sight">The direction in which the camera looks.</param>
    /// <param name="eye">The place where all lines of sight meet; null where none is needed, since nothing hides the effects.</param>
    public void Begin(float3 sight, float3? eye = null)
    {
        _eye = eye;
        _count = 0;
        _laid.Clear();
        _added.Clear();
        _inFront.Clear();
        foreach (var bodies in Bodies)
            bodies.Count = 0;
        _sight = sight;
        _right = Mathematics.Normalise(Mathematics.Cross(MathF.Abs(sight.Y) < 0.999f ? float3.UnitY : float3.UnitZ, sight));
        _up = Mathematics.Cross(sight, _right);
    }

    /// <summary>Collects either the sparks and the dust of an effect, or all its other layers.</summary>
    public void Paint(ref EffectStage.Playing playing, bool isDust)
    {
        var layers = playing.Effect!.Layers;
        for (var i = 0; i < layers.Length; i++)
        {
            var layer = layers[i];
            if (layer.Show is EffectShape.Spark or EffectShape.Puff != isDust)
                continue;
            if (layer.Show == EffectShape.Trail)
                AddTrail(layer, ref playing);
            else if (layer.IsLine)
                AddLine(layer, playing, i);
            else
            {
                for (var particle = 0; particle < layer.Count; particle++)
                    AddParticle(layer, playing, particle, new(playing.Seed, i, particle));
            }
        }
    }

    /// <summary>Writes the squares, those that are laid over the ground first; false where there are none.</summary>
    public bool Fill(Mesh mesh)
    {
        if (_count == 0)
            return false;
        _laid.CopyTo(_indices);
        _added.CopyTo(_indices, _laid.Count);
        _inFront.CopyTo(_indices, _laid.Count + _added.Count);
        mesh.Clear();
        mesh.Positions = _positions.AsSpan(0, _count * 4);
        mesh.Colours = _colours.AsSpan(0, _count * 4);
        mesh.Uv = _uv.AsSpan(0, _count * 4);
        mesh.SetIndices(_indices.AsSpan(0, _count * 6));
        return true;
    }

    private void AddParticle(EffectLayer layer, in EffectStage.Playing playing, int index, Chance chance)
    {
        var age = playing.Age - layer.Time;
        var life = 0f;
        if (layer.Life.Length > 0)
        {
            var seconds = chance.Between(layer.Life);
            age -= layer.Count > 1 ? layer.Over * (index + 0.5f * chance.Next()) / layer.Count : 0;
            var round = MathF.Max(seconds, layer.Over);
            if (layer.Loops)
                age -= round * MathF.Floor(age / round);
            life = age / seconds;
            // Particles of a layer that loops have been flying for a while when the effect begins.
            if (life is < 0 or >= 1 || playing.Age - age > playing.Stopped)
                return;
        }
        else if (age < 0 || playing.Age > playing.Stopped)
            return;
        var size = chance.Between(layer.Size) * At(layer.Grow, life) * playing.Scale;
        var fade = At(layer.Fade, life);
        if (size <= 0 || fade <= 0)
            return;

        var way = Mathematics.Normalise(layer.Way);
        var side = Mathematics.Normalise(Mathematics.Cross(way, MathF.Abs(way.Y) < 0.9f ? float3.UnitY : float3.UnitX));
        // Particles of a circle are spread evenly along it and all lean outwards.
        var angle = MathF.Tau * (layer.Edge > 0 ? (index + 0.4f * chance.Next()) / layer.Count : chance.Next());
        var outwards = side * MathF.Cos(angle) + Mathematics.Cross(way, side) * MathF.Sin(angle);
        var lean = layer.Cone * Mathematics.DegreesToRadians
            * (layer.Edge > 0 ? 0.75f + 0.25f * chance.Next() : MathF.Sqrt(chance.Next()));
        var start = layer.At + outwards * (layer.Edge > 0 ? layer.Edge : layer.Round * MathF.Sqrt(chance.Next()));
        var velocity = (way * MathF.Cos(lean) + outwards * MathF.Sin(lean)) * chance.Between(layer.Speed);

        // Flight with drag, solved for any age.
        var left = MathF.Exp(-layer.Drag * age);
        var flown = layer.Drag > 0 ? (1 - left) / layer.Drag : age;
        var fallen = layer.Drag > 0 ? layer.Gravity / layer.Drag * (age - flown) : layer.Gravity * age * age / 2;
        var middle = playing.Place + (Mathematics.Rotate(playing.Turn, start + velocity * flown) - float3.UnitY * fallen) * playing.Scale;
        var flight = (Mathematics.Rotate(playing.Turn, velocity * left) - float3.UnitY * (layer.Gravity * flown)) * playing.Scale;

        var light = ColourAt(layer, life, playing.Tint) * layer.Light;
        var spin = chance.Between(layer.Spin) * age;
        if (layer.IsBody && !IsFlat)
        {
            // What falls stays on the ground.
            if (layer.Gravity > 0)
                middle.Y = MathF.Max(middle.Y, playing.Place.Y + 0.05f * playing.Scale);
            var tumble = Mathematics.FromEuler(new(360 * chance.Next() + spin, 360 * chance.Next() + 0.7f * spin, 360 * chance.Next()));
            Bodies[layer.Show - EffectShape.Puff].Add(float4x4.Transformation(middle, tumble, new(size)), light, layer.Mix * fade);
            return;
        }
        var turn = ((layer.Turn ?? (IsRound(layer.Show) ? 0 : 360 * chance.Next())) + spin) * Mathematics.DegreesToRadians;
        var cover = layer.IsBody ? fade : layer.Mix * fade;
        AddPicture(layer, middle, flight, playing.Turn, size, turn, cover > 0 ? light : light * fade, cover);
    }

    private void AddPicture(
        EffectLayer layer, float3 middle, float3 flight, Quaternion facing, float size, float turn, float4 light, float cover)
    {
        var (right, up) = (_right, _up);
        if (layer.InFront && _eye is { } eye)
        {
            middle = Mathematics.Lerp(eye, middle, Nearness);
            size *= Nearness;
        }
        if (layer.Flat)
        {
            right = Mathematics.Rotate(facing, float3.UnitX);
            up = Mathematics.Rotate(facing, float3.UnitZ);
            middle.Y += Lift;
        }
        else
        {
            // Nearer to the camera, so that neither the ground nor the unit cuts it.
            middle -= _sight * (layer.Show is EffectShape.Glow or EffectShape.Star or EffectShape.Flame ? 0.42f * size : 0.3f);
        }
        var speed = layer.Stretch > 0 ? Mathematics.Length(flight) : 0;
        if (speed > 0.01f)
        {
            up = flight / speed;
            right = Mathematics.Cross(up, _sight);
            var width = Mathematics.Length(right);
            right = width > 1e-3f ? right / width : _right;
            up *= 1 + layer.Stretch * speed;
            turn = 0;
        }
        var (sine, cosine) = MathF.SinCos(turn);
        (right, up) = ((right * cosine + up * sine) * (size / 2), (up * cosine - right * sine) * (size / 2));
        var picture = layer.Show switch
        {
            EffectShape.Puff => EffectShape.Shade,
            EffectShape.Chip => EffectShape.Scorch,
            var own => own,
        };
        AddSquare(picture, middle - right - up, middle + right - up, middle + right + up, middle - right + up, light, light, cover,
            layer.InFront ? _inFront : null);
    }

    private void AddLine(EffectLayer layer, in EffectStage.Playing playing, int number)
    {
        var age = playing.Age - layer.Time;
        var life = layer.Life.Length > 0 ? age / layer.Life[0] : 0;
        if (playing.Target is not { } target || age < 0 || life >= 1 || layer.Lasts && playing.Age > playing.Stopped)
            return;
        var light = ColourAt(layer, life, playing.Tint) * (layer.Light * At(layer.Fade, life));
        var from = playing.Place;
        var scale = playing.Scale;
        var width = layer.Width * At(layer.Grow, life) * scale;
        var pieces = layer.Show == EffectShape.Beam
            ? 1
            : Math.Clamp((int)(layer.Kinks * Mathematics.Length(target - from) / scale), 3, 24);
        var before = from;
        for (var i = 1; i <= pieces; i++)
        {
            var chance = new Chance(playing.Seed + (uint)(playing.Age * ArcRate), number, i);
            var point = Mathematics.Lerp(from, target, i / (float)pieces);
            if (i < pieces)
                point += chance.Beside() * (ArcReach * scale);
            AddBand(before, point, width, width, light, light);
            if (i < pieces && i % 3 == 1)
                AddBand(point, point + (chance.Beside() - float3.UnitY * 0.3f) * (1.5f * scale), width * 0.7f, 0, light * 0.7f, default);
            before = point;
        }
    }

    /// <summary>The band reaches as far back as the effect came in a life of the layer.</summary>
    private void AddTrail(EffectLayer layer, ref EffectStage.Playing playing)
    {
        var seconds = layer.LongestLife;
        ref var track = ref playing.Track;
        if (playing.Age == 0)
            ((Span<float4>)track).Fill(new(playing.Place, 0));
        else if (playing.Age - track[1].W >= seconds / (EffectTrack.Length - 2))
            ((Span<float4>)track)[..^1].CopyTo(((Span<float4>)track)[1..]);
        track[0] = new(playing.Place, playing.Age);

        var age = playing.Age;
        var light = ColourAt(layer, 0, playing.Tint) * layer.Light;
        for (var i = 1; i < EffectTrack.Length; i++)
        {
            var (near, far) = (Left(track[i - 1]), Left(track[i]));
            if (near <= 0)
                break;
            var width = layer.Width * playing.Scale;
            AddBand(PlaceOf(track[i - 1]), PlaceOf(track[i]), width * near, width * far, light * near, light * far);
        }

        float Left(float4 been) => MathF.Max(0, 1 - (age - been.W) / seconds);
    }

    private void AddBand(float3 from, float3 to, float width, float endWidth, float4 light, float4 endLight)
    {
        var side = Mathematics.Cross(to - from, _sight);
        var length = Mathematics.Length(side);
        if (length < 1e-5f)
            return;
        side /= 2 * length;
        AddSquare(EffectShape.Beam, from - side * width, from + side * width,
            to + side * endWidth, to - side * endWidth, light, endLight, 0);
    }

    /// <summary>Adds a square by its corners, from the lower left one on. Without a cover it only adds light.</summary>
    private void AddSquare(
        EffectShape shape, float3 a, float3 b, float3 c, float3 d, float4 lower, float4 upper, float cover, List<int>? order = null)
    {
        if (_count == MostSquares)
            return;
        var first = _count++ * 4;
        (_positions[first], _positions[first + 1], _positions[first + 2], _positions[first + 3]) = (a, b, c, d);
        _colours[first] = _colours[first + 1] = lower with { W = cover };
        _colours[first + 2] = _colours[first + 3] = upper with { W = cover };
        var (column, row) = ((int)shape % PicturesInRow, PicturesInRow - 1 - (int)shape / PicturesInRow);
        // A band is the same all along.
        var edge = shape == EffectShape.Beam ? 0.5f : Border;
        var low = new float2(column + Border, row + edge) / PicturesInRow;
        var high = new float2(column + 1 - Border, row + 1 - edge) / PicturesInRow;
        (_uv[first], _uv[first + 1], _uv[first + 2], _uv[first + 3]) = (low, new(high.X, low.Y), high, new(low.X, high.Y));
        order ??= cover > 0 ? _laid : _added;
        ReadOnlySpan<int> corners = [first, first + 3, first + 2, first + 2, first + 1, first];
        order.AddRange(corners);
    }

    private static float4 ColourAt(EffectLayer layer, float life, float4 tint)
    {
        var place = life * (layer.Colour.Length - 1);
        var first = (int)place;
        var colour = float4.Lerp(layer.Colour[first], layer.Colour[Math.Min(first + 1, layer.Colour.Length - 1)], place - first);
        return layer.Tinted ? colour * tint : colour;
    }

    /// <summary>A curve whose values stand at even steps of the life.</summary>
    private static float At(float[] curve, float life)
    {
        var place = life * (curve.Length - 1);
        var first = (int)place;
        return Mathematics.Lerp(curve[first], curve[Math.Min(first + 1, curve.Length - 1)], place - first);
    }

    private static float3 PlaceOf(float4 been) => new(been.X, been.Y, been.Z);

    private static bool IsRound(EffectShape shape) =>
        shape is EffectShape.Glow or EffectShape.Ring or EffectShape.Shade or EffectShape.Disc;

    /// <summary>The random numbers of a particle, which are the same in every frame.</summary>
    private struct Chance(uint seed, int layer, int particle)
    {
        private XorShift _random = new((seed * 747796405 + (uint)layer * 2891336453 + (uint)particle * 277803737) | 1);

        public float Next() => _random.NextFloat();

        public float Between(float[] range) => range.Length == 1 ? range[0] : Mathematics.Lerp(range[0], range[1], Next());

        public float3 Beside() => new(Next() - 0.5f, Next() - 0.5f, Next() - 0.5f);
    }
}

/// <summary>Solid things of one kind, as the device takes them.</summary>
internal sealed class EffectBodies(int most)
{
    private readonly float4x4[] _places = new float4x4[most];
    private readonly float4[] _colours = new float4[most], _light = new float4[most];

    public int Count { get; set; }

    public ReadOnlySpan<float4x4> Places => _places.AsSpan(0, Count);
    public ReadOnlySpan<float4> Colours => _colours.AsSpan(0, Count);
    public ReadOnlySpan<float4> Light => _light.AsSpan(0, Count);

    /// <summary>Adds a body. Glow says which part of its colour it emits.</summary>
    public void Add(in float4x4 place, float4 colour, float glow)
    {
        if (Count == _places.Length)
            return;
        _places[Count] = place;
        _colours[Count] = colour with { W = 1 };
        _light[Count++] = colour * glow;
    }
}
