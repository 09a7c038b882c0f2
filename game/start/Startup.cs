using Engine.Machine;
using Framework.App;
using Framework.Base;
using Framework.Ui;

namespace Game.Start;

[ConfigurableComponent("App", "启动场景", ConfigurableComponentUsage.App, "")]
public class StartupSceneWrapper : ConfigurableComponentWrapper<StartupScene>
{
    public string Name = "LoginScene";
}

/// <summary>Runs a scene when its node starts.</summary>
public class StartupScene : ConfigurableComponent<StartupSceneWrapper>
{
    public override void OnStart()
    {
        base.OnStart();
        SceneManager.Instance!.RunAsync(data.Name);
    }
}

[ConfigurableComponent("UI", "启动UI", ConfigurableComponentUsage.Scene, "")]
public class StartStartUIWrapper : ConfigurableComponentWrapper<StartStartUI>
{
    public string UI = "TowerStartPanel";
}

/// <summary>Opens a screen when its node starts. Without it there would be no way on.</summary>
public class StartStartUI : ConfigurableComponent<StartStartUIWrapper>
{
    public override void OnStart()
    {
        base.OnStart();
        NeededScreen.Open(this, UIKey.GetKey(data.UI), () => StartFailure.ReportDamage());
    }
}

/// <summary>Opens a screen that its phase of the start can't do without.</summary>
internal static class NeededScreen
{
    /// <summary>Calls back where the screen can't be had, or doesn't run once it is loaded.</summary>
    public static void Open(ConfigurableComponent owner, UIKey? key, Action onLost)
    {
        UiNode? screen = null;
        try
        {
            if (key != null)
                screen = UIHelper.Show(owner.Context, key) as UiNode;
            else
                Log.Error("{0} opens a screen that is not registered", owner);
        }
        catch (Exception exception) { Log.Exception(exception); }
        // One that hides another is loaded at once.
        if (screen?.loader.LoadingAsync is { } loading)
            loading.On(_ => Check());
        else
            Check();

        void Check()
        {
            if (owner.runner.Started && screen is not { Visible: true })
                onLost();
        }
    }
}
