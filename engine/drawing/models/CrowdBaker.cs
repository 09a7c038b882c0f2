using Engine.Maths;
using Engine.Motion;

namespace Engine.Drawing.Models;

/// <summary>Makes of a model and its clips what crowds need.</summary>
internal sealed class CrowdBaker
{
    private const float FramesPerSecond = 30;

    /// <summary>The number of directions from which a surface is tested.</summary>
    private const int Looks = 24;

    private readonly ModelData _model;
    private readonly CrowdData _crowd = new();
    private readonly float4x4[] _rest;
    private readonly float4x4[] _fromRest;
    private readonly Dictionary<string, int> _places = new(StringComparer.Ordinal);

    private CrowdBaker(ModelData model)
    {
        _model = model;
        _rest = Pose(null, 0);
        _fromRest = [.. _rest.Select(place => place.Inverse())];
    }

    /// <param name="models">The same model in each detail.</param>
    /// <param name="clips">Their shifts are in the units in which the model was written.</param>
    /// <param name="scale">By which it has been enlarged since.</param>
    public static CrowdData Bake(ModelData[] models, IEnumerable<AnimationClip> clips, float scale)
    {
        var baker = new CrowdBaker(models[0]);
        for (var i = 0; i < models[0].Parts.Count; i++)
        {
            baker._places.TryAdd(models[0].Parts[i].Name, i);
            for (var detail = 0; detail < models.Length; detail++)
                AddSurface(baker._crowd.Surfaces[detail], models[detail].Parts[i], baker._rest[i], i);
        }
        baker.AddFrame(null, 0);
        foreach (var clip in clips)
            baker.Add(Enlarge(clip, scale));
        return baker._crowd;
    }

    private static AnimationClip Enlarge(AnimationClip clip, float scale) => new()
    {
        Name = clip.Name,
        Seconds = clip.Seconds,
        Loops = clip.Loops,
        Hit = clip.Hit,
        Steps = clip.Steps,
        Stride = clip.Stride,
        Tracks = [.. clip.Tracks.Select(track => track.Value != AnimatedValue.Position ? track : new()
        {
            Part = track.Part,
            Value = track.Value,
            Ease = track.Ease,
            Keys = [.. track.Keys.Select(key => key with { Value = key.Value * scale })],
        })],
    };

    private void Add(AnimationClip clip)
    {
        var count = CountFrames(clip);
        _crowd.Clips.Add(new(clip, _crowd.Motions.Count / (_model.Parts.Count * BakedModel.RowsPerPart), count));
        // The last frame of a loop is followed by its first, and that of any other clip is its end.
        var step = clip.Seconds / (clip.Loops ? count : count - 1);
        for (var frame = 0; frame < count; frame++)
            AddFrame(clip, frame * step);
    }

    /// <summary>The number of frames for a clip, chosen so that the moment of the hit is one of them.</summary>
    private static int CountFrames(AnimationClip clip)
    {
        var least = Math.Max(2, (int)MathF.Ceiling(clip.Seconds * FramesPerSecond) + 1);
        if (clip.Hit <= 0 || clip.Loops)
            return least;
        var part = clip.Hit / clip.Seconds;
        return Enumerable.Range(least, least / 2).MinBy(count => MathF.Abs(part * (count - 1) - MathF.Round(part * (count - 1))));
    }

    private void AddFrame(AnimationClip? clip, float time)
    {
        var places = Pose(clip, time);
        var lift = clip is { Stride: > 0 } ? FindSunken(places) : 0;
        for (var i = 0; i < places.Length; i++)
        {
            places[i].c3 += new float4(0, lift, 0, 0);
            var moved = (places[i] * _fromRest[i]).Transposed();
            _crowd.Motions.AddRange([moved.c0, moved.c1, moved.c2]);
        }
    }

    /// <summary>
    /// How deep the legs would be in the ground. Who walks is lifted by that: the foot that carries it then rolls, and the body rises and
    /// falls over it.
    /// </summary>
    private float FindSunken(float4x4[] places)
    {
        var lowest = 0f;
        for (var i = 0; i < places.Length; i++)
        {
            if (!_model.Parts[i].Name.StartsWith("leg", StringComparison.Ordinal))
                continue;
            foreach (var corner in _model.Parts[i].Positions)
                lowest = MathF.Min(lowest, places[i].Point(corner).Y);
        }
        return -lowest;
    }

    /// <summary>Where the parts are at one moment, in the space of the model.</summary>
    private float4x4[] Pose(AnimationClip? clip, float time)
    {
        var shifts = new float3[_model.Parts.Count + 1];
        var turns = new float3[shifts.Length];
        var sizes = new float3[shifts.Length];
        Array.Fill(sizes, float3.One);
        foreach (var track in clip?.Tracks ?? [])
        {
            // The last place stands for the model as a whole.
            var part = track.Part.Length == 0 ? _model.Parts.Count : _places.GetValueOrDefault(track.Part, -1);
            if (part < 0)
                continue;
            var values = track.Value switch { AnimatedValue.Position => shifts, AnimatedValue.Rotation => turns, _ => sizes };
            values[part] = track.Evaluate(time);
        }
        var whole = float4x4.Transformation(shifts[^1], Mathematics.FromEuler(turns[^1]), sizes[^1]);
        var places = new float4x4[_model.Parts.Count];
        for (var i = 0; i < places.Length; i++)
        {
            var part = _model.Parts[i];
            var turn = Mathematics.Multiply(part.Rotation, Mathematics.FromEuler(turns[i]));
            places[i] = (part.Parent < 0 ? whole : places[part.Parent])
                * float4x4.Transformation(part.Position + shifts[i], turn, part.Scale * sizes[i]);
        }
        return places;
    }

    private static void AddSurface(CrowdSurface surface, ModelPart part, float4x4 place, int number)
    {
        var tree = new RayTree([.. Enumerable.Range(0, part.Indices.Count / 3).Select(i =>
            (part.Positions[part.Indices[i * 3]], part.Positions[part.Indices[i * 3 + 1]], part.Positions[part.Indices[i * 3 + 2]]))]);
        var isSeen = new bool[part.Indices.Count / 3];
        Parallel.For(0, isSeen.Length, i => isSeen[i] = CanBeSeen(part, i * 3, tree));
        var corners = new Dictionary<int, int>();
        for (var i = 0; i < part.Indices.Count; i++)
        {
            if (!isSeen[i / 3])
                continue;
            var corner = part.Indices[i];
            if (!corners.TryGetValue(corner, out var index))
            {
                corners.Add(corner, index = surface.Positions.Count);
                surface.Positions.Add(place.Point(part.Positions[corner]));
                surface.Normals.Add(Mathematics.Normalise(place.Direction(part.Normals[corner])));
                surface.Uv.Add(part.Uv[corner]);
                surface.Occlusion.Add(part.Occlusion[corner]);
                surface.GlowAndPart.Add(new(part.Glow[corner], number));
            }
            surface.Indices.Add(index);
        }
    }

    /// <summary>False for surfaces inside their own part, where one shape stands in another. Nothing that moves ever shows them.</summary>
    private static bool CanBeSeen(ModelPart part, int first, RayTree tree)
    {
        var (a, b, c) = (part.Positions[part.Indices[first]],
            part.Positions[part.Indices[first + 1]], part.Positions[part.Indices[first + 2]]);
        var normal = Mathematics.Normalise(Mathematics.Cross(b - a, c - a));
        Span<float3> looks = stackalloc float3[Looks];
        for (var i = 0; i < Looks; i++)
            looks[i] = Look(normal, i);
        return tree.Shows(a, b, c, looks);
    }

    /// <summary>One of the directions that are evenly spread before a surface.</summary>
    private static float3 Look(float3 normal, int index)
    {
        const float goldenTurn = 2.3999632f;
        var side = Mathematics.Normalise(Mathematics.Cross(normal, MathF.Abs(normal.Y) < 0.9f ? new(0, 1, 0) : new(1, 0, 0)));
        var up = (index + 0.5f) / Looks;
        var radius = MathF.Sqrt(1 - up * up);
        var (across, along) = (MathF.Cos(index * goldenTurn), MathF.Sin(index * goldenTurn));
        return side * (radius * across) + Mathematics.Cross(normal, side) * (radius * along) + normal * up;
    }
}
