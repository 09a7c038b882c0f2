/*
 * Plays fights until supplies fall, and checks where they lie, how they are drawn and what they
 * give. FindSupply searches the world for the supply on the ground, and its place is turned into a
 * point on the screen for touches and comparisons. The view is reached through the shared
 * CameraManager.Instance, so tests compare it with values read earlier in the same fight. Help is
 * measured by counting energy, charge and Hp before and after a supply disappears.
 */
using Engine.Drawing;
using Engine.Entities;
using Framework.Assets;
using Framework.Presentation;
using Framework.World;
using Game.Modes;

namespace Game.Tests;

/// <summary>What falls for the player in a fight.</summary>
public sealed unsafe class SupplyTests
{
    private const int Bastion = 3800;

    /// <summary>The effect with which a wave comes. It shakes the view.</summary>
    private const string WaveStart = "7b3b5bf3c33a2ccae485586a905179ab";

    /// <summary>How the view shakes depends on the frames, and what happens in the fight must not.</summary>
    [Fact]
    public void The_view_shakes_only_by_what_is_seen_and_a_supply_falls_where_it_would_have_fallen_anyway()
    {
        using var fight = new Fight("1-2", 2001);
        fight.PlayUntil(() => fight.Status == CombatStatus.Combat, 8);
        // The camera's opening movement must be over, or it would be measured as shaking.
        fight.Play(fight.Screen._cameraConfig.startAnimTime);
        var view = CameraManager.Instance!;
        var box = fight.Find<WeightedSpawnCountElement>();
        var place = fight.Get<Translation>(box).Value;
        // An effect 500 units away must not move the view at all, while the one on tile (8, 6)
        // must move it a little, by 0.35 at most.
        Assert.Equal(0, Shake(new(500, 0, 0)));
        Assert.InRange(Shake(fight.Ground.IndexCenter(new(8, 6))), 0.01f, 0.35f);
        // Two effects and all their waiting later, the place of the spawn entity is unchanged to
        // the last digit.
        Assert.Equal(place, fight.Get<Translation>(box).Value);

        // The view swings: how far depends on the moment.
        float Shake(float3 where)
        {
            fight.World.GetEcsSystem<FXSystem>()!.PlayMap(new(WaveStart), where, Quaternion.Identity, float3.One, 1, 1);
            // Takes the largest distance between the camera and its resting place over twelve
            // waits, since a single moment could catch the swing near zero. Max runs the waits one
            // after another as it asks for values.
            return Enumerable.Range(0, 12).Max(_ =>
            {
                fight.Wait(1);
                return float3.Distance(view.Camera.Transform.Position, view.Position);
            });
        }
    }

    /// <summary>In this level the ring lies over a rock.</summary>
    [Fact]
    public void A_supply_is_seen_in_the_ring_wherever_the_view_goes_and_whatever_stands_there()
    {
        using var fight = new Fight("2-2", 2001);
        fight.PlayUntil(() => FindSupply(fight) != Entity.Null, 40);
        // The limit of the view is switched off so that it really goes far away; the supply has to
        // follow the ring on the screen.
        CameraManager.Instance!.MoveView(new(60, 40), rangeLimit: false);
        fight.Play(0.2f);
        var ring = Fight.See(fight.Screen.CombatConsole!.PropRefreshModel!.Position);
        // Both places are compared as points on the screen, where they may lie up to 6 apart.
        Assert.Equal(0, float2.Distance(ring, Fight.See(fight.Get<Translation>(FindSupply(fight)).Value)), 6f);
        var device = new RecordingDevice();
        Pipeline.Start(device);
        // What is drawn during this wait is written to the device's log, in drawing order.
        fight.Wait(1);
        Pipeline.Stop();
        // The console's depth begins anew, over all that stands on the ground.
        var drawn = device.Log.ToList();
        var supply = drawn.FindLastIndex(line => line.Contains("x drop_"));
        // The second search runs backwards from the supply, so it finds the last clearing of depth
        // before it. With the rock at 40, the clearing at 52 and the supply at 60 this holds; a
        // clearing at 30 would let the rock hide the supply.
        Assert.InRange(drawn.FindLastIndex(supply, line => line.StartsWith("clear Depth")), drawn.FindLastIndex(line => line.Contains("x rock")), supply);
        Assert.Empty(fight.Errors);
    }

    /// <summary>
    /// Each round handles one supply: the first is tapped, the second dragged, and later ones are
    /// left alone. Rounds go on until three kinds have been seen or the fight ends.
    /// </summary>
    [Fact]
    public void Supplies_fall_and_help_at_once_when_they_are_tapped_or_dragged_or_by_themselves()
    {
        using var fight = new Fight("1-2", 2001);
        fight.PlayUntil(() => fight.Status == CombatStatus.Combat, 8);
        fight.Defend();
        var (touched, kinds) = (0, new HashSet<string>());
        while (fight.Status == CombatStatus.Combat && kinds.Count < 3)
        {
            // The wait also ends with the fight, and then there may be no supply; the check below
            // leaves the loop in that case.
            fight.PlayUntil(() => FindSupply(fight) != Entity.Null || fight.Status != CombatStatus.Combat, 30);
            var supply = FindSupply(fight);
            if (supply == Entity.Null)
                break;
            // The supply can be tapped as soon as it is seen.
            fight.Play(0.2f);
            fight.Heal(Bastion);
            var bastion = fight.Units.Single(unit => unit.Kind == Bastion);
            // Half the Hp, no charge and no energy leave room for each kind of help, so that no
            // upper limit cuts the gain short.
            fight.World.EntityManager.Set(bastion.Entity, fight.Get<EntityResources>(bastion.Entity) with { Hp = bastion.Hp / 2, Mp = 0 });
            fight.SetEnergy(0);
            var before = Count();
            // Kind and place are read now, because the supply is gone when they are needed.
            var kind = ConfigsManager.Instance.Read<EntityData>(fight.Get<EntityId>(supply).Value)!.Name;
            var (seen, view) = (Fight.See(fight.Get<Translation>(supply).Value), CameraManager.Instance!.Position);
            // The counter rises in this condition, so the second round sees 2 in the next branch
            // and the third sees 3 and touches nothing.
            if (touched++ == 0)
                fight.Touch(seen);
            else if (touched == 2)
                fight.Touch(seen, seen + new float2(200, 100), seen + new float2(400, 200));
            // A finger on a supply belongs to the supply, so even the drag must leave the view
            // where it was.
            Assert.Equal(view, CameraManager.Instance.Position);
            // A touched supply must be gone within 3 seconds; one left alone gets 9.
            fight.PlayUntil(() => FindSupply(fight) == Entity.Null, touched <= 2 ? 3 : 9);
            fight.Play(0.1f);
            var after = Count();
            kinds.Add(kind);
            // Hp was halved, so twice before.Hp is the Hp before that: from 500 to 580 is 80 /
            // 1000 = 0.08, which is in range.
            Assert.True(kind switch
            {
                // Some comes by itself meanwhile.
                "电池" => after.Energy - before.Energy is >= 2 and <= 5,
                "充能" => after.Charge - before.Charge is >= 25 and <= 50,
                _ => (after.Hp - before.Hp) / (2f * before.Hp) is >= 0.07f and <= 0.09f,
            }, $"{kind}: {before} {after}");
            // A finger that comes a moment too late.
            fight.Touch(seen, seen + new float2(200, 100), seen + new float2(400, 200));
            // The same drag after the supply is gone must not move the view either.
            Assert.Equal(view, CameraManager.Instance.Position);
        }
        // At least three rounds are needed for all three ways to have been tried.
        Assert.True(touched > 2);
        Assert.Empty(fight.Errors);

        (int Energy, int Charge, int Hp) Count()
        {
            // The charge is kept as Mp of the bastion, the energy in the player's hand.
            var bastion = fight.Get<EntityResources>(fight.Units.Single(unit => unit.Kind == Bastion).Entity);
            return (fight.Hand.Energy, bastion.Mp, bastion.Hp);
        }
    }

    /// <summary>
    /// Gives the last entity that passes the drop filter, or Entity.Null if there is none. Entities
    /// being disposed of are left out, so callers can wait for Null to learn that a supply was
    /// taken.
    /// </summary>
    private static Entity FindSupply(Fight fight)
    {
        var goods = fight.World.EntityManager.GetQuery(new QueryDescription().NotDisposing().All<TargetTrigger, EntityClassify>())
            .ToArray(Engine.Memory.AllocatorKind.Temporary);
        var found = Entity.Null;
        for (var i = 0; i < goods.Count; i++)
            found = CommonFilterUtil.DropFilter.Have(fight.Get<EntityClassify>(goods.Get(i))) ? goods.Get(i) : found;
        // The array is temporary memory that must be given back here; the entity found is a value
        // and outlives it.
        goods.Dispose();
        return found;
    }
}
