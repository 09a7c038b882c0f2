using Engine.Content;
using Engine.Motion;
using Framework.Assets;
using Framework.Base;
using Framework.World;

namespace Framework.Presentation;

/// <summary>The common parts of animators for bodies that can walk.</summary>
public abstract class BodyAnimator<TWrapper>(TWrapper data) : AbstractActorBodyComponent<TWrapper>(data), IBodyAnimator
{
    /// <summary>The speed in units per second below which a body stands.</summary>
    private const float Standing = 0.1f;

    protected static readonly int Moving = Animator.Id("Moving"), Move = Animator.Id("Move");

    /// <summary>
    /// What IsFaster was in the last update. Comparing the two finds the frame in which a movement
    /// starts: with velocities of 0, 0.05, 0.3 and 0.4 in successive frames, Move is triggered at
    /// 0.3 only.
    /// </summary>
    protected bool _moving { get; set; }

    /// <summary>
    /// A velocity of exactly 0.1 still counts as standing. BodyUpdateJob sets the velocity to 0 for
    /// entities that aren't alive, so these stand too.
    /// </summary>
    protected bool IsFaster => Body.Native.Velocity > Standing;

    public abstract bool HasTrigger(int id);
    public abstract void SetTrigger(int id);
    public abstract void ResetTrigger(int id);
    public abstract void SetBool(int id, bool value);
    public abstract void SetFloat(int id, float value);
    public abstract float GetFloat(int id);
}

public class AnimatorReference(string guid = "") : AssetReference<AnimatorController>(guid);

/// <summary>Animates bodies with game objects of their own.</summary>
public class BodyAnimatorWrapper : IActorBodyComponentWrapper, IAssetCollector
{
    /// <summary>The controller that replaces the one of the model.</summary>
    public AnimatorReference? Asset;

    public IActorBodyComponent Create() => new BodyAnimationComponent(this);

    public void CollectAssets(List<AssetReference> assets)
    {
        // Without an asset nothing is collected, and the model keeps its own controller.
        if (Asset.NotNull())
            assets.Add(Asset);
    }
}

/// <inheritdoc cref="BodyAnimatorWrapper"/>
public class BodyAnimationComponent(BodyAnimatorWrapper data) : BodyAnimator<BodyAnimatorWrapper>(data)
{
    private Animator? _animator;
    /// <summary>
    /// Not null only while the request is under way, which tells OnDestroy whether there is
    /// something to stop.
    /// </summary>
    private ResAsync<AnimatorController>? _loading;
    /// <summary>
    /// The loaded controller, kept so that OnDestroy can give it back.
    /// </summary>
    private AnimatorController? _dynamicController;

    public override void OnInitialize()
    {
        base.OnInitialize();
        _animator = (Body.Appearance?.Appearance as CommonAppearance)?.Animator;
        if (_animator == null || data.Asset.IsNull() || Body.System.ResManager is not { } resources)
            return;
        // Stored before the callback is attached, so that the callback's null is the last value
        // even if it runs at once.
        _loading = resources.GetResAsync(data.Asset);
        _loading.Then(request =>
        {
            _loading = null;
            _dynamicController = request.GetResult();
            if (_dynamicController != null)
                _animator.Controller = _dynamicController;
        });
    }

    public override void OnDestroy()
    {
        base.OnDestroy();
        // Both fields are set only if OnInitialize found a ResManager, hence the null-forgiving
        // access here and below.
        if (_loading != null)
            Body.System.ResManager!.StopAsync(_loading);
        if (_dynamicController != null)
            Body.System.ResManager!.RecycleRes(_dynamicController);
        _loading = null;
        _dynamicController = null;
    }

    public override bool HasTrigger(int id) => _animator?.HasParameter(id) ?? false;

    public override void SetTrigger(int id) => _animator?.SetTrigger(id);

    public override void ResetTrigger(int id) => _animator?.ResetTrigger(id);

    public override void SetBool(int id, bool value) => _animator?.SetBool(id, value);

    public override void SetFloat(int id, float value) => _animator?.SetFloat(id, value);

    public override float GetFloat(int id) => _animator?.GetFloat(id) ?? 0;

    public override void OnReset()
    {
        base.OnReset();
        // If the body still moves at the next update, that counts as a new start and triggers Move
        // again.
        _moving = false;
        SetBool(Moving, false);
    }

    public override void OnUpdate(float delta, float playSpeed)
    {
        base.OnUpdate(delta, playSpeed);
        if (IsFaster != _moving)
        {
            _moving = IsFaster;
            if (_moving && Body.HasOptions(AppearanceOptions.StartMoveEvent))
                SetTrigger(Move);
        }
        if (_animator == null)
            return;
        if (Body.HasOptions(AppearanceOptions.Speed))
            _animator.Speed = playSpeed;
        if (Body.HasOptions(AppearanceOptions.Moving))
            SetBool(Moving, _moving);
    }
}

/// <summary>Animates bodies that are drawn instanced.</summary>
public class BodyInstancingAnimatorWrapper : IActorBodyComponentWrapper
{
    public IActorBodyComponent Create() => new BodyInstancingAnimator(this);
}

/// <inheritdoc cref="BodyInstancingAnimatorWrapper"/>
public class BodyInstancingAnimator(BodyInstancingAnimatorWrapper data) : BodyAnimator<BodyInstancingAnimatorWrapper>(data)
{
    private SkinningAnimatorRuntime? _animator;

    /// <summary>The animator of a model that stands in for the body's own, and gets the same triggers and statuses.</summary>
    private SkinningAnimatorRuntime? StandIn => (Body.Appearance?.StandIn as InstancingAppearance)?.Animator;

    public override void OnInitialize()
    {
        base.OnInitialize();
        _animator = (Body.Appearance?.Appearance as InstancingAppearance)?.Animator;
    }

    public override bool HasTrigger(int id) => _animator?.HasTrigger(id) ?? false;

    public override void SetTrigger(int id)
    {
        _animator?.SetTrigger(id);
        StandIn?.SetTrigger(id);
    }

    public override void ResetTrigger(int id) => _animator?.ResetTrigger(id);

    public override void SetBool(int id, bool value) { }

    public override void SetFloat(int id, float value) { }

    public override float GetFloat(int id) => 0;

    public override void OnStart()
    {
        base.OnStart();
        // Bodies are reused, so the value may stem from the entity shown before.
        _moving = false;
        _animator?.SetStatus(0);
    }

    public override void OnReset()
    {
        base.OnReset();
        _moving = false;
        _animator?.Reset();
    }

    public override void OnUpdate(float delta, float playSpeed)
    {
        base.OnUpdate(delta, playSpeed);
        if (_animator == null)
            return;
        // Whoever has fallen stays down: a new status would lift him up again.
        if ((Body.Native.Status & (uint)ActorStatusMask.Dead) == 0)
        {
            _animator.SetStatus(FindStatus());
            StandIn?.SetStatus(FindStatus());
        }
        // Must be computed before the next line overwrites _moving, or no start would ever be
        // noticed.
        var starts = IsFaster && !_moving;
        _moving = IsFaster;
        if (starts && Body.HasOptions(AppearanceOptions.StartMoveEvent))
            SetTrigger(Move);
        // While the world is stopped, its last frame's time stays as it was.
        var passed = playSpeed > 0 ? delta : 0;
        // The play speed only decides whether time passes and doesn't scale it: a delta of 0.02 at
        // speed 2 stays 0.02.
        _animator.Update(passed);
        StandIn?.Update(passed);
    }

    /// <summary>
    /// Combines independent flags: a fighting body at velocity 0.5 gets Moving and Fighting, one
    /// that stands outside a fight gets 0, the status set by OnStart.
    /// </summary>
    private SkinningAnimatorStateCondition FindStatus() =>
        (IsFaster ? SkinningAnimatorStateCondition.Moving : 0)
        | ((Body.Native.Status & (uint)ActorStatusMask.Fighting) != 0 ? SkinningAnimatorStateCondition.Fighting : 0);
}
