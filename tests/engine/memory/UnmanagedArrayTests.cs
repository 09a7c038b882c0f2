/*
 * Checks a native block that holds its length in front of its elements, so wrappers over one
 * address share that length.
 */
using Engine.Memory;

namespace Engine.Tests.Memory;

public sealed unsafe class UnmanagedArrayTests : IDisposable
{
    private UnmanagedArray<int> _array = new(3, AllocatorKind.Persistent);

    public void Dispose() => _array.Dispose();

    [Fact]
    public void A_block_is_wrapped_by_its_address_with_the_length_that_it_holds_or_another()
    {
        *_array[2] = 7;
        // Minus one keeps the stored length, so the wrapper reads 3 from the block.
        var wrapped = new UnmanagedArray<int>(_array.GetIntPtr, -1);
        Assert.Equal([3, 0, 0, 7], new Span<int>((int*)wrapped.GetIntPtr, 4));
        Assert.Equal("UnmanagedArray3:\r\n0\r\n0\r\n7\r\n", wrapped.ToString());
        Assert.Throws<Exception>(() => wrapped.Dispose());

        // Passing 2 overwrites the length in the block, and _array, which reads the same block,
        // now refuses index 2.
        _ = new UnmanagedArray<int>(_array.GetIntPtr, 2);
        Assert.Equal("2 out of 2", Assert.Throws<IndexOutOfRangeException>(() => _array.Get(2)).Message);
        Assert.Throws<IndexOutOfRangeException>(() => _array.Get(-1));
    }

    [Fact]
    public void Disposing_an_array_that_was_never_made_does_nothing()
    {
        var none = default(UnmanagedArray<int>);
        none.Dispose();
        Assert.True(none.IsNull && !none.IsValidate);
    }
}
