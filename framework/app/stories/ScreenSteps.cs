using Framework.Actions;
using Framework.Base;
using Framework.Ui;

namespace Framework.App;

// What stories do with screens. They find them from the scene that the story plays in.

/// <summary>Opens or closes a screen.</summary>
public class ShowUi : StoryInstantAction
{
    public string Name = "";

    /// <summary>What the screen is opened with.</summary>
    public string Json = "";

    public bool Show;

    public override IActionRuntime Runtime() => new ShowUiRuntime(this);
}

public class ShowUiRuntime(ShowUi data) : StoryInstantRuntime<ShowUi>(data)
{
    protected override bool Execute(IActionTrackContext? context)
    {
        if (StoryScreens.Find(data.Name) is not { } key)
            return false;
        StoryScreens.Switch(context!, key, data.Show, data.Json);
        return true;
    }
}

/// <summary>Opens or closes a screen that points at something.</summary>
public class ShowMaskUi : StoryInstantAction
{
    public string UI = StoryScreens.Mask;
    public bool Show;
    public UiNoviceMaskInfo Info = new();

    public override IActionRuntime Runtime() => new ShowMaskUiRuntime(this);
}

public class ShowMaskUiRuntime(ShowMaskUi data) : StoryInstantRuntime<ShowMaskUi>(data)
{
    protected override bool Execute(IActionTrackContext? context)
    {
        if (UIKey.GetKey(data.UI) is not { } key)
            return false;
        StoryScreens.Switch(context!, key, data.Show, data.Info);
        return true;
    }
}

/// <summary>Shows or hides an element that has a key of its own, if it is there.</summary>
public class SetUiActive : StoryInstantAction
{
    public string Key = "";
    public bool Actived;

    public override IActionRuntime Runtime() => new SetUiActiveRuntime(this);
}

public class SetUiActiveRuntime(SetUiActive data) : StoryInstantRuntime<SetUiActive>(data)
{
    protected override bool Execute(IActionTrackContext? context)
    {
        if (UniqueObjectQuery.Instance.Get(data.Key, out var thing))
            thing.Transform.GameObject.SetActive(data.Actived);
        return true;
    }
}

/// <summary>Waits until a screen is open, or closed.</summary>
public class UiCondition : StoryWaitingAction
{
    public string Name = StoryScreens.Mask;
    public bool IsShow;

    public override IActionRuntime Runtime() => new UiConditionRuntime(this);
}

public class UiConditionRuntime(UiCondition data) : StoryWaitingRuntime<UiCondition>(data)
{
    protected override bool Execute(IActionTrackContext? context)
    {
        if (StoryScreens.Find(data.Name) is not { } key)
            return false;
        var scene = context!.GetVariable(StoryInputDefine.Scene)!;
        // One that the step before has opened may still be loading, and isn't closed for that.
        return UIHelper.IsShow(scene, key) == data.IsShow && (data.IsShow || !IsLoading(scene, key));
    }

    private static bool IsLoading(RunnableNode scene, UIKey key) =>
        UIHelper.GetWindow(scene, key.IsGlobal)?.HasName(key.Name, out var node) == true && node.loader.LoadStatus != ELoadStatus.Loaded;
}

internal static class StoryScreens
{
    /// <summary>The screen that points, unless another is named.</summary>
    public const string Mask = "NoviceMaskView";

    public static UIKey? Find(string name)
    {
        var key = UIKey.GetKey(name);
        if (key == null)
            Log.Error("Cannot find UiKey By Name {0}", name);
        return key;
    }

    public static void Switch(IActionTrackContext context, UIKey key, bool shown, object argument)
    {
        var scene = context.GetVariable(StoryInputDefine.Scene)!;
        if (shown)
            UIHelper.Show(scene, key, argument);
        else
            UIHelper.Hide(scene, key);
    }
}
