using Engine.Maths;

namespace Engine.Drawing;

/// <summary>A part of a thing that casts a shadow. Parts that have hardly moved count as the same.</summary>
internal readonly record struct ShadowCaster
{
    /// <summary>How far a part may move before its shadow does.</summary>
    private const float Unseen = 0.01f;

    public ShadowCaster(Mesh mesh, (float3 Min, float3 Max) bounds, in float4x4 place)
    {
        Mesh = mesh;
        Version = mesh.Version;
        Bounds = bounds;
        Place = new(Round(place.c0), Round(place.c1), Round(place.c2), Round(place.c3));
    }

    public Mesh Mesh { get; }
    public uint Version { get; }
    public (float3 Min, float3 Max) Bounds { get; }
    public float4x4 Place { get; }

    public override int GetHashCode() => HashCode.Combine(Mesh.InstanceId, Bounds.Min, Place.c3);

    private static float4 Round(float4 value) => float4.Round(value / Unseen) * Unseen;
}

/// <summary>What lies within these bounds, as the sun sees it: to both sides of the middle, and above and below it.</summary>
internal readonly struct SunBox
{
    private readonly float3 _middle, _reach;

    public SunBox((float3 Min, float3 Max) bounds, in float4x4 toSun)
    {
        var half = (bounds.Max - bounds.Min) * 0.5f;
        _middle = toSun.Point(bounds.Min + half);
        _reach = float3.Abs(toSun.Direction(new(half.X, 0, 0))) + float3.Abs(toSun.Direction(new(0, half.Y, 0)))
            + float3.Abs(toSun.Direction(new(0, 0, half.Z)));
    }

    /// <param name="other">The other box.</param>
    /// <param name="gap">How far apart they may be.</param>
    public bool Touches(in SunBox other, float gap)
    {
        var away = float3.Abs(_middle - other._middle) - _reach - other._reach;
        return away.X < gap && away.Y < gap;
    }
}

/// <summary>Finds out where shadows have changed since a certain frame.</summary>
internal sealed class MovingShadows
{
    /// <summary>How far a shadow's soft edge reaches beyond what casts it.</summary>
    private const float Edge = 0.15f;

    private readonly List<SunBox> _changes = [];
    private readonly HashSet<ShadowCaster> _then = [], _now = [];
    private float4x4 _sun;

    /// <summary>Remembers what casts shadows in this frame.</summary>
    public void Keep(CameraFrame frame)
    {
        Read(frame, _then);
        _changes.Clear();
    }

    /// <summary>Looks for what has come, gone or moved since that frame.</summary>
    public void Compare(CameraFrame frame)
    {
        Read(frame, _now);
        _changes.Clear();
        AddChanges(_now, _then);
        AddChanges(_then, _now);
    }

    /// <summary>Whether a shadow may have changed on this cell of a mesh.</summary>
    public bool Touch(in MeshCell cell, in float4x4 toWorld)
    {
        if (_changes.Count == 0)
            return false;
        var seen = new SunBox((cell.Min, cell.Max), _sun * toWorld);
        foreach (var change in _changes)
        {
            if (change.Touches(seen, Edge))
                return true;
        }
        return false;
    }

    private void Read(CameraFrame frame, HashSet<ShadowCaster> into)
    {
        into.Clear();
        if (frame.MovingShadows is not var (casters, sun))
            return;
        _sun = sun;
        casters.AddCasters(into);
    }

    private void AddChanges(HashSet<ShadowCaster> those, HashSet<ShadowCaster> others)
    {
        foreach (var caster in those)
        {
            if (!others.Contains(caster))
                _changes.Add(new(caster.Bounds, _sun * caster.Place));
        }
    }
}
