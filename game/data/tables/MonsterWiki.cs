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

    /// <summary>Says what helps against the enemy.</summary>
    public string GetCounter(CardBaseInfoDBModelGen cards) =>
        CardPlace().Replace(Counter, place => cards.GetData(ReadCard(place))?.Name ?? "");

    private static int ReadCard(Match place) => int.Parse(place.Groups[1].ValueSpan, CultureInfo.InvariantCulture);

    [GeneratedRegex(@"\{(\d{1,9})\}")]
    private static partial Regex CardPlace();
}
