using Engine.Machine;
using Engine.Objects;
using Framework.App;
using Framework.Assets;
using Framework.Base;
using Framework.Services;
using Framework.Ui;
using Game.Data;
using Game.Screens;

namespace Game.Start;

public class ShortcutWrapper : ConfigurableComponentWrapper<Shortcut>;

/// <summary>Skips the title and the login if the program was started for a single screen or level.</summary>
public class Shortcut : ConfigurableComponent<ShortcutWrapper>
{
    /// <summary>Who plays there.</summary>
    public const string User = "shortcut";

    /// <summary>Less than the stores of a new city hold, so that they take what its buildings make.</summary>
    private const int Supplies = 1000;

    public override void OnStart()
    {
        base.OnStart();
        if (GameApp.SingleScreen == null && GameApp.SingleLevel == null)
            return;
        var app = AppNode.Instance.Info;
        app.StartDomain = Array.FindIndex(app.DomainAssets, domain => domain.data.Name == "Game");
        PlayerDataManger.Instance.Login(User);
        if (PlayerDataManger.Instance.GetInt(NoviceGuideBehaviorManager.GuideStepKey, -1) < 0)
            Equip();
    }

    /// <summary>Whoever tries levels out can pause, leave and repeat them, and then build in the city.</summary>
    private static void Equip()
    {
        foreach (var (key, step) in GuideMarks.Told)
            PlayerDataManger.Instance.SetInt(key, step);
        foreach (var item in (int[])[ItemIds.Coin, ItemIds.Energy, ItemIds.Steel, ItemIds.Stone])
            PlayerDataManger.Instance.SetString(ItemDataManager.LocalSaveName + item, new ItemInfo(item, Supplies).ToString());
    }
}

public class ScreenStageWrapper : ConfigurableComponentWrapper<ScreenStage>;

/// <summary>Shows any screen file alone: a screen with its class, and a part of other screens without one.</summary>
public class ScreenStage : ConfigurableComponent<ScreenStageWrapper>
{
    private string _shown = "";

    public override void OnStart()
    {
        base.OnStart();
        ConsoleLog.Written += Explain;
        if (GameApp.SingleScreen is var (name, argument))
            Show(name, argument);
    }

    public override void OnEnd()
    {
        ConsoleLog.Written -= Explain;
        base.OnEnd();
    }

    public void Show(string name, string? argument = null)
    {
        _shown = name;
        var window = Context.FindComponent<UiWindow>(false)!;
        if (UIKey.GetKey(name) is { BusinessProvider: { } provider } key && UIDefines.HasView(key))
        {
            var example = argument ?? (provider.Create() as AbstractUiBusiness)?.MakeExample(Context);
            // Screens that need another one around them get none here.
            window.OpenUi(name, EnumUiType.Independent, UiLayers.Normal, false, example);
            return;
        }
        var request = ResManager.Instance.GetResAsync<GameObject>(name);
        request.On(_ =>
        {
            if (request.GetResult() is not { } part)
            {
                StartFailure.Report($"没有界面 {name}。它由 content/screens 里的 {name}.xml 制成。", request.Exception);
                return;
            }
            part.Transform.SetParent(((UiMount)window.View!.GetMount(UiLayers.Normal)!).Transform, keepWorldPlace: false);
            ConsoleLog.Message($"{name} is shown without code. If it is a screen and not a part of others, it has to be named in "
                + $"game/screens/UIDefines.cs, and what its keys do belongs into a class {name}View beside that.");
        });
    }

    /// <summary>Where a screen's class fails before there is anything to see, the window says why, and in which line.</summary>
    private void Explain(LogLevel level, string text)
    {
        if (level != LogLevel.Exception || Context.FindComponent<UiWindow>(false)?.HasName(_shown, out var screen) == true
            && screen.runner is { Started: true, HasFailed: false })
            return;
        var lines = text.Split('\n');
        StartFailure.Report($"{lines[0]}\n{Array.Find(lines, line => line.Contains(":line "))?.Trim()}");
    }
}
