using Engine.Window;

namespace Engine.Machine;

/// <summary>Why the program can't start or go on. The window shows the text in place of the game.</summary>
public static class StartFailure
{
    public static string? Text { get; private set; }

    /// <summary>Reports damaged content, without which there is nothing to play.</summary>
    public static void ReportDamage(Exception? cause = null) => Report("游戏内容已损坏，请重新安装。", cause);

    public static void Report(string text, Exception? cause = null)
    {
        // The message of a platform exception says by itself what the player can do.
        if (cause is PlatformException problem)
        {
            text = problem.Message;
            cause = null;
        }
        // Whoever reads the log may report the cause as well, which says less.
        Text ??= text;
        ConsoleLog.Error(text);
        if (cause != null)
            ConsoleLog.Exception(cause);
    }
}
