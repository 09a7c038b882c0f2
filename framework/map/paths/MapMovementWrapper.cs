using Engine.Entities;
using Framework.World;

namespace Framework.Map;

/// <summary>Marks an integer field that holds a mask of areas.</summary>
[AttributeUsage(AttributeTargets.Field)]
public class AreaMaskAttribute : Attribute;

/// <summary>Lets the entities of a kind find paths on the ground of the map.</summary>
public class MapMovementWrapper : ComponentWrapper
{
    [AgentType] public int AgentType;
    [AreaMask] public int AreaMask = 1;

    public override void BuildArchetypes(List<ComponentType> types)
    {
        types.Attach<NavigationAgent>();
        types.Attach<PathFindingComponent>();
        types.Attach<Velocity>();
        types.Attach<Acceleration>();
    }

    public override void BuildTemplate(EntityTemplateBuildEssential build)
    {
        build.AddComponent(new NavigationAgent { AgentType = AgentType, AreaMask = AreaMask });
        build.AddComponent(new PathFindingComponent { QueryId = -1 });
    }
}
