using System.Runtime.InteropServices;
using Engine.Maths;

namespace Engine.Drawing;

/// <summary>A thing that the sun sees in a circle. First and Count choose the numbers that tell its place and pose.</summary>
internal readonly record struct ShadowCaster(Mesh Mesh, float2 Middle, float Radius, int First, int Count);

/// <summary>Finds out where shadows have changed since a certain frame.</summary>
internal sealed class MovingShadows
{
    /// <summary>How far a thing may move before its shadow does.</summary>
    private const float Unseen = 0.01f;

    private readonly List<(float2 Middle, float Radius)> _changes = [];
    private readonly Casters _then = new(), _now = new();

    /// <summary>Remembers what casts shadows in this frame.</summary>
    public void Keep(CameraFrame frame)
    {
        _then.Read(frame);
        _changes.Clear();
    }

    /// <summary>Looks for what has come, gone or moved since that frame.</summary>
    public void Compare(CameraFrame frame)
    {
        _now.Read(frame);
        _changes.Clear();
        AddChanges(_now, _then);
        AddChanges(_then, _now);
    }

    /// <summary>Whether a shadow may have changed on this cell of a mesh.</summary>
    public bool Touch(in MeshCell cell, in float4x4 toWorld)
    {
        if (_changes.Count == 0)
            return false;
        var toSun = _then.Sun * toWorld;
        var half = (cell.Max - cell.Min) * 0.5f;
        var middle = toSun.Point(cell.Min + half);
        var reach = float3.Abs(toSun.Direction(new(half.X, 0, 0))) + float3.Abs(toSun.Direction(new(0, half.Y, 0)))
            + float3.Abs(toSun.Direction(new(0, 0, half.Z)));
        foreach (var (at, radius) in _changes)
        {
            if (MathF.Abs(at.X - middle.X) < reach.X + radius && MathF.Abs(at.Y - middle.Y) < reach.Y + radius)
                return true;
        }
        return false;
    }

    private void AddChanges(Casters those, Casters others)
    {
        foreach (ref readonly var caster in CollectionsMarshal.AsSpan(those.All))
        {
            if (!others.Have(caster, those.PoseOf(caster)))
                _changes.Add((caster.Middle, caster.Radius));
        }
    }

    private sealed class Casters
    {
        private readonly List<float4> _poses = [];

        public List<ShadowCaster> All { get; } = [];
        public float4x4 Sun { get; private set; }

        public void Read(CameraFrame frame)
        {
            All.Clear();
            _poses.Clear();
            if (frame.MovingShadows is not var (casters, sun))
                return;
            Sun = sun;
            casters.DescribeCasters(sun, All, _poses);
        }

        public ReadOnlySpan<float4> PoseOf(in ShadowCaster caster) => CollectionsMarshal.AsSpan(_poses).Slice(caster.First, caster.Count);

        public bool Have(in ShadowCaster caster, ReadOnlySpan<float4> pose)
        {
            foreach (ref readonly var other in CollectionsMarshal.AsSpan(All))
            {
                if (other.Mesh == caster.Mesh && (other.Middle - caster.Middle).LengthSquared() < Unseen && IsNear(PoseOf(other), pose))
                    return true;
            }
            return false;
        }

        private static bool IsNear(ReadOnlySpan<float4> a, ReadOnlySpan<float4> b)
        {
            for (var i = 0; i < a.Length; i++)
            {
                var away = float4.Abs(a[i] - b[i]);
                if (MathF.Max(MathF.Max(away.X, away.Y), MathF.Max(away.Z, away.W)) > Unseen)
                    return false;
            }
            return a.Length == b.Length;
        }
    }
}
