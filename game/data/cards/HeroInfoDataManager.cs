/*
 * Keeps which heroes are unlocked, which are still new and which one is selected, in Preferences
 * instead of the player's save. OnStart makes an entry for each row of the hero table and then
 * lays the saved flags over them. From then on the entries in memory lead: each method that
 * changes a flag or the selection writes the whole state back at once.
 */
using Engine.Machine;
using Framework.Base;

namespace Game.Data;

/// <summary>A hero, and whether the player has it.</summary>
public class TowerHeroInfo(int key) : IDataElement<int>, IDatacompare<TowerHeroInfo>
{
    public int Key { get; set; } = key;

    public bool IsHave;

    /// <summary>Whether the player hasn't looked at the hero yet.</summary>
    public bool IsNew;

    /// <summary>
    /// Orders by ascending key, with null before any hero.
    /// </summary>
    public int Compare(TowerHeroInfo? x, TowerHeroInfo? y) =>
        ReferenceEquals(x, y) ? 0 : x == null ? -1 : y == null ? 1 : x.Key.CompareTo(y.Key);
}

public class HeroInfoDataManagerWrapper : ConfigurableComponentWrapper<HeroInfoDataManager>;

/// <summary>Manages the heroes that were unlocked on this machine, and the selected one.</summary>
public class HeroInfoDataManager : DataManager<int, TowerHeroInfo>, IConfigurableComponent
{
    public const string HeroInfoSaveName = "HeroInfo";
    public const string CurHeroInfoSaveName = "CurHeroInfo";

    private const int NoHero = -1;

    private HeroInfoDBModelGen _heroes = null!;

    /// <summary>The id of the selected hero, or -1.</summary>
    public int CurHero { get; private set; } = NoHero;

    public override void OnStart()
    {
        base.OnStart();
        _heroes = Context.Require<HeroInfoDBModelGen>();
        GetLocalData();
    }

    public override void OnEnd()
    {
        base.OnEnd();
        SaveLocalData();
    }

    public HeroInfoEntityGen? GetHeroInfo(int heroId) => _heroes.GetData(heroId);

    /// <summary>Unlocks a hero.</summary>
    public void GetNewHero(int heroId)
    {
        if (this[heroId] is not { } hero)
            return;
        // Unlocking a hero again marks it as new again.
        hero.IsHave = hero.IsNew = true;
        SaveLocalData();
    }

    public void HeroNewClear(int heroId)
    {
        // Stops early for a hero that isn't new, so that repeated calls don't write to
        // Preferences.
        if (this[heroId] is not { IsNew: true } hero)
            return;
        hero.IsNew = false;
        SaveLocalData();
    }

    public void SelectHero(int heroId)
    {
        if (!Have(heroId))
            return;
        CurHero = heroId;
        SaveLocalData();
    }

    public void RemoveHero()
    {
        // Only the selection is dropped; the hero stays unlocked.
        CurHero = NoHero;
        SaveLocalData();
    }

    private void GetLocalData()
    {
        foreach (var row in _heroes.Values)
            Update(new(row.Id), false);
        var have = Preferences.Current.GetString(HeroInfoSaveName + "_Have");
        // Saved ids without a row in the table give null, which OfType drops. The next save then
        // leaves them out.
        foreach (var hero in Cells.ReadNumbers(have).Select(id => this[id]).OfType<TowerHeroInfo>())
            hero.IsHave = true;
        // The new marks count only if the list of unlocked heroes isn't empty.
        var isNew = have.Length > 0 ? Preferences.Current.GetString(HeroInfoSaveName + "_New") : "";
        foreach (var hero in Cells.ReadNumbers(isNew).Select(id => this[id]).OfType<TowerHeroInfo>())
            hero.IsNew = true;
        var chosen = Preferences.Current.GetInt(CurHeroInfoSaveName, NoHero);
        // A saved choice must pass the same test as in SelectHero, or none is selected.
        CurHero = Have(chosen) ? chosen : NoHero;
    }

    private void SaveLocalData()
    {
        var heroes = GetAll();
        Preferences.Current.SetString(HeroInfoSaveName + "_Have", Write(heroes.Where(hero => hero.IsHave)));
        Preferences.Current.SetString(HeroInfoSaveName + "_New", Write(heroes.Where(hero => hero.IsNew)));
        Preferences.Current.SetInt(CurHeroInfoSaveName, CurHero);
    }

    /// <summary>
    /// Ends each id with a bar: heroes 3 and 7 give "3|7|", no heroes an empty text.
    /// </summary>
    private static string Write(IEnumerable<TowerHeroInfo> heroes) => string.Concat(heroes.Select(hero => $"{hero.Key}|"));
}
