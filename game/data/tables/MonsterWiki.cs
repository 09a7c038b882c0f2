using System.Globalization;
using System.Text.RegularExpressions;

namespace Game.Data;

public partial class MonsterWikiEntityGen
{
    public List<string> Advantages =>
        new List<string> { Advantage1, Advantage2, Advantage3 }.FindAll(advantage => advantage.Length > 0);

    /// <summary>The cards that help against the enemy. The text about that has their ids in braces, in place of their names.</summary>
    public List<int> CounterCards => [.. CardPlace().Matches(Counter).Select(ReadCard)];

    public string GetAttackType() => AttackType switch { 1 => "近战", 2 => "远程", _ => "" };

    /// <summary>Says what helps against the enemy. Of several cards, those are left out that the player doesn't have yet.</summary>
    public string GetCounter(CardBaseInfoDBModelGen cards, Predicate<int> isOwned) => CardRow().Replace(Counter, row =>
    {
        var all = CardPlace().Matches(row.Value).Select(ReadCard).ToList();
        var named = all.Exists(isOwned) ? all.FindAll(isOwned) : all;
        var names = named.ConvertAll(card => cards.GetData(card)?.Name ?? "");
        return names is [.. var first, var last] && first.Count > 0 ? $"{string.Join('、', first)}和{last}" : names[0];
    });

    private static int ReadCard(Match place) => int.Parse(place.Groups[1].ValueSpan, CultureInfo.InvariantCulture);

    /// <summary>"{2002}、{2007}和{2003}"</summary>
    [GeneratedRegex(@"\{\d{1,9}\}([、和]\{\d{1,9}\})*")]
    private static partial Regex CardRow();

    [GeneratedRegex(@"\{(\d{1,9})\}")]
    private static partial Regex CardPlace();
}
