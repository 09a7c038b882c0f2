namespace Framework.Base;

public static class StringHelper
{
    private static readonly Stack<char> _stack = new(32);

    /// <summary>
    /// The decimal digits of a number, the highest on top, as characters or as their values. A number that isn't positive has none.
    /// The stack is the same one in every call: pop it empty before the next.
    /// </summary>
    public static Stack<char> Split(int value, bool bChar)
    {
        _stack.Clear();
        for (; value > 0; value /= 10)
            _stack.Push(_GetChar(value % 10, bChar));
        return _stack;
    }

    private static char _GetChar(int value, bool bChar) => (char)(bChar ? value + '0' : value);
}
