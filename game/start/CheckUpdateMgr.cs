using Framework.App;
using Framework.Base;
using Framework.Ui;

namespace Game.Start;

public class CheckUpdateWrapper : ConfigurableComponentWrapper<CheckUpdateMgr>;

/// <summary>Lets the player wait for new content, and then goes on to the login.</summary>
public class CheckUpdateMgr : ConfigurableComponent<CheckUpdateWrapper>, IInitializable, IDestroyable
{
    private UIKey? _uiKey;

    public virtual void Initialize() => _uiKey = UIKey.GetKey("CheckUpdateView");

    public virtual void Destroy() => _uiKey = null;

    public override void OnStart()
    {
        base.OnStart();
        UIHelper.Show(Context, _uiKey!);
    }

    public void OnUpdateDone()
    {
        UIHelper.Hide(Context, _uiKey!);
        AppNode.Instance.SwitchDomain("Login");
    }
}
