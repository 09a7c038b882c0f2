/*
 * Selects entities by their stage of life and by the components they have, and turns that
 * selection into a query. The stage is read from three components: EntityNodeComponent,
 * EntityLived and EntitySpawning. A chain starts with an empty description, adds a stage and
 * component types, and ends by asking the system's state for the query. The methods for
 * CombatSystem run that same chain on the system's own State, so a change to a stage filter
 * reaches unmanaged and managed systems alike.
 */
using Engine.Entities;

namespace Framework.World;

/// <summary>
/// Builds the query for the entities that a system works on, in its create step: <c>state.Begin().Active().All&lt;Velocity,
/// Acceleration&gt;().Finish(state)</c>.
/// </summary>
public static class UnmanagedCombatSystemHelper
{
    /// <summary>
    /// The state is ignored and only lets the chain start from it. Until a stage filter is added,
    /// the description doesn't look at the stage of life.
    /// </summary>
    public static QueryDescription Begin(this in SystemState _) => new();

    /// <summary>
    /// The generic filters below go through this, so they ask for read access only. A component to
    /// be written has to be passed as a ReadWrite type instead.
    /// </summary>
    public static ComponentType R<T>() => ComponentType.ReadOnly<T>();

    /// <summary>Selects living entities, from the tick after their first on.</summary>
    public static QueryDescription Active(this QueryDescription query) => query.NotDisposing().None(R<EntitySpawning>());

    /// <summary>Selects entities that were created or restored in this tick.</summary>
    public static QueryDescription Spawning(this QueryDescription query) => query.NotDisposing().All(R<EntitySpawning>());

    /// <summary>Selects entities that have been disposed and will be destroyed in the next tick.</summary>
    public static QueryDescription Disposing(this QueryDescription query) =>
        query.All(R<EntityNodeComponent>()).None(R<EntityLived>(), R<EntitySpawning>());

    /// <summary>Selects living entities, from their first tick on.</summary>
    public static QueryDescription NotDisposing(this QueryDescription query) => query.All(R<EntityNodeComponent>(), R<EntityLived>());

    /// <summary>
    /// Adds to what the description already requires: after Active, an entity needs T1 as well as
    /// the node and lived components.
    /// </summary>
    public static QueryDescription All<T1>(this QueryDescription query) => query.All(R<T1>());

    public static QueryDescription All<T1, T2>(this QueryDescription query) => query.All(R<T1>(), R<T2>());

    public static QueryDescription All<T1, T2, T3>(this QueryDescription query) => query.All(R<T1>(), R<T2>(), R<T3>());

    public static QueryDescription Any<T1>(this QueryDescription query) => query.Any(R<T1>());

    public static QueryDescription Any<T1, T2>(this QueryDescription query) => query.Any(R<T1>(), R<T2>());

    public static QueryDescription Any<T1, T2, T3>(this QueryDescription query) => query.Any(R<T1>(), R<T2>(), R<T3>());

    /// <summary>
    /// Begin keeps no state, so the state has to be given again here.
    /// </summary>
    public static EntityQuery Finish(this QueryDescription query, in SystemState state) => state.GetQuery(query);
}

/// <summary>Queries for managed systems, and for screens that ask one of them. Excluded types narrow them further.</summary>
public static class CombatSystemHelper
{
    public static ComponentType RW<T>() => ComponentType.ReadWrite<T>();

    public static ComponentType RO<T>() => ComponentType.ReadOnly<T>();

    /// <summary>
    /// Goes into the same list as required types: ActiveQueryRO&lt;A&gt;(EX&lt;B&gt;()) selects
    /// active entities that have A but not B.
    /// </summary>
    public static ComponentType EX<T>() => ComponentType.Excluded<T>();

    /// <summary>The same as <see cref="RW{T}"/>.</summary>
    public static ComponentType Get<T>() => RW<T>();

    /// <summary>
    /// Without types, the stage alone decides: node and lived components present, EntitySpawning
    /// absent.
    /// </summary>
    public static EntityQuery ActiveQuery(this CombatSystem system, params ReadOnlySpan<ComponentType> types) =>
        system.State.Begin().Active().All(types).Finish(system.State);

    /// <summary>
    /// T1 is read-only, while the types in the list keep the access they were made with, so one
    /// query can read T1 and write another component.
    /// </summary>
    public static EntityQuery ActiveQueryRO<T1>(this CombatSystem system, params ReadOnlySpan<ComponentType> types) =>
        system.State.Begin().Active().All<T1>().All(types).Finish(system.State);

    public static EntityQuery ActiveQueryRO<T1, T2>(this CombatSystem system, params ReadOnlySpan<ComponentType> types) =>
        system.State.Begin().Active().All<T1, T2>().All(types).Finish(system.State);

    public static EntityQuery ActiveQueryRO<T1, T2, T3>(this CombatSystem system, params ReadOnlySpan<ComponentType> types) =>
        system.State.Begin().Active().All<T1, T2, T3>().All(types).Finish(system.State);

    /// <summary>
    /// Requires the EntitySpawning that ActiveQuery excludes, so an entity never matches both at
    /// once.
    /// </summary>
    public static EntityQuery SpawningQuery(this CombatSystem system, params ReadOnlySpan<ComponentType> types) =>
        system.State.Begin().Spawning().All(types).Finish(system.State);

    public static EntityQuery SpawningQueryRO<T>(this CombatSystem system, params ReadOnlySpan<ComponentType> types) =>
        system.State.Begin().Spawning().All<T>().All(types).Finish(system.State);

    public static EntityQuery SpawningQueryRO<T1, T2>(this CombatSystem system, params ReadOnlySpan<ComponentType> types) =>
        system.State.Begin().Spawning().All<T1, T2>().All(types).Finish(system.State);

    public static EntityQuery SpawningQueryRO<T1, T2, T3>(this CombatSystem system, params ReadOnlySpan<ComponentType> types) =>
        system.State.Begin().Spawning().All<T1, T2, T3>().All(types).Finish(system.State);

    /// <summary>
    /// Requires the node component without EntityLived or EntitySpawning. An entity with
    /// EntitySpawning but no EntityLived therefore matches neither this query nor the active or
    /// spawning one.
    /// </summary>
    public static EntityQuery DisposingQuery(this CombatSystem system, params ReadOnlySpan<ComponentType> types) =>
        system.State.Begin().Disposing().All(types).Finish(system.State);

    public static EntityQuery DisposingQueryRO<T>(this CombatSystem system, params ReadOnlySpan<ComponentType> types) =>
        system.State.Begin().Disposing().All<T>().All(types).Finish(system.State);

    public static EntityQuery DisposingQueryRO<T1, T2>(this CombatSystem system, params ReadOnlySpan<ComponentType> types) =>
        system.State.Begin().Disposing().All<T1, T2>().All(types).Finish(system.State);

    public static EntityQuery DisposingQueryRO<T1, T2, T3>(this CombatSystem system, params ReadOnlySpan<ComponentType> types) =>
        system.State.Begin().Disposing().All<T1, T2, T3>().All(types).Finish(system.State);

    /// <summary>
    /// Ignores EntitySpawning, and so covers what ActiveQuery and SpawningQuery select together.
    /// </summary>
    public static EntityQuery NotDispose(this CombatSystem system, params ReadOnlySpan<ComponentType> types) =>
        system.State.Begin().NotDisposing().All(types).Finish(system.State);

    /// <summary>Selects the same entities as <see cref="ActiveQuery"/>.</summary>
    public static EntityQuery NotSpawnDispose(this CombatSystem system, params ReadOnlySpan<ComponentType> types) =>
        system.ActiveQuery(types);

    /// <summary>Selects all entities with these types, living or not.</summary>
    public static EntityQuery GetEntityQuery(this CombatSystem system, params ReadOnlySpan<ComponentType> types) =>
        system.State.Begin().All(types).Finish(system.State);
}
