namespace Engine.Machine;

/// <summary>What the program wants of the screen. The window sees to it.</summary>
public static class Screen
{
    public static bool NeverSleeps { get; set; }

    /// <summary>The frame rate that the game aims at. The display may be slower.</summary>
    public static int TargetFrameRate { get; set; } = 60;
}
