using Framework.Base;
using Framework.Map;
using Framework.World;

namespace Game.Screens;

/// <summary>Finds the systems of the world to which a screen belongs.</summary>
public static class SystemHelper
{
    /// <summary>The managed system of exactly this type; null if there is no world around the node, or none with such a system.</summary>
    public static T? GetSystem<T>(RunnableNode context) where T : CombatSystem =>
        context.FindComponent<MapNode>(true)?.FindComponent<CombatWorld>(true)?.GetEcsSystem<T>();
}
