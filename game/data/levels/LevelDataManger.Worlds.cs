using Framework.App;
using Framework.Assets;
using Framework.Base;
using Framework.Ui;
using Framework.World;

namespace Game.Data;

// This part creates the snapshots for the worlds of levels, the city and the map, and changes to their scenes.
public unsafe partial class LevelDataManger
{
    private const string CombatAssets = "CombatAsset";
    private const string LevelMap = "WorldMap";

    /// <summary>Stands for all hit points that a kind can have.</summary>
    private const int FullHealth = -1;

    private SnapshotManager? _snapshots;
    private CommonResManger? _shared;
    private MainCityAssetsManager? _city;
    private PlayerCityDataManager? _playerCity;
    private CityBuildingDataManager? _buildings;
    private RogueDataManager? _run;

    /// <summary>Creates the snapshot of a level; empty if there is no such level.</summary>
    public Snapshot GenerateCombatSnapshot(int id)
    {
        if (id < 1)
            return default;
        var row = Row(id);
        Log.Info($"============================进入第{id}关{(row.IsRogue ? "(Rogue)" : "")}===========================");
        if (row.MapId < 0)
            return default;
        using var builder = new SnapshotBuilder();
        var player = builder.NextInstance();
        builder.BeginWorld(row.MapId, player);
        builder.Add();
        var energy = row.IsRogue ? _run!.GetStartResource(row) : row.InitResource;
        AddPlayer(builder, "MainPlayer", player, new EntityResources { Hp = FullHealth, Mp = energy });
        var drops = FindAssets(row.DefaultDropAssetsSer).Where(drop => drop != 0)
            .Select((drop, index) => new WeightedSpawnEntityElement(drop, 1, index + 1)).ToArray();
        foreach (var giver in FindAssets(row.DefaultSpawnAssetsSer))
        {
            builder.Writer.Spawn(giver, builder.NextInstance(), player, default);
            builder.Writer.WriteList(drops);
            builder.Add();
        }
        NowChapterLevelID = id;
        return builder.Finish();
    }

    /// <summary>Creates the snapshot of the saved city, or of a new one.</summary>
    public Snapshot GenerateCitySnapshot()
    {
        _playerCity!.GetData();
        _buildings!.Recount(type => _playerCity.GetListWithTypeId(type).Count(building => !building.IsRuin));
        using var builder = new SnapshotBuilder();
        var player = builder.NextInstance();
        builder.BeginWorld(_city!.CityMapKey, player);
        builder.Writer.WriteList(Existing(_city.MainCityBuildingInfos, id => new BuildElement(id)));
        if (_playerCity.PlayerAllData == null)
        {
            UnLockBuild();
            builder.Writer.WriteList(Existing(_city.MainCityInitEntityInfos, id => new InitElement(id)));
        }
        builder.Add();
        AddPlayer(builder, "MainPlayer", player);
        return builder.Finish();
    }

    /// <inheritdoc cref="CityBuildingDataManager.UnlockFirst"/>
    public void UnLockBuild() => _buildings!.UnlockFirst();

    /// <summary>Creates the snapshot of the map on which the player chooses a level.</summary>
    public Snapshot GenerateLevelMapSnapshot()
    {
        using var builder = new SnapshotBuilder();
        var player = builder.NextInstance();
        builder.BeginWorld(_shared!.GetAssetIdentity("ChapterSectionLevel", "MapAsset"), player);
        builder.Add();
        AddPlayer(builder, "MapMainPlayer", player);
        return builder.Finish();
    }

    /// <summary>Whether the game contains the scene of the map.</summary>
    public bool HasLevelMap => SceneManager.Instance?.HasScene(LevelMap) == true;

    /// <summary>Changes to the map, or to the city if the game has no map.</summary>
    public void OpenLevelMap()
    {
        if (HasLevelMap)
            LoadScene(LevelMap, GenerateLevelMapSnapshot(), true);
        else
            OpenCity();
    }

    /// <summary>Changes to the map, which shows this level, or the last open one on the way to it.</summary>
    public void OpenLevelMap(int level)
    {
        while (GetLevelInfo(level) is { IsUnlock: false } && _rows!.GetFrontLevel(level) is { } front)
            level = front.Id;
        if (GetLevelInfo(level) is { IsUnlock: true })
        {
            NowChapterLevelID = level;
            CombatExit = true;
        }
        OpenLevelMap();
    }

    public void OpenCity() => LoadScene("City", GenerateCitySnapshot(), true);

    public void OpenLevel(int id, bool useLoadingPanel = true) => LoadScene("Combat", GenerateCombatSnapshot(id), useLoadingPanel);

    /// <summary>Changes to a scene, whose world starts with the snapshot.</summary>
    public void LoadScene(string sceneName, Snapshot snapshot, bool useLoadingPanel)
    {
        if (useLoadingPanel && UIKey.GetKey("CombatLoading") is { } loading)
            UIHelper.Show(Context, loading);
        _snapshots!.Push(snapshot);
        SceneManager.Instance!.FocusScene?.HandOverSound();
        SceneManager.Instance.RunAsync(sceneName);
        UiRoot.Instance?.SetBackgroundVisible(true);
    }

    private void FindServices()
    {
        _snapshots = Context.FindComponent<SnapshotManager>(true);
        _shared = Context.FindComponent<CommonResManger>(true);
        _city = Context.FindComponent<MainCityAssetsManager>(true);
        _playerCity = Context.FindComponent<PlayerCityDataManager>(true);
        _buildings = Context.FindComponent<CityBuildingDataManager>(true);
        _run = Context.FindComponent<RogueDataManager>(true);
    }

    private void AddPlayer(SnapshotBuilder builder, string kind, int player, EntityResources? resources = null)
    {
        builder.Writer.Spawn(_shared!.GetAssetIdentity(CombatAssets, kind), player, default, default, new(EntityCamp.CampA));
        if (resources is { } value)
            builder.Writer.Write(value);
        builder.Add();
    }

    /// <summary>The ids of the shared assets with these names, with 0 for missing ones.</summary>
    private IEnumerable<int> FindAssets(string names) =>
        names.Split('|', StringSplitOptions.RemoveEmptyEntries).Select(name => _shared!.GetAssetIdentity(CombatAssets, name));

    private static T[] Existing<T>(List<int> ids, Func<int, T> make) => [.. ids.Where(id => id is not (0 or -1)).Select(make)];
}
