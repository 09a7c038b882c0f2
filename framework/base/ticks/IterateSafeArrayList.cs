using System.Collections;
using System.Diagnostics.CodeAnalysis;

namespace Framework.Base;

/// <summary>
/// A list that may change while it is walked: nothing is skipped or visited twice, what is added behind the current element is
/// visited, what is removed before its turn is not. Walking allocates nothing.
/// </summary>
public class IterateSafeArrayList<T>(int capcity) : IList<T>
{
    private T[] _items = new T[capcity];
    private List<Iterator>? iterators;
    private int _size;

    public int Count => _size;

    public bool IsReadOnly => throw new NotImplementedException();

    public T this[int index]
    {
        get
        {
            CheckIndex(index);
            return _items[index];
        }
        set
        {
            CheckIndex(index);
            _items[index] = value;
        }
    }

    public bool Add(T item)
    {
        Insert(_size, item);
        return true;
    }

    public void Insert(int index, T item)
    {
        ArgumentOutOfRangeException.ThrowIfGreaterThan((uint)index, (uint)_size, nameof(index));
        if (_size == _items.Length)
            Array.Resize(ref _items, _size * 2);
        Array.Copy(_items, index, _items, index + 1, _size - index);
        _items[index] = item;
        _size++;
        MoveIterators(index, 1);
    }

    /// <summary>Removes an element and returns it.</summary>
    public T RemoveAt(int index)
    {
        CheckIndex(index);
        var removed = _items[index];
        _size--;
        Array.Copy(_items, index + 1, _items, index, _size - index);
        _items[_size] = default!;
        MoveIterators(index, -1);
        return removed;
    }

    public bool Remove(T item)
    {
        var index = IndexOf(item);
        if (index < 0)
            return false;
        RemoveAt(index);
        return true;
    }

    public int IndexOf(T item) => Array.IndexOf(_items, item, 0, _size);

    public bool Contains(T item) => IndexOf(item) >= 0;

    public void Clear()
    {
        Array.Clear(_items);
        _size = 0;
    }

    public void CopyTo(T[] array, int arrayIndex) => throw new NotImplementedException();

    public Enumerator GetEnumerator()
    {
        var iterator = ClassPool<Iterator>.Get();
        iterator.context = this;
        (iterators ??= []).Add(iterator);
        var enumerator = ClassPool<Enumerator>.Get();
        enumerator.Iterator = iterator;
        return enumerator;
    }

    internal void Sort(IComparer<T> order) => Array.Sort(_items, 0, _size, order);

    void ICollection<T>.Add(T item) => Add(item);

    void IList<T>.RemoveAt(int index) => RemoveAt(index);

    IEnumerator<T> IEnumerable<T>.GetEnumerator() => GetEnumerator();

    IEnumerator IEnumerable.GetEnumerator() => GetEnumerator();

    private void CheckIndex(int index) => ArgumentOutOfRangeException.ThrowIfGreaterThanOrEqual((uint)index, (uint)_size, nameof(index));

    private void MoveIterators(int index, int by)
    {
        for (var i = 0; i < iterators?.Count; i++)
        {
            if (iterators[i].cursor >= index)
                iterators[i].cursor += by;
        }
    }

    /// <summary>A place in the list, which the list moves along with its elements.</summary>
    public sealed class Iterator : IReset
    {
        internal IterateSafeArrayList<T>? context;
        internal int cursor = -1;
        internal T? Value;

        public void Reset()
        {
            context = null;
            cursor = -1;
            Value = default;
        }
    }

    /// <summary>Walks the list. It belongs to a pool and must not be used after it was disposed.</summary>
    public sealed class Enumerator : IEnumerator<T>
    {
        internal Iterator? Iterator;

        public T Current => Iterator!.Value!;

        object? IEnumerator.Current => Current;

        public bool MoveNext()
        {
            var found = Next(out var value);
            Iterator!.Value = value;
            return found;
        }

        /// <summary>Moves on without storing the element as the current one, which would cost as much as the step itself.</summary>
        internal bool Next([MaybeNullWhen(false)] out T value)
        {
            var iterator = Iterator!;
            var list = iterator.context!;
            var next = ++iterator.cursor;
            var found = next < list._size;
            value = found ? list._items[next] : default;
            return found;
        }

        public void Reset() => Iterator!.cursor = -1;

        public void Dispose()
        {
            if (Iterator is not { } iterator)
                return;
            Iterator = null;
            iterator.context!.iterators!.Remove(iterator);
            ClassPool<Iterator>.Recycle(iterator);
            ClassPool<Enumerator>.Recycle(this);
        }
    }
}
