namespace Engine.Drawing;

/// <summary>
/// The area that is drawn, in pixels. While the window is minimised it keeps its last size, so that nobody has to divide by nothing.
/// </summary>
public static class Display
{
    public static int Width { get; private set; } = 1920;
    public static int Height { get; private set; } = 1080;

    /// <summary>Whether the window can be seen at all.</summary>
    public static bool IsVisible { get; private set; } = true;

    internal static void Resize(int width, int height)
    {
        IsVisible = width > 0 && height > 0;
        if (IsVisible)
        {
            Width = width;
            Height = height;
        }
    }
}
