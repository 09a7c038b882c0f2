using Engine.Machine;
using Engine.Maths;
using Engine.Objects;

namespace Engine.Drawing;

/// <summary>A band that an object leaves behind while it moves, and that fades away.</summary>
public sealed class TrailRenderer : Renderer
{
    [NonSerialized] private readonly Mesh _mesh = new() { Name = "Trail" };
    private readonly Ribbon _ribbon = new();
    /// <summary>The places it has been at with their times, the oldest first.</summary>
    [NonSerialized] private readonly List<(float3 Place, float Time)> _path = [];

    /// <summary>How long the band stays, in seconds.</summary>
    public float Time { get; set; } = 1;

    /// <summary>The shortest move, in units, that adds a point to the band.</summary>
    public float SmallestStep { get; set; } = 0.1f;

    public float StartWidth { get; set; } = 1;
    public float EndWidth { get; set; }

    /// <summary>The colours of the band, from the object to its end.</summary>
    public Gradient? Colours { get; set; }

    /// <summary>Forgets the way so far.</summary>
    public void Clear() => _path.Clear();

    protected override void OnEnabled()
    {
        base.OnEnabled();
        Clear();
    }

    protected override void OnLateFrame()
    {
        var place = Transform.Position;
        if (_path.Count == 0 || Mathematics.Length(place - _path[^1].Place) >= SmallestStep)
            _path.Add((place, GameTime.Time));
        var old = 0;
        while (old < _path.Count && GameTime.Time - _path[old].Time >= Time)
            old++;
        _path.RemoveRange(0, old);
    }

    internal override Mesh? Show(Camera? camera, out float4x4 place)
    {
        place = float4x4.Identity;
        // The band begins at the object, wherever the last noted place is. Often the object still stands there.
        var before = Transform.Position;
        var last = _path.Count - 1;
        if (last >= 0 && _path[last].Place == before)
            last--;
        if (camera is null || last < 0)
            return null;
        _ribbon.Clear();
        Continue(before, before - _path[last].Place, 0, camera, true);
        for (var i = last; i >= 0; i--)
        {
            var (point, time) = _path[i];
            Continue(point, before - point, (GameTime.Time - time) / Time, camera, false);
            before = point;
        }
        _ribbon.Write(_mesh);
        return _mesh;
    }

    private void Continue(float3 point, float3 along, float age, Camera camera, bool isFirst) =>
        _ribbon.Continue(point, along, Mathematics.Lerp(StartWidth, EndWidth, age),
            Colours?.Evaluate(age) ?? Colour.White, age, camera, isFirst);

    protected internal override void OnDestroyed() => Lifetime.Destroy(_mesh);
}
