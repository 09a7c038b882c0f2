using Engine.Jobs;

namespace Engine.Entities;

/// <summary>The way from a system to its world. It keeps its address as long as the world lives, and is passed by reference.</summary>
public readonly struct SystemState
{
    private readonly int _world;

    internal SystemState(int world) => _world = world;

    public EntityWorld World => EntityWorld.At(_world);

    public EntityManager EntityManager => World.EntityManager;

    /// <summary>Everything that the systems of the world have scheduled so far. A handle that is written joins it.</summary>
    public JobHandle Dependency
    {
        get => World.Dependency;
        set => World.Dependency = JobHandle.Combine(World.Dependency, value);
    }

    public EntityQuery GetQuery(QueryDescription description) => EntityManager.GetQuery(description);

    public EntityHandle GetEntityHandle() => EntityManager.GetEntityHandle();

    public ComponentHandle<T> GetComponentHandle<T>(bool isReadOnly = false) where T : unmanaged, IEntityComponent =>
        EntityManager.GetComponentHandle<T>(isReadOnly);

    public BufferHandle<T> GetBufferHandle<T>(bool isReadOnly = false) where T : unmanaged, IEntityBufferElement =>
        EntityManager.GetBufferHandle<T>(isReadOnly);

    public DynamicHandle GetDynamicHandle(ComponentType type) => EntityManager.GetDynamicHandle(type);

    public Entity GetSingletonEntity<T>() => EntityManager.GetSingletonEntity<T>();

    public T GetSingleton<T>() where T : unmanaged, IEntityComponent => EntityManager.GetSingleton<T>();

    public void SetSingleton<T>(T value) where T : unmanaged, IEntityComponent => EntityManager.SetSingleton(value);
}
