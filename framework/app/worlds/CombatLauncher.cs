using Engine.Machine;
using Framework.Base;
using Framework.Map;
using Framework.Ui;
using Framework.World;

namespace Framework.App;

public class CombatLauncherWrapper : ConfigurableComponentWrapper<CombatLauncher>
{
    /// <summary>The screen that is shown meanwhile. It closes itself.</summary>
    public string LoadingUI = "CombatLoadingView";

    public TransitionKey TransitionKey;
}

/// <summary>Starts the world of its scene from the snapshot that lies on top.</summary>
public class CombatLauncher : WorldLauncher<CombatLauncherWrapper>, IUpdate
{
    private Snapshot _snapshot;
    private MapNode? _map;
    private bool _loading;
    private bool tobeLaunch;

    public override void OnStart()
    {
        base.OnStart();
        TakeTop();
        Launch();
    }

    /// <summary>Begins anew in the next frame, with the snapshot that lies on top now.</summary>
    public void LaunchTop()
    {
        TakeTop();
        tobeLaunch = true;
    }

    public void Update()
    {
        if (tobeLaunch)
            Launch();
        if (!_loading || !_loader.Finished)
            return;
        _loading = false;
        try { (_map, _) = Open(_snapshot, CombatRuntimeType.Normal); }
        catch (Exception exception) { StartFailure.ReportDamage(exception); }
    }

    /// <summary>The worlds of older snapshots have ended, or end now.</summary>
    private void TakeTop()
    {
        _snapshot = _snapMgr.Peek();
        _snapMgr.DropOlder();
    }

    private void Launch()
    {
        tobeLaunch = false;
        if (data.TransitionKey != TransitionKey.MAX_NONE)
            TransitionManager.Instance.DoTransition(data.TransitionKey, null, () => _loader.Finished, 2);
        if (_map != null)
            Close(_map);
        _map = null;
        Load(_snapshot);
        _loading = true;
        if (UIKey.GetKey(data.LoadingUI) is { } screen)
            UIHelper.Show(Context, screen);
    }
}
