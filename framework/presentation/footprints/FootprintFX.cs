using Engine.Content;
using Engine.Objects;
using Framework.Assets;
using Framework.Base;
using Framework.World;

namespace Framework.Presentation;

public enum FootstepStatus { Stand, Lift }

/// <summary>Finds out when a foot steps down: it must first rise above one height, and then come down to another.</summary>
public static class Footstep
{
    /// <summary>Takes in the height of a foot, and returns true if that completes a step.</summary>
    public static bool Update(ref FootstepStatus status, float height, float standY, float liftY)
    {
        if (status == FootstepStatus.Lift && height <= standY)
        {
            status = FootstepStatus.Stand;
            return true;
        }
        if (status == FootstepStatus.Stand && height > liftY)
            status = FootstepStatus.Lift;
        return false;
    }
}

/// <summary>
/// Plays an effect at each step of a body. The steps of baked models are those of their clips, for which the feet take turns; other models
/// are watched as they move.
/// </summary>
public class FootprintFXComponentWrapper : IActorBodyComponentWrapper, IAssetCollector
{
    public Element[] Foots = [];

    public IActorBodyComponent Create() => new FootprintFXComponent(this);

    public void CollectAssets(List<AssetReference> assets) =>
        assets.AddRange(Foots.Select(foot => foot.FX).Where(effect => effect.NotNull()));

    [Authored]
    public class Element
    {
        public AppearanceAssetReference FX = new();

        /// <summary>The heights above the ground at which the foot stands again, and above which it is lifted.</summary>
        public float StandY, LiftY;
        public DummyId Dummy;

        /// <summary>The seconds for which the effect is shown.</summary>
        public float Duration;
    }
}

/// <inheritdoc cref="FootprintFXComponentWrapper"/>
public class FootprintFXComponent(FootprintFXComponentWrapper data) : AbstractActorBodyComponent<FootprintFXComponentWrapper>(data)
{
    private readonly List<FootprintFXElement> Foots = new(2);
    private SkinningAnimatorRuntime? _baked;
    private int _steps;

    public override void OnInitialize()
    {
        base.OnInitialize();
        _baked = (Body.Appearance?.Appearance as InstancingAppearance)?.Animator;
        var points = (Body.Appearance?.Appearance as CommonAppearance)?.Dummys;
        foreach (var foot in data.Foots)
            Foots.Add(new(foot, points?.GetTransform(foot.Dummy)));
    }

    public override void OnStart()
    {
        base.OnStart();
        _steps = _baked?.Steps ?? 0;
    }

    public override void OnReset()
    {
        base.OnReset();
        foreach (var foot in Foots)
            foot.Status = FootstepStatus.Stand;
    }

    public override void OnUpdate(float delta, float playSpeed)
    {
        base.OnUpdate(delta, playSpeed);
        if (_baked == null)
        {
            foreach (var foot in Foots)
            {
                if (UpdateStep(foot))
                    Play(foot.Data, foot.Transform!.Position, foot.Transform.Rotation);
            }
            return;
        }
        if (_steps == _baked.Steps || Foots.Count == 0)
            return;
        // After a long frame several steps are one.
        _steps = _baked.Steps;
        var next = Foots[_steps % Foots.Count].Data;
        var place = next.Dummy == DummyId.ROOT ? Body : Body.GetDummy(next.Dummy) ?? Body;
        Play(next, place.Position, place.Rotation);
    }

    private bool UpdateStep(FootprintFXElement foot) => !Lifetime.IsMissing(foot.Transform)
        && Footstep.Update(ref foot.Status, foot.Transform.Position.Y - Body.Position.Y, foot.Data.StandY, foot.Data.LiftY);

    private void Play(FootprintFXComponentWrapper.Element foot, float3 position, Quaternion rotation) =>
        Body.System.FX?.PlayMap(foot.FX, position, rotation, float3.One, foot.Duration, 1, AppearanceOptions.FXMap);

    /// <summary>A foot of the body.</summary>
    private sealed class FootprintFXElement(FootprintFXComponentWrapper.Element data, Transform? transform)
    {
        public FootstepStatus Status;

        public FootprintFXComponentWrapper.Element Data { get; } = data;
        public Transform? Transform { get; } = transform;
    }
}
