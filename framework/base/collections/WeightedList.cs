using System.Collections;
using Engine.Content;

namespace Framework.Base;

/// <summary>Authored values with weights. It draws nothing itself, and gets its entries from content only.</summary>
public class WeightedList<T> : IList<T>
{
    /// <summary>The authored entries.</summary>
    public readonly List<WeightItem> _list = [];

    public int Count => _list.Count;

    public bool IsReadOnly => false;

    /// <summary>Setting a value keeps its weight.</summary>
    public T this[int index] { get => Get(index).data; set => Get(index).data = value; }

    public WeightItem Get(int index) => (uint)index < (uint)_list.Count ? _list[index] : throw new IndexOutOfRangeException();

    public int IndexOf(T item) => _list.FindIndex(entry => EqualityComparer<T>.Default.Equals(entry.data, item));

    public bool Contains(T item) => IndexOf(item) >= 0;

    public bool Remove(T item)
    {
        var index = IndexOf(item);
        if (index < 0)
        {
            Log.Error("Item is not exist in this weight list");
            return false;
        }
        _list.RemoveAt(index);
        return true;
    }

    public void RemoveAt(int index) => _list.RemoveAt(index);

    public void Clear() => _list.Clear();

    public void Add(T item) => throw new NotImplementedException("禁止使用");

    public void Insert(int index, T item) => throw new NotImplementedException("禁止使用");

    public void CopyTo(T[] array, int arrayIndex) => throw new NotImplementedException("禁止使用");

    public IEnumerator<T> GetEnumerator()
    {
        foreach (var entry in _list)
            yield return entry.data;
    }

    IEnumerator IEnumerable.GetEnumerator() => GetEnumerator();

    [Authored]
    public class WeightItem
    {
        public int weight;
        public T data = default!;
    }
}
