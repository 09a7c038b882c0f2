using Engine.Machine;
using Framework.Base;

namespace Framework.Ui;

/// <summary>Opens a screen without which the game can't continue.</summary>
public static class NeededScreen
{
    /// <summary>
    /// Opens the screen. If it isn't available, or doesn't run after it was loaded, the player is told that the game is damaged, unless
    /// there is another way to go on.
    /// </summary>
    public static void Open<T>(T owner, UIKey? key, object? parameter = null, Action? onLost = null) where T : IComponent, IRunnable
    {
        UiNode? screen = null;
        try
        {
            if (key != null)
                screen = UIHelper.Show(owner.Context!, key, parameter) as UiNode;
            else
                Log.Error("{0} opens a screen that is not registered", owner);
        }
        catch (Exception exception) { Log.Exception(exception); }
        // A screen that replaces another one is loaded at once.
        if (screen?.loader.LoadingAsync is { } loading)
            loading.On(_ => Check());
        else
            Check();

        void Check()
        {
            if (!owner.runner.Started || screen is { Visible: true })
                return;
            if (onLost != null)
                onLost();
            else
                StartFailure.ReportDamage();
        }
    }
}
