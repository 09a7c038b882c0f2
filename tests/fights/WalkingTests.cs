/*
 * Sends a hero over the first level by touch and checks where he walks and where he stops. The
 * constructor waits for combat and plays the hero, Send gives the order, and Dispose checks for
 * errors after each test.
 */
using Engine.Maths;
using Framework.World;

namespace Game.Tests;

/// <summary>Heroes who are sent through the first level.</summary>
public sealed unsafe class WalkingTests : IDisposable
{
    private const int BoltTower = 2001, Lancer = 2011, Mason = 2012;
    private static readonly int2 OnTheWay = new(7, 5);

    private readonly Fight _fight = new("1-1", Lancer, Mason, BoltTower);

    public WalkingTests()
    {
        _fight.PlayUntil(() => _fight.Status == CombatStatus.Combat, 8);
        _fight.PlayCard(Lancer, OnTheWay);
    }

    /// <summary>
    /// Looked up anew at every reading, so it tells where he is now.
    /// </summary>
    private float3 Hero => _fight.Units.Single(unit => unit.Kind == Lancer).Place;

    public void Dispose()
    {
        Assert.Empty(_fight.Errors);
        _fight.Dispose();
    }

    /// <param name="x">The tile to which he is sent.</param>
    /// <param name="y">As x.</param>
    /// <param name="endX">The one on which he ends.</param>
    /// <param name="endY">As endX.</param>
    [Theory]
    [InlineData(1, 5, 1, 5)] // Behind rocks.
    [InlineData(5, 0, 5, 1)] // Into the water.
    [InlineData(13, 5, 13, 4)] // Into the bastion.
    public void A_hero_keeps_to_the_ground_and_comes_as_near_as_he_can(int x, int y, int endX, int endY)
    {
        Send(new(x, y));
        // 80 steps of 0.1 seconds make 8 seconds. The ground is checked after each, as a shortcut
        // over water or rocks wouldn't show in where he ends.
        for (var i = 0; i < 80; i++)
        {
            _fight.Play(0.1f);
            Assert.True(_fight.Ground[TileOf(Hero)]->Layer is TileLayer.Field or TileLayer.Path);
        }
        Assert.Equal(new int2(endX, endY), TileOf(Hero));
    }

    [Fact]
    public void A_hero_comes_near_a_place_that_towers_have_closed_off()
    {
        var inside = new int2(3, 6);
        // Goes through a square of three by three around (3, 6), from (2, 5) to (4, 7). At i = 4
        // the tile is the middle itself, which stays free, so eight towers close it off.
        for (var i = 0; i < 9; i++)
        {
            var tile = inside + new int2(i % 3 - 1, i / 3 - 1);
            if (tile != inside)
                _fight.Build(BoltTower, tile);
        }
        Send(inside);
        _fight.Play(8);
        // He stands somewhere on the first free tile behind the towers.
        Assert.InRange(float3.Distance(Hero, _fight.Ground.IndexCenter(inside)), 2, 5);
    }

    [Fact]
    public void A_hero_goes_round_towers_also_those_that_are_built_while_he_is_under_way()
    {
        _fight.PlayCard(BoltTower, new(5, 6));
        // The way leads past the tower, which was played just before and stands at (5, 6).
        Send(new(2, 6));
        _fight.Play(0.3f);
        var tower = _fight.Units.Single(unit => unit.Kind == BoltTower).Place;
        _fight.PlayUntil(() =>
        {
            // Checked whenever the condition is tested, and on the ground plane alone, so a
            // difference in height can't hide that he walks through the tower.
            Assert.True(float2.Distance(new(Hero.X, Hero.Z), new(tower.X, tower.Z)) > 1.2f);
            return TileOf(Hero) == new int2(2, 6);
        }, 12);
    }

    [Fact]
    public void Two_heroes_who_are_sent_to_one_place_stand_beside_each_other()
    {
        _fight.PlayCard(Mason, new(7, 3));
        Send(new(7, 3));
        _fight.Play(4);
        var mason = _fight.Units.Single(unit => unit.Kind == Mason).Place;
        // The lower bound shows that they don't stand in one another, the upper one that he still
        // came to the place.
        Assert.InRange(float3.Distance(Hero, mason), 1, 2);
    }

    private int2 TileOf(float3 place) => _fight.Ground.Local2Index(_fight.Ground.ToLocal(place));

    /// <summary>
    /// A drag that begins at the hero, where he is seen at this moment.
    /// </summary>
    private void Send(int2 tile) => _fight.Touch(Fight.See(Hero), _fight.At(tile));
}
