namespace Game.Data;

public partial class BuffSkillInfoEntityGen
{
    public int SkillTargetType => SkillType;

    /// <summary>Whether units with these numbers gain anything by it: many buffs take effect only with certain blows.</summary>
    public bool Helps(CardNumberEntityGen card) => AttackTypes.Length == 0
        || card.Attackmode > 0 && ((int)card.Attackmode & Attackmode) == Attackmode
            && Cells.ReadNumbers(AttackTypes).Contains((int)card.AttackType);
}

public partial class CardBaseInfoEntityGen
{
    /// <summary>The ids of the card's bonds.</summary>
    public List<int> GetFetters() => Cells.ReadNumbers(FettersIndex);
}

public partial class CardNumberEntityGen : UnitNumberRow
{
    /// <summary>The distances below which a range is called near and middle.</summary>
    private const float Near = 5, Middle = 20;

    /// <summary>The range as screens name it.</summary>
    public string RangeName => Range < Near ? "近" : Range < Middle ? "中" : "远";
}

public partial class CardSkillEntityGen
{
    public List<int> GetEntityIds() => Cells.ReadNumbers(EntityID);
}

public partial class CommonSkillLevelNeedsEntityGen
{
    /// <summary>The required items. An invalid entry becomes an item with the id -1.</summary>
    public List<ItemInfo> GetMaterials() => [.. Material.Split('|').Select(item => new ItemInfo(item))];
}

public partial class SkillNumberEntityGen
{
    public float[] GetNumbers() =>
    [
        Number0, Number1, Number2, Number3, Number4, Number5, Number6, Number7,
        Number8, Number9, Number10, Number11, Number12, Number13, Number14, Number15,
    ];
}
