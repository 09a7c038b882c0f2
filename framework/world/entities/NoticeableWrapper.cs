/*
 * Holds a value whose setter asks the subclass's IsSame about old and new, and stores and reports
 * only a difference.
 */
namespace Framework.World;

/// <summary>A value that calls its listeners when it changes, with the new value and then the old one.</summary>
public abstract class NoticeableWrapper<T>(T data)
{
    private event Action<T, T>? _listener;

    public T Value
    {
        get => data;
        set
        {
            if (IsSame(data, value))
                return;
            var old = data;
            // Stored before the call, so a listener that reads Value already gets the new one.
            data = value;
            _listener?.Invoke(value, old);
        }
    }

    public static implicit operator T(NoticeableWrapper<T> wrapper) => wrapper.Value;

    public void AddListener(Action<T, T> listener) => _listener += listener;

    public void RemoveLListener(Action<T, T> listener) => _listener -= listener;

    protected abstract bool IsSame(T a, T b);
}

public class NoticeableWrapperInt32(int data = 0) : NoticeableWrapper<int>(data)
{
    protected override bool IsSame(int a, int b) => a == b;
}

public class NoticeableWrapperFloat(float data = 0) : NoticeableWrapper<float>(data)
{
    /// <summary>
    /// NaN equals nothing, so setting NaN calls the listeners even if NaN is stored.
    /// </summary>
    protected override bool IsSame(float a, float b) => a == b;
}

public class NoticeableWrapperComparable<T>(T data) : NoticeableWrapper<T>(data) where T : IComparable<T>
{
    /// <summary>
    /// A new value that compares as 0 is dropped, even if it differs otherwise.
    /// </summary>
    protected override bool IsSame(T a, T b) => a.CompareTo(b) == 0;
}

public class NoticeableWrapperIEquatable<T>(T data) : NoticeableWrapper<T>(data) where T : IEquatable<T>
{
    /// <summary>
    /// Here a is the stored value, which must not be null.
    /// </summary>
    protected override bool IsSame(T a, T b) => a.Equals(b);
}
