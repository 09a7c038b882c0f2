namespace Framework.Base;

/// <summary>Chains work onto operations. No operation at all (null) means that there was nothing to wait for.</summary>
public static class AsyncEx
{
    public static T Join<T>(this T async, IAsyncGroup? group) where T : class?, IAsync?
    {
        if (async != null)
            group?.AddAsync(async);
        return async;
    }

    /// <summary>Goes on after a success. Where the operation has already completed, it goes on at once, also after a failure.</summary>
    public static TAsync Then<TAsync>(this TAsync async, Action<TAsync>? action) where TAsync : class?, IAsync?
    {
        if (action == null)
            return async;
        if (async == null || async.IsCompleted)
        {
            action(async);
            return async;
        }
        async.On(_ =>
        {
            if (async.Exception == null)
                action(async);
        });
        return async;
    }

    public static TAsync Catch<TAsync>(this TAsync async, Action<Exception>? action) where TAsync : class?, IAsync?
    {
        if (action == null)
            return async;
        async?.On(_ =>
        {
            if (async.Exception is { } exception)
                action(exception);
        });
        return async;
    }
}
