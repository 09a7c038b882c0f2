using Engine.Maths;
using Engine.Objects;

namespace Engine.Drawing;

public enum CameraKind { Game, Vr, SceneView, Preview, Reflection }

/// <summary>What cameras are for: the world in the window, the interface, or a texture.</summary>
[Flags]
public enum CameraRole { World = 1, Interface = 2, Texture = 4 }

/// <summary>What a camera wipes out before it draws.</summary>
[Flags]
public enum ClearFlags { None = 0, Colour = 1, Depth = 2, All = 3 }

/// <summary>A behaviour that is called after its object's camera has drawn. What it submits lies over the finished picture.</summary>
public interface ICameraDrawnHandler
{
    void OnCameraDrawn(CameraFrame frame);
}

/// <summary>Looks along the z axis of its object. Screen points are pixels from the lower left corner.</summary>
public sealed class Camera : Behaviour
{
    private static readonly List<Camera> Sorted = [];

    private float _aspect;

    /// <summary>The enabled cameras in the order in which they draw: by depth, then as they were enabled.</summary>
    public static IReadOnlyList<Camera> All => Sort();

    /// <summary>The first camera that shows the world in the window.</summary>
    public static Camera? Main
    {
        get
        {
            foreach (var camera in Sort())
            {
                if (camera is { Role: CameraRole.World, Kind: CameraKind.Game })
                    return camera;
            }
            return null;
        }
    }

    public CameraKind Kind { get; set; }

    /// <summary>An interface camera draws the sorted list over the finished picture, and no scene.</summary>
    public bool IsInterface { get; set; }

    /// <summary>The order among cameras: higher ones draw later.</summary>
    public float Depth { get; set; }

    /// <summary>The angle of view from the lower to the upper edge, in degrees.</summary>
    public float FieldOfView { get; set; } = 60;
    public float NearPlane { get; set; } = 0.3f;
    public float FarPlane { get; set; } = 1000;

    public bool IsOrthographic { get; set; }
    /// <summary>Half the height of what an orthographic camera sees.</summary>
    public float OrthographicSize { get; set; } = 5;

    /// <summary>Width to height: that of the picture, unless it was set to something else. 0 takes that back.</summary>
    public float Aspect
    {
        get => _aspect > 0 ? _aspect : (float)PixelWidth / PixelHeight;
        set => _aspect = value;
    }

    public ClearFlags Clears { get; set; } = ClearFlags.All;
    public float4 ClearColour { get; set; } = Colour.Black;

    /// <summary>The layers that the camera sees, one bit each.</summary>
    public uint LayerMask { get; set; } = uint.MaxValue;

    /// <summary>The texture that the camera draws into; null for the window.</summary>
    public RenderTexture? Target { get; set; }

    /// <summary>The light in which the camera sees things; null for that of the scene.</summary>
    public Daylight? Light { get; set; }

    public CameraRole Role => Target is not null ? CameraRole.Texture : IsInterface ? CameraRole.Interface : CameraRole.World;

    public int PixelWidth => Target?.Width ?? Display.Width;
    public int PixelHeight => Target?.Height ?? Display.Height;

    public float4x4 View => float4x4.Transformation(Transform.Position, Transform.Rotation, float3.One).Inverse();

    /// <summary>The matrix from the camera's space to the device's, where depth runs from -1 to 1.</summary>
    public float4x4 Projection
    {
        get
        {
            var depth = FarPlane - NearPlane;
            if (IsOrthographic)
            {
                return new(new(1 / (OrthographicSize * Aspect), 0, 0, 0), new(0, 1 / OrthographicSize, 0, 0),
                    new(0, 0, 2 / depth, 0), new(0, 0, -(FarPlane + NearPlane) / depth, 1));
            }
            var scale = 1 / MathF.Tan(FieldOfView * 0.5f * Mathematics.DegreesToRadians);
            return new(new(scale / Aspect, 0, 0, 0), new(0, scale, 0, 0),
                new(0, 0, (FarPlane + NearPlane) / depth, 1), new(0, 0, -2 * FarPlane * NearPlane / depth, 0));
        }
    }

    /// <summary>Where a screen point's line of sight begins, at the near plane, and its direction of length 1.</summary>
    public Ray RayThrough(float2 screenPoint)
    {
        var near = ScreenToWorld(new(screenPoint, NearPlane));
        var direction = IsOrthographic ? Transform.Forward : Mathematics.Normalise(near - Transform.Position);
        return new(near, direction);
    }

    /// <summary>x and y in pixels, z the distance ahead of the camera: below 0 the point lies behind it.</summary>
    public float3 WorldToScreen(float3 point)
    {
        var seen = View.Point(point);
        var extent = HalfExtent(MathF.Abs(seen.Z));
        return new((seen.X / extent.X + 1) * 0.5f * PixelWidth, (seen.Y / extent.Y + 1) * 0.5f * PixelHeight, seen.Z);
    }

    /// <summary>The point that is seen at x and y, z ahead of the camera.</summary>
    public float3 ScreenToWorld(float3 screenPoint)
    {
        var extent = HalfExtent(screenPoint.Z);
        var x = (screenPoint.X / PixelWidth * 2 - 1) * extent.X;
        var y = (screenPoint.Y / PixelHeight * 2 - 1) * extent.Y;
        return Transform.Position + Mathematics.Rotate(Transform.Rotation, new(x, y, screenPoint.Z));
    }

    internal static List<Camera> Sort()
    {
        // Few, nearly always sorted already, and the order of equals has to stay.
        for (var i = 1; i < Sorted.Count; i++)
        {
            var camera = Sorted[i];
            var at = i;
            for (; at > 0 && Sorted[at - 1].Depth > camera.Depth; at--)
                Sorted[at] = Sorted[at - 1];
            Sorted[at] = camera;
        }
        return Sorted;
    }

    private float2 HalfExtent(float distance)
    {
        var half = IsOrthographic
            ? OrthographicSize
            : MathF.Max(distance, 1e-6f) * MathF.Tan(FieldOfView * 0.5f * Mathematics.DegreesToRadians);
        return new(half * Aspect, half);
    }

    protected override void OnEnabled() => Sorted.Add(this);

    protected override void OnDisabled() => Sorted.Remove(this);
}
