using Engine.Machine;

namespace Engine.Jobs;

/// <summary>
/// Logs what may be thrown again in every tick: the first time with its full text, and then only how often it has come, whenever that
/// is a power of ten.
/// </summary>
internal sealed class FailureLog
{
    private readonly Dictionary<(Type, string?), int> _counts = [];

    public void Add(Exception exception)
    {
        int count;
        lock (_counts)
        {
            var key = (exception.GetType(), exception.StackTrace);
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
