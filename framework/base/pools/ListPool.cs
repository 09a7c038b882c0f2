namespace Framework.Base;

/// <summary>Empty lists for reuse, the one that has waited longest first. Memory clean-ups empty it.</summary>
public class ListPool<T> : IRelease
{
    private static readonly ListPool<T> _Instance = Singleton<ListPool<T>>.Instance;

    private readonly Queue<List<T>> _Queue = new(16);

    public static List<T> Get() => _Instance._Queue.TryDequeue(out var free) ? free : [];

    /// <summary>Empties the list and keeps it. Nobody checks that it is given back only once.</summary>
    public static void Recycle(List<T>? lst)
    {
        if (lst == null)
            return;
        lst.Clear();
        _Instance._Queue.Enqueue(lst);
    }

    public void Release() => _Queue.Clear();
}
