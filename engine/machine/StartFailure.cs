namespace Engine.Machine;

/// <summary>Why the program can't start. The window shows the text in place of the game.</summary>
public static class StartFailure
{
    public static string? Text { get; private set; }

    public static void Report(string text, Exception? cause = null)
    {
        ConsoleLog.Error(text);
        if (cause != null)
            ConsoleLog.Exception(cause);
        Text ??= text;
    }
}
