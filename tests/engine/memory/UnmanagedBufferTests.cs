/*
 * Checks a fixed-capacity native buffer whose block starts with the count and the capacity,
 * followed by the elements. Each test starts with an empty buffer of four slots and reads raw
 * spans over the block to see slots that lie behind the count. The constructor subscribes to the
 * console log, so that refused appends can be compared with what was logged, and Dispose ends the
 * subscription and frees the block.
 */
using Engine.Machine;
using Engine.Memory;

namespace Engine.Tests.Memory;

public sealed unsafe class UnmanagedBufferTests : IDisposable
{
    private UnmanagedBuffer<int> _buffer = new(4, AllocatorKind.Persistent);
    private readonly List<string> _errors = [];

    public UnmanagedBufferTests() => ConsoleLog.Written += Listen;

    public void Dispose()
    {
        // The event is static and would keep this instance alive and listening during later tests.
        ConsoleLog.Written -= Listen;
        _buffer.Dispose();
    }

    private void Listen(LogLevel level, string text)
    {
        if (level == LogLevel.Error)
            _errors.Add(text);
    }

    [Fact]
    public void A_refused_append_is_logged_and_leaves_the_buffer_usable()
    {
        _buffer.Add(1);
        var message = Assert.Throws<OutOfMemoryException>(() => _buffer.AddRange(4)).Message;
        Assert.Equal("Add to Unmanaged Buffer 4 out of Capacity 4", message);
        Assert.Equal([message], _errors);
        // One element plus four doesn't fit into four slots, and nothing is appended in part: the
        // count stays 1.
        Assert.Equal(1, _buffer.Count);

        // The result is the index of the first new slot, here 1, behind the one element.
        Assert.Equal(1, _buffer.AddRange(3));
        Assert.Throws<OutOfMemoryException>(() => _buffer.Add(5));
        // The count 4 plus int.MaxValue exceeds the int range, and must be refused all the same.
        Assert.Throws<OutOfMemoryException>(() => _buffer.AddRange(int.MaxValue));
        Assert.Equal([1, 0, 0, 0], _buffer.AsArray().AsSpan());
    }

    [Fact]
    public void Copies_and_wrapped_blocks_share_the_elements_and_only_the_owner_frees_them()
    {
        // Copying the struct copies the pointer, so the 7 added through the copy also raises the
        // count that _buffer sees.
        var copy = _buffer;
        copy.Add(7);
        UnmanagedBuffer<int> wrapped = _buffer.Counter;
        wrapped.Add(8);

        Assert.Equal([2, 4, 7, 8, 0, 0], new Span<int>(_buffer.Counter, 6));
        // A buffer made from a bare pointer has no allocator to free with, so disposing it throws
        // and the block stays with _buffer.
        Assert.Equal("Allocator Error", Assert.Throws<Exception>(() => wrapped.Dispose()).Message);
        Assert.Equal("buffer is null", Assert.Throws<Exception>(() => default(UnmanagedBuffer<int>).Dispose()).Message);
    }

    [Theory]
    [InlineData(false, 0, 2, 3)]
    [InlineData(false, 2, 1, 2)]
    [InlineData(true, 0, 3, 2)]
    [InlineData(true, 2, 1, 2)]
    public void Removing_keeps_the_rest_and_clears_the_last_slot(bool fast, int index, int first, int second)
    {
        Fill(1, 2, 3);
        if (fast)
            _buffer.FastRemove(index);
        else
            _buffer.RemoveAt(index);
        Assert.Equal(2, _buffer.Count);
        // From 1, 2, 3 without index 0, RemoveAt shifts to 2, 3 while FastRemove moves the last
        // element into the gap, giving 3, 2.
        Assert.Equal([first, second, 0], new Span<int>(_buffer.GetArray, 3));
    }

    [Fact]
    public void Places_outside_the_elements_are_refused()
    {
        Fill(1, 2, 3);
        Assert.Equal("Rea Unmanaged Buffer 3 out of Count 3", Assert.Throws<OutOfMemoryException>(() => _buffer.Get(3)).Message);
        Assert.Throws<OutOfMemoryException>(() => _buffer.Get(-1));
        Assert.Throws<IndexOutOfRangeException>(() => _buffer.RemoveAt(3));
        Assert.Throws<IndexOutOfRangeException>(() => _buffer.FastRemove(-1));
        Assert.Throws<OutOfMemoryException>(() => _buffer.CopyFrom(_buffer.GetArray, 5));
        Assert.Equal("UnmanagedBuffer(3):\r\n1\r\n2\r\n3\r\n", _buffer.ToString());
    }

    [Fact]
    public void Appending_nothing_changes_nothing_and_clearing_clears_every_slot()
    {
        Fill(1, 2, 3);
        Assert.Equal(-1, _buffer.AddRange(null, 0));
        Assert.Equal(3, _buffer.AddRange(0));

        var one = 9;
        // Copying replaces the content instead of appending, so the count drops from 3 to 1.
        _buffer.CopyFrom(&one, 1);
        Assert.Equal([9], _buffer.AsArray().AsSpan());
        _buffer.Clear();
        Assert.Equal([0, 4, 0, 0, 0, 0], new Span<int>(_buffer.Counter, 6));
    }

    private void Fill(params ReadOnlySpan<int> values)
    {
        fixed (int* first = values)
            Assert.Equal(0, _buffer.AddRange(first, values.Length));
    }
}
