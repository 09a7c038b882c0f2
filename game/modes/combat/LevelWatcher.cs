using Engine.Entities;
using Engine.Memory;
using Framework.App;
using Framework.Base;
using Framework.Ui;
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
    private Entity _bastion;
    private bool _isLeaving;

    private LevelDataManger Levels => Context.FindComponent<LevelDataManger>(true)!;

    public override void OnStart()
    {
        base.OnStart();
        _world = Context.GetComponent<CombatWorld>()!;
        _world.PlaySpeed = GameApp.SingleLevel?.Speed ?? 1;
    }

    public void Update()
    {
        switch (_world.GetSingleton<CombatMapMainComponent>().Status)
        {
            case CombatStatus.Prepare when _world.Time.Frame > _world.Tick.Convert2Frame(Opening):
                Go(CombatStatus.Combat);
                break;
            // Several ticks of a frame may bring its end and that of the last enemy.
            case CombatStatus.Combat or CombatStatus.Succeed when !IsBastionStanding():
                Go(CombatStatus.Failed);
                break;
            case CombatStatus.Succeed:
                Go(CombatStatus.End);
                Levels.PassCurLevel([true]);
                CommonConfirmPanelView.OpenConfirmPanelView(Context, "胜利。堡垒还在，灯也还亮着。", null, null);
                break;
            case CombatStatus.Failed:
                Go(CombatStatus.End);
                CommonConfirmPanelView.OpenConfirmPanelView(Context, "堡垒倒了。再把它立起来，再来一次？", Restart, null);
                break;
            // However the player puts the words away, also with a tap beside them: there is nothing left to do here.
            case CombatStatus.End when !_isLeaving && !IsTelling():
                _isLeaving = true;
                Levels.LoadScene("City", Levels.GenerateCitySnapshot(), true);
                break;
        }
    }

    private void Go(CombatStatus status)
    {
        _world.SetSingleton(new CombatMapMainComponent(status));
        if (status == CombatStatus.End)
            _world.Pause();
    }

    private void Restart()
    {
        _isLeaving = true;
        Context.FindComponent<CombatLauncher>(true)!.LaunchTop();
    }

    private bool IsBastionStanding()
    {
        if (_bastion == Entity.Null)
            _bastion = FindBastion();
        return _world.EntityManager.Exists(_bastion) && _world.EntityManager.Get<EntityResources>(_bastion).Hp > 0;
    }

    private Entity FindBastion()
    {
        var bastion = Entity.Null;
        var fighters = _world.EntitySystem.ActiveQueryRO<EntityClassify, EntityResources>().ToArray(AllocatorKind.Temporary);
        for (var i = 0; i < fighters.Count && bastion == Entity.Null; i++)
        {
            if (CommonFilterUtil.BaseFilter.Have(_world.EntityManager.Get<EntityClassify>(fighters.Get(i))))
                bastion = fighters.Get(i);
        }
        fighters.Dispose();
        return bastion;
    }

    private bool IsTelling() =>
        UIHelper.GetWindow(Context, UIDefines.CommonConfirmPanel.IsGlobal)?.HasName(UIDefines.CommonConfirmPanel.Name, out _) == true;
}
