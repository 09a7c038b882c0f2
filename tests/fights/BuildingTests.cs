using Engine.Canvas;
using Engine.Drawing;
using Engine.Maths;
using Framework.App;
using Framework.Presentation;
using Framework.World;
using Game.Screens;

namespace Game.Tests;

/// <summary>What stands on the map before the player plays a card.</summary>
public sealed class BuildingTests
{
    private const int BoltTower = 2001, OldTurret = 2021;

    /// <summary>The player taps the wrench over the ruin, its price, or the ruin itself.</summary>
    /// <param name="below">How far below the wrench, in pixels.</param>
    [Theory]
    [InlineData(0)]
    [InlineData(48)]
    [InlineData(90)]
    public unsafe void A_ruin_is_repaired_for_energy_and_shoots_like_a_tower_with_three_stars(int below)
    {
        using var fight = new Fight("1-5");
        var ruin = new int2(7, 6);
        fight.PlayUntil(() => fight.Status == CombatStatus.Combat, 8);
        fight.SetEnergy(2);
        Tap();
        Assert.NotEqual(Colour.White, Wrench());
        Assert.DoesNotContain(fight.Units, unit => unit.Kind == OldTurret);
        // The wrench stays, and says what it costs.
        fight.WaitForScreen(UIDefines.CombatTipInfoPanel);

        fight.SetEnergy(4);
        fight.Play(0.1f);
        Assert.Equal(Colour.White, Wrench());
        Tap();
        Assert.Equal(1, fight.Hand.Energy);
        var turret = fight.Units.Single(unit => unit.Kind == OldTurret);
        Assert.Equal(2160, turret.Hp);
        Assert.Equal(turret.Entity, fight.Ground[ruin]->Occupied);
        fight.PlayUntil(() => fight.Blows.Exists(blow => blow.From == OldTurret), 30);
        Assert.Empty(fight.Errors);

        float4 Wrench() => City.Cells(fight.Screen, "CharacterSkillList").ConvertAll(ruin => City.Part(ruin, "Icon"))
            .Find(icon => icon.GameObject.IsActiveInHierarchy)!.GetComponent<Image>()!.Colour;

        void Tap()
        {
            fight.Play(0.1f);
            // The icon floats over its top.
            fight.Touch(Fight.See(fight.Ground.IndexCenter(ruin) + new float3(0, 2.2f, 0)) + new float2(0, 20 - below));
            fight.Play(0.2f);
        }
    }

    [Fact]
    public void Whoever_wants_to_raise_a_repaired_ruin_reads_that_it_has_all_stars()
    {
        using var fight = Fight.WithoutWaves("1-5", BoltTower);
        var place = new int2(10, 5);
        fight.Build(OldTurret, place);
        fight.PlayUntil(() => fight.Hand.Slots[0] != null && fight.Screen.CombatConsole!.CanOperation(), 8);
        fight.Touch(fight.Slot(0), fight.At(new(9, 9)), fight.At(place));
        fight.WaitForScreen(UIDefines.CombatTipInfoPanel);
        SceneManager.Instance!.FocusScene!.UI!.HasName(UIDefines.CombatTipInfoPanel.Name, out var notice);
        Assert.Equal("修好的旧炮台已经满星，换一块空地", City.Text(City.Part((CombatTipInfoPanelView)notice!.VM!, "Tip")));
        Assert.Empty(fight.Errors);
    }

    [Fact]
    public void What_is_left_of_the_bastion_stays_where_it_fell()
    {
        const int bastion = 3800;
        using var fight = new Fight("1-1");
        fight.PlayUntil(() => fight.Status == CombatStatus.Combat, 8);
        var place = fight.Units.Single(unit => unit.Kind == bastion).Place;
        fight.SetHp(fight.Units.Single(unit => unit.Kind == bastion), 0);
        fight.WaitForScreen(UIDefines.CombatComplete);
        fight.Wait(60);
        var bodies = fight.World.GetEcsSystem<ActorBodySystem>()!;
        var left = Enumerable.Range(0, bodies.Count).Select(i => bodies[i])
            .Where(body => float3.Distance(body.Position, place) < 0.1f).ToList();
        Assert.Single(left);
        Assert.Empty(fight.Errors);
    }

    [Fact]
    public unsafe void A_tower_can_be_moved_until_the_fight_begins()
    {
        using var fight = new Fight("1-1", BoltTower);
        fight.Defend();
        fight.Play(1.5f);
        var (from, to, later) = (new int2(9, 4), new int2(10, 6), new int2(5, 6));
        Drag(from, to);
        Assert.True(IsTaken(to));
        Assert.False(IsTaken(from));

        // Units go round the new place.
        var hole = fight.Ground.IndexCenter(to);
        var ground = fight.World.EntityManager.GetManaged<NavMeshQueryComponent>(fight.World.Singleton)!.Value;
        Assert.False(Framework.Map.GroundCorrectionSystem.IsValidate(ground, 0, 1, hole, new(0.5f), out _));
        Assert.True(Framework.Map.GroundCorrectionSystem.IsValidate(ground, 0, 1, fight.Ground.IndexCenter(from), new(0.5f), out _));

        fight.PlayUntil(() => fight.Status == CombatStatus.Combat, 8);
        Drag(to, later);
        Assert.True(IsTaken(to));
        Assert.False(IsTaken(later));
        Assert.Empty(fight.Errors);

        bool IsTaken(int2 tile) => fight.Ground[tile]->Occupied.NotNull;

        void Drag(int2 one, int2 other)
        {
            fight.Touch(fight.At(one), fight.At(new(8, 9)), fight.At(other));
            fight.Play(0.3f);
        }
    }
}
