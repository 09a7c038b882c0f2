using Engine.Entities;
using Framework.Combat;
using Framework.World;
using Game.Modes;

namespace Game.Screens;

/// <summary>A building that a screen shows over several frames. It may disappear meanwhile.</summary>
internal readonly unsafe struct ShownBuilding(EntityNode* node)
{
    private readonly CityMainSystem? _city = CityMainSystem.Instance;
    private readonly Entity _entity = node == null ? Entity.Null : node->Entity;

    /// <param name="building">The building that a screen was opened for, if any.</param>
    public ShownBuilding(BuildingSelectedItem? building) : this(building == null ? null : building.Entity) { }

    /// <summary>The building's node; null if the building or its city no longer exists.</summary>
    public EntityNode* Node =>
        _city != null && _city == CityMainSystem.Instance
        && _city.World.Values->Nodes.TryGet(_entity, out var found, EntityRequireLevel.NotDispose) ? found : null;

    public ConstructionStateType State =>
        Get<ConstructionState>() is var state && state != null ? state->StateType : ConstructionStateType.Normal;

    /// <inheritdoc cref="CityMainSystem.IsWorking"/>
    public bool IsWorking => Node is var found && found != null && _city!.IsWorking(found);

    /// <summary>Lets a workshop work for a while, after the player has made something there.</summary>
    public void ShowMaking()
    {
        var found = Node;
        var making = found == null ? null : SkillTypeHelper.Find(found, SkillType.Talent);
        if (making != null)
            _city!.World.Values->Accessor.GetInput(making)->Launch(found, _city.World.Time.Frame + 1, default(float4), default(EntityAbbr));
    }

    /// <summary>The building's component; null if it has none, or no longer exists.</summary>
    public T* Get<T>() where T : unmanaged, IEntityComponent
    {
        var found = Node;
        return found == null ? null : _city!.World.Values->Accessor.Get<T>(found, safety: true);
    }
}
