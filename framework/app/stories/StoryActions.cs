/*
 * Supplies the steps that authors put into a story, and the runtimes that play them. A step class
 * holds settings only, and its Runtime() wraps the step in a new runtime, whose Execute does the
 * work or answers the question. The abstract pairs for instant, waiting, eased and interval steps
 * fix the context to IActionTrackContext, so a concrete runtime names just its data class. Steps
 * find what they act on through context variables or through singletons such as UiRoot and
 * SceneManager.
 */
using Framework.Actions;
using Framework.Base;
using Framework.Ui;

namespace Framework.App;

public abstract class StoryInstantAction : InstantAction;
public abstract class StoryWaitingAction : WaitingAction;
public abstract class StoryEaseAction : EaseAction;
public abstract class StoryIntervalAction : PersistenceAction;

/// <summary>
/// The constraint ties each runtime base to steps of its own kind: an instant runtime can't be
/// built around a waiting step. A new step therefore derives from the matching bases on both sides.
/// </summary>
public abstract class StoryInstantRuntime<T>(T data) : ActionInstantRuntime<T, IActionTrackContext>(data) where T : StoryInstantAction;
public abstract class StoryWaitingRuntime<T>(T data) : WaitingActionRuntime<T, IActionTrackContext>(data) where T : StoryWaitingAction;
public abstract class StoryEaseRuntime<T>(T data) : ActionEaseRuntime<T, IActionTrackContext>(data) where T : StoryEaseAction;
public abstract class StoryIntervalRuntime<T>(T data) : ActionPersistenceRuntime<T, IActionTrackContext>(data)
    where T : StoryIntervalAction;

/// <summary>Calls a function; without one the result is authored.</summary>
public class InvokeFunction : StoryInstantAction
{
    /// <summary>
    /// Points at the variable that holds the function. The function itself is read from the context
    /// when the step executes, so one authored step can serve many running stories.
    /// </summary>
    public VariableInfoObject<StoryInvokeFunction> CallFunc = new();
    public bool EmptyReturn = true;

    public override IActionRuntime Runtime() => new InvokeFunctionRuntime(this);
}

public class InvokeFunctionRuntime(InvokeFunction data) : StoryInstantRuntime<InvokeFunction>(data)
{
    /// <summary>
    /// EmptyReturn counts only where the variable yields null. A function that returns false keeps
    /// its false, even with EmptyReturn true.
    /// </summary>
    protected override bool Execute(IActionTrackContext? context) => context!.GetVariable(data.CallFunc)?.Invoke() ?? data.EmptyReturn;
}

/// <summary>Waits until a function returns true.</summary>
public class InvokeCondition : StoryWaitingAction
{
    public VariableInfoObject<StoryInvokeFunction> CallFunc = new();
    public bool EmptyReturn = true;

    public override IActionRuntime Runtime() => new InvokeConditionRuntime(this);
}

public class InvokeConditionRuntime(InvokeCondition data) : StoryWaitingRuntime<InvokeCondition>(data)
{
    /// <summary>
    /// The function may be asked again and again while the step waits, so it has to bear repeated
    /// calls. Without a function, EmptyReturn true ends the wait at the first check, and false
    /// keeps it up as long as the variable stays empty.
    /// </summary>
    protected override bool Execute(IActionTrackContext? context) => context!.GetVariable(data.CallFunc)?.Invoke() ?? data.EmptyReturn;
}

/// <summary>Shows one of the pictures behind the interface, -1 the usual one. The world is seen again behind the one that is empty.</summary>
public class SetBackground : StoryInstantAction
{
    public int Index = -1;

    public override IActionRuntime Runtime() => new SetBackgroundRuntime(this);
}

public class SetBackgroundRuntime(SetBackground data) : StoryInstantRuntime<SetBackground>(data)
{
    protected override bool Execute(IActionTrackContext? context)
    {
        UiRoot.Instance!.SetBackground(data.Index);
        return true;
    }
}

public class SwitchCamera : StoryInstantAction
{
    public string Name = "";

    public override IActionRuntime Runtime() => new SwitchCameraRuntime(this);
}

public class SwitchCameraRuntime(SwitchCamera data) : StoryInstantRuntime<SwitchCamera>(data)
{
    protected override bool Execute(IActionTrackContext? context) => throw new NotImplementedException();
}

/// <summary>Waits for its duration.</summary>
public class CollectDrops : StoryIntervalAction
{
    public override IActionRuntime Runtime() => new CollectDropsRuntime(this);
}

public class CollectDropsRuntime(CollectDrops data) : StoryIntervalRuntime<CollectDrops>(data)
{
    protected override bool OnEnter(IActionTrackContext? context, ActionTime local) => true;

    protected override bool Execute(IActionTrackContext? context, ActionTime local, float raw01, float curve01) => true;

    protected override bool OnExit(IActionTrackContext? context) => true;
}

/// <summary>Waits for its duration, too: the camera stays where it is, whatever the offset.</summary>
public class CameraOffset : StoryEaseAction
{
    public float3 Offset;

    public override IActionRuntime Runtime() => new CameraOffsetRuntime(this);
}

public class CameraOffsetRuntime(CameraOffset data) : StoryEaseRuntime<CameraOffset>(data)
{
    protected override bool Execute(IActionTrackContext? context, ActionTime local, float raw01, float curve01) => true;

    protected override bool OnExit(IActionTrackContext? context) => true;
}

public class ExitStory : StoryInstantAction
{
    public override IActionRuntime Runtime() => new ExitStoryRuntime(this);
}

public class ExitStoryRuntime(ExitStory data) : StoryInstantRuntime<ExitStory>(data)
{
    protected override bool Execute(IActionTrackContext? context)
    {
        // Aborts through the context, then returns false instead of the true with which
        // SetBackgroundRuntime reports that it is done.
        context!.Abort();
        return false;
    }
}

/// <summary>Waits until a scene is there: any one where none is named.</summary>
[ClassDescription("系统", "等待场景状态", "")]
public class SceneCondition : StoryWaitingAction
{
    public string? Name;
    /// <summary>
    /// False drops the demand and doesn't turn it round: with IsLoaded false, a loaded scene passes
    /// as well as one that is still loading. The same goes for IsActived.
    /// </summary>
    public bool IsLoaded = true;
    public bool IsActived = true;

    public override IActionRuntime Runtime() => new SceneConditionRuntime(this);
}

public class SceneConditionRuntime(SceneCondition data) : StoryWaitingRuntime<SceneCondition>(data)
{
    /// <summary>
    /// Looks only at the scene in focus, so a scene with the right name but without focus keeps the
    /// story waiting, as does a missing SceneManager. The name must match exactly, case included.
    /// </summary>
    protected override bool Execute(IActionTrackContext? context) =>
        SceneManager.Instance?.FocusScene is { } scene
        && (string.IsNullOrEmpty(data.Name) || data.Name == scene.Name)
        && (!data.IsLoaded || LoadableHelper.IsLoaded(scene))
        && (!data.IsActived || RunnableHelper.IsStarted(scene));
}
