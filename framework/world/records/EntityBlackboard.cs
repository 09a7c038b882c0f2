using Engine.Entities;

namespace Framework.World;

/// <summary>The blackboard of an entity. That of a world's singleton is the world's.</summary>
public unsafe struct EntityBlackboard : IEntityComponent
{
    private NativeBlackboard _properties;

    public readonly T GetProperty<T>(int index) where T : unmanaged => _properties.Get<T>(index);

    public void SetProperty<T>(int index, T data) where T : unmanaged => _properties.Set(index, data);

    public void InitProperty(int index, int bytes, void* data) => _properties.Set(index, bytes, data);
}

/// <summary>The places of a world's blackboard.</summary>
public static class EntityBlackboardDefine
{
    /// <summary>How far the fight is: a <see cref="CombatStatus"/>.</summary>
    public const int WorldStatus = 13;
}
