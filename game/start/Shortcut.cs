using Engine.Machine;
using Engine.Objects;
using Framework.App;
using Framework.Assets;
using Framework.Base;
using Framework.Services;
using Framework.Ui;

namespace Game.Start;

public class ShortcutWrapper : ConfigurableComponentWrapper<Shortcut>;

/// <summary>Skips the title and the login if the program was started for a single screen or level.</summary>
public class Shortcut : ConfigurableComponent<ShortcutWrapper>
{
    /// <summary>Who plays there.</summary>
    public const string User = "shortcut";

    public override void OnStart()
    {
        base.OnStart();
        if (GameApp.SingleScreen == null && GameApp.SingleLevel == null)
            return;
        var app = AppNode.Instance.Info;
        app.StartDomain = Array.FindIndex(app.DomainAssets, domain => domain.data.Name == "Game");
        PlayerDataManger.Instance.Login(User);
    }
}

public class ScreenStageWrapper : ConfigurableComponentWrapper<ScreenStage>;

/// <summary>Shows any screen file alone: a screen with its class, and a part of other screens without one.</summary>
public class ScreenStage : ConfigurableComponent<ScreenStageWrapper>
{
    public override void OnStart()
    {
        base.OnStart();
        if (GameApp.SingleScreen is var (name, argument))
            Show(name, argument);
    }

    public void Show(string name, string? argument = null)
    {
        var window = Context.FindComponent<UiWindow>(false)!;
        if (UIKey.GetKey(name) is { BusinessProvider: { } provider })
        {
            var example = argument ?? (provider.Create() as AbstractUiBusiness)?.MakeExample(Context);
            // Screens that need another one around them get none here.
            window.OpenUi(name, EnumUiType.Independent, UiLayers.Normal, false, example);
            return;
        }
        var request = ResManager.Instance.GetResAsync<GameObject>(name);
        request.On(_ =>
        {
            if (request.GetResult() is { } part)
                part.Transform.SetParent(((UiMount)window.View!.GetMount(UiLayers.Normal)!).Transform, keepWorldPlace: false);
            else
                StartFailure.Report($"没有界面 {name}。", request.Exception);
        });
    }
}
