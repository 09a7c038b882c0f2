using Engine.Entities;
using Framework.World;
using Game.Modes;

namespace Game.Screens;

/// <summary>A building that a screen shows for a while. It may have gone by the next frame, and its place may be another's.</summary>
internal readonly unsafe struct ShownBuilding(EntityNode* node)
{
    private readonly CityMainSystem? _city = CityMainSystem.Instance;
    private readonly Entity _entity = node == null ? Entity.Null : node->Entity;

    /// <summary>Null where it has gone, or its city.</summary>
    public EntityNode* Node =>
        _city != null && _city == CityMainSystem.Instance && _city.World.Values->Nodes.TryGet(_entity, out var found, EntityRequireLevel.NotDispose)
            ? found : null;

    public ConstructionStateType State => Get<ConstructionState>() is var state && state != null ? state->StateType : ConstructionStateType.Normal;

    /// <summary>Whether something runs that the player has begun.</summary>
    public bool IsWorking => Get<CityTimer>() is var timer && timer != null && !timer->AutoStart && timer->Started;

    /// <summary>Null also where it has no such component.</summary>
    public T* Get<T>() where T : unmanaged, IEntityComponent
    {
        var found = Node;
        return found == null ? null : _city!.World.Values->Accessor.Get<T>(found, safety: true);
    }
}
