namespace Tests.Shared;

/// <summary>Waits that end, also if what they wait for never comes.</summary>
internal static class Waiting
{
    /// <summary>
    /// How long tests wait for other threads and programs. It is far more than they need: on a machine that has much else to do, what takes
    /// a moment may take a minute.
    /// </summary>
    public static readonly TimeSpan Patience = TimeSpan.FromMinutes(5);

    /// <summary>Goes on until something is there. Whoever loops over it takes a step each time.</summary>
    /// <param name="what">Names it in the message if it never comes.</param>
    /// <param name="isThere">Looks for it before each step.</param>
    /// <param name="most">The steps after which nobody waits any longer.</param>
    public static IEnumerable<int> Until(string what, Func<bool> isThere, int most = 10_000)
    {
        for (var step = 0; !isThere(); step++)
        {
            Assert.True(step < most, $"{what} never came.");
            yield return step;
        }
    }
}
