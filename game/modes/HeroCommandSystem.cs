using Engine.Entities;
using Framework.Presentation;
using Framework.World;

namespace Game.Modes;

/// <summary>A system whose player commands heroes: he selects them, alone or with their group, and sends them somewhere.</summary>
public abstract unsafe class HeroCommandSystem<TWrapper> : CombatSystem<TWrapper> where TWrapper : ICombatSystemWrapper
{
    /// <summary>Marks a hero, or his whole group, as selected. The fallen can only lose their mark.</summary>
    public void HeroSelect(EntityAbbr hero, bool select)
    {
        if (!Nodes.TryGet(hero, out var node, select ? EntityRequireLevel.MustAlive : EntityRequireLevel.NotDispose))
            return;
        if (node->Group.IsNull)
            Select(node, select);
        else if (Nodes.TryGet(node->Group, out var group, EntityRequireLevel.NotDispose))
            ChangeAllMemberToSelected(group, select);
    }

    /// <summary>Marks all heroes and summoned units of a group as selected, including those of groups inside it.</summary>
    public void ChangeAllMemberToSelected(EntityNode* group, bool select)
    {
        if (group == null)
            return;
        foreach (EntityNode* member in group->Members)
        {
            ChangeAllMemberToSelected(member, select);
            if (CommonFilterUtil.HeroFilter.Have(member->Classify) || CommonFilterUtil.SummonerFilter.Have(member->Classify))
                Select(member, select);
        }
    }

    /// <summary>The skill that moves a hero: his own, or that of a group that he belongs to. Null if none is ready.</summary>
    public EntityNode* GetHeroMoveSkill(EntityAbbr heroGroup)
    {
        while (Nodes.TryGet(heroGroup, out var node, EntityRequireLevel.NotDispose))
        {
            var rush = EntityNode.GetFirstFilterChild(node, CommonFilterUtil.RushSkillFilter);
            if (Nodes.TryGet(rush, out var skill, EntityRequireLevel.NotDispose) && IsReady(skill))
                return skill;
            heroGroup = node->Group;
        }
        return null;
    }

    /// <summary>Lets the player choose where a hero goes. Null if the hero can't be moved now.</summary>
    public ISelectionPointer? StartMove(EntityAbbr hero, float2 point)
    {
        var skill = GetHeroMoveSkill(hero);
        return skill == null ? null : Aim(skill, point, Nodes[skill->Parent]->Entity, Nodes[hero]->Entity);
    }

    /// <summary>Whether a skill can be aimed and launched now.</summary>
    protected bool IsReady(EntityNode* skill)
    {
        var launcher = Accessor.GetLauncher(skill, safety: true);
        return launcher != null && launcher->Active && Accessor.GetOperational(skill, safety: true) != null;
    }

    /// <summary>Lets the player aim a skill that is ready. Null in worlds without a player.</summary>
    protected ISelectionPointer? Aim(EntityNode* skill, float2 point, Entity master, Entity target) =>
        World.GetEcsSystem<OperationInputSystem>()
            ?.Begin(point, master, skill->Entity, Accessor.GetOperational(skill)->Operation, target, showTiled: false);

    protected void Select(EntityNode* node, bool select)
    {
        var status = Accessor.GetStatus(node, safety: true);
        if (status != null)
            status->Set(ActorStatusType.Selected, select);
    }
}
