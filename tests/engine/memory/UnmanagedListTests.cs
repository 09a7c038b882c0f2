/*
 * Checks a native list that grows when it is full. Copies of the list share one header, so they
 * follow when the elements move to a larger block, and slots behind the count are read through the
 * raw pointer.
 */
using Engine.Memory;

namespace Engine.Tests.Memory;

public sealed unsafe class UnmanagedListTests : IDisposable
{
    private UnmanagedList<long> _list = new(1, AllocatorKind.Temporary);

    public void Dispose() => _list.Dispose();

    [Fact]
    public void Growing_keeps_the_elements_and_clears_the_new_slots_for_all_copies_of_the_list()
    {
        var copy = _list;
        _list.Add(1);
        _list.Add(_list[0]); // The source moves while it is added.
        _list.Add(3);
        _list.AddCount(10);
        Assert.Equal([1, 1, 3, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0], copy.AsArray().AsSpan());
        // Thirteen elements are counted, so these are slots 13 to 15, which growth must have
        // allocated and zeroed.
        Assert.Equal([0, 0, 0], new Span<long>(_list.Array + 13, 3));
    }

    [Fact]
    public void Elements_written_behind_the_last_are_counted_in()
    {
        _list.AddCount(4);
        _list.Clear();
        long* slots = _list;
        slots[0] = 5;
        slots[1] = 6;
        // AddCount raises the count without clearing the slots when they already fit, so 5 and 6
        // written through the pointer become elements.
        _list.AddCount(2);
        Assert.Equal([5, 6], _list.AsArray().AsSpan());
    }

    [Fact]
    public void Removing_keeps_the_order_and_clears_the_last_slot()
    {
        for (var i = 1; i <= 3; i++)
            _list.Add(i);
        _list.RemoveAt(1);
        Assert.Equal(2, _list.Count);
        // The 3 moves down to index 1, and its old slot is zeroed.
        Assert.Equal([1, 3, 0], new Span<long>(_list.Array, 3));

        Assert.Throws<IndexOutOfRangeException>(() => _list.RemoveAt(2));
        Assert.Throws<OutOfMemoryException>(() => _list.Get(2));
        Assert.Throws<OutOfMemoryException>(() => _list.Get(-1));
        Assert.Equal("buffer is null", Assert.Throws<Exception>(() => default(UnmanagedList<int>).Dispose()).Message);
    }
}
