namespace Engine.Machine;

public enum LogLevel { Message, Warning, Error, Exception }

/// <summary>The program's one log. It may be written from any thread.</summary>
public static class ConsoleLog
{
    /// <summary>Called for every entry, on the thread that writes it.</summary>
    public static event Action<LogLevel, string>? Written;

    public static void Message(string text) => Write(LogLevel.Message, text);

    public static void Warning(string text) => Write(LogLevel.Warning, text);

    public static void Error(string text) => Write(LogLevel.Error, text);

    public static void Exception(Exception exception) => Write(LogLevel.Exception, exception.ToString());

    private static void Write(LogLevel level, string text)
    {
        var output = level == LogLevel.Message ? Console.Out : Console.Error;
        try { output.WriteLine(text); }
        // Where the output is closed or leads to a full disk, the game goes on without it.
        catch (Exception exception) when (exception is IOException or UnauthorizedAccessException) { }
        Written?.Invoke(level, text);
    }
}
