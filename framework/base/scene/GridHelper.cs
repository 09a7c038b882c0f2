using Engine.Maths;
using Engine.Objects;

namespace Framework.Base;

/// <summary>A grid that authors lay out by; the running game only carries it.</summary>
public class GridHelper : Component
{
    /// <summary>The point of the grid that stands on the object, as parts of its size.</summary>
    public float3 Pivot = new(0.5f);

    public float3 CellSize = new(1);
    public int3 Counts = new(1, 1, 1);

    public void Refresh() { }
}
