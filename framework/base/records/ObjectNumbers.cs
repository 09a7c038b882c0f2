using System.Runtime.CompilerServices;

namespace Framework.Base;

/// <summary>
/// Numbers for objects that have none of their own. Each object has another one, as long as it lives, and all are below 0, where no
/// authored number is.
/// </summary>
public static class ObjectNumbers
{
    private static readonly ConditionalWeakTable<object, object> Numbers = [];
    private static int _last;

    public static int Of(object thing) => (int)Numbers.GetValue(thing, static _ => Interlocked.Decrement(ref _last));
}
