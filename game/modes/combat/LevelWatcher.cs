using Engine.Entities;
using Framework.App;
using Framework.Base;
using Framework.World;
using Game.Data;
using Game.Screens;

namespace Game.Modes;

public class LevelWatcherWrapper : ConfigurableComponentWrapper<LevelWatcher>;

/// <summary>
/// Does for a level what its screen will do: begins the fight after a moment, ends it when the bastion falls, and tells how it went.
/// </summary>
public class LevelWatcher : ConfigurableComponent<LevelWatcherWrapper>, IUpdate
{
    /// <summary>Seconds of preparation.</summary>
    private const float Opening = 1;

    private CombatWorld _world = null!;
    private EntityQuery _bastions;

    public override void OnStart()
    {
        base.OnStart();
        _world = Context.GetComponent<CombatWorld>()!;
        _world.PlaySpeed = GameApp.SingleLevel?.Speed ?? 1;
        _bastions = _world.EntitySystem.ActiveQueryRO<EntityClassify, EntityResources>();
    }

    public void Update()
    {
        switch (_world.GetSingleton<CombatMapMainComponent>().Status)
        {
            case CombatStatus.Prepare when _world.Time.Frame > _world.Tick.Convert2Frame(Opening):
                Go(CombatStatus.Combat);
                break;
            case CombatStatus.Combat when !IsBastionStanding():
                Go(CombatStatus.Failed);
                break;
            case CombatStatus.Succeed:
                Go(CombatStatus.End);
                var levels = Context.FindComponent<LevelDataManger>(true);
                levels?.PassCurLevel([true]);
                Tell("胜利。堡垒还在，灯也还亮着。", levels);
                break;
            case CombatStatus.Failed:
                Go(CombatStatus.End);
                Tell("堡垒倒了。明天再把它立起来。", Context.FindComponent<LevelDataManger>(true));
                break;
        }
    }

    private void Go(CombatStatus status) => _world.SetSingleton(new CombatMapMainComponent(status));

    private bool IsBastionStanding()
    {
        var entities = _bastions.ToArray(Engine.Memory.AllocatorKind.Temporary);
        var isStanding = false;
        for (var i = 0; i < entities.Count; i++)
        {
            var entity = entities.Get(i);
            isStanding |= CommonFilterUtil.BaseFilter.Have(_world.EntityManager.Get<EntityClassify>(entity))
                && _world.EntityManager.Get<EntityResources>(entity).Hp > 0;
        }
        entities.Dispose();
        return isStanding;
    }

    /// <summary>Both answers lead home.</summary>
    private void Tell(string result, LevelDataManger? levels)
    {
        if (levels != null)
            CommonConfirmPanelView.OpenConfirmPanelView(Context, result, GoHome, GoHome);

        void GoHome() => levels.LoadScene("City", levels.GenerateCitySnapshot(), true);
    }
}
