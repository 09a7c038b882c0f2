using Engine.Entities;

namespace Framework.World;

/// <summary>Gives screens, game modes and other code outside the systems access to a world's entities. For the main thread only.</summary>
public sealed unsafe class EntitySystemBusinessHelper(CombatWorld world)
{
    private SystemEventQueue _events = world.Values->Events;

    public CombatWorld World { get; } = world;
    public EntityNodeStorage Nodes { get; } = world.Values->Nodes;
    public EntityAccessor Accessor { get; } = world.Values->Accessor;
    public EntitySpawner Spawner { get; } = world.Values->Spawner;
    public EntityTemplateManager TemplateMgr { get; } = world.Values->Templates;
    public ref SystemEventQueue Events => ref _events;
    public CombatTime Time => World.Time;
    public CombatTick Tick => World.Tick;

    /// <summary>Not implemented: <see cref="TemplateMgr"/> knows the templates.</summary>
    public int GetTemplate(int id) => throw new NotImplementedException();

    /// <summary>Not implemented: the template system makes a template when its kind is asked for.</summary>
    public EntityTemplate CreateTemplate(int id, int index) => throw new NotImplementedException();

    public static ComponentType RO<T>() => ComponentType.ReadOnly<T>();

    public static ComponentType EX<T>() => ComponentType.Excluded<T>();

    /// <summary>Living entities with these components. Excluded types narrow the query further.</summary>
    public EntityQuery ActiveQueryRO<T1, T2>(params ReadOnlySpan<ComponentType> types) =>
        World.EntityManager.GetQuery(new QueryDescription().Active().All<T1, T2>().All(types));

    /// <inheritdoc cref="ActiveQueryRO{T1, T2}"/>
    public EntityQuery ActiveQueryRO<T1, T2, T3>(params ReadOnlySpan<ComponentType> types) =>
        World.EntityManager.GetQuery(new QueryDescription().Active().All<T1, T2, T3>().All(types));

    /// <summary>
    /// Finds an entity by its type id. If there are several, the result is the first one in the last chunk that has any.
    /// </summary>
    public BuildFindRequest FindBuild(EntityQuery query, int typeId)
    {
        var request = new BuildFindRequest { TypeId = typeId };
        if (typeId != 0)
            query.RunBatches(new BuildFindJod(&request, World.EntityManager.GetComponentHandle<EntityTypeId>(isReadOnly: true)));
        return request;
    }
}

public struct BuildFindRequest
{
    public int TypeId;

    /// <summary>The entity; empty if none was found.</summary>
    public Entity Result;
}

public readonly unsafe struct BuildFindJod(BuildFindRequest* request, ComponentHandle<EntityTypeId> types) : IBatchJob
{
    public void Execute(ChunkView batch, int index)
    {
        var found = batch.Get(types).IndexOf(new EntityTypeId(request->TypeId));
        if (found >= 0)
            request->Result = batch.Get(default(EntityHandle))[found];
    }
}
