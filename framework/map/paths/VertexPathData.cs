using Engine.Maths;
using Framework.Base;
using Framework.World;

namespace Framework.Map;

/// <summary>
/// An authored path of corners. A corner can be written as a point alone. Without a distance, the length and the times of the corners are
/// calculated.
/// </summary>
public class VertexPathData : IdentityData, IInitializable, IDestroyable
{
    public VertexPathSpace Space;

    /// <summary>Whether the last corner is connected to the first.</summary>
    public bool ClosedLoop;

    /// <summary>The length from the first corner to the last.</summary>
    public float Distance;
    public NativePathVertex[] Vertices = [];

    [NonSerialized] private NativeVertexPath _native;

    /// <summary>The native form of the authored path, which all its users share. It is disposed with the record.</summary>
    public NativeVertexPath Native => _native.Vertices.IsNull ? _GenNative() : _native;

    public void Initialize() => _ = Native;

    public void Destroy() => _native.Dispose();

    private NativeVertexPath _GenNative()
    {
        if (Distance == 0)
            Measure();
        return _native = new(Space, Distance, ClosedLoop, Vertices);
    }

    private void Measure()
    {
        for (var i = 1; i < Vertices.Length; i++)
        {
            Distance += Mathematics.Length(Vertices[i].Position - Vertices[i - 1].Position);
            Vertices[i].Time = Distance;
        }
        for (var i = 1; i < Vertices.Length && Distance > 0; i++)
            Vertices[i].Time /= Distance;
    }
}

public class VertexPathAsset : ConfigAsset<VertexPathData>;

public class VertexPathAssetReference(string guid = "") : ConfigAssetReference<VertexPathAsset>(guid);
