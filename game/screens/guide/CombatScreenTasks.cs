using Framework.Ai;
using Framework.Ui;
using Game.Modes;

namespace Game.Screens;

/// <summary>A task for the screen of a fight. It fails if the screen isn't open.</summary>
public abstract class CombatScreenTask : MonoBehaviorNode
{
    protected sealed override TaskReturn OnNodeUpdate(in BehaviorCall call)
    {
        var window = call.SceneNode == null ? null : UIHelper.GetWindow(call.SceneNode, global: false);
        if (window == null || !window.HasName(UIDefines.MainCombatUI.Name, out var node)
            || node.VM is not MainCombatUIView { m_System: { } level } screen)
            return TaskReturn.Failure;
        Work(screen, level);
        return TaskReturn.Success;
    }

    protected abstract void Work(MainCombatUIView screen, CombatMapMainSystem level);
}

/// <summary>Starts the waves, in levels that wait for it.</summary>
public class StartCombat : CombatScreenTask
{
    protected override void Work(MainCombatUIView screen, CombatMapMainSystem level) => screen.StartCombat();
}

/// <summary>Switches on the automatic drawing of cards, in levels without it.</summary>
public class StartAutoRefresh : CombatScreenTask
{
    protected override void Work(MainCombatUIView screen, CombatMapMainSystem level) => level.Configs.AutoRefresh = true;
}

/// <summary>Puts a certain card into one of the player's slots.</summary>
public class RefreshPropById : CombatScreenTask
{
    public SharedInt PropId = new();
    public SharedInt PropIndex = new();

    protected override void Work(MainCombatUIView screen, CombatMapMainSystem level) =>
        level.Hand?.RefreshPropByIDAtIndex(PropId.Value, PropIndex.Value);
}
