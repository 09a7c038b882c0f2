/*
 * Checks a pool that hands out slots by handles made of an index and a version. Releasing a slot
 * and using it again moves its version on, so a handle from an earlier use is refused. With safety
 * on, a full pool throws; with it off, the pool grows.
 */
using Engine.Memory;

namespace Engine.Tests.Memory;

public sealed unsafe class UnmanagedPoolTests : IDisposable
{
    private UnmanagedPool<int> _pool = new(4, safety: true);

    public void Dispose() => _pool.Dispose();

    [Fact]
    public void Slots_are_handed_out_lowest_first_and_the_last_released_again()
    {
        // The end is the highest index in use, and -1 in an empty pool, so even index 0 is out of
        // range.
        Assert.Equal("index=0 End = -1", Assert.Throws<IndexOutOfRangeException>(() => Read(VersionedIndex.Null)).Message);

        var handles = Enumerable.Range(0, 4).Select(i => _pool.Add(i * 10)).ToArray();
        Assert.Equal(Enumerable.Range(0, 4).Select(i => new VersionedIndex(i, 1)), handles);
        Assert.Throws<OutOfMemoryException>(() => _pool.Add());

        _pool.RemoveAt(handles[1]);
        var again = _pool.Add();
        // Slot 1 had version 1; its release and its reuse together bring it to 3.
        Assert.Equal("VersionedIndex(1,3)", again.ToString());
        Assert.Equal([0, 0, 20, 30], handles.Select((h, i) => Read(i == 1 ? again : h)));

        Assert.Equal("Index VersionedIndex(1,1) is out of date", Assert.Throws<Exception>(() => _pool.RemoveAt(handles[1])).Message);
    }

    [Theory]
    [InlineData(1, 2, 1)]
    [InlineData(2, 1, 0)]
    public void Releasing_the_last_slot_lowers_the_end_by_one_step(int first, int second, int end)
    {
        var handles = new[] { _pool.Add(), _pool.Add(), _pool.Add() };
        // Releasing 1 and then 2 leaves the end at 1, although slot 1 is free as well. Releasing 2
        // and then 1 lowers it twice, to 0.
        _pool.RemoveAt(handles[first]);
        _pool.RemoveAt(handles[second]);
        var message = Assert.Throws<IndexOutOfRangeException>(() => Read(new VersionedIndex(3, 1))).Message;
        Assert.Equal($"index=3 End = {end}", message);
    }

    [Fact]
    public void Without_safety_a_full_pool_doubles_and_keeps_its_records()
    {
        var pool = new UnmanagedPool<long>(2, safety: false);
        // Uses slot 0 once beforehand, which is why the first handle below has version 3 and the
        // others 1.
        pool.RemoveAt(pool.Add(1));
        var handles = Enumerable.Range(0, 5).Select(i => pool.Add(i)).ToArray();
        Assert.Equal([3, 1, 1, 1, 1], handles.Select(h => h.Version));
        Assert.Equal([0L, 1, 2, 3, 4], handles.Select(h => *pool[h]));
        pool.Dispose();
        Assert.Equal("buffer is null", Assert.Throws<Exception>(() => pool.Dispose()).Message);
    }

    [Fact]
    public void A_null_handle_never_fits_a_slot_however_often_it_was_used()
    {
        _pool.Add();
        // This second slot keeps the end above 0, so the null handle has to be refused by its
        // version and not by its range.
        var other = _pool.Add();
        _pool.RemoveAt(new VersionedIndex(0, 1));
        // With the release above, slot 0 is used 2048 times at two versions each: 4096 steps, as
        // many as twelve bits can tell apart.
        for (var uses = 1; uses < 2048; uses++)
            _pool.RemoveAt(_pool.Add());
        Assert.Throws<Exception>(() => Read(VersionedIndex.Null));
        _pool.RemoveAt(other);
    }

    [Fact]
    public void A_handle_packs_index_and_version()
    {
        var handle = new VersionedIndex(5, 3);
        // The version sits above the lowest twenty bits: 3 * 1,048,576 + 5 = 3,145,733.
        Assert.Equal(3_145_733u, handle.GetRaw);
        Assert.Equal(5, handle.Index);
        Assert.Equal(3, handle.Version);
        Assert.True(handle.NotNull);
        Assert.False(VersionedIndex.Null.NotNull);
    }

    private int Read(VersionedIndex index) => *_pool[index];
}
