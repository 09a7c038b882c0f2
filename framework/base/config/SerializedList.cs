using System.Collections;

namespace Framework.Base;

/// <summary>A list in content whose elements are all exactly of type T.</summary>
public class SerializedList<T> : IList<T>
{
    private readonly List<T> _list = [];

    public virtual T this[int index] { get => _list[index]; set => _list[index] = value; }

    public virtual int Count => _list.Count;

    public virtual bool IsReadOnly => false;

    public virtual int IndexOf(T item) => _list.IndexOf(item);

    public virtual void Insert(int index, T item) => _list.Insert(index, item);

    public virtual void RemoveAt(int index) => _list.RemoveAt(index);

    public virtual void Add(T item) => _list.Add(item);

    public virtual void Clear() => _list.Clear();

    public virtual bool Contains(T item) => _list.Contains(item);

    public virtual void CopyTo(T[] array, int arrayIndex) => _list.CopyTo(array, arrayIndex);

    public virtual bool Remove(T item) => _list.Remove(item);

    public virtual IEnumerator<T> GetEnumerator() => _list.GetEnumerator();

    IEnumerator IEnumerable.GetEnumerator() => GetEnumerator();
}

/// <summary>A list in content whose elements each name their own type.</summary>
public class PolySerializedList<T> : SerializedList<T>;
