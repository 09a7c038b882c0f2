using Framework.Base;
using Game.Data;

namespace Game.Tests.Data;

/// <summary>Holds tables with the rows that a test gives them.</summary>
internal sealed class TableNode : RunnableNode
{
    public T Add<T, TRow>(params TRow[] rows) where T : GenDataTableDBModelBase<TRow>, new() where TRow : GenDataTableEntityBase
    {
        var table = new T();
        foreach (var row in rows)
            table.Update(row, false);
        AddComponent(table);
        return table;
    }
}
