using Engine.Objects;
using Framework.World;

namespace Framework.Map;

/// <summary>Whether a drawn path is written as it lies in the world, or around what it was drawn on.</summary>
public enum PathVertexSaveType { SaveWorld, SaveLocal }

/// <summary>Tells authoring tools into which asset the path goes that is drawn on this object.</summary>
public class PathAssetWriter : Behaviour
{
    public VertexPathAssetReference? Asset;
    public PathVertexSaveType Save;
}

/// <summary>The same for a path that a kind of entities has.</summary>
public class PathEntityAssetWriter : Behaviour
{
    public EntityDataAssetReference? Asset;
    public VertexPathType Type;
    public PathVertexSaveType Save;
}
