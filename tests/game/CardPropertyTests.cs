/*
 * Compares two sets of card numbers through CardProperties.List and checks the rows' wording,
 * order and upgrade mark.
 */
using Framework.Assets;
using Game.Data;
using Game.Screens;

namespace Game.Tests;

/// <summary>What screens write about the numbers of a card.</summary>
public class CardPropertyTests
{
    private const CardPropertyTypeFilter All = CardPropertyTypeFilter.Everything;

    /// <summary>
    /// The test picks these by index. The last leaves most numbers at zero, and their rows are
    /// expected to be missing, as is the range of targets for "NULL".
    /// </summary>
    private static readonly CardNumberEntityGen[] Levels =
    [
        new() { MAX_HP_1 = 1000, Attack_1 = 30, Defence = 5, Range = 5, AttackTime = 0.8f, Speed = 2.5f, Limits = "地面" },
        new() { MAX_HP_1 = 900, Attack_1 = 30, AttackTime = 0.9f, Limits = "NULL" },
        new() { MAX_HP_1 = 1235567, Attack_1 = 30.5f, Defence = 5, Range = 9, AttackTime = 0.75f, Speed = 4, Limits = "NULL" },
        new() { Attack_1 = 30, Range = 20, Limits = "NULL" },
    ];

    /// <summary>
    /// Attacks per second are cut to whole numbers: 30 / 0.8 = 37.5 gives 37 and 30.5 / 0.75 =
    /// 40.67 gives 40, hence "37+3". Fewer hitpoints, 900 after 1000, add nothing to the row.
    /// </summary>
    [Theory]
    [InlineData(All, 0, 0, "生命 1000", "攻击 30", "防御 5", "每秒攻击 37", "射程 中", "攻击间隔 0.8", "移动速度 中", "攻击范围 地面")]
    [InlineData(All & ~CardPropertyTypeFilter.Limits, 0, 2,
        "生命 1000+1234567", "攻击 30+0.5", "防御 5", "每秒攻击 37+3", "射程 中", "攻击间隔 0.8-0.05", "移动速度 中")]
    [InlineData(CardPropertyTypeFilter.Hitpoints | CardPropertyTypeFilter.Damage, 0, 1, "生命 1000", "攻击 30")]
    [InlineData(All, 2, 2, "生命 1235567", "攻击 31", "防御 5", "每秒攻击 40", "射程 中", "攻击间隔 0.8", "移动速度 快")]
    [InlineData(All, 3, 3, "攻击 30", "射程 远")]
    public void A_row_tells_the_value_and_what_gets_better(CardPropertyTypeFilter filter, int now, int next, params string[] rows)
    {
        var list = CardProperties.List(new CommonResManger(), Levels[now], Levels[next], filter);
        Assert.Equal(rows,
            list.Select(row => $"{row.PropertyName} {row.PropertyData.Replace("<color=green>", "").Replace("</color>", "")}"));
        // The colour was stripped above only for comparing, so here it still shows which rows
        // promise a gain.
        Assert.All(list, row => Assert.Equal(row.PropertyData.Contains("green"), row.IsUpgrade));
    }
}
