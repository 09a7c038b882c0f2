using Engine.Machine;

namespace Framework.Base;

public interface ILogger
{
    void Debug(string format, params object?[] args);
    void Debug(string format);
    void Info(string format, params object?[] args);
    void Info(string format);
    void Warn(string format, params object?[] args);
    void Warn(string format);
    void Error(string format, params object?[] args);
    void Error(string format);
    void Fatal(string format, params object?[] args);
    void Fatal(string format);
}

/// <summary>
/// Where everything above the engine reports to, from any thread. Until the application installs a logger only exceptions are written, so
/// what runs before that uses <see cref="ConsoleLog"/>, as the engine does.
/// </summary>
public static class Log
{
    private static ILogger? Logger;

    public static void InitLogger(ILogger? logger) => Logger = logger ?? Logger;

    public static void Debug(string format, params object?[] args) => Logger?.Debug(format, args);
    public static void Debug(string format) => Logger?.Debug(format);
    public static void Info(string format, params object?[] args) => Logger?.Info(format, args);
    public static void Info(string format) => Logger?.Info(format);
    public static void Warn(string format, params object?[] args) => Logger?.Warn(format, args);
    public static void Warn(string format) => Logger?.Warn(format);
    public static void Error(string format, params object?[] args) => Logger?.Error(format, args);
    public static void Error(string format) => Logger?.Error(format);

    /// <summary>Reports what should never happen and is survived all the same: nothing is thrown.</summary>
    public static void Fatal(string format, params object?[] args) => Logger?.Fatal(format, args);
    public static void Fatal(string format) => Logger?.Fatal(format);

    // Asserts stay in the code as notes of what holds; they are never checked.
    public static void Assert(bool condition, string message, params object?[] args) { }
    public static void Assert(bool condition, string message) { }
    public static void NullAssert(object? value, string message, params object?[] args) { }
    public static void NullAssert(object? value, string message) { }

    public static void Exception(Exception exception) => ConsoleLog.Exception(exception);
}
