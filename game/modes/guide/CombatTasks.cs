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

/// <summary>Succeeds while a supply flies to the player that he has tapped. Others come by themselves.</summary>
public unsafe class IsSupplyTapped : LevelCondition
{
    protected override bool IsTrue(CombatMapMainSystem level, Hand hand)
    {
        foreach (EntityNode* drop in level.Nodes[level.MainPlayer]->Children)
        {
            if (CommonFilterUtil.DropFilter.Have(drop->Classify) && level.Accessor.GetStatus(drop)->HasStatus(ActorStatusType.Selected))
                return true;
        }
        return false;
    }
}

/// <summary>Succeeds while the light of the bastion isn't full.</summary>
public unsafe class IsLightCharging : LevelCondition
{
    protected override bool IsTrue(CombatMapMainSystem level, Hand hand)
    {
        if (!level.IsBastionStanding)
            return false;
        var bastion = level.Nodes[level.Bastion];
        return level.Accessor.GetResources(bastion)->Mp < level.Accessor.GetNumber(bastion)->Value.MAX_MP;
    }
}

/// <summary>Succeeds while enemies are near something: so many that it is worth to strike them now.</summary>
public abstract unsafe class IsEnemyNear : LevelCondition
{
    /// <summary>The least number of enemies.</summary>
    public int Least = 1;

    protected bool IsNear(CombatMapMainSystem level, EntityNode* middle, float reach)
    {
        var place = level.Accessor.GetTranslation(middle)->Value;
        var count = 0;
        for (var i = 0; i < level.Nodes.Max && count < Least; i++)
        {
            if (level.Nodes.TryIterate(i, out var unit, EntityRequireLevel.MustAlive) && unit->Classify.Camp == EntityCamp.CampB
                && CommonFilterUtil.MonsterFilter.Have(unit->Classify)
                && float3.Distance(place, level.Accessor.GetTranslation(unit)->Value) < reach)
                count++;
        }
        return count >= Least;
    }
}

/// <summary>Succeeds while enemies are where the light of the bastion would strike them.</summary>
public unsafe class IsEnemyInLight : IsEnemyNear
{
    protected override bool IsTrue(CombatMapMainSystem level, Hand hand) =>
        level.LightReach is > 0 and var reach && IsNear(level, level.Nodes[level.Bastion], reach);
}

/// <summary>Succeeds while enemies are around a unit of the player.</summary>
public unsafe class IsEnemyAround : IsEnemyNear
{
    /// <summary>The unit's kind.</summary>
    public int Kind;

    /// <summary>The greatest distance in units.</summary>
    public float Reach;

    protected override bool IsTrue(CombatMapMainSystem level, Hand hand)
    {
        for (var i = 0; i < level.Nodes.Max; i++)
        {
            if (level.Nodes.TryIterate(i, out var unit, EntityRequireLevel.MustAlive) && unit->Id == Kind)
                return IsNear(level, unit, Reach);
        }
        return false;
    }
}
