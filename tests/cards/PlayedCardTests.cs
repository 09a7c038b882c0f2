/*
 * Drives simulated fights and judges cards by what their units do on the field: whom they strike,
 * which states appear, what stars change, and how a hero walks, falls and returns. Tests in level
 * 1-1 first call Begin, which removes the bolt towers standing there, so that a blow or state can
 * be put down to the card under test. They then play cards, advance the fight with Play or
 * PlayUntil under a time limit, and read units, blows and states back from it. Each test creates
 * and disposes of its own Fight.
 */
using Engine.Drawing;
using Engine.Maths;
using Framework.World;
using Game.Modes;
using Game.Screens;

namespace Game.Tests;

/// <summary>Each card in the first level, without the towers that stand there.</summary>
public sealed unsafe class PlayedCardTests
{
    /// <summary>
    /// The order of these numbers matters: a card below Lancer is treated as a tower and put on
    /// Bend, the others as heroes and put on OnTheWay.
    /// </summary>
    private const int BoltTower = 2001, LensTower = 2004, Beacon = 2009, Lancer = 2011, Runner = 3001, Bastion = 3800;
    private const float Longest = 45;
    /// <summary>
    /// BesideIt is one tile from Bend, so the bolt tower stands right next to the beacon.
    /// </summary>
    private static readonly int2 Bend = new(8, 6), BesideIt = new(8, 5), OnTheWay = new(7, 5);

    /// <param name="card">The card.</param>
    /// <param name="struck">How many enemies its tower strikes at once.</param>
    /// <param name="first">The state that it puts on somebody as soon as it stands.</param>
    /// <param name="last">What it needs all its stars for.</param>
    [Theory]
    [InlineData(BoltTower, 1, null, "加速")]
    [InlineData(2002, 2, "减速", null)]
    [InlineData(2003, 3, null, "易伤")]
    [InlineData(LensTower, 1, null, "蚀镜")]
    [InlineData(2005, 2, "减速", "定身")]
    [InlineData(2006, 0, "定身", "护盾")]
    [InlineData(2007, 2, "燃烧", "余烬")]
    [InlineData(2008, 1, "定身", "破甲")]
    [InlineData(Beacon, 0, "加速", "激昂")]
    [InlineData(2010, 3, null, null)]
    [InlineData(Lancer, 1, null, "追猎")]
    [InlineData(2012, 2, "定身", "石皮")]
    [InlineData(2013, 1, null, "燃烧")]
    [InlineData(2014, 1, null, null)]
    [InlineData(2015, 1, "减速", null)]
    [InlineData(2016, 2, null, "石皮")]
    public void A_card_does_what_it_is_for_and_more_with_each_star(int card, int struck, string? first, string? last)
    {
        // The beacon's row expects no blows, only states, so a bolt tower is taken along to stand
        // beside it.
        using var fight = new Fight("1-1", card == Beacon ? [card, BoltTower] : [card]);
        Begin(fight);
        var place = card < Lancer ? Bend : OnTheWay;
        fight.PlayCard(card, place);
        if (card == Beacon)
            fight.PlayCard(BoltTower, BesideIt);
        // With struck = 0 there is no blow to wait for, so this starts as true. Otherwise a check
        // inside PlayUntil has to find that many blows first.
        var isDone = struck == 0;
        var states = new HashSet<string>();
        PlayUntil(() => isDone && (first == null || states.Contains(first)));
        // The state that needs all stars must be absent until now, or the last wait would prove
        // nothing about the stars.
        Assert.False(last != null && states.Contains(last));

        // Two more plays on the same place raise the unit to level 2. Single also fails if they
        // had put a second unit there instead.
        fight.PlayCard(card, place);
        fight.PlayCard(card, place);
        var tower = fight.Units.Single(unit => unit.Kind == card);
        Assert.Equal(2, fight.Get<EntityLevel>(tower.Entity).Value);
        // Heroes are struck meanwhile.
        var most = fight.Get<EntityNumber>(tower.Entity).Value.MAX_HP;
        // For a tower both bounds are equal, so it must have its full Hp; a hero may have lost up
        // to half.
        Assert.InRange(tower.Hp, card < Lancer ? most : most / 2, most);
        // The set still holds what was seen before, but the assertion above showed that last was
        // not in it. Where last is null, the first check ends the wait.
        PlayUntil(() => last == null || states.Contains(last));
        Assert.Empty(fight.Errors);

        // Each check heals, then gathers blows and states into the variables of the test, and only
        // then asks isReached, so the condition sees the newest state of the fight.
        void PlayUntil(Func<bool> isReached) => fight.PlayUntil(() =>
        {
            // Nobody falls before he has felt it.
            fight.Heal(Runner, 3800, card);
            // Once enough blows were counted in one check the flag stays true, so the first state
            // may come sooner or later than the blows.
            isDone |= fight.Blows.Count(blow => blow.From == card) >= struck;
            foreach (var unit in fight.Units)
                states.UnionWith(fight.StatesOf(unit));
            return isReached();
        }, Longest);
    }

    [Fact]
    public void A_ray_grows_as_long_as_it_stays_on_one_enemy()
    {
        using var fight = new Fight("1-1", LensTower);
        Begin(fight);
        fight.PlayCard(LensTower, Bend);
        var blows = new List<float>();
        var last = 0;
        fight.PlayUntil(() =>
        {
            // The ray has to stay on one enemy to grow, so the runner is kept from falling.
            fight.Heal(Runner);
            // A tick lasts for several frames.
            if (fight.World.Time.Frame == last)
                return false;
            // Without this guard the same blow would be noted again in each frame of a tick, and
            // eight entries would cover far fewer than eight ticks.
            last = fight.World.Time.Frame;
            if (fight.Blows.Exists(blow => blow.From == LensTower))
                blows.Add(fight.Blows.Find(blow => blow.From == LensTower).Damage);
            return blows.Count == 8;
        }, Longest);
        // If the first blow did 10 damage, the eighth must do more than 15.
        Assert.True(blows[^1] > 1.5f * blows[0]);
    }

    /// <summary>
    /// The steps build on each other: the hero is sent to aim, meets an enemy there, falls, is
    /// refused a second call, comes back and returns to aim.
    /// </summary>
    [Fact]
    public void A_hero_goes_where_he_is_sent_holds_whom_he_meets_falls_and_comes_back()
    {
        using var fight = new Fight("1-1", Lancer);
        Begin(fight);
        fight.PlayCard(Lancer, OnTheWay);
        var place = Find().Place;
        var aim = place - new float3(0, 0, 4);
        fight.Touch(Fight.See(place), Fight.See(aim));
        fight.Play(2);
        Assert.InRange(float3.Distance(Find().Place, aim), 0, 0.8f);

        fight.PlayUntil(() => fight.Blows.Exists(blow => blow.To == Lancer), Longest);
        Assert.True(fight.Enemies.Exists(enemy => float3.Distance(enemy.Place, Find().Place) < 2.5f));
        Assert.True(OffersStar());
        // Writes the Hp straight into the world's memory, so the hero falls at a known moment; the
        // second of play afterwards lets the fight react.
        fight.World.Values->Accessor.GetResources(fight.World.Values->Nodes[Find().Entity])->Hp = 0;
        fight.Play(1);
        Assert.Equal(0, Find().Hp);
        Assert.False(OffersStar());
        var fallen = fight.Seconds;
        // Until then he can't be called a second time, and his card says why.
        fight.SetEnergy(12);
        // Puts the lancer into slot 0. With the energy set just before, his fall remains as the
        // reason for the refusal.
        fight.Hand.ChangeProp(0, 10 * Lancer);
        fight.Play(0.1f);
        // Playing through the hand only returns the reason; the tip panel appears when the card is
        // dragged by a finger, as the next touch does.
        Assert.Equal(CardPlay.Fallen, fight.Hand.Play(0, OnTheWay));
        Assert.False(fight.Shows(UIDefines.CombatTipInfoPanel));
        fight.Touch(fight.Slot(0), fight.At(OnTheWay));
        fight.WaitForScreen(UIDefines.CombatTipInfoPanel);
        var sign = fight.Screen.CombatConsole!.PropsInfo[0].Find("NextStars")!.GetComponent<TextMesh>()!;
        fight.PlayUntil(() => sign.Text == "2秒", Longest);
        // From the moment the sign is found at 2, another 1.5 seconds must bring it to 1.
        fight.Play(1.5f);
        Assert.Equal("1秒", sign.Text);
        fight.PlayUntil(() => Find().Hp > 0, Longest);
        // The moment of the fall was read after one more second of play, so the measured span can
        // come out shorter than RebornTime by about that much; hence the tolerance of 1.
        Assert.Equal(fight.Get<EntityNumber>(Find().Entity).Value.RebornTime, fight.Seconds - fallen, 1f);
        fight.Play(0.1f);
        Assert.True(OffersStar());
        Assert.Equal("★★", sign.Text);
        Assert.True(Find().Hp > fight.Get<EntityNumber>(Find().Entity).Value.MAX_HP / 2);
        Assert.InRange(float3.Distance(Find().Place, fight.Units.Single(unit => unit.Kind == Bastion).Place), 3, 6);
        // With no enemy left to hold him, he must walk back to aim without a new touch: the order
        // outlives his fall.
        fight.Enemies.ForEach(fight.Remove);
        fight.PlayUntil(() => float3.Distance(Find().Place, aim) < 1, 10);
        Assert.Empty(fight.Errors);

        // Looks him up anew, since place and Hp change. Single also demands that he stays among
        // the units while his Hp is 0.
        Unit Find() => fight.Units.Single(unit => unit.Kind == Lancer);

        bool OffersStar() => fight.Hand.Slots.Any(card => card is { Upgrade: true });
    }

    /// <summary>The bastion of this level stands in the water between two shores. Ways lie deeper than the land and the bridge.</summary>
    [Theory]
    [InlineData(1, 6, 1, 8, true)]
    [InlineData(19, 3, 19, 6, true)]
    [InlineData(11, 2, 19, 6, true)]
    [InlineData(17, 6, 8, 4, true)]
    [InlineData(17, 6, 14, 3, false)]
    public void A_hero_walks_on_each_shore_and_over_the_bridge(int x, int y, int toX, int toY, bool isDeep)
    {
        using var fight = Fight.WithoutWaves("1-6", Lancer);
        fight.PlayCard(Lancer, new(x, y));
        var place = fight.Ground.IndexCenter(new(toX, toY));
        // One drag from the hero's tile to the target gives the order; the wait then ends within a
        // distance of 1 from the tile's centre.
        fight.Touch(fight.At(new(x, y)), fight.At(new(toX, toY)));
        fight.PlayUntil(() => float3.Distance(Find(), place) < 1, 15);
        // The height tells where he arrived: -0.35 on a way, 0 on land or bridge, each within
        // 0.05.
        Assert.Equal(isDeep ? -0.35f : 0, Find().Y, 0.05f);
        Assert.Empty(fight.Errors);

        float3 Find() => fight.Units.Single(unit => unit.Kind == Lancer).Place;
    }

    /// <summary>
    /// Brings a fight to the point where cards can be tested. The towers go before combat is
    /// awaited, so none of them adds blows, and a bolt tower found later is one that the test
    /// played.
    /// </summary>
    private static void Begin(Fight fight)
    {
        fight.PlayUntil(() => fight.World.Time.Frame >= 10, 5);
        foreach (var tower in fight.Units.FindAll(unit => unit.Kind == BoltTower))
            fight.Remove(tower);
        fight.PlayUntil(() => fight.Status == CombatStatus.Combat, 5);
    }
}
