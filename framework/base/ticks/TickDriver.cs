namespace Framework.Base;

/// <summary>Called once a frame.</summary>
public interface IUpdate
{
    void Update();
}

/// <summary>Called once a frame, after every <see cref="IUpdate"/>.</summary>
public interface ILateUpdate
{
    void LateUpdate();
}

/// <summary>Called once for each fixed step.</summary>
public interface IFixedUpdate
{
    void FixedUpdate();
}

/// <summary>
/// Gives an object its place among those that tick: lower priorities come first, and whoever has none counts as 0. A priority must not
/// change while the object is started.
/// </summary>
public interface ITickOrdered
{
    int TickPriority { get; }
}

/// <summary>
/// Ticks its objects: negative priorities, then those without one in the order of their registration, then positive ones.
/// Objects may come and go during a pass. One that throws is logged, and the next is ticked.
/// </summary>
public abstract class TickDriver<T> : IComparer<T> where T : class
{
    private readonly IterateSafeArrayList<T> Array_Minus = new(8);
    private readonly IterateSafeArrayList<T> Array_0 = new(64);
    private readonly IterateSafeArrayList<T> Array_Plus = new(8);
    private bool Sort_Minus;
    private bool Sort_Plus;

    public void Register(T? ele)
    {
        if (ele != null)
            Choose(ele).Add(ele);
    }

    public void UnRegister(T? ele)
    {
        if (ele != null)
            Choose(ele).Remove(ele);
    }

    public void Update()
    {
        if (Sort_Minus)
            Array_Minus.Sort(this);
        if (Sort_Plus)
            Array_Plus.Sort(this);
        Sort_Minus = Sort_Plus = false;
        Pass(Array_Minus);
        Pass(Array_0);
        Pass(Array_Plus);
    }

    public int Compare(T? x, T? y) => Priority(x).CompareTo(Priority(y));

    protected abstract void Execute(T ele);

    private static int Priority(T? ele) => (ele as ITickOrdered)?.TickPriority ?? 0;

    /// <summary>The list for this object's priority, which is about to change.</summary>
    private IterateSafeArrayList<T> Choose(T ele)
    {
        switch (Priority(ele))
        {
            case < 0:
                Sort_Minus = true;
                return Array_Minus;
            case > 0:
                Sort_Plus = true;
                return Array_Plus;
            default:
                return Array_0;
        }
    }

    private void Pass(IterateSafeArrayList<T> list)
    {
        using var walk = list.GetEnumerator();
        while (true)
        {
            try
            {
                while (walk.Next(out var ele))
                    Execute(ele);
                return;
            }
            catch (Exception exception) { Log.Exception(exception); }
        }
    }
}

public class UpdateDriver : TickDriver<IUpdate>
{
    protected override void Execute(IUpdate ele) => ele.Update();
}

public class LateUpdateDriver : TickDriver<ILateUpdate>
{
    protected override void Execute(ILateUpdate ele) => ele.LateUpdate();
}

public class FixedUpdateDriver : TickDriver<IFixedUpdate>
{
    protected override void Execute(IFixedUpdate ele) => ele.FixedUpdate();
}
