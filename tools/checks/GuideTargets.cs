using Engine.Content;
using Engine.Objects;
using Framework.Ui;
using Game.Data;
using Game.Modes;

namespace Tools;

/// <summary>What guides point at or wait for is there: an element with this key on some screen, or a card with this number.</summary>
public sealed class GuideTargets : IContentCheck
{
    public IEnumerable<string> FindProblems(ContentFolder content)
    {
        var elements = FindAll<UniqueObject>(content).Select(element => element.Key).ToHashSet();
        // The number of the item stands behind them.
        var items = FindAll<UniqueListItemObject>(content).Select(item => item.ListItemKey).ToHashSet();
        var cards = FindCards(content);
        foreach (var (record, place) in content.Assets.SelectMany(source => source.Records))
        {
            if (FindElement(record) is var (field, key) && !elements.Contains(key) && !items.Contains(key.TrimEnd([.. "0123456789"])))
                yield return Refuse(place, field, $"no screen has an element {key}{Spelling.Suggest(key, elements.Concat(items))}");
            if (FindCard(record) is { } card && cards?.Contains($"{card}") == false)
                yield return Refuse(place, "PropId", $"no card has the prop {card}{Spelling.Suggest($"{card}", cards)}");
        }
    }

    private static string Refuse(AuthoredValue record, string field, string problem) => (record[field] ?? record).Error(problem).Message;

    private static List<T> FindAll<T>(ContentFolder content) where T : Component
    {
        var all = new List<T>();
        foreach (var source in content.Assets)
        {
            var inside = new List<T>();
            (source.Asset as GameObject)?.GetComponentsInChildren(inside, includeInactive: true);
            all.AddRange(inside);
        }
        return all;
    }

    /// <summary>The props of all cards; null where their table is missing or broken.</summary>
    private static HashSet<string>? FindCards(ContentFolder content) =>
        content.Find("CardBaseInfo") is { Kind: TableKind, Asset: not null } table
            ? [.. TableKind.ReadSheet(table.Bytes, table.File).Skip(2).SelectMany(row => row)
                .Where(cell => cell.Name == nameof(CardBaseInfoEntityGen.PropId)).Select(cell => cell.Text)]
            : null;

    private static (string Field, string Key)? FindElement(object record) => record switch
    {
        PointAtElement hint => (nameof(hint.Key), hint.Key),
        IsUniqueUIActive shown => (nameof(shown.UniqueUIKey), shown.UniqueUIKey),
        SetUniqueUIActive changed => (nameof(changed.UniqueUIKey), changed.UniqueUIKey),
        ShowDialogUI { FromTransformKey.Value.Length: > 0 } talk => (nameof(talk.FromTransformKey), talk.FromTransformKey.Value),
        _ => null,
    };

    private static int? FindCard(object record) => record switch
    {
        PointAtCard hint => hint.PropId,
        IsPropUsed used => used.PropId,
        RefreshPropById given => given.PropId.Value,
        _ => null,
    };
}
