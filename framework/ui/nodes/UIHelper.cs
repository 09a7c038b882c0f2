using Framework.Base;

namespace Framework.Ui;

public enum TransitionKey
{
    SCREENSHOT_GAUSSIAN_SIN,
    /// <summary>No transition; also how many there are.</summary>
    MAX_NONE,
}

/// <summary>Plays stories over changes of screens.</summary>
public interface ITransitions
{
    void DoTransition(int id, float speed);
    void OpenUi(RunnableNode context, UIKey ui, object? parameter, TransitionKey key, float speed);
}

/// <summary>Opens, closes and asks for screens from any node of the tree.</summary>
public static class UIHelper
{
    /// <summary>Finds the window of the scene that a node belongs to, or the global one. Set by the application while it runs.</summary>
    public static Func<RunnableNode, bool, UiWindow?>? FindWindow { private get; set; }

    /// <summary>Plays the changes of screens. Set by the application while it runs.</summary>
    public static ITransitions? Transitions { get; set; }

    /// <summary>Opens a screen. Null for a popup that has to wait, or if there is no place for the screen.</summary>
    public static IUiHandle? Show(RunnableNode context, UIKey key, object? arg = null)
    {
        if (Host(context, key) is { } host)
            return host.OpenUi(key.Name, key.Type, key.Layer, key.IsMultinstance, arg);
        Log.Error("There is no place for the screen {0} at {1}", key, context);
        return null;
    }

    public static bool IsShow(RunnableNode context, UIKey key)
    {
        if (key.Type == EnumUiType.Newpage)
            return GetWindow(context, key.IsGlobal)?.IsFocusPage(key.Name) == true;
        return Host(context, key)?.HasName(key.Name, out var node) == true && node.Visible;
    }

    /// <summary>Closes every open instance of a screen.</summary>
    public static void Hide(RunnableNode context, UIKey key) => Host(context, key)?.CloseByName(key.Name);

    public static void Hide(RunnableNode context, IUiHandle handle) => handle.Close(false);

    public static void Transition(RunnableNode context, UIKey key, TransitionKey transition, float speed, object? arg) =>
        Transitions!.OpenUi(context, key, arg, transition, speed);

    /// <summary>The window that serves a node: its scene's, or the application's.</summary>
    public static UiWindow? GetWindow(RunnableNode context, bool global) => FindWindow?.Invoke(context, global);

    public static UiNode? GetUiNode(RunnableNode node) => node.FindParent<UiNode>(true);

    private static UiNode? Host(RunnableNode context, UIKey key) =>
        key.Type == EnumUiType.Subui ? GetUiNode(context) : GetWindow(context, key.IsGlobal);
}
