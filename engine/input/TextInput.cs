using Engine.Objects;

namespace Engine.Input;

/// <summary>
/// The connection to the system's input method. Finished text arrives among the <see cref="Keys.Strokes"/>; until then it is shown
/// in the field as it stands here, and its keys don't reach the game.
/// </summary>
public static class TextInput
{
    /// <summary>Whether a text field has the focus. Only then is text entered.</summary>
    public static bool IsActive { get; private set; }

    /// <summary>Where the caret stands, in pixels from the bottom left: the list of candidates opens beside it.</summary>
    public static Rect Caret { get; private set; }

    /// <summary>What is being composed; empty where nothing is.</summary>
    public static string Composition { get; private set; } = "";

    /// <summary>The place of the caret inside the composition.</summary>
    public static int CompositionCaret { get; private set; }

    /// <summary>Called when a field gets the focus and whenever its caret moves.</summary>
    public static void Activate(Rect caret)
    {
        IsActive = true;
        Caret = caret;
    }

    public static void Deactivate()
    {
        IsActive = false;
        Compose("", 0);
    }

    internal static void Compose(string text, int caret)
    {
        Composition = text;
        CompositionCaret = Math.Clamp(caret, 0, text.Length);
    }
}
