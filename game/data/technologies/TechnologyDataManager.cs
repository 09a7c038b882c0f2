using System.Globalization;
using Framework.Base;
using Framework.Services;

namespace Game.Data;

[Flags]
public enum TechnologyState { None = 1, Unlock = 2, Studying = 6, Studied = 10 }

/// <summary>The player's progress in a technology.</summary>
public class TechnologyInfo : ISavedRecord<TechnologyInfo>, IComparable<TechnologyInfo>
{
    /// <summary>The technology's id.</summary>
    public int Key { get; set; }

    public TechnologyState State = TechnologyState.None;

    /// <summary>The seconds of study so far.</summary>
    public int Progress;

    public bool IsUnlock => State.HasFlag(TechnologyState.Unlock);

    public bool IsStudied => State.HasFlag(TechnologyState.Studied);

    public int CompareTo(TechnologyInfo? other) => Key.CompareTo(other?.Key ?? 0);

    /// <summary>Reads a text that <see cref="ToString"/> has written; null for any other text.</summary>
    public static TechnologyInfo? Read(string text) =>
        text.Split('|') is [var key, var state, var progress, ..] && Cells.TryRead(key, out int id)
            && Enum.TryParse<TechnologyState>(state, out var value) && Cells.TryRead(progress, out int seconds)
            ? new() { Key = id, State = value, Progress = seconds }
            : null;

    /// <summary>The text form for saves.</summary>
    public override string ToString() => string.Create(CultureInfo.InvariantCulture, $"{Key}|{State}|{Progress}");
}

public class TechnologyStudiedFilter : IDataFilter<TechnologyInfo>
{
    public bool Pass(TechnologyInfo data) => data.IsStudied;
}

public class TechnologyDataManagerWrapper : ConfigurableComponentWrapper<TechnologyDataManager>;

/// <summary>
/// Manages the player's progress in the tree of technologies, and applies their effects. Only one technology can be studied at a time.
/// </summary>
public class TechnologyDataManager() : SavedDataManager<TechnologyInfo, TechnologyDataManager>(LocalSaveName)
{
    private const string LocalSaveName = "L_TechnologyInfos";
    private const int Nothing = -1;

    /// <summary>The level of the institute that a new player builds.</summary>
    private const int FirstStorey = 1;

    private TechnologyTreeDBModelGen _tree = null!;
    private CityBuildingDataManager _buildings = null!;
    private ItemDataManager _items = null!;

    /// <summary>The id of the technology that is being studied, or -1.</summary>
    public int NowTechnologyID { get; set; } = Nothing;

    public bool CanStartStudy => NowTechnologyID < 0;

    public override void OnStart()
    {
        base.OnStart();
        _tree = Context.Require<TechnologyTreeDBModelGen>();
        _buildings = Context.Require<CityBuildingDataManager>();
        _items = Context.Require<ItemDataManager>();
        GetTechnologyInfoFormLocal();
    }

    /// <summary>Loads everything anew.</summary>
    public void GetTechnologyInfo() => GetTechnologyInfoFormLocal();

    public void GetTechnologyInfoFormLocal()
    {
        Clear(false);
        NowTechnologyID = Nothing;
        foreach (var id in _tree.TechnologyTreeNodeDic.Keys)
        {
            var info = Load(id) ?? new() { Key = id };
            if (info.State == TechnologyState.Studying)
                NowTechnologyID = id;
            Update(info, false);
        }
        if (this[_tree.TechnologyTree.Data!.Id] is { IsUnlock: false } root)
            UnLockTechnology(root.Key);
        // Some may be newer than the study that unlocks them, or their records were damaged.
        foreach (var (id, node) in _tree.TechnologyTreeNodeDic)
        {
            if (!GetTechnologyPassInfo(id))
                continue;
            UnlockFollowers(node);
            Reopen(node.Data!);
        }
    }

    public void UnLockTechnology(int technologyId)
    {
        if (this[technologyId] is not { } info)
            return;
        info.State |= TechnologyState.Unlock;
        Update(info, true);
    }

    /// <summary>Starts a study. False if another one is running.</summary>
    public bool StartStudyTechnology(int technologyId)
    {
        if (!CanStartStudy || this[technologyId] is not { } info)
            return false;
        info.State = TechnologyState.Studying;
        NowTechnologyID = technologyId;
        Update(info, true);
        return true;
    }

    /// <summary>Sets the seconds of study so far. When the study time is reached, the technology is completed.</summary>
    public void SetStudyProgress(int technologyId, int progress)
    {
        if (this[technologyId] is not { } info || info.Progress == progress)
            return;
        info.Progress = progress;
        if (progress < GetTechnologyTreeEntityGen(technologyId)!.StudyTime)
            Update(info, true);
        else
            PassTechnology(technologyId);
    }

    /// <summary>Completes a technology and applies its effects, once.</summary>
    public void PassTechnology(int technologyId)
    {
        if (this[technologyId] is not { IsStudied: false } info)
            return;
        info.State = TechnologyState.Studied;
        if (_tree.TechnologyTreeNodeDic.TryGetValue(technologyId, out var node))
        {
            UnlockFollowers(node);
            Give(node.Data!);
        }
        if (technologyId == NowTechnologyID)
            NowTechnologyID = Nothing;
        Update(info, true);
        PlayerDataManger.Instance.Event(GAType.SUCCESS_STUDY_TECH, [technologyId.ToString(CultureInfo.InvariantCulture)]);
        if (_tree.Values.TrueForAll(other => other.InstituteLv != FirstStorey || GetTechnologyPassInfo(other.Id)))
            GuideMarks.TellOfInstitute();
    }

    public void PassCurTechnology() => PassTechnology(NowTechnologyID);

    /// <summary>Whether a technology was studied.</summary>
    public bool GetTechnologyPassInfo(int id) => this[id] is { IsStudied: true };

    public bool GetCurTechnologyPassInfo() => GetTechnologyPassInfo(NowTechnologyID);

    public TechnologyTreeEntityGen? GetTechnologyTreeEntityGen(int technologyId) => _tree.GetData(technologyId);

    /// <summary>The technology that must be studied before this one and isn't; null if there is none.</summary>
    public TechnologyTreeEntityGen? FindMissing(int technologyId) =>
        _tree.TechnologyTreeNodeDic[technologyId].Parent?.Data is { } parent && !GetTechnologyPassInfo(parent.Id) ? parent : null;

    public TechnologyInfo GetOrCreateInfo(int technologyId)
    {
        if (this[technologyId] is { } info)
            return info;
        info = new() { Key = technologyId };
        Update(info, true);
        return info;
    }

    private void UnlockFollowers(Tree<TechnologyTreeEntityGen?> technology)
    {
        foreach (var next in technology.Nodes)
            UnLockTechnology(next.Data?.Id ?? 0);
    }

    /// <summary>
    /// Opens buildings again whose records were damaged, and levels that the study has opened only since the player did it.
    /// </summary>
    private void Reopen(TechnologyTreeEntityGen technology)
    {
        if (_buildings.IsDamaged(technology.NewHouseId))
            OpenHouse(technology);
        if (technology.UnlockLevel > _buildings.GetBuildLevelLimit(technology.UpgradeHouseID))
            OpenLevel(technology);
    }

    private void Give(TechnologyTreeEntityGen technology)
    {
        OpenHouse(technology);
        OpenLevel(technology);
        _items.AddItems(ItemDBModelGen.ReadResItemByString(technology.StudiedAward));
    }

    private void OpenHouse(TechnologyTreeEntityGen technology)
    {
        if (!technology.NewHouse)
            return;
        if (_buildings.IsBuildUnlocked(technology.NewHouseId))
            _buildings.AddBuildLimit(technology.NewHouseId, 1);
        else
            _buildings.UnlockBuild(technology.NewHouseId);
    }

    private void OpenLevel(TechnologyTreeEntityGen technology)
    {
        if (technology.Upgrade)
            _buildings.SetBuildLevelLimit(technology.UpgradeHouseID, technology.UnlockLevel);
    }
}
