using Engine.Entities;

namespace Framework.World;

/// <summary>The blackboard of an entity. The singleton's is the blackboard of the world.</summary>
public unsafe struct EntityBlackboard : IEntityComponent
{
    private NativeBlackboard _properties;

    public readonly T GetProperty<T>(int index) where T : unmanaged => _properties.Get<T>(index);

    public void SetProperty<T>(int index, T data) where T : unmanaged => _properties.Set(index, data);

    public void InitProperty(int index, int bytes, void* data) => _properties.Set(index, bytes, data);
}

/// <summary>The indexes that a world's blackboard uses.</summary>
public static class EntityBlackboardDefine
{
    /// <summary>The state of the fight: a <see cref="CombatStatus"/>.</summary>
    public const int WorldStatus = 13;
}
