using Engine.Maths;
using Framework.World;

namespace Framework.Map;

public enum SelectionRequestStatus { None, Checking, Stopping }

/// <summary>A search for the place that the player is pointing at.</summary>
public struct TiledSelectionRequest
{
    public SelectionRequestStatus Status;

    /// <summary>The pattern that must fit.</summary>
    public TiledPattern Pattern;

    /// <summary>Whether all places where the pattern fits are marked on the maps.</summary>
    public bool MarkCandidate;

    /// <summary>The ray from the camera through the pointer.</summary>
    public Ray Ray;

    /// <summary>The point where the ray meets height 0.</summary>
    public float3 RayHit;
    public TiledSelectionResult Result;

    public void SetRay(Ray ray)
    {
        Ray = ray;
        RayHit = CombatUtility.RayHit(ray, 0);
        Result.Clear();
    }
}

/// <summary>The place under the pointer. Its rect is empty if nothing fits.</summary>
public struct TiledSelectionResult
{
    public TiledRect Rect;
    public TiledBound Bound;

    /// <summary>The priority of the place. Lower values are better.</summary>
    public int Priority;

    public void Clear() => this = new() { Rect = TiledRect.Empty, Priority = int.MaxValue };
}

/// <summary>A place where the pattern fits.</summary>
public struct TiledSelectionCandidate
{
    public NativeTiledMap Map;
    public TiledRect Rect;
    public TiledBound Bound;
    public int Priority;

    public void Clear()
    {
        Map = default;
        Rect = TiledRect.Empty;
    }
}
