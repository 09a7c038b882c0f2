using Framework.Base;

namespace Framework.Actions;

public static class ActionHelper
{
    private static readonly Stack<IAction> _stack = new(32);

    public static float Duration(IAction node) => (node as IActionPersistence)?.Duration ?? 0;

    /// <summary>The start of an action in seconds.</summary>
    public static float Lpoint(IAction node) => node.Time;

    public static float Lpoint(IActionRuntime node) => Lpoint(node.Static);

    /// <summary>The end of an action in seconds.</summary>
    public static float Rpoint(IAction node) => node.Time + Duration(node);

    public static float Rpoint(IActionRuntime node) => Rpoint(node.Static);

    public static bool IsRunning(IActionRuntime node) => node is IActionRunning { IsRunning: true };

    public static bool TryInterrupt(IActionRuntime node, IActionContext? ctx)
    {
        if (node is not IActionRunning { IsRunning: true } running)
            return false;
        running.Interrupt(ctx);
        return true;
    }

    /// <summary>Initialises all actions of a tree except containers, from the last to the first.</summary>
    public static void InitializeAction(IAction root) => Walk(root, action => (action as IInitializable)?.Initialize());

    public static void DestroyAction(IAction root) => Walk(root, action => (action as IDestroyable)?.Destroy());

    private static void Walk(IAction root, Action<IAction> visit)
    {
        _stack.Clear();
        _stack.Push(root);
        while (_stack.TryPop(out var action))
        {
            if (action is not IActionContainer container)
            {
                visit(action);
                continue;
            }
            foreach (var child in container.Actions ?? [])
                _stack.Push(child);
        }
    }
}
