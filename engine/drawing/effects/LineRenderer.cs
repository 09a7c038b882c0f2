using Engine.Maths;
using Engine.Objects;

namespace Engine.Drawing;

/// <summary>A band through given points that always shows the camera its flat side. Its texture runs along it once.</summary>
public sealed class LineRenderer : Renderer
{
    [NonSerialized] private readonly Mesh _mesh = new() { Name = "Line" };
    private readonly Ribbon _ribbon = new();
    private float3[] _points = [];

    public int PointCount
    {
        get => _points.Length;
        set => Array.Resize(ref _points, value);
    }

    /// <summary>Whether the points lie in the world, and not in the space of the object.</summary>
    public bool IsInWorld { get; set; } = true;

    public float StartWidth { get; set; } = 1;
    public float EndWidth { get; set; } = 1;

    /// <summary>The colours along the line.</summary>
    public Gradient? Colours { get; set; }

    public float3 this[int index] { get => _points[index]; set => _points[index] = value; }

    internal override Mesh? Show(Camera? camera, out float4x4 place)
    {
        place = float4x4.Identity;
        if (camera is null || _points.Length < 2)
            return null;
        _ribbon.Clear();
        for (var i = 0; i < _points.Length; i++)
        {
            var along = At(Math.Min(i + 1, _points.Length - 1)) - At(Math.Max(i - 1, 0));
            var part = i / (_points.Length - 1f);
            _ribbon.Continue(At(i), along, Mathematics.Lerp(StartWidth, EndWidth, part),
                Colours?.Evaluate(part) ?? Colour.White, part, camera, i == 0);
        }
        _ribbon.Write(_mesh);
        return _mesh;
    }

    private float3 At(int index) => IsInWorld ? _points[index] : Transform.ToWorld(_points[index]);

    protected internal override void OnDestroyed() => Lifetime.Destroy(_mesh);
}
