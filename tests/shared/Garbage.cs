namespace Tests.Shared;

/// <summary>Measures the managed memory that this thread allocates. What runs in every frame must leave none.</summary>
internal static class Garbage
{
    /// <summary>The bytes that the work allocates. Let it run before, so that it has all that it needs only once.</summary>
    public static long Of(Action work)
    {
        var before = GC.GetAllocatedBytesForCurrentThread();
        work();
        return GC.GetAllocatedBytesForCurrentThread() - before;
    }

    public static void AssertNone(Action work) => Assert.Equal(0, Of(work));
}
