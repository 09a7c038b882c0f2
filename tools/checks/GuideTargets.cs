/*
 * Checks what the tasks and conditions of guides refer to against the screens and tables of the
 * content. FindProblems first gathers all element keys, list item keys and table cells, then goes
 * through the records once and looks up their row numbers, element keys and card props.
 * FindElement and FindCard say which field of a record holds such a reference, and give null for
 * records without one.
 */
using Engine.Content;
using Engine.Objects;
using Framework.Ai;
using Framework.Ui;
using Game.Data;
using Game.Modes;
using Game.Screens;

namespace Tools;

/// <summary>What guides point at, say or wait for is there: an element with this key on some screen, or a row with this number.</summary>
public sealed class GuideTargets : IContentCheck
{
    /// <summary>The fields that name rows, and their tables.</summary>
    private static readonly Dictionary<string, string> Tables = new()
    {
        [nameof(ShowDialogUI.TalkId)] = "Talk",
        [nameof(IsLevelPass.LevelId)] = "ChapterSectionLevel",
        [nameof(IsInFormation.CardId)] = "CardBaseInfo",
        [nameof(IsTechnologyStudied.TechnologyId)] = "TechnologyTree",
        [nameof(OfferCityBuild.BuildType)] = "CityBuildBaseInfo",
    };

    /// <summary>
    /// A table that can't be read gives null instead of an empty set, and the comparisons with
    /// false below let null pass. So one broken table doesn't make every reference to it a problem.
    /// </summary>
    public IEnumerable<string> FindProblems(ContentFolder content)
    {
        var elements = FindAll<UniqueObject>(content).Select(element => element.Key).ToHashSet();
        // The number of the item stands behind them.
        var items = FindAll<UniqueListItemObject>(content).Select(item => item.ListItemKey).ToHashSet();
        var cards = FindCells(content, "CardBaseInfo", nameof(CardBaseInfoEntityGen.PropId));
        // The key is the name of the field, not of the table, so that a number in a record leads
        // straight to its cells.
        var rows = Tables.ToDictionary(table => table.Key, table => FindCells(content, table.Value, "Id"));
        foreach (var (record, place) in content.Records)
        {
            // Only numbers written in the file itself are seen, and only those in tasks; a field
            // left at its default isn't checked.
            foreach (var number in place.Items.Where(item => record is BehaviorTask && item.Kind == AuthoredKind.Number))
            {
                // Fields that aren't in Tables have no cells and pass. Cells and numbers are
                // compared as text, so both must be spelled alike.
                if (rows.GetValueOrDefault(number.Name)?.Contains(number.Text) == false)
                    yield return number.Error($"there is no {Tables[number.Name]} {number.Text}").Message;
            }
            // The pattern fails on null, which skips records that name no element. A key like
            // Card12 is accepted if it is an element's own key, or if a list item has the key
            // Card.
            if (FindElement(record) is var (field, key) && !elements.Contains(key) && !items.Contains(key.TrimEnd([.. "0123456789"])))
                yield return Refuse(place, field, $"no screen has an element {key}{Spelling.Suggest(key, elements.Concat(items))}");
            if (FindCard(record) is { } card && cards?.Contains($"{card}") == false)
                yield return Refuse(place, "PropId", $"no card has the prop {card}{Spelling.Suggest($"{card}", cards)}");
        }
    }

    /// <summary>
    /// A field that isn't written in the file has no place, so the problem is then reported at the
    /// record.
    /// </summary>
    private static string Refuse(AuthoredValue record, string field, string problem) => (record[field] ?? record).Error(problem).Message;

    /// <summary>
    /// Also finds components on objects that are switched off, as guides may wait for those to
    /// appear. Assets without a GameObject add nothing.
    /// </summary>
    private static List<T> FindAll<T>(ContentFolder content) where T : Component
    {
        var all = new List<T>();
        foreach (var source in content.Assets)
        {
            // Each asset gets a fresh list, so what earlier assets gave doesn't depend on how the
            // search treats a list that is already filled.
            var inside = new List<T>();
            (source.Asset as GameObject)?.GetComponentsInChildren(inside, includeInactive: true);
            all.AddRange(inside);
        }
        return all;
    }

    /// <summary>The cells of a column; null where the table is missing or broken.</summary>
    private static HashSet<string>? FindCells(ContentFolder content, string name, string column) =>
        content.Find(name) is { Kind: TableKind, Asset: not null } table
            ? [.. TableKind.ReadSheet(table.Bytes, table.File).Skip(2).SelectMany(row => row)
                .Where(cell => cell.Name == column).Select(cell => cell.Text)]
            : null;

    /// <summary>
    /// A dialog names an element only if its FromTransformKey isn't empty; the other three are
    /// checked whatever their key is.
    /// </summary>
    private static (string Field, string Key)? FindElement(object record) => record switch
    {
        PointAtElement hint => (nameof(hint.Key), hint.Key),
        IsUniqueUIActive shown => (nameof(shown.UniqueUIKey), shown.UniqueUIKey),
        SetUniqueUIActive changed => (nameof(changed.UniqueUIKey), changed.UniqueUIKey),
        ShowDialogUI { FromTransformKey.Value.Length: > 0 } talk => (nameof(talk.FromTransformKey), talk.FromTransformKey.Value),
        _ => null,
    };

    /// <summary>
    /// The result is the prop of the card, which is looked up in the PropId column and not among
    /// the row ids.
    /// </summary>
    private static int? FindCard(object record) => record switch
    {
        PointAtCard hint => hint.PropId,
        IsPropUsed used => used.PropId,
        RefreshPropById given => given.PropId.Value,
        _ => null,
    };
}
