using System.Collections;

namespace Framework.Base;

/// <summary>A stack that can be looked into, from the oldest element (0) to the newest.</summary>
public class ManagedStack<T>(int capacity) : ICollection
{
    private T?[] _array = new T?[Math.Max(capacity, 4)];
    private int _count;

    public int Count => _count;
    public bool IsSynchronized => false;
    public object SyncRoot => null!;

    public T? this[int index] =>
        (uint)index < (uint)_count ? _array[index] : throw new IndexOutOfRangeException($"{index} out of {_count}");

    public void Push(T? value)
    {
        if (_count == _array.Length)
            Array.Resize(ref _array, _count * 2);
        _array[_count++] = value;
    }

    /// <summary>Null if the stack is empty.</summary>
    public T? Pop() => _count == 0 ? default : _array[--_count];

    /// <summary>Null if the stack is empty.</summary>
    public T? Peek() => _count == 0 ? default : _array[_count - 1];

    public void CopyTo(Array array, int index) => throw new NotImplementedException();

    public IEnumerator GetEnumerator()
    {
        for (var i = 0; i < _count; i++)
            yield return _array[i];
    }
}
