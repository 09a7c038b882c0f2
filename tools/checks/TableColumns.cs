/*
 * Compares the header row of each table with the fields of the row class that carries its name,
 * and reports the table where the names or their order differ.
 */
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
            // The class is found by name alone: a table with the address Item needs ItemEntityGen
            // in the namespace of TableKind.
            var row = typeof(TableKind).Assembly.GetType($"{typeof(TableKind).Namespace}.{table.Address}EntityGen");
            if (row == null)
            {
                yield return $"{table}: there is no class {table.Address}EntityGen for its rows";
                continue;
            }
            var has = TableKind.ReadSheet(table.Bytes, table.File)[0].Select(name => name.Text);
            // Reflection promises no order of fields, so they are sorted by metadata token, which
            // follows their declaration. NonSerialized fields have no column.
            var reads = row.GetFields().Where(field => !field.IsDefined(typeof(NonSerializedAttribute), false)).OrderBy(field => field.MetadataToken).Select(field => field.Name);
            if (!has.SequenceEqual(reads))
                yield return $"{table}: it has the columns {string.Join(", ", has)}, but {row.Name} reads {string.Join(", ", reads)}";
        }
    }
}
