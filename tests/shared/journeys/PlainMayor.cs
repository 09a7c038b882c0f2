using Engine.Maths;
using Framework.World;
using Game.Data;

namespace Game.Tests;

/// <summary>A player of the city who does whatever he can, without much thought.</summary>
public static unsafe class PlainMayor
{
    public const int Institute = (int)BuildTypeId.Institute;

    /// <summary>Goods of the shop.</summary>
    private const int SteelCart = 101, StoneCart = 102;

    /// <summary>What opens the shop. Then the foreman says that it has carts for idle workers.</summary>
    private const int ShopLevel = LevelDataManger.FirstLevel + 2;

    public static void DoAllThatIsPossible(City city, bool isWasteful = false)
    {
        city.TakeOver();
        city.Collect();
        if (!isWasteful)
            Repair(city);
        Study(city);
        Build(city);
        if (isWasteful)
        {
            Repair(city);
            BuyMaterials(city);
        }
        else
            Shop(city);
        SearchHeaps(city);
    }

    /// <summary>What idle workers and an idle institute are waiting for.</summary>
    public static List<string> FindLacks(City city)
    {
        var lacks = new List<string>();
        if (FindWork(city) is { } work)
            lacks.Add($"{Describe(city, work) ?? "a study"} for a worker");
        if (FindStudyPrices(city) is { } studies)
            lacks.Add($"{Describe(city, studies) ?? "a higher institute"} for a study");
        return lacks;
    }

    /// <summary>What he lacks for the cheapest of these; null if there are none.</summary>
    private static string? Describe(City city, List<List<ItemInfo>> prices) => FindMissing(city, prices) is { } missing
        ? string.Join(" and ", missing.Select(item => city.Items.GetItemInfo(item.Key)!.Name)) : null;

    private static List<ItemInfo>? FindMissing(City city, List<List<ItemInfo>> prices) =>
        prices.MinBy(price => price.Sum(item => item.Num))?.FindAll(item => city.Items.GetItemNum(item.Key) < item.Num);

    /// <summary>The prices of all work that is allowed; null if no worker is idle.</summary>
    private static List<List<ItemInfo>>? FindWork(City city)
    {
        if (city.Main.FindRobotEntityNode(default) == null)
            return null;
        var buildings = city.Find<CityBuildingDataManager>();
        return [.. FindNewTypes(city).Select(type => buildings.GetBuildNeedResData(type.Key))
            .Concat(FindRises(city).Select(buildings.GetNeedResUpgradeData)).OfType<List<ItemInfo>>()];
    }

    /// <summary>The prices of all studies that are open; null if there is no idle institute.</summary>
    private static List<List<ItemInfo>>? FindStudyPrices(City city)
    {
        var technologies = city.Find<TechnologyDataManager>();
        return LevelOf(city, Institute) > 0 && technologies.CanStartStudy
            ? FindStudies(city).ConvertAll(study => technologies.GetTechnologyTreeEntityGen(study.Key)!.StudyUsedItem) : null;
    }

    /// <summary>Buys carts of steel and stone for whoever is idle, as the foreman says.</summary>
    private static void Shop(City city)
    {
        if (!city.Find<LevelDataManger>().GetLevelPassInfo(ShopLevel))
            return;
        while (FindNeededCart(city) is { } cart && city.Items.Buy(cart).IsDone)
        {
            Study(city);
            Build(city);
        }
    }

    private static ShopEntityGen? FindNeededCart(City city)
    {
        var needs = new[] { FindStudyPrices(city), FindWork(city) }.OfType<List<List<ItemInfo>>>()
            .SelectMany(prices => FindMissing(city, prices) ?? []).Select(item => item.Key).ToList();
        return FindCarts(city).Find(cart => needs.Contains(MaterialOf(cart)));
    }

    private static List<ShopEntityGen> FindCarts(City city) =>
        [.. city.Find<ShopDBModelGen>().Values.Where(goods => goods.Id is SteelCart or StoneCart)];

    private static int MaterialOf(ShopEntityGen cart) => ItemDBModelGen.ReadResItemByString(cart.Reward)[0].Key;

    /// <summary>Heaps are what is left to idle workers.</summary>
    private static void SearchHeaps(City city)
    {
        foreach (var heap in city.Buildings.Where(kind => BuildingIds.TypeOf(kind) is 10131 or 10132).Distinct())
        {
            if (!city.Main.TakeDebris(city[heap]).IsDone)
                city.Main.SearchDebrisPiles(city[heap]);
        }
    }

    /// <summary>Whoever has neither steel nor works that make it gets some for coins.</summary>
    private static void BuyMaterials(City city)
    {
        foreach (var cart in FindCarts(city).Where(cart => city.Items.GetItemNum(MaterialOf(cart)) < 100))
            city.Items.Buy(cart);
    }

    private static void Repair(City city)
    {
        foreach (var kind in city.Buildings.Where(BuildingIds.IsRuin))
            city.Repair(kind);
    }

    /// <summary>Puts up whatever is allowed and can be paid, and raises the rest.</summary>
    private static void Build(City city)
    {
        foreach (var type in FindNewTypes(city))
        {
            if (FindRoom(city, City.SizeOf(type.Key)) is { } tile)
                city.Build(type.Key, tile);
        }
        foreach (var kind in FindRises(city).OrderBy(kind => BuildingIds.TypeOf(kind) == Institute ? 0 : BuildingIds.LevelOf(kind)))
            city.Upgrade(kind);
    }

    private static List<CityBuildingInfo> FindNewTypes(City city)
    {
        var buildings = city.Find<CityBuildingDataManager>();
        var types = new List<CityBuildingInfo>();
        buildings.Select(null, null, types);
        return types.FindAll(type => buildings.CheckLimit(type.Key).IsDone);
    }

    /// <summary>The buildings that may be raised, and at which nobody works.</summary>
    private static List<int> FindRises(City city)
    {
        var buildings = city.Find<CityBuildingDataManager>();
        return city.Buildings.FindAll(kind => BuildingIds.LevelOf(kind) > 0 && buildings.CanRaise(kind)
            && city.Get<ConstructionState>(city[kind]).StateType == ConstructionStateType.Normal);
    }

    private static void Study(City city)
    {
        var institute = BuildingIds.At(Institute, LevelOf(city, Institute));
        _ = FindStudies(city).Exists(study => city.Study(study.Key, institute));
    }

    /// <summary>What the institute could study, if that could be paid.</summary>
    private static List<TechnologyInfo> FindStudies(City city)
    {
        var level = LevelOf(city, Institute);
        if (level == 0)
            return [];
        city.Main.CheckTechnologyTree(city[BuildingIds.At(Institute, level)], setNormal: true);
        var technologies = city.Find<TechnologyDataManager>();
        var open = new List<TechnologyInfo>();
        technologies.Select(null, null, open);
        return open.FindAll(technology => technology.IsUnlock && !technology.IsStudied
            && technologies.GetTechnologyTreeEntityGen(technology.Key)!.InstituteLv <= level);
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
                    var tile = map[x + i % size.x, y + i / size.x];
                    isFree &= tile->Layer == TileLayer.Field && tile->IsFree(city.World.Time.Frame);
                }
                if (isFree)
                    return new(x, y);
            }
        }
        return null;
    }
}
