using Engine.Content;
using Engine.Machine;
using Framework.App;
using Framework.Base;
using Framework.Ui;
using Game.Data;

namespace Game.Start;

[ConfigurableComponent("Game", "GameDomainStartup", ConfigurableComponentUsage.App | ConfigurableComponentUsage.Scene, "")]
public class GameDomainStartupWrapper : ConfigurableComponentWrapper<GameDomainStartup>;

/// <summary>Starts the city, or the first level if the player hasn't won it yet and a guide will lead him.</summary>
public class GameDomainStartup : ConfigurableComponent<GameDomainStartupWrapper>
{
    public override void OnStart()
    {
        base.OnStart();
        if (GameApp.SingleScreen != null)
        {
            SceneManager.Instance!.RunAsync("Screen");
            return;
        }
        var levels = Context.Require<LevelDataManger>();
        if (GameApp.SingleLevel is var (name, _))
        {
            if (levels.FindLevel(name) is not { } asked)
            {
                StartFailure.Report($"没有关卡 {name}。");
                return;
            }
            // Otherwise the player couldn't begin it again.
            levels.UnLockLevel(asked.Id);
            levels.OpenLevel(asked.Id);
            return;
        }
        var first = levels.GetLevelInfo(LevelDataManger.FirstLevel) ?? throw new InvalidOperationException("错误的初始关卡设置");
        if (first.IsPass || NoviceGuideBehaviorManagerWrapper.DisableNoviceGuide)
            levels.OpenCity();
        else
            levels.OpenLevel(first.Key);
    }
}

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

/// <summary>Opens a screen when its node starts. If this fails, the error is reported, since the game couldn't continue.</summary>
public class StartStartUI : ConfigurableComponent<StartStartUIWrapper>
{
    public override void OnStart()
    {
        base.OnStart();
        TitlePlace.HandOver();
        NeededScreen.Open(this, UIKey.GetKey(data.UI));
    }
}

/// <summary>The place behind the title. It is read while all else starts, which takes as long.</summary>
internal static class TitlePlace
{
    private static AssetHandle<SceneRoots>? _place;

    public static void Read() => _place = AssetCatalog.Current.Load<SceneRoots>("place/title");

    /// <summary>The title's scene has it now.</summary>
    public static void HandOver()
    {
        if (_place != null)
            AssetCatalog.Current.Release(_place);
        _place = null;
    }
}
