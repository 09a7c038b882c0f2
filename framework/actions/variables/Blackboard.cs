/*
 * Keeps shared objects by number in a fixed array, with writes going through Set and typed reads
 * through TryGet. An object stays referenced until its slot is overwritten or cleared.
 */
namespace Framework.Actions;

/// <summary>Sixteen slots for objects that the actions of a run share.</summary>
public class Blackboard
{
    public const int Capacity = 16;

    private readonly object?[] _objects = new object?[Capacity];

    public void Write(int index, object? value) => Set(index, value);

    public void Set(int index, object? data)
    {
        _indexCheck(index);
        _objects[index] = data;
    }

    /// <summary>The object in a slot, or null.</summary>
    public T? Read<T>(int index) where T : class
    {
        TryGet<T>(index, out var value);
        return value;
    }

    /// <summary>
    /// An empty slot gives false, but an object of another type throws: asking for a string where a
    /// list is stored is an error, not a miss. Read behaves alike, with null for the empty slot.
    /// </summary>
    public bool TryGet<T>(int index, out T? value) where T : class
    {
        value = null;
        _indexCheck(index);
        if (_objects[index] == null)
            return false;
        value = _objects[index] as T ?? throw new Exception("Type Error");
        return true;
    }

    public void Clear(int index) => Set(index, null);

    public void Clear() => Array.Clear(_objects);

    private static void _indexCheck(int index)
    {
        if (index is < 0 or >= Capacity)
            throw new IndexOutOfRangeException();
    }
}
