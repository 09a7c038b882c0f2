using Engine.Content;
using Engine.Drawing;
using Engine.Maths;
using Engine.Objects;
using Framework.Presentation;

namespace Game.Places;

/// <summary>The first view of a place, and the limits for moving it.</summary>
[Authored]
public sealed class PlaceView
{
    /// <summary>The window size for which views are designed, and the extreme aspect ratios of windows.</summary>
    private static readonly float2 Designed = new(1920, 1080);
    private const float Narrowest = 9f / 16, Widest = 32f / 9;

    /// <summary>The widest windows in which shadows reach the edges. For all that the widest show, the map would be too coarse.</summary>
    private const float WidestShaded = 21f / 9;

    /// <summary>The narrowest aspect ratio at which the whole designed width is visible.</summary>
    private const float NarrowestWhole = 5f / 4;

    /// <summary>The cards cover the lower edge, so that most of what narrow windows add to the height lies there.</summary>
    private const float ExtraBelow = 0.8f;

    /// <summary>How much farther down the narrowest window sees, in halves of the designed height.</summary>
    private const float MostLowering = 0.3f;

    public float3 Position;

    /// <summary>The rotation around x, y and z in degrees.</summary>
    public float3 Rotation;

    public float FieldOfView = 19;
    public float FarPlane = 300;

    /// <summary>The distance from the camera to the ground in the centre of the view; 0 for a still view.</summary>
    public float Distance;

    /// <summary>The size of the visible world, in pixels of the designed window at that distance.</summary>
    public float2 WorldAspect = new(1920, 1080);

    /// <summary>The range for zooming, relative to the distance.</summary>
    public float2 ScaleRange = new(0.5f, 1.2f);

    /// <summary>How other windows are fitted: from 0 for the width to 1 for the height.</summary>
    public float Match = 0.77f;

    /// <summary>Half the height that is seen at a distance of 1.</summary>
    private float Slope => MathF.Tan(FieldOfView / 2 * Mathematics.DegreesToRadians);

    /// <summary>Whether any view can show the front of a surface. Views can move, but not turn.</summary>
    public bool Faces(float3 place, float3 front)
    {
        if (Distance == 0)
            return Mathematics.Dot(front, Position - place) > 0;
        var seen = Mathematics.Rotate(Mathematics.Inverse(Mathematics.FromEuler(Rotation)), front);
        return seen.Z < Slope * (Widest * MathF.Abs(seen.X) + MathF.Abs(seen.Y));
    }

    /// <summary>Directions from the place to the positions of all possible cameras.</summary>
    public float3[] TowardsEyes()
    {
        const int across = 2, up = 1;
        var turn = Mathematics.FromEuler(Rotation);
        var half = Slope;
        var directions = new List<float3>();
        for (var x = -across; x <= across; x++)
        {
            for (var y = -up; y <= up; y++)
                directions.Add(Mathematics.Rotate(turn, new(half * Widest * x / across, half * y / up, -1)));
        }
        return [.. directions];
    }

    /// <summary>Where the designed window first shows a point, in pixels from its upper left corner.</summary>
    public float2 Project(float3 place)
    {
        var seen = Mathematics.Rotate(Mathematics.Inverse(Mathematics.FromEuler(Rotation)), place - Position);
        var half = seen.Z * Slope;
        return Designed / 2 + new float2(seen.X, -seen.Y) * (Designed.Y / 2 / half);
    }

    public void MakeCamera(GameObject into)
    {
        var thing = new GameObject("Camera", into);
        thing.Transform.Position = Position;
        thing.Transform.Rotation = Mathematics.FromEuler(Rotation);
        var camera = thing.AddComponent<Camera>();
        camera.FieldOfView = FieldOfView;
        camera.NearPlane = 1;
        camera.FarPlane = FarPlane;
        if (Distance > 0)
        {
            var adapter = thing.AddComponent<CameraAdapter>();
            adapter.DesignDistance = Distance;
            adapter.WorldAspect = WorldAspect;
            adapter.ScaleRange = ScaleRange;
            adapter.m_Match = Match;
            adapter.NarrowestWhole = NarrowestWhole;
            adapter.ExtraBelow = ExtraBelow;
        }
        thing.AddComponent<AsMainCamera>();
    }

    /// <summary>Whether any window can show a point, or anything within a distance of it.</summary>
    public bool Sees(float3 place, float near)
    {
        if (Distance == 0)
            return true;
        var turn = Mathematics.FromEuler(Rotation);
        var seen = Mathematics.Rotate(Mathematics.Inverse(turn), place - Position);
        var part = seen.Z / Distance;
        // A moved camera sees more of what is near than the first one would with a wider view.
        var half = Distance * Slope;
        var moved = WorldAspect * (half / Designed.Y) - new float2(Narrowest, 1) * (half * (1 - part));
        var reach = float2.Max(Reach(Widest) * part, moved);
        var below = seen.Y < 0 ? MostLowering * half : 0;
        return MathF.Abs(seen.X) < reach.X + near && MathF.Abs(seen.Y) < reach.Y + below + near;
    }

    /// <summary>The corners of the ground that has shadows.</summary>
    public float3[] Corners()
    {
        var turn = Mathematics.FromEuler(Rotation);
        var reach = Reach(WidestShaded) / Distance;
        return [Corner(-1, -1), Corner(-1, 1), Corner(1, 1), Corner(1, -1)];

        float3 Corner(int x, int y)
        {
            var way = Mathematics.Rotate(turn, new(x * reach.X, y * reach.Y, 1));
            return Position - way * (Position.Y / way.Y);
        }
    }

    /// <summary>Half the size of the area that windows up to a shape can ever show at the distance of the first view, in units.</summary>
    private float2 Reach(float widest)
    {
        var half = Distance * Slope;
        return float2.Max(WorldAspect * (half / Designed.Y), float2.Max(HalfWindow(Narrowest), HalfWindow(widest)));

        float2 HalfWindow(float shape) =>
            new float2(shape, 1) * (half * ScaleRange.Y * Mathematics.Lerp(Designed.X / Designed.Y / shape, 1, Match));
    }
}
