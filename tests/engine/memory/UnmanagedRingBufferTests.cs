/*
 * Checks a first-in, first-out ring whose capacity is a power of two, so that a mask of capacity
 * minus one can wrap positions. All its slots can be filled, and a fetch from an empty ring
 * returns false instead of throwing.
 */
using Engine.Memory;

namespace Engine.Tests.Memory;

public class UnmanagedRingBufferTests
{
    [Theory]
    [InlineData(1, 1)]
    [InlineData(1000, 512)]
    [InlineData(1024, 1024)]
    [InlineData(2_097_151, 2_097_152)] // Rounded in single precision.
    public void The_capacity_is_a_power_of_two(int asked, int capacity)
    {
        var ring = new UnmanagedRingBuffer<byte>(asked, AllocatorKind.Temporary);
        Assert.Equal(capacity, ring.Capacity);
        Assert.Equal(capacity - 1, ring.Mask);
        ring.Dispose();
    }

    [Fact]
    public void Elements_come_out_in_order_also_after_the_ring_was_full_or_empty()
    {
        var ring = new UnmanagedRingBuffer<int>(4, AllocatorKind.Temporary);
        Assert.False(ring.Fetch(out _));
        for (var i = 1; i <= 4; i++)
            ring.Add(i);
        Assert.Throws<OutOfMemoryException>(() => ring.Add(5));
        Assert.True(ring.Fetch(out var oldest));
        // The fetch freed one of the four slots, so 6 fits and comes out behind 4.
        ring.Add(6);

        var rest = new List<int>();
        while (ring.Fetch(out var value))
            rest.Add(value);
        Assert.Equal(1, oldest);
        Assert.Equal([2, 3, 4, 6], rest);

        var view = ring;
        // The copy has its own allocator field, so clearing it stops the copy from freeing the
        // block while ring still can.
        view.Allocator = AllocatorKind.None;
        Assert.Equal("Allocator Error", Assert.Throws<Exception>(() => view.Dispose()).Message);
        ring.Dispose();
        Assert.Equal("buffer is null", Assert.Throws<Exception>(() => ring.Dispose()).Message);
    }
}
