using System.Runtime.CompilerServices;
using Engine.Drawing;
using Framework.Assets;
using Framework.Base;
using Framework.World;

namespace Framework.Presentation;

/// <summary>The settings of the effect system. Simulations don't have it.</summary>
[RunsBehind(typeof(ActorBodySystemWrapper))]
public class FXSystemWrapper : CombatSystemWrapper<FXSystem>, ICombatRuntimeTypeFilter
{
    public bool CanRun(CombatRuntimeType type) => type != CombatRuntimeType.Simulation;
}

/// <summary>
/// Shows the effects of a world, each for its duration. Each point of a body shows the same effect only once, unless its options allow
/// more.
/// </summary>
public class FXSystem : CombatSystem<FXSystemWrapper>, IRenderUpdate
{
    private const int Capacity = 128;

    private readonly List<FXBody> _bodies = new(Capacity);
    private readonly Dictionary<long, FXBody> _limitSet = new(Capacity);
    private HybridAppearanceManager? _manager;
    private int _lastInstance;

    public int Count => _bodies.Count;

    /// <summary>Plays an effect at a point. Null if it isn't available, or if it is already playing and can't be renewed.</summary>
    public FXBody? Play(AppearanceAssetReference? asset, ActorBody? context, IDummy? mount, float duration, float speed,
        AppearanceOptions options = AppearanceOptions.FX, int instance = 0, AppearanceVariants? variants = null)
    {
        var key = asset.GetAssetIdentity();
        if (key == 0)
            return null;
        var limit = context == null ? 0 : FindLimit(key, context, mount, options);
        if (IsThere(limit, options, out var known))
            return known;
        if (Require(key) is not { } appearance)
        {
            Log.Error("PlayFX {0} GetNull", asset!.Guid);
            return null;
        }
        var body = ClassPool<FXBody>.Get();
        body.Context = context;
        return Start(body, appearance, limit, mount, duration, speed, options, instance, variants);
    }

    /// <summary>
    /// Renews an effect that is already playing, for one more who has to stop it by the same number. Null if it isn't playing at this point
    /// of the body, or can't be renewed.
    /// </summary>
    public FXBody? Share(AppearanceAssetReference? asset, ActorBody context, IDummy? mount, float duration, AppearanceOptions options)
    {
        var limit = FindLimit(asset.GetAssetIdentity(), context, mount, options);
        if ((options & AppearanceOptions.Renewable) == 0 || limit == 0 || !_limitSet.TryGetValue(limit, out var effect))
            return null;
        effect.Renew(World.fTime, effect.InstanceId);
        effect.SurvivalTime = MathF.Max(effect.SurvivalTime, duration);
        effect.Sharing++;
        return effect;
    }

    /// <summary>Plays an effect that reaches from one point to another.</summary>
    public FXLinked? PlayLinked(int key, ActorBody? context, IDummy? mount, IDummy? link, float duration, float speed,
        AppearanceOptions options = AppearanceOptions.FX, int instance = 0, AppearanceVariants? variants = null, ActorBody? target = null)
    {
        if (key == 0)
            return null;
        var limit = context == null ? 0 : FindLimit(key, context, mount, options);
        if (limit != 0 && link != null)
            limit += (long)RuntimeHelpers.GetHashCode(link) << 16;
        if (IsThere(limit, options, out var known))
            return known as FXLinked;
        if (Require(key) is not { } appearance)
            return null;
        var body = ClassPool<FXLinked>.Get();
        body.Link = link;
        body.Target = target;
        Start(body, appearance, limit, mount, duration, speed, options, instance, variants);
        return body;
    }

    /// <summary>Plays an effect at a fixed position.</summary>
    public FXBody? PlayMap(AppearanceAssetReference? asset, float3 position,
        Quaternion rotation, float3 scale, float duration, float speed,
        AppearanceOptions options = AppearanceOptions.FX, int instance = 0, AppearanceVariants? variants = null)
    {
        var key = asset.GetAssetIdentity();
        if (key == 0)
            return null;
        if (Require(key) is not { } appearance)
        {
            Log.Error("PlayFXMap {0} GetNull", asset!.Guid);
            return null;
        }
        var body = ClassPool<FXBody>.Get();
        body.Position = position;
        body.Rotation = rotation;
        body.Scale = scale;
        return Start(body, appearance, 0, null, duration, speed, options, instance, variants);
    }

    /// <summary>Stops the effect with this number, if it is still playing. Those who share it all have to stop it.</summary>
    public void Stop(int instance)
    {
        for (var i = 0; instance > 0 && i < _bodies.Count; i++)
        {
            if (_bodies[i].InstanceId != instance)
                continue;
            if (_bodies[i].Sharing-- == 0)
                Remove(i);
            return;
        }
    }

    public void RenderUpdate()
    {
        var (time, speed) = (World.fTime, World.PlaySpeed);
        if (EffectStage.Instance is { } stage)
            stage.Speed = speed;
        for (var i = _bodies.Count - 1; i >= 0; i--)
        {
            if (_bodies[i].Birth + _bodies[i].SurvivalTime < time)
                Remove(i);
        }
        for (var i = _bodies.Count - 1; i >= 0; i--)
            _bodies[i].Update(time, speed);
    }

    protected override void OnCreate() => _manager = World.FindComponent<HybridAppearanceManager>(true);

    protected override void OnUpdate() { }

    protected override void OnDestroy()
    {
        while (_bodies.Count > 0)
            Remove(_bodies.Count - 1);
        if (EffectStage.Instance is { } stage)
            stage.Speed = 1;
    }

    private static long FindLimit(int key, ActorBody context, IDummy? mount, AppearanceOptions options)
    {
        if ((options & AppearanceOptions.Important) != 0)
            return 0;
        return ((long)key << 32) + ((long)(mount?.DummyId ?? DummyId.ROOT) << 12) + context.Index.Index;
    }

    private IAppearance? Require(int key) => _manager?.RequireAppearance(key);

    /// <summary>Whether the same effect is already playing. It is renewed if its options allow that.</summary>
    private bool IsThere(long limit, AppearanceOptions options, out FXBody? renewed)
    {
        renewed = null;
        if (limit == 0 || !_limitSet.TryGetValue(limit, out var known))
            return false;
        if ((options & AppearanceOptions.Renewable) == 0)
            return true;
        known.Renew(World.fTime, ++_lastInstance);
        renewed = known;
        return true;
    }

    private FXBody Start(FXBody body, IAppearance appearance, long limit, IDummy? mount, float duration, float speed,
        AppearanceOptions options, int instance, AppearanceVariants? variants)
    {
        body.InstanceId = instance > 0 ? instance : ++_lastInstance;
        body.Options = options;
        body.Appearance = appearance;
        body.LimitId = limit;
        if (limit != 0)
            _limitSet.Add(limit, body);
        _bodies.Add(body);
        body.Start(mount, World.fTime, duration, speed, variants);
        return body;
    }

    private void Remove(int place)
    {
        var body = _bodies[place];
        _bodies.RemoveAt(place);
        body.Stop();
        _limitSet.Remove(body.LimitId);
        _manager?.RecycleAppearance(body.Appearance);
        if (body is FXLinked linked)
            ClassPool<FXLinked>.Recycle(linked);
        else
            ClassPool<FXBody>.Recycle(body);
    }
}
