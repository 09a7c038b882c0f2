using Engine.Maths;
using Framework.Actions;
using Framework.Base;

namespace Framework.Presentation;

/// <summary>The types of steps, by what they change. Steps of one type affect each other.</summary>
public enum RpType
{
    AnimatorTrigger,
    Albedo,
    Emission,
    Rim,
    MaterialSettings,
    Outline,
    ReplaceMaterial,
    ReplaceModel,
    ShakeModel,
    Invisible,
    FX,
    FXLink,
    Audio,
    Offset,
    Scale,
    Rotate,
    SwitchRender,
    AnimatorStatus,
    ShakeCamera,
    AnimatorFloat,
    MAX,
}

/// <summary>What happens if several steps of one type run on a body.</summary>
public enum RpOverlapType
{
    /// <summary>The steps run side by side.</summary>
    ValueAccumulation,
    /// <summary>Only the step with the highest priority is visible, or the latest among equal ones. The others wait.</summary>
    ToTop,
    /// <summary>A new step ends the others, unless its priority is lower.</summary>
    Replace,
}

[Flags]
public enum RpOptions
{
    None = 0,
    /// <summary>The step runs in real time.</summary>
    IgnorePlaySpeed = 1,
}

/// <summary>An authored step that shows something on a body for some time. All bodies share it; its state is kept in its runs.</summary>
public interface IRpAction : IAction, IActionPersistence
{
    int Id { get; }
    int Priority { get; }
    RpType Type { get; }
    RpOverlapType Overlap { get; }
    RpOptions Options { get; }
}

public abstract class RpAbstractAction : PersistenceAction, IRpAction
{
    private static int _lastId;

    public int m_Priority;
    public RpOptions m_Options;

    public virtual int Id { get; } = Interlocked.Increment(ref _lastId);
    public virtual int Priority => m_Priority;
    public abstract RpType Type { get; }
    public abstract RpOverlapType Overlap { get; }
    public virtual RpOptions Options => m_Options;
}

/// <summary>A step that follows an easing curve.</summary>
public abstract class RpEaseAction : RpAbstractAction, IActionEase
{
    public TimeEase m_Ease;

    public TimeEase Ease { get => m_Ease; set => m_Ease = value; }
}

/// <summary>A presentation. Its steps start together, each with its own delay.</summary>
public class RpActionList : PolySerializedList<IRpAction>;

/// <summary>The data that a run works on.</summary>
public interface IRpContext : IActionContext
{
    ActorBody Body { get; }
    ActorBodySystem System { get; }

    /// <summary>The index of a second entity, such as a target; 0 or -1 for none.</summary>
    int Target { get; }
    float PlaySpeed { get; }
}

/// <summary>The runtime of a step on one body.</summary>
public interface IRpActionRuntime : IActionRuntime, IActionRunning
{
    /// <summary>The duration that replaces the step's own; 0 for none.</summary>
    float OverrideDuration { get; set; }
    float Duration { get; }
}

/// <summary>The base of all steps' runtimes. Whatever a runtime changes, it must restore when it exits.</summary>
public abstract class RpAbstractActionRuntime<TAction>(TAction data) :
    ActionPersistenceRuntime<TAction, IRpContext>(data), IRpActionRuntime
    where TAction : IRpAction
{
    public float OverrideDuration { get; set; }

    float IRpActionRuntime.Duration => Duration;

    protected override float Duration => OverrideDuration > 0 ? OverrideDuration : data.Duration;

    protected sealed override bool OnEnter(IRpContext? context, ActionTime local)
    {
        if (!Enter(context!))
            return false;
        context!.System.RpRegister?.Seen.Add(data);
        return true;
    }

    protected sealed override bool Execute(IRpContext? context, ActionTime local, float raw01, float curve01)
    {
        Show(context!, curve01);
        return true;
    }

    protected sealed override bool OnExit(IRpContext? context)
    {
        Leave(context!);
        return true;
    }

    protected override float Evaluate(float time01, float delta01) => data is IActionEase ease ? ease.Ease.Convert(time01) : time01;

    /// <summary>Starts the step. False if the body lacks what the step changes.</summary>
    protected abstract bool Enter(IRpContext context);

    /// <param name="context">The run.</param>
    /// <param name="part">The progress from 0 to 1, on the step's easing curve.</param>
    protected virtual void Show(IRpContext context, float part) { }

    protected virtual void Leave(IRpContext context) { }
}
