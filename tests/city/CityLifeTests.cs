/*
 * Runs whole cities for a long time and checks that they stay playable: a player always finds
 * progress, walkers keep out of buildings, a watchman does his round, and a running city allocates
 * nothing. One test lets PlainMayor act at regular visits and skips the hours between with
 * ComeBack. The others start from the finished city that Grow makes and watch it while it plays.
 * Positions are judged by turning a walker's place into a tile of the city's map.
 */
using Engine.Entities;
using Engine.Maths;
using Engine.Memory;
using Engine.Objects;
using Framework.Ui;
using Framework.World;
using Game.Data;
using Game.Screens;
using Tests.Shared;

namespace Game.Tests;

/// <summary>Weeks of the city, led by players who look in now and then and do whatever they can.</summary>
public sealed unsafe class CityLifeTests
{
    private const int Coin = 4001, Steel = 30003, Stone = 30004;

    /// <summary>The levels that a player wins meanwhile bring so many coins in a day.</summary>
    private const int DailyCoins = 9000;

    /// <param name="hoursAway">Hours between two visits.</param>
    /// <param name="days">For so long he plays.</param>
    /// <param name="isWasteful">Whether he spends all on new and higher buildings before he thinks of the ruins.</param>
    /// <param name="institute">The least level that his institute reaches.</param>
    /// <param name="studies">The least number of technologies.</param>
    [Theory]
    [InlineData(7, 7, false, 2, 9)]
    [InlineData(24, 10, false, 2, 7)]
    [InlineData(7, 7, true, 1, 5)]
    public void There_is_always_something_to_go_on_with(float hoursAway, int days, bool isWasteful, int institute, int studies)
    {
        using var city = new City();
        city.Give(Coin, 1000);
        city.Give(Steel, 200);
        city.Give(Stone, 200);
        // Hours without any change, and the description of the city at the last visit.
        var (still, before) = (0f, "");
        // Visits are hoursAway apart: 7 days at 7 hours make 24 visits, 10 days at 24 hours make
        // 10.
        for (var hour = 0f; hour < days * 24; hour += hoursAway)
        {
            // Four rounds per visit, so that what ends during the 30 seconds of play can be
            // followed up before the player leaves.
            for (var minute = 0; minute < 4; minute++)
            {
                PlainMayor.DoAllThatIsPossible(city, isWasteful);
                city.Play(30);
            }
            var now = Describe(city);
            // A single change sets the count back to 0. At 7 hours the seventh unchanged visit in
            // a row fails with 49; at 24 hours two make 48 and pass, and the third fails.
            still = now == before ? still + hoursAway : 0;
            before = now;
            Assert.True(still <= 48, $"Nothing has happened for two days at hour {hour}: {now}");
            // The day's coins are shared out by the time away: 7 hours bring 9000 * 7 / 24 = 2625.
            city.Give(Coin, (int)(DailyCoins * hoursAway / 24));
            city.ComeBack(TimeSpan.FromHours(hoursAway));
        }
        var studied = city.Find<TechnologyDataManager>().FindNum(new TechnologyStudiedFilter());
        Assert.True(PlainMayor.LevelOf(city, PlainMayor.Institute) >= institute
            && studied >= studies, $"{studied} studies; {Describe(city)}");
        // Whoever has always had something better to do can still repair his ruins.
        city.TakeOver();
        // Repair must succeed for each remaining ruin in turn, so what the player has left must
        // pay for all of them together.
        Assert.All(city.Buildings.FindAll(BuildingIds.IsRuin), ruin => Assert.True(city.Repair(ruin)));
        Assert.Empty(city.Errors);
    }

    [Fact]
    public void A_grown_city_has_room_for_everything_and_its_heroes_stroll_around_it()
    {
        using var city = new City();
        var buildings = city.Grow();
        var heroes = city.Main.CityDataSelectSystem.HeroIdEntities;
        Assert.Equal([2101, 2102, 2103, 2104, 2105, 2106], heroes.Keys.Order());
        Assert.Equal(5, city.Workers);
        Assert.Equal(buildings, city.Buildings.Count);
        var screen = city.Opened<CityMainUIView>(UIDefines.CityMainUI);
        var times = City.Cells(screen, "ShowTimerList").ConvertAll(time => City.Part(time, "Panel"));
        Assert.Equal(5, times.Count);
        // Compares each timer with the others, as one that is covered could not be read.
        Assert.DoesNotContain(times, time => times.Exists(other => other != time && Covers(time, other)));

        // Whoever comes back finds nobody in a wall.
        for (var visit = 0; visit < 3; visit++)
        {
            // No time passes between these visits; what is tested is where the robots are put when
            // the city is entered again.
            city.ComeBack(TimeSpan.Zero);
            foreach (var robot in city.Main.Robots.AsSpan())
                Assert.True(IsOutside(robot.Entity), $"{robot} stands in a building.");
        }
        // Fetched again, because the collection taken before the visits need not belong to the
        // city that was entered last.
        heroes = city.Main.CityDataSelectSystem.HeroIdEntities;

        // One set of tiles per hero. Zip pairs them by position, so no hero may come or go while
        // these two minutes run.
        var places = heroes.Values.Select(hero => new HashSet<int2>()).ToArray();
        for (var second = 0; second < 120; second++)
        {
            city.Play(1);
            foreach (var (hero, seen) in heroes.Values.Zip(places))
            {
                Assert.True(IsOutside(hero), $"A hero walks through the building on {FindTile(hero)}.");
                seen.Add(FindTile(hero));
            }
        }
        // Each hero must have stood on at least 8 different tiles; there is no upper limit.
        Assert.All(places, seen => Assert.InRange(seen.Count, 8, int.MaxValue));

        // Whoever leaves the formation leaves the city too.
        city.Main.CityDataSelectSystem.SetHeroActive(2011, false);
        // SetHeroActive takes 2011 while the collection knows the same hero as 2101. The change
        // shows there after a second of play.
        city.Play(1);
        Assert.Equal([2102, 2103, 2104, 2105, 2106], heroes.Keys.Order());
        city.Main.CityDataSelectSystem.SetHeroActive(2011, true);
        city.Play(1);
        Assert.Equal(6, heroes.Count);
        Assert.Empty(city.Errors);

        // A tile counts as outside when nothing occupies it.
        bool IsOutside(Entity walker) => city.Main.Map[FindTile(walker)]->Occupied.IsNull;

        int2 FindTile(Entity walker) =>
            city.Main.Map.Local2Index(city.Main.Map.ToLocal(city.World.EntityManager.Get<Translation>(walker).Value));
    }

    [Fact]
    public void A_watchman_goes_round_the_streets_of_a_grown_city()
    {
        using var city = new City();
        city.Grow();
        var watch = city.World.EntityManager.GetQuery(new QueryDescription().NotDisposing().All<AiPatrolComponent>());
        // Corners are struck off as the watchman stands on them, so an empty set at the end means
        // that he passed all four.
        var corners = new HashSet<int2> { new(18, 12), new(2, 12), new(2, 8), new(18, 8) };
        for (var second = 0; second < 150; second++)
        {
            // The array is fetched anew each second and given back before the city plays on; the
            // place has been copied out of it by then.
            var watchmen = watch.ToArray(AllocatorKind.Temporary);
            var place = city.World.EntityManager.Get<Translation>(watchmen.Get(0)).Value;
            Assert.Equal(1, watchmen.Count);
            watchmen.Dispose();
            var tile = city.Main.Map.Local2Index(city.Main.Map.ToLocal(place));
            // Each second he must be on a path, so a short cut between two corners fails too.
            Assert.Equal(TileLayer.Path, city.Main.Map[tile.x, tile.y]->Layer);
            corners.Remove(tile);
            city.Play(1);
        }
        Assert.Empty(corners);
        Assert.Empty(city.Errors);
    }

    [Fact]
    public void A_grown_city_lives_without_making_garbage()
    {
        using var city = new City();
        city.Grow();
        city.World.PlaySpeed = 1;
        // The least of ten runs is taken, so that single allocations, such as those of a first
        // use, do not matter: one run without any is enough.
        Assert.Equal(0, Enumerable.Range(0, 10).Min(_ => Garbage.Of(() => City.Wait(60))));
    }

    /// <summary>
    /// Two boxes of one size overlap when their centres are nearer than the width and also nearer
    /// than the height. At 100 by 40, an offset of (90, 30) covers and (90, 45) does not. Only the
    /// size of the first is used, so both timers must be equally large.
    /// </summary>
    private static bool Covers(RectTransform time, RectTransform other)
    {
        var away = time.Parent!.LocalPosition - other.Parent!.LocalPosition;
        return Math.Abs(away.X) < time.Rect.Width && Math.Abs(away.Y) < time.Rect.Height;
    }

    /// <summary>
    /// The text is both the measure of standstill and part of the failure message, so whatever is
    /// added here also decides when a visit counts as progress.
    /// </summary>
    private static string Describe(City city) =>
        $"{string.Join(" ", city.Buildings)}; steel {city.Items.GetItemNum(Steel)}, "
        + $"stone {city.Items.GetItemNum(Stone)}, coins {city.Items.GetItemNum(Coin)}";
}
