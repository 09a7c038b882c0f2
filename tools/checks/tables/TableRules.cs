namespace Tools;

/// <summary>The tables fit together, and no cell stops the game.</summary>
public sealed class TableRules : IContentCheck
{
    public IEnumerable<string> FindProblems(ContentFolder content)
    {
        using var configs = new LoadedConfigs(content);
        var tables = new TableRows(content);
        TextRules.Check(tables);
        CheckScales(tables);
        CardRules.Check(tables);
        LevelRules.Check(tables, content);
        CityRules.Check(tables);
        TechnologyRules.Check(tables);
        ToldNumbers.Check(tables, content);
        tables.CheckNumbers();
        return tables.Problems;
    }

    private static void CheckScales(TableRows tables)
    {
        foreach (var column in tables.Tables.SelectMany(table => table.GetFields()))
        {
            if (column.FieldType != typeof(float) || !column.Name.EndsWith("Scale", StringComparison.Ordinal))
                continue;
            foreach (var row in tables.All(column.ReflectedType!).Where(row => (float)column.GetValue(row)! <= 0))
                tables.Refuse(row, column.Name, "nobody would see a model of this size");
        }
    }
}
