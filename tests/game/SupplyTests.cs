/*
 * Plays one level while supplies fall, and measures what each adds to the energy of the hand or to
 * the Hp and Mp of the bastion. Each round waits for a supply, lowers these stocks, reads them,
 * lets the supply go and reads them again. Only the first supply is tapped; later ones must vanish
 * by themselves.
 */
using Engine.Entities;
using Framework.Assets;
using Framework.World;
using Game.Modes;

namespace Game.Tests;

/// <summary>What falls for the player in a fight.</summary>
public sealed unsafe class SupplyTests
{
    private const int Bastion = 3800;

    [Fact]
    public void Supplies_fall_and_help_at_once_when_they_are_tapped_or_by_themselves()
    {
        using var fight = new Fight("1-1", 2001);
        fight.PlayUntil(() => fight.Status == CombatStatus.Combat, 8);
        fight.Defend();
        var (tapped, kinds) = (0, new HashSet<string>());
        while (fight.Status == CombatStatus.Combat && kinds.Count < 3)
        {
            // The end of the fight ends this wait too, so there may be no supply afterwards.
            fight.PlayUntil(() => FindSupply() != Entity.Null || fight.Status != CombatStatus.Combat, 30);
            var supply = FindSupply();
            if (supply == Entity.Null)
                break;
            // It can be tapped as soon as it is seen.
            fight.Play(0.2f);
            fight.Heal(Bastion);
            var bastion = fight.Units.Single(unit => unit.Kind == Bastion);
            // Half the Hp and no Mp leave room for a gain to show, whichever kind has fallen.
            fight.World.EntityManager.Set(bastion.Entity, fight.Get<EntityResources>(bastion.Entity) with { Hp = bastion.Hp / 2, Mp = 0 });
            fight.SetEnergy(0);
            var before = Count();
            var kind = ConfigsManager.Instance.Read<EntityData>(fight.Get<EntityId>(supply).Value)!.Name;
            if (tapped++ == 0)
                fight.Touch(Fight.See(fight.Get<Translation>(supply).Value));
            // The count is already raised here, so 1 means the tapped supply, which gets 3
            // seconds; one left alone gets 9.
            fight.PlayUntil(() => FindSupply() == Entity.Null, tapped == 1 ? 3 : 9);
            fight.Play(0.1f);
            var after = Count();
            kinds.Add(kind);
            // Hp was halved before the first reading, so twice that reading stands for the healed
            // value: of 1000, 500 are left, and at least 70 must come back.
            Assert.True(kind switch
            {
                "电池" => after.Energy - before.Energy >= 2,
                "充能" => after.Charge - before.Charge >= 25,
                _ => after.Hp - before.Hp >= 0.07f * 2 * before.Hp,
            }, $"{kind}: {before} {after}");
        }
        // Two supplies are the least that shows both ways, with a tap and without.
        Assert.True(tapped > 1);
        Assert.Empty(fight.Errors);

        Entity FindSupply()
        {
            var goods = fight.World.EntityManager.GetQuery(new QueryDescription().NotDisposing().All<TargetTrigger, EntityClassify>())
                .ToArray(Engine.Memory.AllocatorKind.Temporary);
            var found = Entity.Null;
            for (var i = 0; i < goods.Count; i++)
                found = CommonFilterUtil.DropFilter.Have(fight.Get<EntityClassify>(goods.Get(i))) ? goods.Get(i) : found;
            goods.Dispose();
            return found;
        }

        (int Energy, int Charge, int Hp) Count()
        {
            var bastion = fight.Get<EntityResources>(fight.Units.Single(unit => unit.Kind == Bastion).Entity);
            return (fight.Hand.Energy, bastion.Mp, bastion.Hp);
        }
    }
}
