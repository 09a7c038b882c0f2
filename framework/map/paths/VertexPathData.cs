using Engine.Maths;
using Framework.Base;
using Framework.World;

namespace Framework.Map;

/// <summary>
/// An authored way from corner to corner. A corner may be written as a point alone. Without a distance, this and the corners' times are
/// measured.
/// </summary>
public class VertexPathData : IdentityData, IInitializable, IDestroyable
{
    public VertexPathSpace Space;

    /// <summary>Whether a way leads from the last corner to the first.</summary>
    public bool ClosedLoop;

    /// <summary>From the first corner to the last.</summary>
    public float Distance;
    public NativePathVertex[] Vertices = [];

    [NonSerialized] private NativeVertexPath _native;

    /// <summary>All who use the path as it was authored share this one, which goes with the record.</summary>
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
