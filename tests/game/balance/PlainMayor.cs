/*
 * Plays one round of city life on the City passed in: it takes over, collects, studies, builds,
 * upgrades and repairs in a fixed order, and keeps nothing between calls. Studying and building
 * ask LevelOf and FindRoom what is possible, and do at most one thing per technology list,
 * building type or building, so a city grows over repeated calls.
 */
using Engine.Maths;
using Framework.World;
using Game.Data;

namespace Game.Tests;

/// <summary>A player of the city who does whatever he can, without much thought.</summary>
public static unsafe class PlainMayor
{
    public const int Institute = 10140;

    /// <summary>Goods of the shop.</summary>
    private const int SteelCart = 101, StoneCart = 102;

    public static void DoAllThatIsPossible(City city, bool isWasteful = false)
    {
        city.TakeOver();
        city.Collect();
        // A wasteful player comes to his ruins only after studying and building, and he alone goes
        // on to the shop and the heaps.
        if (!isWasteful)
            Repair(city);
        Study(city);
        Build(city);
        if (!isWasteful)
            return;
        Repair(city);
        BuyMaterials(city);
        // Heaps are what is left to somebody who has nothing.
        foreach (var heap in city.Buildings.Where(kind => BuildingIds.TypeOf(kind) is 10131 or 10132))
            city.Main.SearchDebrisPiles(city[heap]);
    }

    /// <summary>Whoever has neither steel nor works that make it gets some for coins.</summary>
    private static void BuyMaterials(City city)
    {
        foreach (var goods in city.Find<ShopDBModelGen>().Values.Where(goods => goods.Id is SteelCart or StoneCart))
        {
            // Only the first item of the reward counts: with 99 of it in stock one purchase is
            // made, with 100 none.
            var materials = ItemDBModelGen.ReadResItemByString(goods.Reward)[0];
            if (city.Items.GetItemNum(materials.Key) < 100)
                city.Items.Buy(goods);
        }
    }

    private static void Repair(City city)
    {
        foreach (var kind in city.Buildings.Where(BuildingIds.IsRuin))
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
            // The search for room comes last because it scans the map, and so runs only for what
            // has a price that can be paid.
            if (buildings.GetBuildNeedResData(type.Key) is { } price
                && city.Main.CheckCityResources(price, 1) && FindRoom(city, City.SizeOf(type.Key)) is { } tile)
                city.Build(type.Key, tile);
        }
        // The institute sorts as 0 and the others by level, so an institute at 5 comes before
        // buildings at 1 and 2. OrderBy has read the whole list before the first upgrade, so each
        // building gets one try.
        foreach (var kind in city.Buildings.OrderBy(kind => BuildingIds.TypeOf(kind) == Institute ? 0 : BuildingIds.LevelOf(kind)))
        {
            var level = BuildingIds.LevelOf(kind);
            if (level > 0 && level < buildings.GetBuildLevelLimit(BuildingIds.TypeOf(kind)) && buildings.GetUpgradeData(kind) != null)
                city.Upgrade(kind);
        }
    }

    private static void Study(City city)
    {
        var level = LevelOf(city, Institute);
        if (level == 0)
            return;
        city.Main.CheckTechnologyTree(city[BuildingIds.At(Institute, level)], setNormal: true);
        var technologies = city.Find<TechnologyDataManager>();
        var open = new List<TechnologyInfo>();
        technologies.Select(null, null, open);
        open.RemoveAll(technology =>
            !technology.IsUnlock || technology.IsStudied || technologies.GetTechnologyTreeEntityGen(technology.Key)!.InstituteLv > level);
        // Exists stops at the first study that succeeds, so no more than one is begun per call.
        _ = open.Exists(technology => city.Study(technology.Key, BuildingIds.At(Institute, level)));
    }

    /// <summary>The highest level of a type; 0 without a finished one.</summary>
    public static int LevelOf(City city, int type) =>
        city.Buildings.Where(kind => BuildingIds.TypeOf(kind) == type).Select(BuildingIds.LevelOf).DefaultIfEmpty().Max();

    /// <summary>The first free tiles of open ground.</summary>
    public static int2? FindRoom(City city, int2 size)
    {
        var map = city.Main.Map;
        for (var y = 0; y + size.y <= map.Cells.y; y++)
        {
            for (var x = 0; x + size.x <= map.Cells.x; x++)
            {
                var isFree = true;
                for (var i = 0; i < size.x * size.y; i++)
                {
                    // Counts through the rectangle row by row: with a size of 2 by 3, i = 3 is the
                    // tile at x + 1, y + 1. One tile that is taken or isn't open ground rules out
                    // the whole spot.
                    var tile = map[x + i % size.x, y + i / size.x];
                    isFree &= tile->Layer == TileLayer.Field && tile->IsFree(city.World.Time.Frame);
                }
                if (isFree)
                    return new(x, y);
            }
        }
        // Also reached when the size exceeds the map, as the loops then never run.
        return null;
    }
}
