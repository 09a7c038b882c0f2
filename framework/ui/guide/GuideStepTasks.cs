using Engine.Input;
using Engine.Machine;
using Framework.Ai;

namespace Framework.Ui;

/// <summary>Reads or sets how far a guide is.</summary>
public abstract class GuideStepTask : MonoBehaviorNode
{
    /// <summary>The guide; below 0 the main one.</summary>
    public SharedInt Id = new() { Value = NoviceGuideBehaviorManager.MainGuide };

    protected sealed override TaskReturn OnNodeUpdate(in BehaviorCall call)
    {
        Work(call.SceneNode?.FindComponent<NoviceGuideBehaviorManager>(true)
            ?? throw new InvalidOperationException($"{GetType().Name} finds no guide from the scene of its tree."));
        return TaskReturn.Success;
    }

    protected abstract void Work(NoviceGuideBehaviorManager manager);
}

public class GetGuideStep : GuideStepTask
{
    public SharedInt Step = new();

    protected override void Work(NoviceGuideBehaviorManager manager) => Step.Value = manager.GetGuideStep(Id.Value);
}

/// <summary>Sets the step of a guide, and begins that one's trees. Below 0 it is the next step.</summary>
public class SetGuideStep : GuideStepTask
{
    public SharedInt Step = new();

    protected override void Work(NoviceGuideBehaviorManager manager) => manager.RecordStep(Id.Value, Step.Value);
}

/// <summary>Sets the step of the main guide, for which the id stands here.</summary>
public class RecordGuide : GuideStepTask
{
    protected override void Work(NoviceGuideBehaviorManager manager) => manager.RecordGuide(Id.Value);
}

/// <summary>Goes on once nobody has touched the screen for some seconds: who is busy needs no advice.</summary>
public class WaitForIdleHands : MonoBehaviorNode
{
    /// <summary>The seconds that are enough right after a talk, when the player waits for what to do.</summary>
    private const float TimeAfterTalk = 0.3f;

    public SharedFloat Time = new() { Value = 2 };

    [NonSerialized] private float _time;
    [NonSerialized] private bool _isAfterTalk;

    public override void OnStart()
    {
        _time = GameTime.Time;
        _isAfterTalk = GameTime.Frame - RequireContext().SceneNode?.FindComponent<NoviceGuideBehaviorManager>(true)?.TalkFrame is 0 or 1;
    }

    public override TaskReturn OnUpdate()
    {
        if (Touches.Count > 0)
            _time = GameTime.Time;
        return GameTime.Time - _time >= (_isAfterTalk ? TimeAfterTalk : Time.Value) ? TaskReturn.Success : TaskReturn.Running;
    }
}
