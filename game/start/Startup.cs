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
        if (UIKey.GetKey(data.UI) is not { } key || UIHelper.Show(Context, key) is not UiNode screen)
            return;
        // One that hides another is loaded at once.
        if (screen.loader.LoadingAsync is { } loading)
            loading.On(_ => CheckScreen(screen));
        else
            CheckScreen(screen);
    }

    private void CheckScreen(UiNode screen)
    {
        if (runner.Started && !screen.Visible)
            StartFailure.ReportDamage();
    }
}
