namespace Framework.Base;

/// <summary>Idle objects for reuse, the last one given back first. Memory clean-ups empty it.</summary>
public class ClassPool<T> : IRelease where T : class, new()
{
    private static readonly ClassPool<T> _instance = Singleton<ClassPool<T>>.Instance;

    private readonly Stack<T> _FreeStack = new(8);

    public static T Get() => _instance._FreeStack.TryPop(out var free) ? free : Instantiation.New<T>();

    /// <summary>Resets the object and keeps it. Nobody checks that it is given back only once.</summary>
    public static void Recycle(T? pNode)
    {
        if (pNode == null)
            return;
        (pNode as IReset)?.Reset();
        _instance._FreeStack.Push(pNode);
    }

    public void Release()
    {
        while (_FreeStack.TryPop(out var free))
            Instantiation.Delete(free);
    }
}
