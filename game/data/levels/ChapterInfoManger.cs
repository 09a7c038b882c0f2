/*
 * Holds the authored chapters and sections and starts loading what the sections refer to. A
 * section database indexes its array by id on first use. The component takes over that index in
 * OnAsyncLoad, then walks the array once, queues each section's assets in the given group and
 * records their asset numbers per section. Heroes are gathered in one table across the sections,
 * and their details follow only when their assets arrive.
 */
using Engine.Content;
using Engine.Drawing;
using Engine.Objects;
using Framework.Assets;
using Framework.Base;
using Framework.Map;
using Framework.World;

namespace Game.Data;

[Authored]
public class Chapter
{
    public int Id;
    public string ChapterName = "";
    public string ChapterIndexName = "";
    public int SectionCount;
    public float2 Pos;
    public string DefIconAsset = "";
    public string SelIconAsset = "";
    public string LockIconAsset = "";
    public string UnLockIconAsset = "";
    public string CloudAsset = "";
}

public class ChapterDBSO : ScriptableAsset
{
    public Chapter[] Chapters = [];
}

/// <summary>
/// Numbering starts at 1, so a zeroed value names no type; ChapterSection therefore starts out as
/// Zombie.
/// </summary>
public enum ChapterSectionType { Zombie = 1, Rogue = 2 }

[Authored]
public class ChapterSection
{
    public int Id;
    public ChapterSectionType Type = ChapterSectionType.Zombie;
    public bool Unlock;
    public int MainChapterId;
    public int SectionIndex;
    public string Name = "";
    public AssetReference<Sprite>? DefIconAsset;
    public MapNodeAssetReference? MapAsset;
    public int BuildCountLimit = 6;
    public List<EntityDataAssetReference> DefaultDropAssets = [];
    public List<EntityDataAssetReference> DynamicDrops = [];
    public List<EntityDataAssetReference> HeroAssets = [];
    public float2 Pos;
    public float3 Playerpos;
    public int InitResource = 4;
    public int ResourceAddTimer = 3;
    public int ResourceAddNum = 1;
}

public class ChapterSectionDBSO : ScriptableAsset
{
    /// <summary>
    /// Built on the first read of ById and then kept, so later changes to ChapterSections don't
    /// reach it.
    /// </summary>
    private Dictionary<int, ChapterSection>? _byId;

    public ChapterSection[] ChapterSections = [];

    /// <summary>The sections by their ids. Of several with the same id the first counts.</summary>
    internal Dictionary<int, ChapterSection> ById =>
        _byId ??= ChapterSections.DistinctBy(section => section.Id).ToDictionary(section => section.Id);
}

public class ChapterInfoMangerWrapper : ConfigurableComponentWrapper<ChapterInfoManger>
{
    public ChapterDBSO? ChapterDbso;
    /// <summary>
    /// Must be set: lookups and loading both use it without a null check.
    /// </summary>
    public ChapterSectionDBSO ChapterSectionDbso = null!;
}

/// <summary>Loads the maps, drops and heroes of all sections, and lists them by section.</summary>
public class ChapterInfoManger : AssetLoadingComponent<ChapterInfoMangerWrapper>
{
    /// <summary>
    /// Empty until OnAsyncLoad; afterwards it is the database's own index and not a copy, so a
    /// change here also changes what GetChapterSection finds.
    /// </summary>
    public Dictionary<int, ChapterSection> ChapterSections { get; private set; } = [];
    public Dictionary<int, string> ChapterSectionNames { get; } = [];

    /// <summary>The asset numbers of the drops of each section, by its id.</summary>
    public Dictionary<int, List<int>> ChapterSectionDefaultDropInfos { get; } = [];

    /// <summary>The asset numbers of the heroes of each section, by its id.</summary>
    public Dictionary<int, List<int>> ChapterSectionHeroInfos { get; } = [];

    /// <summary>The heroes of all sections by their asset numbers.</summary>
    public Dictionary<int, CombatHeroInfo> HeroInfos { get; } = [];

    /// <summary>
    /// Asks the database directly, so it doesn't depend on OnAsyncLoad having run; an unknown id
    /// gives null.
    /// </summary>
    public ChapterSection? GetChapterSection(int id) => data.ChapterSectionDbso.ById.GetValueOrDefault(id);

    public override void OnAsyncLoad(IAsyncGroup group)
    {
        base.OnAsyncLoad(group);
        ChapterSections = data.ChapterSectionDbso.ById;
        foreach (var section in data.ChapterSectionDbso.ChapterSections)
        {
            ChapterSectionNames.Add(section.Id, section.Name);
            foreach (var drop in section.DefaultDropAssets)
                Load(drop, group);
            // Keeps order and repeats, so entry i belongs to DefaultDropAssets[i].
            ChapterSectionDefaultDropInfos.Add(section.Id, section.DefaultDropAssets.ConvertAll(drop => drop.GetAssetIdentity()));
            foreach (var hero in section.HeroAssets)
                AddHero(hero, group);
            ChapterSectionHeroInfos.Add(section.Id, section.HeroAssets.ConvertAll(hero => hero.GetAssetIdentity()));
            // A section may have no map.
            if (section.MapAsset.NotNull())
                Load(section.MapAsset, group);
        }
    }

    private void AddHero(EntityDataAssetReference asset, IAsyncGroup group)
    {
        var hero = new CombatHeroInfo(asset.GetAssetIdentity()) { heroAsset = asset };
        // Sections may share a hero: if two list the same asset, the second TryAdd fails, its new
        // object is dropped and no second load starts. Until the callback runs, the entry exists
        // but Describe hasn't filled it.
        if (HeroInfos.TryAdd(hero.Key, hero))
            Load(asset, group, kind => hero.Describe(kind.data));
    }
}
