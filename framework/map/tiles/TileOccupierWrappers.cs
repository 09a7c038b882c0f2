using Engine.Maths;
using Engine.Objects;
using Framework.World;

namespace Framework.Map;

/// <summary>Lets the entities of a kind occupy tiles. The request for each entity says which.</summary>
public class StandOnTilesWrapper : EmptyComponentWrapper<TileOccupier>
{
    /// <summary>The number of tiles in each direction.</summary>
    public int2 Size = new(1, 1);
}

/// <summary>A note for authors without any effect.</summary>
public class TileComponentWrapper : ControllerWrapper;

/// <summary>Tells authoring tools which tiles an object of a scene occupies.</summary>
public class TileOccupierModifier : Behaviour
{
    public EntityProviderReference? Map;
    public int4 Rect;
}

/// <summary>Not implemented: tiled maps can't be provided by a scene. They are entities with a <see cref="TiledMapWrapper"/>.</summary>
public class TiledMapHelper : AbstractEntityProvider, IEntitiesCreator
{
    [Flags]
    public enum TileItemOption { Start = 1 }

    public string Key => throw new NotImplementedException();

    public bool StartupGen => throw new NotImplementedException();

    public override int EntityCount => throw new NotImplementedException();

    public override void Create(EntitySnapWriter writer, EntitySpawner spawner) => throw new NotImplementedException();

    public override void CollectAsset(List<EntityDataAssetReference> assets) => throw new NotImplementedException();
}
