namespace Tests.Shared;

/// <summary>Waits that end, also if what they wait for never comes.</summary>
internal static class Waiting
{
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
