using Engine.Maths;
using Framework.Actions;
using Framework.Base;

namespace Framework.Presentation;

/// <summary>What a step changes. Those of one type know of each other.</summary>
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

/// <summary>What happens when steps of one type run on a body at once.</summary>
public enum RpOverlapType
{
    /// <summary>They run side by side.</summary>
    ValueAccumulation,
    /// <summary>The one of the highest priority is seen, of equal ones the latest. The others wait.</summary>
    ToTop,
    /// <summary>The new one ends the others, unless it counts less.</summary>
    Replace,
}

[Flags]
public enum RpOptions
{
    None = 0,
    /// <summary>It runs in real time.</summary>
    IgnorePlaySpeed = 1,
}

/// <summary>An authored step that shows something on a body for a while. All bodies share it: what changes lies in its runs.</summary>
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

/// <summary>A step that moves something along a curve.</summary>
public abstract class RpEaseAction : RpAbstractAction, IActionEase
{
    public TimeEase m_Ease;

    public TimeEase Ease { get => m_Ease; set => m_Ease = value; }
}

/// <summary>A presentation: its steps begin together, each with its own delay.</summary>
public class RpActionList : PolySerializedList<IRpAction>;

/// <summary>What a run works on.</summary>
public interface IRpContext : IActionContext
{
    ActorBody Body { get; }
    ActorBodySystem System { get; }

    /// <summary>The index of the entity that is meant besides the body's own; 0 or -1 for none.</summary>
    int Target { get; }
    float PlaySpeed { get; }
}

/// <summary>Runs one step on one body.</summary>
public interface IRpActionRuntime : IActionRuntime, IActionRunning
{
    /// <summary>Above 0 it takes the place of the step's own duration.</summary>
    float OverrideDuration { get; set; }
    float Duration { get; }
}

/// <summary>The run of a step. What it changes when it enters, or while it runs, it brings back when it exits.</summary>
public abstract class RpAbstractActionRuntime<TAction>(TAction data) : ActionPersistenceRuntime<TAction, IRpContext>(data), IRpActionRuntime
    where TAction : IRpAction
{
    public float OverrideDuration { get; set; }

    float IRpActionRuntime.Duration => Duration;

    protected override float Duration => OverrideDuration > 0 ? OverrideDuration : data.Duration;

    protected sealed override bool OnEnter(IRpContext? context, ActionTime local) => Enter(context!);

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

    /// <summary>False where the body lacks what the step would change.</summary>
    protected abstract bool Enter(IRpContext context);

    /// <param name="context">The run.</param>
    /// <param name="part">How far it is, from 0 to 1, on the step's curve.</param>
    protected virtual void Show(IRpContext context, float part) { }

    protected virtual void Leave(IRpContext context) { }
}
