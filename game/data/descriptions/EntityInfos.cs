using Engine.Content;
using Engine.Drawing;
using Framework.Combat;
using Framework.World;

namespace Game.Data;

// What screens show of heroes, buildings, bosses and their skills. Others fill these records; two of them are equal where they tell the same.

public class CombatHeroInfo(int id)
{
    /// <summary>The number of the hero's kind.</summary>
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

    /// <summary>Whatever their icons are.</summary>
    public override bool Equals(object? obj) => obj is CombatHeroInfo other && other.GetType() == typeof(CombatHeroInfo)
        && (Key, Name, Career, Race) == (other.Key, other.Name, other.Career, other.Race) && ReferenceEquals(heroAsset, other.heroAsset);

    public override int GetHashCode() => Key;
}

public class BuildingInfo(int id)
{
    /// <summary>The number of the building's kind.</summary>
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

    public override bool Equals(object? obj) => obj is BuildingInfo other && other.GetType() == typeof(BuildingInfo)
        && (Key, Name, Desc, Career, Race) == (other.Key, other.Name, other.Desc, other.Career, other.Race)
        && ReferenceEquals(IconAssets, other.IconAssets) && ReferenceEquals(CardAssets, other.CardAssets) && ReferenceEquals(buildAsset, other.buildAsset);

    public override int GetHashCode() => Key;
}

public class BossInfo(int id)
{
    public int Key = id;
    public string Name = "";
    public AssetReference<Sprite>? IconAsset;
    public List<SkillIntroduction> SkillIntroductions = [];

    /// <summary>Has a list of its own.</summary>
    public BossInfo(BossInfo other) : this(other.Key)
    {
        Name = other.Name;
        IconAsset = other.IconAsset;
        SkillIntroductions.AddRange(other.SkillIntroductions);
    }
}

/// <summary>A line about a skill.</summary>
public class HighestLevelSkillDescription
{
    public string Name = "";
    public AssetReference<Sprite>? Icon;
    public string Desc = "";
    public bool UnLock;
    public bool IsNew;
}

public enum PropertyDescriptionState { Attack, Interval }

/// <summary>A line about what a building can do.</summary>
public class PropertyDescription
{
    public PropertyDescriptionState Property;
    public string Desc = "";
}

/// <summary>Some of an item that something uses.</summary>
public class ItemUsageNum
{
    /// <summary>The item's id.</summary>
    public int ID;

    public int Num;
}
