using Engine.Canvas;
using Engine.Input;
using Engine.Machine;

namespace Game.Screens;

/// <summary>
/// Keys that help to try the game out. They work where the installation's setting Debug is "true", and never while somebody writes.
/// </summary>
public static class DebugKeys
{
    public static bool AreAllowed => Settings.Get("Debug") == "true";

    public static bool WasPressed(Key key) => Keys.WasPressed(key) && InputField.Focused == null && AreAllowed;
}
