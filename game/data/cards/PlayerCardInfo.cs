using Framework.Assets;
using Framework.Base;

namespace Game.Data;

/// <summary>A card as the player has it.</summary>
public class PlayerCardInfo : IDataElement<int>
{
    /// <summary>The card's id.</summary>
    public int Key { get; set; }

    public CardBaseInfo CardBaseInfo = null!;

    /// <summary>0: never in a formation, and counted nowhere. 2: in the formation with which a player begins.</summary>
    public int UseInFormation;

    public MainPlayerCardData PlayerData = null!;
}

/// <summary>What the table says about a card.</summary>
public class CardBaseInfo(CardBaseInfoEntityGen row)
{
    public string Name = row.Name;
    public string Desc = row.RoleDesc;

    /// <summary>The kind of entity that the card is in the player's hand.</summary>
    public int PropID = row.PropId;

    /// <summary>The item that raising the card costs, beside its experience.</summary>
    public int MoneyID = row.MoneyID;

    /// <summary>The item that is the card's experience.</summary>
    public int ExpID = row.ExpID;

    public int Feature = row.Feature;

    /// <summary>In build energy.</summary>
    public int Cost = row.Cost;

    public int Quality = row.Quality;

    // The GUIDs of pictures and model; empty where there is none.
    public string IconAssets = row.IconAssets.AssetGuid();
    public string SmallIconAssets = row.SmallIconAssets.AssetGuid();
    public string ModelAssets = row.ModelAssets.AssetGuid();

    public float ShowModelScale = row.ShowModelScale;
    public float ShowModelRotateY = row.ShowModelRotateY;
    public List<int> Skills = Cells.ReadNumbers(row.Skills);

    /// <summary>The units that the card brings besides its own.</summary>
    public List<int> Childrens = Cells.ReadNumbers(row.Childrens);
}

/// <summary>What is saved of a card.</summary>
public class MainPlayerCardData
{
    public int CardLevel = 1;

    /// <summary>By the ids of the skills.</summary>
    public Dictionary<int, int> SkillLevel = [];

    public bool HaveCard;

    /// <summary>Screens sort by it.</summary>
    public int CurCardFragmentCount;
}

/// <summary>How far the experience that a player has would raise a card.</summary>
public struct CardUpgradeResult
{
    public bool CanUpgrade;

    /// <summary>The card has no further level.</summary>
    public bool IsMax;

    /// <summary>By how many levels.</summary>
    public int UpgradeCount;
}

public struct HaveCardFilter : IDataFilter<PlayerCardInfo>
{
    public readonly bool Pass(PlayerCardInfo data) => data.PlayerData.HaveCard;
}

/// <summary>The player's cards of at least some level.</summary>
public struct CardUpgradeLevelWithCountFilter : IDataFilter<PlayerCardInfo>
{
    public int targetLevel;

    public readonly bool Pass(PlayerCardInfo data) => data.PlayerData.HaveCard && data.PlayerData.CardLevel >= targetLevel;
}

/// <summary>The player's cards of one quality.</summary>
public struct UnlockCardCountWithQualityFilter : IDataFilter<PlayerCardInfo>
{
    public int targetQuality;

    public readonly bool Pass(PlayerCardInfo data) => data.CardBaseInfo.Quality == targetQuality && data.PlayerData.HaveCard;
}
