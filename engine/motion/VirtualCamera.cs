using Engine.Drawing;
using Engine.Maths;
using Engine.Objects;

namespace Engine.Motion;

public struct Lens()
{
    /// <summary>The angle from the lower to the upper edge, in degrees.</summary>
    public float FieldOfView = 60;
    public float NearPlane = 0.3f;
    public float FarPlane = 1000;
    public bool IsOrthographic;

    /// <summary>Half the height of what an orthographic camera sees.</summary>
    public float OrthographicSize = 5;

    public static Lens Of(Camera camera) => new()
    {
        FieldOfView = camera.FieldOfView,
        NearPlane = camera.NearPlane,
        FarPlane = camera.FarPlane,
        IsOrthographic = camera.IsOrthographic,
        OrthographicSize = camera.OrthographicSize,
    };

    public static Lens Mix(in Lens from, in Lens to, float part) => new()
    {
        FieldOfView = Mathematics.Lerp(from.FieldOfView, to.FieldOfView, part),
        NearPlane = Mathematics.Lerp(from.NearPlane, to.NearPlane, part),
        FarPlane = Mathematics.Lerp(from.FarPlane, to.FarPlane, part),
        IsOrthographic = to.IsOrthographic,
        OrthographicSize = Mathematics.Lerp(from.OrthographicSize, to.OrthographicSize, part),
    };

    public readonly void Fit(Camera camera)
    {
        camera.FieldOfView = FieldOfView;
        camera.NearPlane = NearPlane;
        camera.FarPlane = FarPlane;
        camera.IsOrthographic = IsOrthographic;
        camera.OrthographicSize = OrthographicSize;
    }
}

/// <summary>
/// A place from which the camera may look. Of all that are enabled, the <see cref="CameraRig"/> takes the one with the highest priority,
/// and of equals the one that was enabled last.
/// </summary>
public sealed class VirtualCamera : Behaviour
{
    private static readonly List<VirtualCamera> All = [];

    public Lens Lens = new();

    public int Priority { get; set; }

    /// <summary>What the camera stays with, <see cref="FollowOffset"/> away.</summary>
    public Transform? Follow { get; set; }

    public float3 FollowOffset { get; set; }

    /// <summary>Seconds that the camera lags behind what it follows.</summary>
    public float FollowDelay { get; set; } = 0.2f;

    /// <summary>What the camera keeps in the middle of the picture.</summary>
    public Transform? LookAt { get; set; }

    internal static VirtualCamera? Highest
    {
        get
        {
            VirtualCamera? highest = null;
            foreach (var camera in All)
            {
                if (highest == null || camera.Priority >= highest.Priority)
                    highest = camera;
            }
            return highest;
        }
    }

    /// <summary>Moves and turns the camera after its targets.</summary>
    internal void Track(float seconds)
    {
        if (!Lifetime.IsMissing(Follow))
        {
            var goal = Follow.Position + FollowOffset;
            Transform.Position = Mathematics.Lerp(goal, Transform.Position, FollowDelay > 0 ? MathF.Exp(-seconds / FollowDelay) : 0);
        }
        if (Lifetime.IsMissing(LookAt))
            return;
        var forward = LookAt.Position - Transform.Position;
        // From straight above or below, and from the target itself, it keeps the way that it looks.
        if (Mathematics.Length(Mathematics.Cross(float3.UnitY, forward)) > 1e-4f)
            Transform.Rotation = Mathematics.LookRotation(Mathematics.Normalise(forward), float3.UnitY);
    }

    protected override void OnEnabled() => All.Add(this);

    protected override void OnDisabled() => All.Remove(this);
}
