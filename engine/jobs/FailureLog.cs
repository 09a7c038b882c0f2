using Engine.Machine;

namespace Engine.Jobs;

/// <summary>
/// Logs what may be thrown again in every tick: the first time with its full text, and then only how often it has come, whenever that
/// is a power of ten.
/// </summary>
internal sealed class FailureLog
{
    private readonly Dictionary<(Type, string?, int), int> _counts = [];

    /// <param name="exception">What was thrown. Where it names a cause, the cause counts.</param>
    /// <param name="part">Those of another part are counted for themselves.</param>
    public void Add(Exception exception, int part = 0)
    {
        int count;
        lock (_counts)
        {
            var cause = exception.GetBaseException();
            var key = (cause.GetType(), cause.StackTrace, part);
            count = _counts.GetValueOrDefault(key) + 1;
            _counts[key] = count;
        }
        if (count == 1)
            ConsoleLog.Exception(exception);
        else if (IsPowerOfTen(count))
            ConsoleLog.Error($"{count} times by now: {exception.GetType()}: {exception.Message}");
    }

    private static bool IsPowerOfTen(int count)
    {
        while (count % 10 == 0)
            count /= 10;
        return count == 1;
    }
}
