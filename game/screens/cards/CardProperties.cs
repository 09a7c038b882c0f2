using System.Globalization;
using Engine.Motion;
using Framework.Assets;
using Game.Data;

namespace Game.Screens;

public enum CardPropertyType { Hitpoints, Damage, Defence, DamagePerSecond, Range, HitSpeed, Speed, Limits }

[Flags]
public enum CardPropertyTypeFilter
{
    Everything = -1,
    Nothing = 0,
    Hitpoints = 1,
    Damage = 2,
    Defence = 4,
    DamagePerSecond = 8,
    Range = 16,
    HitSpeed = 32,
    Speed = 64,
    Limits = 128,
}

/// <summary>A number of a card, formatted for display.</summary>
public class BasePropertyInfoItem
{
    /// <summary>The icon's GUID.</summary>
    public string PropertyIconAsset = "";

    public string PropertyName = "";

    /// <summary>The value, followed by what the next level adds.</summary>
    public string PropertyData = "";

    /// <summary>What was shown before; a whole number counts up from there. Null if nothing was.</summary>
    public string? OldData;

    /// <summary>Whether the next level adds something.</summary>
    public bool IsUpgrade;
}

/// <summary>Lists the numbers of cards as screens show them.</summary>
public static class CardProperties
{
    /// <summary>The text in the table for units that attack all enemies.</summary>
    private const string NoLimits = "NULL";

    /// <summary>The limits below which speeds are called slow and middle.</summary>
    private const float Slow = 2.5f, MiddleSpeed = 4;

    /// <summary>The name of each property, and the key of its icon.</summary>
    private static readonly (string Name, string Icon)[] Looks =
    [
        ("生命", "Hitpoints"), ("攻击", "Damage"), ("防御", "Defence"), ("每秒攻击", "Damage Per Second"),
        ("射程", "Range"), ("攻击间隔", "Hit Speed"), ("移动速度", "Speed"), ("攻击范围", "Limits"),
    ];

    /// <summary>Lists the numbers of a card at its current level, with what some further levels add.</summary>
    public static List<BasePropertyInfoItem> List(
        CardDataManager cards, CommonResManger icons, PlayerCardInfo card, CardPropertyTypeFilter filter, int upgradeCount)
    {
        var level = card.PlayerData.CardLevel;
        var now = cards.GetCardNumber(card.Key, level) ?? throw new KeyNotFoundException($"The card {card.Key} has no level {level}.");
        var next = upgradeCount < 1 ? now : cards.GetCardNumber(card.Key, level + upgradeCount) ?? throw new Exception("满级情况下进入了升级界面,需排查");
        return List(icons, now, next, filter);
    }

    /// <param name="icons">The source of the icons.</param>
    /// <param name="now">The current numbers of the card.</param>
    /// <param name="next">The numbers to compare with. Better ones are shown as gains.</param>
    /// <param name="filter">The wanted properties. Those that the card lacks are left out.</param>
    public static List<BasePropertyInfoItem> List(
        CommonResManger icons, CardNumberEntityGen now, CardNumberEntityGen next, CardPropertyTypeFilter filter)
    {
        var rows = new List<BasePropertyInfoItem>(Looks.Length);
        Add(CardPropertyType.Hitpoints, now.MAX_HP_1 > 0, Whole(now.MAX_HP_1), Rise(now.MAX_HP_1, next.MAX_HP_1));
        Add(CardPropertyType.Damage, now.Attack_1 > 0, Whole(now.Attack_1), Rise(now.Attack_1, next.Attack_1));
        Add(CardPropertyType.Defence, now.Defence > 0, Whole(now.Defence), Rise(now.Defence, next.Defence));
        Add(CardPropertyType.DamagePerSecond, now.Attack_1 > 0 && now.AttackTime > 0,
            Whole(PerSecond(now)), Rise(PerSecond(now), PerSecond(next)));
        Add(CardPropertyType.Range, now.Range > 0, now.RangeName);
        Add(CardPropertyType.HitSpeed, now.AttackTime > 0, now.AttackTime.ToString("0.0", CultureInfo.InvariantCulture),
            next.AttackTime < now.AttackTime ? Gain('-', now.AttackTime, next.AttackTime) : "");
        Add(CardPropertyType.Speed, now.Speed > 0, now.Speed < Slow ? "慢" : now.Speed < MiddleSpeed ? "中" : "快");
        Add(CardPropertyType.Limits, now.Limits != NoLimits, now.Limits);
        return rows;

        void Add(CardPropertyType type, bool isThere, string value, string gain = "")
        {
            if (!isThere || ((int)filter >> (int)type & 1) == 0)
                return;
            var (name, icon) = Looks[(int)type];
            rows.Add(new()
            {
                PropertyIconAsset = icons.Get("Property", icon),
                PropertyName = name,
                PropertyData = value + gain,
                IsUpgrade = gain.Length > 0,
            });
        }
    }

    private static float PerSecond(CardNumberEntityGen numbers) =>
        numbers.AttackTime > 0 ? MathF.Truncate(numbers.Attack_1 / numbers.AttackTime) : 0;

    private static string Whole(float value) => value.ToString("0", CultureInfo.InvariantCulture);

    private static string Rise(float now, float next) => next > now ? Gain('+', next, now) : "";

    /// <summary>The difference as a decimal number, so that 0.8 and 0.75 differ by 0.05 without a rounding error.</summary>
    private static string Gain(char sign, float larger, float smaller) =>
        string.Create(CultureInfo.InvariantCulture, $"<color=green>{sign}{(decimal)larger - (decimal)smaller:0.#######}</color>");
}

public class BasePropertyInfoItemBusiness : BasePropertyInfoItemBusinessBase<BasePropertyInfoItem>
{
    protected override void OnRefresh()
    {
        base.OnRefresh();
        m_PropertyName.Text = data!.PropertyName;
        m_Icon.Asset = data.PropertyIconAsset;
        m_Data.Text = data.PropertyData;
    }
}

/// <summary>A number of a card, which is highlighted if the next levels improve it.</summary>
public class BasePropertyInfoItem2Business : BasePropertyInfoItem2BusinessBase<BasePropertyInfoItem>
{
    private const float CountSeconds = 0.6f;

    private Tween? _counting;

    protected override void OnRefresh()
    {
        base.OnRefresh();
        _counting?.Kill();
        m_PropertyName.Text = data!.PropertyName;
        m_Icon.Asset = data.PropertyIconAsset;
        m_Data.Text = m_UpgradeData.Text = data.PropertyData;
        m_UpgradeRect.Active = data.IsUpgrade;
        m_Data.Active = !data.IsUpgrade;
        var (number, gain) = Split(data.PropertyData);
        if (data.OldData != null && int.TryParse(Split(data.OldData).Number, out var old) && int.TryParse(number, out var now) && old < now)
            _counting = Tween.Run(old, now, CountSeconds, value => m_Data.Text = m_UpgradeData.Text = Digits.Of((int)value) + gain);
    }

    protected override void OnEnd()
    {
        _counting?.Kill();
        base.OnEnd();
    }

    /// <summary>The number, and the gain that follows it in another colour.</summary>
    private static (string Number, string Gain) Split(string text)
    {
        var end = text.IndexOf('<', StringComparison.Ordinal);
        return end < 0 ? (text, "") : (text[..end], text[end..]);
    }
}
