using Framework.Ai;
using Framework.Base;
using Framework.Ui;

namespace Game.Screens;

/// <summary>Gives the player more of the city's screen, or takes it back, also while the screen is closed.</summary>
public abstract class CityFunctionTask : MonoBehaviorNode
{
    private CityOperationFunctionStatus _status;

    protected abstract CityOperationFunctionStatus Functions { get; }

    public override void OnStart() => _status = Functions;

    protected sealed override TaskReturn OnNodeUpdate(in BehaviorCall call)
    {
        UiNode? node = null;
        UIHelper.GetWindow(call.SceneNode!, global: false)?.HasName(UIDefines.CityMainUI.Name, out node);
        Switch(node is { runner.Started: true } ? node.VM as CityMainUIView : null, _status);
        return TaskReturn.Success;
    }

    /// <param name="screen">Null while it is closed.</param>
    /// <param name="functions">What is switched.</param>
    protected abstract void Switch(CityMainUIView? screen, CityOperationFunctionStatus functions);

    protected static CityOperationFunctionStatus Mask(bool worker, bool boost, bool level, bool group, bool build, bool task, bool shop) =>
        (worker ? CityOperationFunctionStatus.WorkerFunction : 0) | (boost ? CityOperationFunctionStatus.BoostFunction : 0)
        | (level ? CityOperationFunctionStatus.LevelFunction : 0) | (group ? CityOperationFunctionStatus.GroupFunction : 0)
        | (build ? CityOperationFunctionStatus.BuildFunction : 0) | (task ? CityOperationFunctionStatus.TaskFunction : 0)
        | (shop ? CityOperationFunctionStatus.ShopFunction : 0);
}

public class UnlockCityFunction : CityFunctionTask
{
    public bool UnlockWorkerFunction;
    public bool UnlockBoostFunction;
    public bool UnlockLevelFunction;
    public bool UnlockGroupFunction;
    public bool UnlockBuildFunction;
    public bool UnlockTaskFunction;
    public bool UnlockShopFunction;

    protected override CityOperationFunctionStatus Functions => Mask(UnlockWorkerFunction, UnlockBoostFunction, UnlockLevelFunction,
        UnlockGroupFunction, UnlockBuildFunction, UnlockTaskFunction, UnlockShopFunction);

    protected override void Switch(CityMainUIView? screen, CityOperationFunctionStatus functions)
    {
        if (screen != null)
            screen.UnlockFunction(functions);
        else
            CityMainUIView.UnlockCityFunction(functions);
    }
}

public class LockCityFunction : CityFunctionTask
{
    public bool LockWorkerFunction;
    public bool LockBoostFunction;
    public bool LockLevelFunction;
    public bool LockGroupFunction;
    public bool LockBuildFunction;
    public bool LockTaskFunction;
    public bool LockShopFunction;

    protected override CityOperationFunctionStatus Functions => Mask(
        LockWorkerFunction, LockBoostFunction, LockLevelFunction, LockGroupFunction,
        LockBuildFunction, LockTaskFunction, LockShopFunction);

    protected override void Switch(CityMainUIView? screen, CityOperationFunctionStatus functions)
    {
        if (screen != null)
            screen.LockFunction(functions);
        else
            CityMainUIView.LockCityFunction(functions);
    }
}

/// <summary>Succeeds while the player sees the whole city: no other screen is open, nor the menu of a building, and none is moved.</summary>
public class IsCityFree : MonoBehaviorNode
{
    /// <summary>Whether no other screen is open over the city, or there is none.</summary>
    public static bool IsUncovered(RunnableNode scene) =>
        OpenScreens.IsClear(scene, UIDefines.CityMainUI, UIDefines.CityBuildTipMount, UIDefines.CommonFlyEffectListUI);

    protected override TaskReturn OnNodeUpdate(in BehaviorCall call) =>
        OpenScreens.Find(call.SceneNode!, UIDefines.CityMainUI.Name)?.VM is CityMainUIView { CurrentSelectIndex: -1 }
            && IsUncovered(call.SceneNode!)
            ? TaskReturn.Success
            : TaskReturn.Failure;
}

/// <summary>Succeeds while a building of one of these types is selected, whose tip or information is open.</summary>
public class IsBuildingChosen : MonoBehaviorNode
{
    public int[] Types = [];

    protected override TaskReturn OnNodeUpdate(in BehaviorCall call)
    {
        // The information of one building may be open beside the tip of another.
        var information = GetParameter(call, UIDefines.CityBuildInfoMount) as CityBuildInfoMountViewData;
        var building = information?.Build ?? (GetParameter(call, UIDefines.CityBuildTipMount) as CityBuildTipData)?.buildEntity;
        return building != null && Types.Contains(building.TypeId) ? TaskReturn.Success : TaskReturn.Failure;
    }

    private static object? GetParameter(in BehaviorCall call, UIKey screen) =>
        OpenScreens.Find(call.SceneNode!, screen.Name)?.VM?.Parameter;
}

/// <summary>Succeeds while this technology is described.</summary>
public class IsTechnologyShown : MonoBehaviorNode
{
    public int TechnologyId;

    protected override TaskReturn OnNodeUpdate(in BehaviorCall call) =>
        OpenScreens.Find(call.SceneNode!, UIDefines.TechnologyInfo.Name)?.VM?.Parameter is TechnologyInfoViewData shown
            && shown.Info.Key == TechnologyId
            ? TaskReturn.Success
            : TaskReturn.Failure;
}
