using Engine.Content;
using Engine.Drawing;
using Framework.Combat;
using Framework.World;

namespace Game.Data;

// These records hold what screens show about heroes, buildings, bosses and their skills. They are filled by other code, and two are equal
// if they show the same.

public class CombatHeroInfo(int id)
{
    /// <summary>The id of the hero's config.</summary>
    public int Key = id;

    public string Name = "";
    public CharacterCareer Career;
    public CharacterRace Race;
    public AssetReference<Sprite>? IconAssets;
    public EntityDataAssetReference? heroAsset;

    public CombatHeroInfo(CombatHeroInfo other) : this(other.Key)
    {
        Name = other.Name;
        Career = other.Career;
        Race = other.Race;
        IconAssets = other.IconAssets;
        heroAsset = other.heroAsset;
    }

    /// <summary>Reads the hero's name, icon and classes from his kind.</summary>
    public void Describe(EntityData kind)
    {
        var description = kind.Read<EntityDescription>();
        Name = description is { Name.Length: > 0 } ? description.Name : kind.Name;
        IconAssets = description?.Icon;
        var classifies = kind.Read<EntityStaticWrapper>()?.Classifies ?? [];
        Career = classifies.OfType<CharacterCareerSegment>().FirstOrDefault()?.Value ?? default;
        Race = classifies.OfType<CharacterRaceSegment>().FirstOrDefault()?.Value ?? default;
    }

    /// <summary>Compares everything except the icons.</summary>
    public override bool Equals(object? obj) => obj is CombatHeroInfo other && other.GetType() == typeof(CombatHeroInfo)
        && (Key, Name, Career, Race) == (other.Key, other.Name, other.Career, other.Race) && ReferenceEquals(heroAsset, other.heroAsset);

    public override int GetHashCode() => Key;
}

public class BuildingInfo(int id)
{
    /// <summary>The id of the building's config.</summary>
    public int Key = id;

    public string Name = "";
    public string Desc = "";
    public AssetReference<Sprite>? IconAssets;
    public AssetReference<Sprite>? CardAssets;
    public CharacterCareer Career;
    public CharacterRace Race;
    public EntityDataAssetReference? buildAsset;

    public BuildingInfo(BuildingInfo other) : this(other.Key)
    {
        Name = other.Name;
        Desc = other.Desc;
        IconAssets = other.IconAssets;
        CardAssets = other.CardAssets;
        Career = other.Career;
        Race = other.Race;
        buildAsset = other.buildAsset;
    }

    /// <summary>Reads the building's name and icon from its kind.</summary>
    public void Describe(EntityData kind)
    {
        if (kind.Read<EntityDescription>() is not { } description)
            return;
        Name = description.Name;
        IconAssets = description.Icon;
    }

    public override bool Equals(object? obj) => obj is BuildingInfo other && other.GetType() == typeof(BuildingInfo)
        && (Key, Name, Desc, Career, Race) == (other.Key, other.Name, other.Desc, other.Career, other.Race)
        && ReferenceEquals(IconAssets, other.IconAssets) && ReferenceEquals(CardAssets, other.CardAssets)
        && ReferenceEquals(buildAsset, other.buildAsset);

    public override int GetHashCode() => Key;
}

public class BossInfo(int id)
{
    public int Key = id;
    public string Name = "";
    public AssetReference<Sprite>? IconAsset;
    public List<SkillIntroduction> SkillIntroductions = [];

    /// <summary>Copies the record, including the list of skills.</summary>
    public BossInfo(BossInfo other) : this(other.Key)
    {
        Name = other.Name;
        IconAsset = other.IconAsset;
        SkillIntroductions.AddRange(other.SkillIntroductions);
    }
}

/// <summary>The description of a skill, for one line of a screen.</summary>
public class HighestLevelSkillDescription
{
    public string Name = "";
    public AssetReference<Sprite>? Icon;
    public string Desc = "";
    public bool UnLock;
    public bool IsNew;
}

public enum PropertyDescriptionState { Attack, Interval }

/// <summary>The description of a building's property, for one line of a screen.</summary>
public class PropertyDescription
{
    public PropertyDescriptionState Property;
    public string Desc = "";
}

/// <summary>An item and the amount that is used.</summary>
public class ItemUsageNum
{
    /// <summary>The item's id.</summary>
    public int ID;

    public int Num;
}
