using Framework.Assets;
using Framework.Base;

namespace Game.Data;

/// <summary>A card with the player's progress.</summary>
public class PlayerCardInfo : IDataElement<int>
{
    /// <summary>The card's id.</summary>
    public int Key { get; set; }

    public CardBaseInfo CardBaseInfo = null!;

    /// <summary>
    /// How the card is used in formations: 0 for never, which also excludes it from counts, and 2 for the formation of a new player.
    /// </summary>
    public int UseInFormation;

    public MainPlayerCardData PlayerData = null!;
}

/// <summary>The values of a card from the table.</summary>
public class CardBaseInfo(CardBaseInfoEntityGen row)
{
    public string Name = row.Name;
    public string Desc = row.RoleDesc;

    /// <summary>The id of the prop that represents the card in the player's hand.</summary>
    public int PropID = row.PropId;

    /// <summary>The id of the item that pays for levels, besides the experience.</summary>
    public int MoneyID = row.MoneyID;

    /// <summary>The id of the item that is the card's experience.</summary>
    public int ExpID = row.ExpID;

    public int Feature = row.Feature;

    /// <summary>The price in build energy.</summary>
    public int Cost = row.Cost;

    public int Quality = row.Quality;

    // The GUIDs of the pictures and the model; empty if there are none.
    public string IconAssets = row.IconAssets.AssetGuid();
    public string SmallIconAssets = row.SmallIconAssets.AssetGuid();
    public string ModelAssets = row.ModelAssets.AssetGuid();

    public float ShowModelScale = row.ShowModelScale;
    public float ShowModelRotateY = row.ShowModelRotateY;
    public List<int> Skills = Cells.ReadNumbers(row.Skills);

    /// <summary>The ids of the additional units that the card brings.</summary>
    public List<int> Childrens = Cells.ReadNumbers(row.Childrens);
}

/// <summary>The saved progress of a card.</summary>
public class MainPlayerCardData
{
    public int CardLevel = 1;

    /// <summary>The level of each skill, by the skill's id.</summary>
    public Dictionary<int, int> SkillLevel = [];

    public bool HaveCard;

    /// <summary>The number of the card's fragments, by which screens sort.</summary>
    public int CurCardFragmentCount;
}

/// <summary>How far the player's experience would raise a card.</summary>
public struct CardUpgradeResult
{
    public bool CanUpgrade;

    /// <summary>Whether the card has no next level.</summary>
    public bool IsMax;

    /// <summary>The number of levels.</summary>
    public int UpgradeCount;
}

public struct HaveCardFilter : IDataFilter<PlayerCardInfo>
{
    public readonly bool Pass(PlayerCardInfo data) => data.PlayerData.HaveCard;
}

/// <summary>Selects the player's cards with at least a certain level.</summary>
public struct CardUpgradeLevelWithCountFilter : IDataFilter<PlayerCardInfo>
{
    public int targetLevel;

    public readonly bool Pass(PlayerCardInfo data) => data.PlayerData.HaveCard && data.PlayerData.CardLevel >= targetLevel;
}

/// <summary>Selects the player's cards with a certain quality.</summary>
public struct UnlockCardCountWithQualityFilter : IDataFilter<PlayerCardInfo>
{
    public int targetQuality;

    public readonly bool Pass(PlayerCardInfo data) => data.CardBaseInfo.Quality == targetQuality && data.PlayerData.HaveCard;
}
