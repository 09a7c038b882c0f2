using Engine.Objects;
using Framework.Base;
using Framework.Rendering;
using Framework.World;

namespace Game.Modes;

public class BastionAlarmWrapper : ConfigurableComponentWrapper<BastionAlarm>;

/// <summary>Colours the edge of the screen when the bastion is hit, and lets it pulse while the bastion has little health left.</summary>
public class BastionAlarm : ConfigurableComponent<BastionAlarmWrapper>, IUpdate
{
    /// <summary>The part of its health below which the bastion is in danger.</summary>
    private const float Danger = 0.3f;

    private CombatWorld _world = null!;
    private CombatMapMainSystem _level = null!;
    private int _hp;

    /// <summary>The coloured edge of the screen.</summary>
    public ScreenEdge Edge { get; private set; } = null!;

    public override void OnStart()
    {
        base.OnStart();
        _world = Context.GetComponent<CombatWorld>()!;
        _level = _world.GetEcsSystem<CombatMapMainSystem>()!;
        Edge = new GameObject("ScreenEdge").AddComponent<ScreenEdge>();
    }

    public void Update()
    {
        var isFighting = _level.Status == CombatStatus.Combat && _level.IsBastionStanding;
        var hp = isFighting ? _world.EntityManager.Get<EntityResources>(_level.Bastion).Hp : 0;
        if (isFighting && hp < _hp)
            Edge.Flash();
        _hp = hp;
        Edge.IsInDanger = isFighting && hp < Danger * _world.EntityManager.Get<EntityNumber>(_level.Bastion).Value.MAX_HP;
    }

    public override void OnEnd()
    {
        base.OnEnd();
        Lifetime.DestroyNow(Edge.GameObject);
    }
}
