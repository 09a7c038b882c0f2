using Framework.Ai;
using Framework.Ui;
using Framework.World;
using Game.Screens;

namespace Game.Modes;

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

/// <summary>Keeps the enemies back as long as it runs.</summary>
public class HoldCombat : MonoBehaviorNode
{
    /// <summary>Whether the player gets no cards meanwhile but those that the guide deals.</summary>
    public bool HoldsCards;

    private CombatMapMainSystem? _level;

    public override void OnStart() => _level = RequireContext().World?.FindSystem<CombatMapMainSystem>();

    /// <summary>The screen lets the enemies of a level come that is known already.</summary>
    public override TaskReturn OnUpdate()
    {
        Hold(true);
        return _level == null ? TaskReturn.Failure : TaskReturn.Running;
    }

    public override void OnEnd() => Hold(false);

    private void Hold(bool held)
    {
        if (_level == null)
            return;
        _level.AutoStartCombat = !held;
        if (HoldsCards)
            _level.Configs.AutoRefresh = !held;
    }
}

/// <summary>A question about the level that is played. Elsewhere it fails.</summary>
public abstract class LevelCondition : WorldTask
{
    protected sealed override TaskReturn OnWorldUpdate(in BehaviorCall call, CombatWorld world) =>
        world.FindSystem<CombatMapMainSystem>() is { Hand: { } hand } level && IsTrue(level, hand)
            ? TaskReturn.Success
            : TaskReturn.Failure;

    protected abstract bool IsTrue(CombatMapMainSystem level, Hand hand);
}

public class IsFighting : LevelCondition
{
    protected override bool IsTrue(CombatMapMainSystem level, Hand hand) => level.Status == CombatStatus.Combat;
}

/// <summary>Succeeds when a card has been played so often in this fight.</summary>
public class IsPropUsed : LevelCondition
{
    public int PropId;
    public int Times = 1;

    protected override bool IsTrue(CombatMapMainSystem level, Hand hand) => level.PropDic.GetValueOrDefault(PropId) >= Times;
}

/// <summary>Succeeds while an enemy is where the light of the bastion would strike him.</summary>
public unsafe class IsEnemyInLight : LevelCondition
{
    protected override bool IsTrue(CombatMapMainSystem level, Hand hand)
    {
        var reach = level.LightReach;
        if (reach <= 0)
            return false;
        var middle = level.Accessor.GetTranslation(level.Nodes[level.Bastion])->Value;
        for (var i = 0; i < level.Nodes.Max; i++)
        {
            if (level.Nodes.TryIterate(i, out var unit, EntityRequireLevel.MustAlive) && unit->Classify.Camp == EntityCamp.CampB
                && CommonFilterUtil.MonsterFilter.Have(unit->Classify)
                && float3.Distance(middle, level.Accessor.GetTranslation(unit)->Value) < reach)
                return true;
        }
        return false;
    }
}
