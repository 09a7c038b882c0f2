using Engine.Entities;
using Framework.World;

namespace Framework.Map;

/// <summary>A whole number that is a mask of areas of the ground.</summary>
[AttributeUsage(AttributeTargets.Field)]
public class AreaMaskAttribute : Attribute;

/// <summary>Lets a kind find its ways over the ground of the map.</summary>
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
