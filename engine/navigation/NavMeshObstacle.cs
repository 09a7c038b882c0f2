using Engine.Machine;
using Engine.Maths;
using Engine.Objects;

namespace Engine.Navigation;

public enum NavMeshObstacleShape { Capsule, Box }

/// <summary>
/// Cuts a hole into the ground below its object, from the frame after it was enabled on. While it moves there is no hole.
/// </summary>
public sealed class NavMeshObstacle : Behaviour
{
    /// <summary>Seconds without a change after which a moved obstacle counts as standing.</summary>
    private const float Rest = 0.5f;

    private const int CornersOfCapsule = 8;

    private Place _place;
    private float _restsAt;

    public NavMeshObstacleShape Shape;

    /// <summary>Seen from the object, as is the size. A capsule stands upright.</summary>
    public float3 Center;
    public float3 Size = float3.One;

    internal static List<NavMeshObstacle> Live { get; } = [];

    /// <summary>The hole that the obstacle cuts; null while it moves.</summary>
    internal Hole? Hole { get; private set; }

    protected override void OnEnabled()
    {
        Live.Add(this);
        _place = default;
    }

    protected override void OnDisabled()
    {
        Live.Remove(this);
        Hole = null;
        NavigationWorld.MarkHoles();
    }

    /// <summary>Notices whether the object has moved or come to rest.</summary>
    internal void Watch()
    {
        var place = new Place(Transform.LocalToWorld, Shape, Center, Size);
        if (place != _place)
        {
            _restsAt = _place == default ? GameTime.Time : GameTime.Time + Rest;
            _place = place;
            if (Hole != null)
                NavigationWorld.MarkHoles();
            Hole = null;
        }
        if (Hole != null || GameTime.Time < _restsAt)
            return;
        Hole = MakeHole();
        NavigationWorld.MarkHoles();
    }

    private Hole MakeHole()
    {
        var half = Size / 2;
        var corners = new List<float3>();
        var count = Shape == NavMeshObstacleShape.Box ? 4 : CornersOfCapsule;
        // The polygon goes round the capsule, not through it.
        var radius = Shape == NavMeshObstacleShape.Box ? MathF.Sqrt(2) : 1 / Mathematics.Cos(MathF.PI / CornersOfCapsule);
        if (Shape == NavMeshObstacleShape.Capsule)
            half.X = half.Z = MathF.Max(half.X, half.Z);
        for (var i = 0; i < count; i++)
        {
            var angle = (i + 0.5f) * 2 * MathF.PI / count;
            var (x, z) = (half.X * radius * Mathematics.Cos(angle), half.Z * radius * Mathematics.Sin(angle));
            corners.Add(Transform.ToWorld(Center + new float3(x, half.Y, z)));
            corners.Add(Transform.ToWorld(Center + new float3(x, -half.Y, z)));
        }
        return new(corners);
    }

    private readonly record struct Place(float4x4 Matrix, NavMeshObstacleShape Shape, float3 Center, float3 Size);
}
