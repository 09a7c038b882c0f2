using Engine.Maths;
using Framework.World;

namespace Framework.Map;

public enum SelectionRequestStatus { None, Checking, Stopping }

/// <summary>Where on the maps something is to stand, as long as the player looks for a place.</summary>
public struct TiledSelectionRequest
{
    public SelectionRequestStatus Status;

    /// <summary>What must be there.</summary>
    public TiledPattern Pattern;

    /// <summary>Whether all places where it fits are marked on the maps.</summary>
    public bool MarkCandidate;

    /// <summary>From the eye through the pointer.</summary>
    public Ray Ray;

    /// <summary>Where the ray meets height 0.</summary>
    public float3 RayHit;
    public TiledSelectionResult Result;

    public void SetRay(Ray ray)
    {
        Ray = ray;
        RayHit = CombatUtility.RayHit(ray, 0);
        Result.Clear();
    }
}

/// <summary>The place under the pointer. Its rect is empty where nothing fits.</summary>
public struct TiledSelectionResult
{
    public TiledRect Rect;
    public TiledBound Bound;

    /// <summary>The lower the better.</summary>
    public int Priority;

    public void Clear() => this = new() { Rect = TiledRect.Empty, Priority = int.MaxValue };
}

/// <summary>A place that would do.</summary>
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
