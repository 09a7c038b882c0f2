using System.Collections;

namespace Engine.Objects;

/// <summary>
/// The children of one transform or the roots of one scene, in order. Each of them knows its slot. Both ends give and take without
/// moving the others, so thousands leave as fast from first to last as from last to first.
/// </summary>
internal sealed class SiblingList : IReadOnlyList<GameObject>
{
    private Transform[] _slots = [];
    private int _first;

    public int Count { get; private set; }

    public GameObject this[int index] => Items[index].GameObject;

    public ReadOnlySpan<Transform> Items => _slots.AsSpan(_first, Count);

    public int IndexOf(Transform item) => item.SiblingSlot - _first;

    public void Add(Transform item)
    {
        if (_first + Count == _slots.Length)
            MakeRoom();
        item.Siblings = this;
        Put(item, _first + Count++);
    }

    public void Remove(Transform item)
    {
        var isInFirstHalf = IndexOf(item) < Count / 2;
        Move(item, isInFirstHalf ? 0 : Count - 1);
        _slots[item.SiblingSlot] = null!;
        item.Siblings = null;
        Count--;
        if (isInFirstHalf)
            _first++;
    }

    public void Move(Transform item, int to)
    {
        var slot = item.SiblingSlot;
        var last = _first + to;
        for (var step = Math.Sign(last - slot); slot != last; slot += step)
            Put(_slots[slot + step], slot);
        Put(item, last);
    }

    public void Replace(Transform old, Transform by)
    {
        by.Siblings = this;
        Put(by, old.SiblingSlot);
        old.Siblings = null;
    }

    public IEnumerator<GameObject> GetEnumerator()
    {
        for (var i = 0; i < Count; i++)
            yield return this[i];
    }

    IEnumerator IEnumerable.GetEnumerator() => GetEnumerator();

    /// <summary>Moves all to the beginning where half of the slots have become free there, or else into twice as many.</summary>
    private void MakeRoom()
    {
        var items = Items;
        var slots = _first > Count ? _slots : new Transform[Math.Max(4, Count * 2)];
        _first = 0;
        _slots = slots;
        for (var i = 0; i < items.Length; i++)
            Put(items[i], i);
        slots.AsSpan(Count).Clear();
    }

    private void Put(Transform item, int slot)
    {
        _slots[slot] = item;
        item.SiblingSlot = slot;
    }
}
