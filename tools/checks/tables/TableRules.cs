/*
 * Runs the table checks one after another on one shared TableRows, which gathers what they refuse.
 * Its Problems are therefore returned only after the last check, with the loaded configs still
 * held.
 */
namespace Tools;

/// <summary>The tables fit together, and no cell stops the game.</summary>
public sealed class TableRules : IContentCheck
{
    public IEnumerable<string> FindProblems(ContentFolder content)
    {
        using var configs = new LoadedConfigs(content);
        var tables = new TableRows(content);
        TextRules.Check(tables);
        tables.CheckScales();
        CardRules.Check(tables);
        LevelRules.Check(tables, content);
        CityRules.Check(tables);
        TechnologyRules.Check(tables);
        ToldNumbers.Check(tables, content);
        tables.CheckNumbers();
        return tables.Problems;
    }
}
