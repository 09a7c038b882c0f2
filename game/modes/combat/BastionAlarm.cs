using Engine.Content;
using Engine.Entities;
using Engine.Motion;
using Engine.Objects;
using Framework.Actions;
using Framework.Assets;
using Framework.Base;
using Framework.Presentation;
using Framework.Rendering;
using Framework.Services;
using Framework.World;
using Game.Data;

namespace Game.Modes;

public class BastionAlarmWrapper : ConfigurableComponentWrapper<BastionAlarm>, ICombatRuntimeTypeFilter, IAssetCollector
{
    /// <summary>The effects on the bastion when it is hit, and at the end of the fight.</summary>
    public AppearanceAssetReference Hit = new(), Saved = new(), Lost = new();

    public bool CanRun(CombatRuntimeType type) => type == CombatRuntimeType.Normal;

    public void CollectAssets(List<AssetReference> assets) => AssetCollectorHelper.Collect(assets, [Hit, Saved, Lost]);
}

/// <summary>
/// Colours the edge of the screen when the bastion is hit, and warns while it has little health left: its heart flutters then. At the end
/// of the fight it plays the effect of a saved or a lost bastion.
/// </summary>
public class BastionAlarm : ConfigurableComponent<BastionAlarmWrapper>, IUpdate
{
    /// <summary>The part of its health below which the bastion is in danger.</summary>
    public const float Danger = 0.3f;

    /// <summary>The durations of the effects in seconds. A hit has no effect of its own until the last one is over.</summary>
    private const float HitSeconds = 1.5f, EndSeconds = 4;

    private static readonly int Alarm = Animator.Id("Alarm"), AlarmStop = Animator.Id("Alarm_Stop"), Victory = Animator.Id("Victory");

    private CombatWorld _world = null!;
    private CombatMapMainSystem _level = null!;
    private int _hp;
    private float _lastHit = float.MinValue;
    private float3 _place;
    private bool _isOver;

    /// <summary>The coloured edge of the screen.</summary>
    public ScreenEdge Edge { get; private set; } = null!;

    public override void OnStart()
    {
        base.OnStart();
        _world = Context.GetComponent<CombatWorld>()!;
        _level = _world.FindSystem<CombatMapMainSystem>()!;
        Edge = new GameObject("ScreenEdge").AddComponent<ScreenEdge>();
    }

    public void Update()
    {
        var isFighting = _level.Status == CombatStatus.Combat && _level.IsBastionStanding;
        var hp = isFighting ? _world.EntityManager.Get<EntityResources>(_level.Bastion).Hp : 0;
        Edge.IsInDanger = isFighting && hp < Danger * _world.EntityManager.Get<EntityNumber>(_level.Bastion).Value.MAX_HP;
        if (isFighting)
        {
            _place = _world.EntityManager.Get<Translation>(_level.Bastion).Value;
            Animate(Edge.IsInDanger ? Alarm : AlarmStop);
        }
        if (isFighting && hp < _hp)
            Warn();
        _hp = hp;
        if (_level.Status > CombatStatus.Combat && !_isOver)
            ShowEnd();
    }

    public override void OnEnd()
    {
        base.OnEnd();
        Lifetime.DestroyNow(Edge.GameObject);
    }

    private void Warn()
    {
        Edge.Flash();
        if (_level.FightTime - _lastHit >= HitSeconds)
        {
            _lastHit = _level.FightTime;
            Show(data.Hit, HitSeconds);
        }
        if (Edge.IsInDanger)
            AudioManager.Instance?.PlayByEvent(SoundEvents.BaseAlarm, null, AudioType.FXEffect);
    }

    private void ShowEnd()
    {
        _isOver = true;
        Show(_level.IsBastionStanding ? data.Saved : data.Lost, EndSeconds);
        if (_level.IsBastionStanding)
            Animate(Victory);
    }

    private void Animate(int trigger) =>
        _world.GetEcsSystem<ActorBodySystem>()?.FindBody(_level.Bastion.Index)?.Animator?.SetTrigger(trigger);

    private void Show(AppearanceAssetReference effect, float seconds) =>
        _world.GetEcsSystem<FXSystem>()?.PlayMap(effect, _place, Quaternion.Identity, float3.One, seconds, 1);
}
