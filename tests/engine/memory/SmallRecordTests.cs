/*
 * Checks the layout and limits of two packed records, SafetyIndices and IndexScope, and how
 * UnmanagedUtility clears and frees raw blocks.
 */
using Engine.Memory;

namespace Engine.Tests.Memory;

public unsafe class SmallRecordTests
{
    [Fact]
    public void Thirteen_indices_fit_a_component_and_keep_their_low_16_bits()
    {
        var indices = new SafetyIndices();
        Assert.Equal(32, sizeof(SafetyIndices));
        for (var i = 0; i < 13; i++)
            Assert.True(indices.Add(70000 + i));
        Assert.False(indices.Add(0));
        Assert.Equal(13, indices.Count);
        // An index keeps its low 16 bits, so 70000 becomes 70000 - 65536 = 4464. Thirteen of them
        // take 26 of the 32 bytes.
        Assert.Equal(4464, indices[0]);
        Assert.Equal(4476, indices[12]);
        Assert.Throws<IndexOutOfRangeException>(() => indices[13]);
        indices.Clear();
        Assert.Throws<IndexOutOfRangeException>(() => indices[0]);
    }

    [Fact]
    public void A_scope_packs_start_and_count_into_one_word()
    {
        var scope = new IndexScope(3, 4095);
        Assert.Equal(3, scope.Index);
        Assert.Equal(4095, scope.Count);
        // The start takes the low 20 bits and the count the 12 above them: 5 × 2^20 + 3 = 5242883.
        // That makes 4095 the largest count.
        Assert.Equal(5_242_883u, System.Runtime.CompilerServices.Unsafe.BitCast<IndexScope, uint>(new IndexScope(3, 5)));
    }

    [Fact]
    public void Raw_blocks_are_cleared_on_request_and_freed_by_reference()
    {
        var words = UnmanagedUtility.New<long>(AllocatorKind.Temporary, 100, 8, clear: true);
        Assert.Equal(new long[100], new Span<long>(words, 100));
        UnmanagedUtility.Free(words, AllocatorKind.Temporary);

        var bytes = UnmanagedUtility.New(3, 1, AllocatorKind.Temporary, clear: false);
        // Freeing by reference also sets the caller's pointer to null, which the overload above
        // can't do.
        UnmanagedUtility.Free(ref bytes, AllocatorKind.Temporary);
        Assert.True(bytes == null);
    }
}
