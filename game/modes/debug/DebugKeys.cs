using Engine.Canvas;
using Engine.Input;
using Engine.Machine;

namespace Game.Modes;

/// <summary>
/// Keys for trying out the game. They only work if the installation's setting Debug is "true", and never while a text is being written.
/// </summary>
public static class DebugKeys
{
    public static bool AreAllowed => Settings.Get("Debug") == "true";

    public static bool WasPressed(Key key) => Keys.WasPressed(key) && InputField.Focused == null && AreAllowed;
}
