using Framework.App;
using Framework.Base;
using Framework.Ui;

namespace Game.Start;

public class CheckUpdateWrapper : ConfigurableComponentWrapper<CheckUpdateMgr>;

/// <summary>Shows the screen that updates the content, and then goes on to the login.</summary>
public class CheckUpdateMgr : ConfigurableComponent<CheckUpdateWrapper>, IInitializable, IDestroyable
{
    private UIKey? _uiKey;

    public virtual void Initialize() => _uiKey = UIKey.GetKey("CheckUpdateView");

    public virtual void Destroy() => _uiKey = null;

    public override void OnStart()
    {
        base.OnStart();
        // The screen does the update. If it can't be opened, the game goes on without one.
        NeededScreen.Open(this, _uiKey, onLost: OnUpdateDone);
    }

    public void OnUpdateDone()
    {
        if (_uiKey != null)
            UIHelper.Hide(Context, _uiKey);
        AppNode.Instance.SwitchDomain("Login");
    }
}
