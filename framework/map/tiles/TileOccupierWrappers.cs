using Engine.Maths;
using Engine.Objects;
using Framework.World;

namespace Framework.Map;

/// <summary>Lets the entities of a kind stand on tiles. Each request for one says on which.</summary>
public class StandOnTilesWrapper : EmptyComponentWrapper<TileOccupier>
{
    /// <summary>For authors only.</summary>
    public int2 Size = new(1, 1);
}

/// <summary>Marks a kind for authors, and gives it nothing.</summary>
public class TileComponentWrapper : ControllerWrapper;

/// <summary>Tells authoring tools on which tiles an object of a scene stands.</summary>
public class TileOccupierModifier : Behaviour
{
    public EntityProviderReference? Map;
    public int4 Rect;
}

/// <summary>Can't stand for a map in a scene yet: maps are entities with a <see cref="TiledMapWrapper"/>.</summary>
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
