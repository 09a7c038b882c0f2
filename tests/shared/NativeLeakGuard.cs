using Engine.Memory;
using Xunit.v3;

[assembly: AssemblyFixture(typeof(Tests.Shared.NativeLeakGuard))]

namespace Tests.Shared;

/// <summary>Fails every test that, once its class is disposed, leaves more native blocks behind than there were before.</summary>
public sealed class NativeLeakGuard : INotifyTestLifecycle
{
    private static readonly AllocatorKind[] Kinds = [AllocatorKind.Temporary, AllocatorKind.TemporaryJob, AllocatorKind.Persistent];

    private int[] _before = [];

    public void OnTestStarting(IXunitTest test) => _before = CountLive();

    public void OnTestFinished(IXunitTest test)
    {
        // A test that has failed has often skipped its clean-up: its own message is the one to read.
        if (TestContext.Current.TestState?.Result == TestResult.Failed)
            return;
        var leaks = CountLive().Zip(_before, Kinds).Where(kind => kind.First > kind.Second)
            .Select(kind => $"{kind.First - kind.Second} {kind.Third}");
        Assert.True(!leaks.Any(), $"The test left native blocks behind: {string.Join(", ", leaks)}.");
    }

    private static int[] CountLive() => [.. Kinds.Select(NativeMemory.CountLive)];
}
