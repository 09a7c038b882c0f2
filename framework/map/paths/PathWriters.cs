using Engine.Objects;
using Framework.World;

namespace Framework.Map;

/// <summary>Whether a drawn path is saved in the coordinates of the world, or relative to its object.</summary>
public enum PathVertexSaveType { SaveWorld, SaveLocal }

/// <summary>Tells authoring tools in which asset to save a path that is drawn on this object.</summary>
public class PathAssetWriter : Behaviour
{
    public VertexPathAssetReference? Asset;
    public PathVertexSaveType Save;
}

/// <summary>Tells authoring tools in which kind of entity to save a path that is drawn on this object.</summary>
public class PathEntityAssetWriter : Behaviour
{
    public EntityDataAssetReference? Asset;
    public VertexPathType Type;
    public PathVertexSaveType Save;
}
