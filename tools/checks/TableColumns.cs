using Game.Data;

namespace Tools;

/// <summary>Packed rows don't say what their bytes are: a table has the columns that its class reads, in that order.</summary>
public sealed class TableColumns : IContentCheck
{
    public IEnumerable<string> FindProblems(ContentFolder content)
    {
        foreach (var table in content.Assets)
        {
            if (table.Kind is not TableKind || table.Asset == null)
                continue;
            var row = typeof(TableKind).Assembly.GetType($"{typeof(TableKind).Namespace}.{table.Address}EntityGen");
            if (row == null)
            {
                yield return $"{table}: there is no class {table.Address}EntityGen for its rows";
                continue;
            }
            var sheet = TableKind.ReadSheet(table.Bytes, table.File);
            var has = string.Join(", ", sheet[0].Zip(sheet[1], (name, type) => $"{type.Text} {name.Text}"));
            var reads = string.Join(", ",
                from field in row.GetFields()
                where !field.IsDefined(typeof(NonSerializedAttribute), false)
                orderby field.MetadataToken
                select $"{TypeOf(field.FieldType)} {field.Name}");
            if (has != reads)
                yield return $"{table}: it has the columns {has}, but {row.Name} reads {reads}";
        }
    }

    private static string TypeOf(Type field) =>
        field == typeof(int) ? "int" : field == typeof(float) ? "float" : field == typeof(bool) ? "bool" : field == typeof(string) ? "string" : "asset";
}
