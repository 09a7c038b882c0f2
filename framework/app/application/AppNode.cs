using Engine.Machine;
using Framework.Base;
using Framework.Services;
using Framework.Ui;
using Framework.World;

namespace Framework.App;

/// <summary>The root of the tree. It holds what serves the whole application, and the domain that runs.</summary>
public class AppNode : ConfigurableNode<AppData>, IRootNode
{
    private UiWindow? _window;

    private AppNode(AppData data) : base(0, data) { }

    /// <summary>The application's node, from its first moment to its last.</summary>
    public static AppNode Instance { get; private set; } = null!;

    public AppDomainNode? Active { get; private set; }

    /// <summary>The window for screens that outlive a scene.</summary>
    public UiWindow? Window => _window ??= GetComponent<UiWindow>();

    /// <summary>Makes the application's node and what it holds; loading and starting it is up to the caller.</summary>
    public static AppNode Create(AppData data)
    {
        InstanceIDHelper.Create();
        Instance = new(data);
        UIHelper.FindWindow = Instance.FindWindow;
        PlayerDataManger.EndGame = () => Instance.SwitchDomain("Login");
        Instance.Initialize();
        return Instance;
    }

    public void AppStart()
    {
        RunnableHelper.SetActive(this, true);
        RunnableHelper.Restore(this);
    }

    public void AppStop() => RunnableHelper.SetActive(this, false);

    /// <summary>Enters the domain of this name; an unknown name changes nothing. The old domain unloads while the new one loads.</summary>
    public void SwitchDomain(string key)
    {
        var index = Array.FindIndex(Info.DomainAssets, asset => asset.data.Name == key);
        if (index >= 0)
            SwitchDomain(index);
    }

    public override void OnStart()
    {
        base.OnStart();
        if (Info.StartDomain >= 0 && Info.StartDomain < Info.DomainAssets.Length)
            SwitchDomain(Info.StartDomain);
    }

    protected override void OnDestroy()
    {
        base.OnDestroy();
        InstanceIDHelper.Dispose();
        SharedComponentSerializerManager.Dispose();
        if (Instance != this)
            return;
        Instance = null!;
        UIHelper.FindWindow = null;
        PlayerDataManger.EndGame = null;
    }

    private UiWindow? FindWindow(RunnableNode node, bool global)
    {
        if (global)
            return Window;
        if (node is AppNode or AppDomainNode)
            return Active?.SceneManager?.FocusScene?.UI;
        return node.FindParent<SceneNode>(true)?.UI;
    }

    private void SwitchDomain(int index)
    {
        if (Active is { } old)
        {
            old.SceneManager?.FocusScene?.HandOverSound();
            Active = null;
            RemoveComponent(old);
            old.Destroy();
        }
        // What ended may have entered another domain, or left the application: that was asked for later.
        if (Active != null || loader.IsLeaving)
            return;
        var domain = Active = new(0, Info.DomainAssets[index].data);
        AddComponent(domain);
        domain.loader.LoadingAsync.Catch(_ =>
        {
            if (Active == domain && LoadableHelper.IsLoaded(this))
                StartFailure.ReportDamage();
        });
    }
}

/// <summary>One phase of the application: the update check, the login, the game.</summary>
public class AppDomainNode(int uid, AppDomainData info) : ConfigurableNode<AppDomainData>(uid, info)
{
    private SceneManager? _sceneManager;

    public SceneManager? SceneManager => _sceneManager ??= GetComponent<SceneManager>();

    public override string ToString() => "Domain" + Info.Name;
}
