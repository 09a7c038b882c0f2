/*
 * Logs one fixed text at a severity chosen by the author: the wrapper copies its Level into the
 * native action, which picks the matching log call when it runs.
 */
using Framework.Base;

namespace Framework.Actions;

public enum DebugActionLevel { Debug, Warn, Info, Error, Exception }

/// <summary>Writes to the log that it was called.</summary>
public struct DebugAction : INativeAction
{
    private const string Text = "DebugAction:";

    public DebugActionLevel Level;

    public readonly NativeActionNodeReturn Execute(in NativeActionCall call)
    {
        // Five levels share three log calls: Debug is logged as Info, and Exception as an error,
        // without anything being thrown.
        if (Level is DebugActionLevel.Debug or DebugActionLevel.Info)
            Log.Info(Text);
        else if (Level == DebugActionLevel.Warn)
            Log.Warn(Text);
        else if (Level is DebugActionLevel.Error or DebugActionLevel.Exception)
            Log.Error(Text);
        return NativeActionNodeReturn.Succeed;
    }
}

public class DebugActionWrapper : NativeInstantWrapper<DebugAction>
{
    public DebugActionLevel Level;

    /// <summary>A note for authors.</summary>
    public string Content = "日志";

    /// <summary>
    /// Content isn't copied, so editing the note doesn't change what is logged.
    /// </summary>
    protected override void SetNativeData(ref DebugAction data, in NativeActionCreateEssential essential) => data.Level = Level;
}
