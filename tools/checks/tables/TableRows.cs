using System.Globalization;
using System.Runtime.CompilerServices;
using System.Text.RegularExpressions;
using Engine.Content;
using Engine.Drawing.Models;
using Engine.Objects;
using Framework.Assets;
using Framework.Base;
using Framework.Presentation;
using Framework.World;
using Game.Data;
using Game.Modes;
using Row = Game.Data.GenDataTableEntityBase;

namespace Tools;

/// <summary>
/// The rows of all tables as the game has them, each with the cells that it was read from. What is wrong with a cell is noted with its
/// file, line and column: the column is the one that the call names, as in Refer(card, card.MoneyID).
/// </summary>
public sealed class TableRows
{
    private static readonly int[] NamedByCode = [CityMainSystem.Worker, OriginalNumberInitManager.OldTurret];

    private readonly ContentFolder _content;
    private readonly Dictionary<Type, Dictionary<int, Row>> _tables = [];
    private readonly Dictionary<Row, List<AuthoredValue>> _cells = [];

    /// <summary>The numbers of config assets that tables name, each with the first table that does.</summary>
    private readonly Dictionary<int, string> _named = [];

    /// <summary>Rows that are missing: whoever else names one isn't blamed, too.</summary>
    private readonly HashSet<(Type Table, int Key)> _missing = [];
    private SkillReads? _reads;

    public TableRows(ContentFolder content)
    {
        _content = content;
        foreach (var table in content.Assets)
        {
            if (table.Kind is TableKind && table.Asset != null)
                Read(table);
        }
    }

    public List<string> Problems { get; } = [];

    public IEnumerable<Type> Tables => _tables.Keys;

    public IEnumerable<Row> All(Type table) => _tables.GetValueOrDefault(table)?.Values ?? Enumerable.Empty<Row>();

    public IEnumerable<T> All<T>() where T : Row => All(typeof(T)).Cast<T>();

    public T? Find<T>(int key) where T : Row => (T?)_tables.GetValueOrDefault(typeof(T))?.GetValueOrDefault(key);

    /// <summary>The existing rows out of a list of keys with "|" between them.</summary>
    public List<T> FindAll<T>(string keys) where T : Row =>
        [.. keys.Split('|').Select(key => int.TryParse(key, out var read) ? Find<T>(read) : null).OfType<T>()];

    /// <summary>The places of the numbers that a skill's kind reads.</summary>
    public HashSet<int> FindReads(int kind) => (_reads ??= new(_content)).Of(kind);

    public void Refuse(Row row, string column, string problem) => Problems.Add(CellOf(row, column).Error(problem).Message);

    /// <summary>Notes a problem with a cell unless a condition holds.</summary>
    public void Hold(bool holds, Row row, object? cell, string problem, [CallerArgumentExpression(nameof(cell))] string column = "")
    {
        if (!holds)
            Refuse(row, column, problem);
    }

    /// <summary>Checks that a cell names an existing row of another table.</summary>
    public void Refer<T>(Row row, int key, [CallerArgumentExpression(nameof(key))] string column = "") where T : Row
    {
        if (_tables.ContainsKey(typeof(T)) && Find<T>(key) == null && _missing.Add((typeof(T), key)))
            Refuse(row, column, $"there is no {NameOf(typeof(T))} {key}");
    }

    /// <summary>Checks that a cell lists existing rows of another table, with "|" between them, and returns their keys.</summary>
    public List<int> ReferAll<T>(Row row, string keys, [CallerArgumentExpression(nameof(keys))] string column = "") where T : Row
    {
        var found = ReadLists(row, keys, "|", ' ', 1, column).ConvertAll(key => key[0]);
        foreach (var key in found)
            Refer<T>(row, key, column);
        return found;
    }

    /// <summary>Checks that the rows of a series exist, and names the first that is missing.</summary>
    public void ReferSeries<T>(Row row, IEnumerable<int> keys, string column) where T : Row
    {
        foreach (var gap in keys.Where(key => Find<T>(key) == null).Take(1))
            Refer<T>(row, gap, column);
    }

    /// <summary>Checks and reads a cell that lists items with their counts, such as 30003,60;30004,120.</summary>
    public List<int[]> ReferItems(Row row, string items, [CallerArgumentExpression(nameof(items))] string column = "") =>
        ReferItems(row, items, ";|", ',', 2, column);

    /// <summary>Checks and reads a cell that lists items with their counts, such as 30003-60|30004-120, and perhaps with weights.</summary>
    public List<int[]> ReferDashed(Row row, string items, int numbers = 2, [CallerArgumentExpression(nameof(items))] string column = "") =>
        ReferItems(row, items, "|", '-', numbers, column);

    /// <summary>Checks that a cell holds the id of an existing config asset.</summary>
    public void ReferConfig(Row row, int id, [CallerArgumentExpression(nameof(id))] string column = "")
    {
        _named.TryAdd(id, NameOf(row.GetType()));
        Hold(HasConfig(id) || _content.Awaited.Covers($"{id}"), row, id, $"there is no config asset with the number {id}", column);
    }

    /// <summary>Notes whose number no table names, once all tables have been looked at: somebody has forgotten its row.</summary>
    public void CheckNumbers()
    {
        foreach (var config in _content.Assets)
        {
            if (config.Id is not { } id || id >= ContentFolder.FirstNumber || _named.Count == 0 || _named.ContainsKey(id)
                || NamedByCode.Contains(id) || config.File.Contains(CityConverter.Extension, StringComparison.Ordinal))
                continue;
            var like = _named.MinBy(named => Math.Abs(named.Key - id));
            Problems.Add($"{config}: no table names its number {id}, as {like.Value} does with {like.Key}");
        }
    }

    /// <summary>Notes models that nobody would see.</summary>
    public void CheckScales()
    {
        foreach (var (row, cells) in _cells)
        {
            foreach (var scale in cells.Where(cell => cell.Name.EndsWith("Scale", StringComparison.Ordinal)))
            {
                var model = CellOf(row, scale.Name[..^"Scale".Length] + "Asset");
                if (model.Text.Length > 0 && float.Parse(scale.Text, CultureInfo.InvariantCulture) <= 0)
                    Problems.Add(scale.Error("nobody would see a model of this size").Message);
            }
        }
    }

    /// <summary>The record of a config asset with this number, if there is one.</summary>
    public T? FindConfig<T>(int id) where T : class =>
        (_content.Assets.Find(asset => asset.Id == id)?.Asset as IConfigAsset)?.Data as T;

    /// <summary>Whether the kind of entities with this number is among those that a filter accepts.</summary>
    public static bool Is(int kind, EntityClassifyFilter filter) =>
        ConfigsManager.Instance.Read<EntityData>(kind)?.Read<EntityStaticWrapper>() is { } life
            && filter.Have(ClassifyHelper.GetClassify(life.Classifies));

    /// <summary>Checks that a cell holds the address of an asset of this type.</summary>
    public void ReferAsset<T>(Row row, string address, [CallerArgumentExpression(nameof(address))] string column = "")
    {
        if (_content.Find(address, typeof(T)) == null && !_content.Awaited.Covers(address))
            Refuse(row, column, _content.Miss(address, typeof(T)));
    }

    /// <summary>Checks that a cell is empty or names a clip, by its trigger, of the model in another column.</summary>
    public void ReferClip(Row row, string modelColumn, string trigger, [CallerArgumentExpression(nameof(trigger))] string column = "")
    {
        var model = CellOf(row, modelColumn).Text;
        if (trigger.Length == 0 || _content.Find(model)?.Asset is not GameObject template)
            return;
        var clips = (template.GetComponent<MovingModel>()?.Baked?.Clips ?? [])
            .Select(clip => char.ToUpperInvariant(clip.Name[0]) + clip.Name[1..]);
        Hold(clips.Contains(trigger), row, trigger, $"{model} has no clip {trigger}, but {string.Join(", ", clips)}", column);
    }

    /// <summary>Checks that a cell doesn't name the model of somebody else than the unit with this number, as a copied row does.</summary>
    public void ReferModel(Row row, string column, int unit)
    {
        var named = _content.Find(CellOf(row, column).Text);
        var model = FindModel(FindConfig<EntityData>(unit));
        var isForeign = model != null && named != model
            && _content.Assets.Exists(other => named != null && FindModel((other.Asset as EntityDataAsset)?.data) == named);
        Hold(!isForeign, row, null, $"the model of {unit} is {model?.Address}", column);
    }

    private AssetSource? FindModel(EntityData? kind) =>
        _content.Find(EntityDataUtility.TryGetAppearance(kind)?.Asset.Guid ?? "", typeof(GameObject));

    /// <summary>Checks that a cell lists existing assets of a shared group, with "|" between them.</summary>
    public void ReferShared(Row row, string group, string keys, [CallerArgumentExpression(nameof(keys))] string column = "")
    {
        var shared = _content.Assets.Select(asset => asset.Asset).OfType<CommonResDBSO>().SelectMany(assets => assets.CommonResGroupList)
            .Where(assets => assets.GroupName == group).SelectMany(assets => assets.CommonResList).Select(asset => asset.key).ToHashSet();
        foreach (var key in keys.Split('|', StringSplitOptions.RemoveEmptyEntries))
        {
            var isThere = shared.Contains(key) || _content.Awaited.Covers($"{group}_{key}");
            Hold(isThere, row, key, $"the group {group} has no asset {key}", column);
        }
    }

    /// <summary>Checks that rows exist which the game's code names.</summary>
    public void Need<T>(IEnumerable<int> keys) where T : Row => Need<T, int>(keys, key => key);

    public void Need<T>(IEnumerable<string> names) where T : Row => Need<T, string>(names, Row.KeyOf);

    /// <summary>Splits a cell into lists of whole numbers. An empty cell has none, and "null" says the same.</summary>
    public List<int[]> ReadLists(
        Row row, string cell, string outer, char inner, int numbers, [CallerArgumentExpression(nameof(cell))] string column = "")
    {
        var form = numbers == 1 ? "a whole number" : $"{numbers} whole numbers with {inner} between";
        var lists = new List<int[]>();
        foreach (var entry in cell is "" or "null" ? [] : Regex.Split(cell, $"[{outer}]"))
        {
            var parts = entry.Split(inner);
            if (parts.Length == numbers && Array.TrueForAll(parts, part => int.TryParse(part, CultureInfo.InvariantCulture, out _)))
                lists.Add(Array.ConvertAll(parts, part => int.Parse(part, CultureInfo.InvariantCulture)));
            else
                Refuse(row, column, $"'{entry}' isn't {form}");
        }
        return lists;
    }

    private void Need<T, TName>(IEnumerable<TName> rows, Func<TName, int> keyOf) where T : Row
    {
        var missing = rows.Where(row => _tables.ContainsKey(typeof(T)) && Find<T>(keyOf(row)) == null);
        Problems.AddRange(missing.Select(row => $"{NameOf(typeof(T))}: the game needs the row {row}"));
    }

    /// <summary>Whether a config asset has this id, or a record inside one, such as a skill of a unit.</summary>
    private bool HasConfig(int id) => _content.Assets.Exists(asset =>
        asset.Id == id || asset.Records.Exists(one => one.Record is SerializedIdentityData record && record.Id == id));

    private static string NameOf(Type table) => table.Name[..^"EntityGen".Length];

    private List<int[]> ReferItems(Row row, string items, string outer, char inner, int numbers, string column)
    {
        var found = ReadLists(row, items, outer, inner, numbers, column);
        foreach (var item in found)
        {
            Refer<ItemEntityGen>(row, item[0], column);
            Hold(item.All(number => number >= 0), row, null, "an amount can't be negative", column);
        }
        return found;
    }

    private AuthoredValue CellOf(Row row, string column)
    {
        var cells = _cells[row];
        return cells.Find(cell => cell.Name == column[(column.LastIndexOf('.') + 1)..]) ?? cells[0];
    }

    private void Read(AssetSource table)
    {
        var type = typeof(TableKind).Assembly.GetType($"{typeof(TableKind).Namespace}.{table.Address}EntityGen");
        var sheet = TableKind.ReadSheet(table.Bytes, table.File);
        if (type == null || sheet[0].Exists(name => type.GetField(name.Text) == null))
        {
            Problems.Add($"{table}: the game has no such table yet. The build makes its class, under the name of the file.");
            return;
        }
        var rows = _tables[type] = [];
        foreach (var cells in sheet.Skip(2))
        {
            var row = (Row)Activator.CreateInstance(type)!;
            foreach (var cell in cells)
            {
                var field = type.GetField(cell.Name)!;
                if (Type.GetTypeCode(field.FieldType) != TypeCode.Object)
                    field.SetValue(row, Convert.ChangeType(cell.Text, field.FieldType, CultureInfo.InvariantCulture));
            }
            _cells.Add(row, cells);
            if (!rows.TryAdd(row.Key, row))
                Refuse(row, "", $"there is another row with the key {cells[0].Text}");
        }
    }
}
