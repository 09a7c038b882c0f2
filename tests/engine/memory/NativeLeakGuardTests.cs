/*
 * Calls NativeLeakGuard by hand as the test framework would: finishing with a block still
 * allocated must throw and name its count and kind, and finishing again after Dispose must pass.
 */
using Engine.Memory;
using Tests.Shared;

namespace Engine.Tests.Memory;

public class NativeLeakGuardTests
{
    [Fact]
    public void A_block_left_behind_is_told_by_its_kind()
    {
        var guard = new NativeLeakGuard();
        guard.OnTestStarting(null!);
        var block = new UnmanagedArray<int>(1, AllocatorKind.Temporary);
        var message = Assert.ThrowsAny<Exception>(() => guard.OnTestFinished(null!)).Message;
        Assert.Equal("The test left native blocks behind: 1 Temporary.", message);
        block.Dispose();
        guard.OnTestFinished(null!);
    }
}
