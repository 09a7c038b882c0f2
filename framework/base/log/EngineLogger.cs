/*
 * Maps the levels of ILogger onto the engine's console, where Debug and Info both end as plain
 * messages. Log forwards to it once it has been passed to InitLogger.
 */
using Engine.Machine;

namespace Framework.Base;

/// <summary>Writes to the engine's log. Without arguments a text is written as it stands, braces included.</summary>
public class EngineLogger : ILogger
{
    /// <summary>
    /// A literal brace must be doubled here, as in "{{{0}}}", which prints 5 as "{5}"; a malformed
    /// format throws.
    /// </summary>
    public virtual void Debug(string format, params object?[] args) => ConsoleLog.Message(string.Format(format, args));
    public virtual void Debug(string format) => ConsoleLog.Message(format);
    public virtual void Info(string format, params object?[] args) => ConsoleLog.Message(string.Format(format, args));
    public virtual void Info(string format) => ConsoleLog.Message(format);
    public virtual void Warn(string format, params object?[] args) => ConsoleLog.Warning(string.Format(format, args));
    public virtual void Warn(string format) => ConsoleLog.Warning(format);
    public virtual void Error(string format, params object?[] args) => ConsoleLog.Error(string.Format(format, args));
    public virtual void Error(string format) => ConsoleLog.Error(format);
    /// <summary>
    /// The exception only carries the text. It is never thrown, so it has no stack trace.
    /// </summary>
    public virtual void Fatal(string format, params object?[] args) => ConsoleLog.Exception(new Exception(string.Format(format, args)));
    public virtual void Fatal(string format) => ConsoleLog.Exception(new Exception(format));
}
