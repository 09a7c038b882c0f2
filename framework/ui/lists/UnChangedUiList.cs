using System.Collections;

namespace Orvek.UIControls;

/// <summary>A list under another name, for screens that tell the two apart.</summary>
public class SameUiList : UiList;

/// <summary>
/// A list that takes new records into its own: what is in both keeps its cell, and its item is only refreshed. Records are the same when
/// they are equal.
/// </summary>
public class UnChangedUiList : UiList
{
    /// <summary>For each new record, whether the list has it already.</summary>
    [NonSerialized]
    private readonly List<bool> _known = [];

    protected override void SetRecords(IList? records)
    {
        if (Datacontext is { } held)
            SetRecords(held, Math.Min(Merge(held, records ?? Array.Empty<object>()), _CellNum));
        else
            // Records will come and go in it.
            base.SetRecords(records is { IsFixedSize: true } ? new ArrayList(records) : records);
    }

    /// <summary>
    /// Merges the new records into the held ones and returns how many have stayed. Those keep their order, and the new ones follow.
    /// </summary>
    private int Merge(IList held, IList records)
    {
        _known.Clear();
        for (var i = 0; i < records.Count; i++)
            _known.Add(false);
        var kept = 0;
        // As a rule they come in the same order: each search begins behind the last find.
        for (var next = 0; kept < held.Count;)
        {
            var at = Find(held[kept], records, next);
            if (at < 0)
            {
                held.RemoveAt(kept);
                continue;
            }
            _known[at] = true;
            held[kept++] = records[at];
            next = at + 1;
        }
        for (var i = 0; i < _known.Count; i++)
        {
            if (!_known[i])
                held.Add(records[i]);
        }
        return kept;
    }

    private int Find(object? record, IList records, int from)
    {
        for (var i = 0; i < _known.Count; i++)
        {
            var at = (from + i) % _known.Count;
            if (!_known[at] && Equals(record, records[at]))
                return at;
        }
        return -1;
    }
}
