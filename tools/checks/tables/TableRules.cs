using Engine.Content;
using Game.Data;

namespace Tools;

/// <summary>The tables fit together, and no cell stops the game.</summary>
public sealed class TableRules : IContentCheck
{
    public IEnumerable<string> FindProblems(ContentFolder content)
    {
        // What others miss in a table or a record that can't be read is no news.
        if (content.Assets.Exists(source => source is { Kind: TableKind or RecordKind, IsBroken: true }))
            return [];
        var tables = new TableRows(content);
        TextRules.Check(tables);
        CardRules.Check(tables);
        LevelRules.Check(tables, content);
        CityRules.Check(tables);
        TechnologyRules.Check(tables);
        tables.CheckNumbers();
        return tables.Problems;
    }
}
