/*
 * Plays a whole city without a screen test's pictures: first as a simulated player over days, then
 * as a grown city whose heroes and memory use are watched. DoAllThatIsPossible is one round of
 * such a player, who collects, repairs, studies and builds in an order that depends on how
 * wasteful he is. Buildings are handled as one number, the type times 100 plus the level, so
 * 1014002 is the institute 10140 at level 2. Division by 100 and its remainder take this apart
 * throughout.
 */
using Engine.Entities;
using Engine.Maths;
using Engine.Objects;
using Framework.World;
using Game.Data;

namespace Game.Tests;

/// <summary>Weeks of the city, led by players who look in now and then and do whatever they can.</summary>
public sealed unsafe class CityLifeTests
{
    private const int Coin = 4001, Steel = 30003, Stone = 30004;
    private const int Institute = 10140;

    /// <summary>Goods of the shop.</summary>
    private const int SteelCart = 101, StoneCart = 102;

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
        var (still, before) = (0f, "");
        for (var hour = 0f; hour < days * 24; hour += hoursAway)
        {
            // One visit has four rounds, so that what is finished or earned during one minute can
            // be used in the next.
            for (var minute = 0; minute < 4; minute++)
            {
                DoAllThatIsPossible(city, isWasteful);
                city.Play(60);
            }
            var now = Describe(city);
            // A visit that ends just like the one before adds the hours between them, and any
            // change starts again from 0. At 7 hours apart, six such visits in a row make 42 and
            // pass, while a seventh makes 49 and fails.
            still = now == before ? still + hoursAway : 0;
            before = now;
            Assert.True(still <= 48, $"Nothing has happened for two days at hour {hour}: {now}");
            // The daily coins are shared out by the hours away: 7 hours bring 9000 * 7 / 24 =
            // 2625.
            city.Give(Coin, (int)(DailyCoins * hoursAway / 24));
            city.ComeBack(TimeSpan.FromHours(hoursAway));
        }
        var studied = city.Find<TechnologyDataManager>().FindNum(new TechnologyStudiedFilter());
        Assert.True(LevelOf(city, Institute) >= institute && studied >= studies, $"{studied} studies; {Describe(city)}");
        Assert.Equal(0, city.Main.DestroyedBuildsCount);
        Assert.Empty(city.Errors);
    }

    [Fact]
    public void A_grown_city_has_room_for_everything_and_its_heroes_stroll_around_it()
    {
        using var city = new City();
        city.Grow();
        var heroes = city.Main.CityDataSelectSystem.HeroIdEntities;
        Assert.Equal([2101, 2102, 2103, 2104, 2105, 2106], heroes.Keys.Order());
        Assert.Equal((5, 38), (city.Workers, city.Buildings.Count));

        // One set of visited tiles for each hero. Zip below pairs them by position, so no hero may
        // come or go while the two minutes run.
        var places = heroes.Values.Select(hero => new HashSet<int2>()).ToArray();
        for (var second = 0; second < 120; second++)
        {
            city.Play(1);
            foreach (var (hero, seen) in heroes.Values.Zip(places))
            {
                // A hero's place in the world is turned into one on the map and then into the tile
                // under him.
                var tile = city.Main.Map.Local2Index(city.Main.Map.ToLocal(city.World.EntityManager.Get<Translation>(hero).Value));
                Assert.True(city.Main.Map[tile]->Occupied.IsNull, $"A hero walks through the building on {tile}.");
                seen.Add(tile);
            }
        }
        // Standing still or pacing between a few tiles isn't strolling: each hero must have been
        // on at least 8 different ones.
        Assert.All(places, seen => Assert.InRange(seen.Count, 8, int.MaxValue));

        // Whoever leaves the formation leaves the city too.
        city.Main.CityDataSelectSystem.SetHeroActive(2011, false);
        // The change is looked for only after a second of play. Hero 2011 is the one whose key in
        // heroes is 2101.
        city.Play(1);
        Assert.Equal([2102, 2103, 2104, 2105, 2106], heroes.Keys.Order());
        city.Main.CityDataSelectSystem.SetHeroActive(2011, true);
        city.Play(1);
        Assert.Equal(6, heroes.Count);
        Assert.Empty(city.Errors);
    }

    [Fact]
    public void A_grown_city_lives_without_making_garbage()
    {
        using var city = new City();
        city.Grow();
        city.World.PlaySpeed = 1;
        var least = long.MaxValue;
        for (var second = 0; second < 10; second++)
        {
            var before = GC.GetAllocatedBytesForCurrentThread();
            for (var frame = 0; frame < 60; frame++)
                FrameLoop.Run();
            // The round with the least garbage counts, so a rare allocation is forgiven; the test
            // fails only if all ten rounds of 60 frames allocate.
            least = Math.Min(least, GC.GetAllocatedBytesForCurrentThread() - before);
        }
        Assert.Equal(0, least);
    }

    internal static void DoAllThatIsPossible(City city, bool isWasteful = false)
    {
        // Finished work is taken over and goods are collected first, so that this same round can
        // already spend them.
        city.TakeOver();
        city.Collect();
        if (!isWasteful)
            Repair(city);
        Study(city);
        Build(city);
        if (!isWasteful)
            return;
        Repair(city);
        BuyMaterials(city);
        // Heaps are what is left to somebody who has nothing.
        foreach (var heap in city.Buildings.Where(kind => kind / 100 is 10131 or 10132))
            city.Main.SearchDebrisPiles(city[heap]);
    }

    /// <summary>Whoever has neither steel nor works that make it gets some for coins.</summary>
    private static void BuyMaterials(City city)
    {
        foreach (var goods in city.Find<ShopDBModelGen>().Values.Where(goods => goods.Id is SteelCart or StoneCart))
        {
            var materials = ItemDBModelGen.ReadResItemByString(goods.Reward)[0];
            // The order matters: coins are paid only if fewer than 100 of the material are left,
            // and the material is given only if the payment succeeded.
            if (city.Items.GetItemNum(materials.Key) < 100 && city.Main.UseCityResources([new(goods.BuyItemId, goods.BuyItemCount)], 1))
                city.Give(materials.Key, materials.Num);
        }
    }

    private static void Repair(City city)
    {
        foreach (var kind in city.Buildings.Where(kind => kind % 100 == CityBuildingDataManager.SpecialLevel))
            city.Repair(kind);
    }

    /// <summary>Puts up whatever is allowed and can be paid, and raises the rest.</summary>
    private static void Build(City city)
    {
        var buildings = city.Find<CityBuildingDataManager>();
        var types = new List<CityBuildingInfo>();
        buildings.Select(null, null, types);
        foreach (var type in types.Where(type => type.Unlock && !type.BuildCurNumOver))
        {
            // At most one building of each type goes up in a round. The search for room comes
            // last, since it may walk over the whole map.
            if (buildings.GetBuildNeedResData(type.Key) is { } price && city.Main.CheckCityResources(price, 1) && FindRoom(city, City.SizeOf(type.Key)) is { } tile)
                city.Build(type.Key, tile);
        }
        // The institute is first in line for materials, because its level limits the studies; then
        // come the others from the lowest level up.
        foreach (var kind in city.Buildings.OrderBy(kind => kind / 100 == Institute ? 0 : kind % 100))
        {
            if (kind % 100 > 0 && kind % 100 < buildings.GetBuildLevelLimit(kind / 100) && buildings.GetUpgradeData(kind) != null)
                city.Upgrade(kind);
        }
    }

    private static void Study(City city)
    {
        var level = LevelOf(city, Institute);
        if (level == 0)
            return;
        // The building is looked up by type and level together, which is why a city without an
        // institute has left already.
        city.Main.CheckTechnologyTree(city[Institute * 100 + level], setNormal: true);
        var technologies = city.Find<TechnologyDataManager>();
        var open = new List<TechnologyInfo>();
        technologies.Select(null, null, open);
        open.RemoveAll(technology => !technology.IsUnlock || technology.IsStudied || technologies.GetTechnologyTreeEntityGen(technology.Key)!.InstituteLv > level);
        // Exists stops at the first technology whose study begins, so a round starts one at most.
        _ = open.Exists(technology => city.Study(technology.Key, Institute * 100 + level));
    }

    /// <summary>The highest level of a type; 0 without a finished one.</summary>
    internal static int LevelOf(City city, int type) =>
        city.Buildings.Where(kind => kind / 100 == type).Select(kind => kind % 100).DefaultIfEmpty().Max();

    /// <summary>The first free tiles of open ground.</summary>
    internal static int2? FindRoom(City city, int2 size)
    {
        // Goes row by row and returns the corner with the smallest x and y. The bounds let a
        // building touch the edge: with 10 cells and a width of 3, the last x tried is 7.
        var map = city.Main.Map;
        for (var y = 0; y + size.y <= map.Cells.y; y++)
        {
            for (var x = 0; x + size.x <= map.Cells.x; x++)
            {
                var isFree = true;
                for (var i = 0; i < size.x * size.y; i++)
                {
                    // Counts through the footprint with one index: for a width of 2, i = 3 is the
                    // tile at x + 1, y + 1.
                    var tile = map[x + i % size.x, y + i / size.x];
                    isFree &= tile->Layer == TileLayer.Field && tile->IsFree(city.World.Time.Frame);
                }
                if (isFree)
                    return new(x, y);
            }
        }
        return null;
    }

    /// <summary>
    /// Two visits count as equal when this text is equal, so whatever should count as progress must
    /// appear in it.
    /// </summary>
    private static string Describe(City city) =>
        $"{string.Join(" ", city.Buildings)}; steel {city.Items.GetItemNum(Steel)}, stone {city.Items.GetItemNum(Stone)}, coins {city.Items.GetItemNum(Coin)}";
}
