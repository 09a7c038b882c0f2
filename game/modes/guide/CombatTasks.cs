using Framework.Ai;
using Framework.World;

namespace Game.Modes;

/// <summary>Keeps the enemies back as long as it runs.</summary>
public class HoldCombat : MonoBehaviorNode
{
    /// <summary>Whether the player gets no cards meanwhile but those that the guide deals.</summary>
    public bool HoldsCards;

    private CombatMapMainSystem? _level;

    public override void OnStart()
    {
        _level = RequireContext().World?.FindSystem<CombatMapMainSystem>();
        Hold(true);
    }

    public override TaskReturn OnUpdate() => _level == null ? TaskReturn.Failure : TaskReturn.Running;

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
