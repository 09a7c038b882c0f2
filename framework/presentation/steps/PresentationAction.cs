/*
 * Connects the routines of skills to the presentation steps. The two wrapper classes turn an
 * authored step into a PresentationAction, which refers to it by its index in
 * PresentationRegister. When a routine enters the action, a Run event is added to the body, and
 * when it leaves, Execute may add a Stop event with the same index and instance. No step is run
 * here; that is left to whoever reads the body's events. The instance number kept in the action's
 * data links the two ends, and 0 means that nothing was started.
 */
using Engine.Content;
using Framework.Actions;
using Framework.Base;
using Framework.World;

namespace Framework.Presentation;

[Flags]
public enum PresentationActionOptions
{
    /// <summary>The step follows the speed of the routine.</summary>
    VariableSpeed = 1,
    /// <summary>The step needs a target.</summary>
    NeedTarget = 2,
}

public static class RpTypeHelper
{
    /// <summary>
    /// A type that isn't listed runs at normal speed and gets no target, so a new step type that
    /// needs either must be added here. RpShakeCamera has its own type and isn't covered by
    /// ShakeModel.
    /// </summary>
    public static PresentationActionOptions GetOptions(RpType type) => type switch
    {
        RpType.AnimatorTrigger or RpType.Albedo or RpType.Emission or RpType.Rim or RpType.Outline or RpType.ShakeModel or RpType.FX =>
            PresentationActionOptions.VariableSpeed,
        RpType.FXLink => PresentationActionOptions.VariableSpeed | PresentationActionOptions.NeedTarget,
        _ => 0,
    };
}

/// <summary>
/// Shows a presentation step on an entity's body while a routine runs. It does nothing if the entity has no body, or one that skills may
/// not use.
/// </summary>
public unsafe struct PresentationAction : INativeAction
{
    public int Index;
    public Variable<EntitySelector> Entity;
    public Variable<EntitySelector> Target;
    public PresentationActionOptions Options;

    public readonly NativeActionNodeReturn Execute(in NativeActionCall call)
    {
        switch (call.Intent)
        {
            case NativeActionUpdateIntent.Enter:
                Enter(call);
                return NativeActionNodeReturn.Succeed;
            case NativeActionUpdateIntent.Exit:
                // A step of an instant action runs for its own duration.
                if (call.Action->Begin != call.Action->End && call.ReadData<int>() is > 0 and var instance)
                {
                    var body = FindBody(call);
                    if (body != null)
                        body->Events.Add(PresentationEvent.Stop(Index, instance));
                }
                return NativeActionNodeReturn.Succeed;
            default:
                return NativeActionNodeReturn.Running;
        }
    }

    private readonly void Enter(in NativeActionCall call)
    {
        // Comes before the checks: if one of them returns early, the exit reads 0 and sends no
        // Stop event for a run that never began.
        call.KeepData(0);
        var entity = call.GetEntity(Entity, EntityRequireLevel.Nullable);
        if (entity == null || Index < 0)
            return;
        var body = call.Accessor.GetBody(entity, safety: true);
        // A body has no options until it is drawn for the first time, but what it is to show then waits for it.
        if (body == null || (body->Options != 0 && !body->HasOptions(AppearanceOptions.Presentable)))
        {
            PresentationRegister.Instance?.NoteUnseen(Index, entity->Id);
            return;
        }
        var target = 0;
        if ((Options & PresentationActionOptions.NeedTarget) != 0)
        {
            var node = call.GetEntity(Target, EntityRequireLevel.Nullable);
            if (node == null)
                return;
            // Passes the entity's index, by which a step looks up the body later, as
            // RpPlayFXLinked does with FindBody.
            target = node->Entity.Index;
        }
        var instance = (int)body->GetInstance();
        // The speed is a whole number in units of NormalSpeed: a PlaySpeed of 0.5 gives half of
        // it, and fractions are cut off. It is read once, so this event doesn't follow later
        // changes of the routine's speed.
        var speed = (Options & PresentationActionOptions.VariableSpeed) != 0
            ? (int)(call.Track->Root->PlaySpeed * PresentationEvent.NormalSpeed) : PresentationEvent.NormalSpeed;
        // Kept for the exit, which needs the same number to stop just this run and not another one
        // of the same step.
        call.KeepData(instance);
        body->Events.Add(PresentationEvent.Run(Index, instance, speed, target));
    }

    private readonly ActorBodyNative* FindBody(in NativeActionCall call)
    {
        var node = call.GetEntity(Entity, EntityRequireLevel.Nullable);
        return node == null ? null : call.Accessor.GetBody(node, safety: true);
    }
}

/// <summary>Shows a step on a body for the step's own duration.</summary>
public class SkillPresentationInstant : NativeInstantWrapper<PresentationAction>, ICombatRuntimeTypeFilter, IInitializable, IAssetCollector
{
    public VariableEntitySelector Entity = VariableEntitySelector.ConstantMySelf;
    public VariableEntitySelector Target = new();
    public IRpAction? Action;

    public bool CanRun(CombatRuntimeType type) => type != CombatRuntimeType.Simulation;

    /// <summary>
    /// Only some steps need this, such as RpReplaceMaterials, which builds its material list here.
    /// </summary>
    public void Initialize() => (Action as IInitializable)?.Initialize();

    public void CollectAssets(List<AssetReference> assets) => (Action as IAssetCollector)?.CollectAssets(assets);

    protected override void SetNativeData(ref PresentationAction data, in NativeActionCreateEssential essential) =>
        data = SkillPresentationInterval.Create(Action, Entity, Target);

    protected override void SetOptions(ref NativeActionHeader data) => data.Options = NativeActionOptions.PersistentAction;
}

/// <summary>Shows a step on a body for as long as the action lasts.</summary>
public class SkillPresentationInterval
    : NativeIntervalWrapper<PresentationAction>, ICombatRuntimeTypeFilter, IInitializable, IAssetCollector
{
    public VariableEntitySelector Entity = VariableEntitySelector.ConstantMySelf;
    public VariableEntitySelector Target = new();
    public IRpAction? Action;

    public bool CanRun(CombatRuntimeType type) => type != CombatRuntimeType.Simulation;

    public void Initialize() => (Action as IInitializable)?.Initialize();

    public void CollectAssets(List<AssetReference> assets) => (Action as IAssetCollector)?.CollectAssets(assets);

    protected override void SetNativeData(ref PresentationAction data, in NativeActionCreateEssential essential)
    {
        // The step must last as long as the action, so its own Duration is overwritten, on the
        // step object itself and not on a copy.
        if (Action != null)
            Action.Duration = m_Duration;
        data = Create(Action, Entity, Target);
    }

    /// <summary>
    /// Shared by both wrappers. Without a register the index is -1, and Enter then returns before
    /// it looks for a body.
    /// </summary>
    internal static PresentationAction Create(IRpAction? step, VariableEntitySelector entity, VariableEntitySelector target) => new()
    {
        Index = PresentationRegister.Instance?.GetIndex(step) ?? -1,
        Entity = entity,
        Target = target,
        Options = step == null ? 0 : RpTypeHelper.GetOptions(step.Type),
    };
}
