using System.Collections;

namespace Engine.Objects;

/// <summary>The children of one transform or the roots of one scene, in order. Each of them knows its index.</summary>
internal sealed class SiblingList : IReadOnlyList<GameObject>
{
    private Transform[] _items = [];

    public int Count { get; private set; }

    public GameObject this[int index] => Items[index].GameObject;

    public ReadOnlySpan<Transform> Items => _items.AsSpan(0, Count);

    public void Add(Transform item)
    {
        if (Count == _items.Length)
            Array.Resize(ref _items, Math.Max(4, Count * 2));
        item.Siblings = this;
        item.IndexInSiblings = Count;
        _items[Count++] = item;
    }

    public void Remove(Transform item)
    {
        Move(item, Count - 1);
        _items[--Count] = null!;
        item.Siblings = null;
    }

    public void Move(Transform item, int to)
    {
        var from = item.IndexInSiblings;
        var step = Math.Sign(to - from);
        for (var i = from; i != to; i += step)
            Put(_items[i + step], i);
        Put(item, to);
    }

    public void Replace(Transform old, Transform by)
    {
        by.Siblings = this;
        Put(by, old.IndexInSiblings);
        old.Siblings = null;
    }

    public IEnumerator<GameObject> GetEnumerator()
    {
        for (var i = 0; i < Count; i++)
            yield return this[i];
    }

    IEnumerator IEnumerable.GetEnumerator() => GetEnumerator();

    private void Put(Transform item, int index)
    {
        _items[index] = item;
        item.IndexInSiblings = index;
    }
}
