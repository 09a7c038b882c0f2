using Engine.Content;
using Engine.Drawing;
using Engine.Maths;
using Engine.Objects;
using Framework.Presentation;

namespace Game.Places;

/// <summary>The first view of a place, and how far a player can move it.</summary>
[Authored]
public sealed class PlaceView
{
    /// <summary>The window that views are designed for, and the shapes that a player may give his, width to height.</summary>
    private static readonly float2 Designed = new(1920, 1080);
    private const float Narrowest = 9f / 16, Widest = 21f / 9;

    public float3 Position;

    /// <summary>Degrees about x, y and z.</summary>
    public float3 Rotation;

    public float FieldOfView = 19;
    public float FarPlane = 300;

    /// <summary>From the camera to the ground in the middle of the view; 0 for a view that stays as it is.</summary>
    public float Distance;

    /// <summary>What may ever be seen, in pixels of the designed window at that distance.</summary>
    public float2 WorldAspect = new(1920, 1080);

    /// <summary>How close and how far away a player can go, as parts of the distance.</summary>
    public float2 ScaleRange = new(0.5f, 1.2f);

    /// <summary>0 fits the width of other windows, 1 their height.</summary>
    public float Match = 0.77f;

    /// <summary>Half of what is ever seen at the distance of the first view, across and upwards, in units.</summary>
    private float2 Reach
    {
        get
        {
            var half = Distance * MathF.Tan(FieldOfView / 2 * Mathematics.DegreesToRadians);
            return float2.Max(WorldAspect * (half / Designed.Y), float2.Max(HalfWindow(Narrowest), HalfWindow(Widest)));

            float2 HalfWindow(float shape) =>
                new float2(shape, 1) * (half * ScaleRange.Y * Mathematics.Lerp(Designed.X / Designed.Y / shape, 1, Match));
        }
    }

    /// <summary>Whether any view can show a surface from its front. Views move, but never turn.</summary>
    public bool Faces(float3 place, float3 front)
    {
        if (Distance == 0)
            return Mathematics.Dot(front, Position - place) > 0;
        var (seen, half) = (Mathematics.Rotate(Mathematics.Inverse(Mathematics.FromEuler(Rotation)), front), MathF.Tan(FieldOfView / 2 * Mathematics.DegreesToRadians));
        return seen.Z < half * (Widest * MathF.Abs(seen.X) + MathF.Abs(seen.Y));
    }

    /// <summary>From what stands in the place towards all from where a view can show it.</summary>
    public float3[] TowardsEyes()
    {
        const int across = 2, up = 1;
        var (turn, half) = (Mathematics.FromEuler(Rotation), MathF.Tan(FieldOfView / 2 * Mathematics.DegreesToRadians));
        var directions = new List<float3>();
        for (var x = -across; x <= across; x++)
        {
            for (var y = -up; y <= up; y++)
                directions.Add(Mathematics.Rotate(turn, new(half * Widest * x / across, half * y / up, -1)));
        }
        return [.. directions];
    }

    public void MakeCamera(GameObject into)
    {
        var thing = new GameObject("Camera", into);
        (thing.Transform.Position, thing.Transform.Rotation) = (Position, Mathematics.FromEuler(Rotation));
        var camera = thing.AddComponent<Camera>();
        (camera.FieldOfView, camera.NearPlane, camera.FarPlane) = (FieldOfView, 1, FarPlane);
        if (Distance > 0)
        {
            var adapter = thing.AddComponent<CameraAdapter>();
            (adapter.DesignDistance, adapter.WorldAspect, adapter.ScaleRange, adapter.m_Match) = (Distance, WorldAspect, ScaleRange, Match);
        }
        thing.AddComponent<AsMainCamera>();
    }

    /// <summary>Whether any window can come to show a place, or what is so near to one.</summary>
    public bool Sees(float3 place, float near)
    {
        if (Distance == 0)
            return true;
        var turn = Mathematics.FromEuler(Rotation);
        var seen = Mathematics.Rotate(Mathematics.Inverse(turn), place - Position);
        var reach = Reach * (seen.Z / Distance);
        return MathF.Abs(seen.X) < reach.X + near && MathF.Abs(seen.Y) < reach.Y + near;
    }

    /// <summary>The corners of the ground that any window can come to show.</summary>
    public float3[] Corners()
    {
        var (turn, reach) = (Mathematics.FromEuler(Rotation), Reach / Distance);
        return [Corner(-1, -1), Corner(-1, 1), Corner(1, 1), Corner(1, -1)];

        float3 Corner(int x, int y)
        {
            var way = Mathematics.Rotate(turn, new(x * reach.X, y * reach.Y, 1));
            return Position - way * (Position.Y / way.Y);
        }
    }
}
